import Ivra.CatalogPlugin

ChoicesFilterView {}
