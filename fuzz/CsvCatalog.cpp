/*
 * Reads the input as a CSV catalog, builds the filters that it describes, and checks that a search
 * in which nothing is chosen still finds every product.
 */
#include "Ivra.CatalogPlugin/Data/ReadCsvCatalog.h"
#include "Ivra.CatalogPlugin/Filters/CatalogHolder.h"
#include "Ivra.Core/Metadata/EncodingHelper.h"

using namespace Ivra;
using namespace Ivra::CatalogPlugin;

/// A file from users' disks either fails as an exception, or can be searched.
extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
  static const std::vector<NamedItem> items{{{0, "a", "a"}, "a", ".b"}, {{1, "", ""}, "", ""}};
  const QByteArray bytes(reinterpret_cast<const char*>(data), static_cast<qsizetype>(size));
  try {
    const auto catalog = ReadCsvCatalog(Core::EncodingHelper::Decode(bytes), "x.csv", items);
    const FilterList filters = CreateFilters(catalog->FilterDescriptions());
    const ProductList products = PointersTo(catalog->Products());
    for (const auto& filter : filters) {
      filter->Populate(products);
      // An empty container stands for a user who has chosen nothing, so no filter may hold a
      // product back.
      filter->Load(MetadataContainer());
    }
    // Ends the process, which the catch below cannot hide.
    if (ProductSearch(filters).FindIn(products).size() != products.size()) std::abort();
  } catch (const Exception&) {
  }
  return 0;
}
