import Ivra.CatalogPlugin

GroupedFiltersView {}
