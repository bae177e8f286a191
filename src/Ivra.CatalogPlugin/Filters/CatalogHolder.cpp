#include "Ivra.CatalogPlugin/Filters/CatalogHolder.h"

#include "Ivra.CatalogPlugin/Filters/CompositeFilters.h"
#include "Ivra.CatalogPlugin/Filters/DateFilters.h"
#include "Ivra.CatalogPlugin/Filters/RangeFilters.h"
#include "Ivra.CatalogPlugin/Filters/RegionFilter.h"
#include "Ivra.CatalogPlugin/Filters/TextFilter.h"
#include "Ivra.Framework/Core/Collections/Sequences.h"
#include "Ivra.Framework/Core/Logger.h"

namespace Ivra::CatalogPlugin {
namespace {

constexpr Logger logger{"FilterBase"};

FilterDescription withFormat(FilterDescription description, const char* format) {
  if (description.Format.isNull()) description.Format = format;
  return description;
}

/// Groups don't nest.
std::shared_ptr<FilterBase> createGroup(const FilterDescription& description) {
  std::vector<FilterDescription> members = description.Filters;
  std::erase_if(members, [](const auto& member) { return member.Type.compare(u"group", Qt::CaseInsensitive) == 0; });
  return std::make_shared<GroupedFilters>(description, CreateFilters(members));
}

std::shared_ptr<FilterBase> createRegions(const FilterDescription& description, const QString& country) {
  if (!RegionsOf(country).isEmpty()) return std::make_shared<RegionFilter>(description, country);
  logger.Warn("There is no map of the regions for a filter of the type " + description.Type);
  return nullptr;
}

/// A product may pass a group by its children alone, of which the group says nothing: so its members count.
FilterList flatten(const FilterList& filters) {
  FilterList flat;
  for (const auto& filter : filters)
    if (const auto* group = dynamic_cast<const GroupedFilters*>(filter.get()))
      std::ranges::copy(group->Filters(), std::back_inserter(flat));
    else
      flat.push_back(filter);
  return flat;
}

}  // namespace

std::shared_ptr<FilterBase> CreateFilter(const FilterDescription& description) {
  using Mode = SetFilter::Mode;
  const QStringList words = description.Type.toLower().split('_');
  const QString &type = words.first(), &qualifier = words.last();
  static const QStringList choices{"level",    "state",    "visual",      "string",
                                   "typology", "multiple", "pricechoice", "orientation"};

  if (type.isEmpty()) {
    logger.Warn("A column of a catalog has no type, and is skipped: " + description.Label);
    return nullptr;
  }
  if (type == "price") return std::make_shared<NumberFilter>(withFormat(description, "{0:C0}"));
  if (type == "surface") return std::make_shared<NumberFilter>(withFormat(description, "{0} m²"));
  if (type == "int" || type == "float" || type == "double")
    return std::make_shared<NumberFilter>(withFormat(description, "{0:0}"));
  if (type == "quarter") return std::make_shared<QuarterFilter>(withFormat(description, "T{0:q yyyy}"));
  if (type == "date" && qualifier == "relative") return std::make_shared<RelativeDateFilter>(description);
  if (type == "date") return std::make_shared<DateFilter>(description, qualifier);
  if (type == "type" || type == "combo") return std::make_shared<SetFilter>(description, Mode::Combo);
  if (type == "single") return std::make_shared<SingleStringFilter>(description);
  if (type == "floor") return std::make_shared<FloorFilter>(description);
  if (choices.contains(type)) return std::make_shared<SetFilter>(description, Mode::Multiple);
  if (type == "region") return createRegions(description, qualifier);
  if (type == "text" || type == "itemname") return std::make_shared<TextFilter>(description);
  if (type == "group") return createGroup(description);
  if (description.Filters.empty()) return nullptr;
  return std::make_shared<CombinedFilters>(description, CreateFilters(description.Filters));
}

FilterList CreateFilters(const std::vector<FilterDescription>& descriptions) {
  FilterList filters;
  for (const FilterDescription& description : descriptions)
    if (auto filter = CreateFilter(description)) filters.push_back(std::move(filter));
  return filters;
}

ProductList PointersTo(const std::vector<ItemProduct>& products) {
  ProductList pointers;
  for (const ItemProduct& product : products) pointers.push_back(&product);
  return pointers;
}

ProductList SortProducts(ProductList products, const std::optional<ItemProductComparer>& comparer) {
  if (comparer) Framework::SafeSort(products, *comparer);
  return products;
}

ProductSearch::ProductSearch(FilterList filters) : _filters(std::move(filters)), _members(flatten(_filters)) {}

bool ProductSearch::Accepts(const ItemProduct& product) const {
  return std::ranges::all_of(_members, [&](const auto& filter) {
    const FilterMatch match = filter->Match(product);
    if (match != FilterMatch::InChildren) return match == FilterMatch::Yes;
    return std::ranges::any_of(product.Children, [&](const ItemProduct& child) {
      return filter->Accepts(child) &&
             std::ranges::all_of(_filters, [&](const auto& each) { return each->Accepts(child); });
    });
  });
}

ProductList ProductSearch::FindIn(const ProductList& products) const {
  ProductList found;
  std::ranges::copy_if(products, std::back_inserter(found), [this](const auto* product) { return Accepts(*product); });
  return found;
}

}  // namespace Ivra::CatalogPlugin
