#pragma once
#include "Ivra.CatalogPlugin/Data/FilterDescription.h"

// What stands under "catalog" in an item's metadata. The member names there are stored in users' content.
namespace Ivra::CatalogPlugin {

/// How a product's tile looks.
enum class ItemProductDisplay { Default, File, Apartment, LegacyApartment, SplitParent, Round };
constexpr auto NamesOf(ItemProductDisplay) {
  using enum ItemProductDisplay;
  return EnumNames<ItemProductDisplay>({{Default, "Default"},
                                        {File, "File"},
                                        {Apartment, "Apartment"},
                                        {LegacyApartment, "LegacyApartment"},
                                        {SplitParent, "SplitParent"},
                                        {Round, "Round"}});
}

/// How the results are shown: `Geo` is the map.
enum class DisplayType { Standard, Geo, Apartments };
constexpr auto NamesOf(DisplayType) {
  using enum DisplayType;
  return EnumNames<DisplayType>({{Standard, "Standard"}, {Geo, "Geo"}, {Apartments, "Apartments"}});
}

enum class ComparisonMode { Ascending, Descending };
constexpr auto NamesOf(ComparisonMode) {
  using enum ComparisonMode;
  return EnumNames<ComparisonMode>({{Ascending, "Ascending"}, {Descending, "Descending"}});
}

struct SortingDescription {
  QString SortKey;
  QString Mode;  // A `ComparisonMode`; any other word means ascending.

  static void Fields(auto& field, auto& self) {
    field("sortKey", self.SortKey);
    field("mode", self.Mode);
  }
};

/// Puts all results that have the same value under the key into one cluster of the map.
struct ClusterMapping {
  QString Key;
  QString Format;
  QString FormatMany;

  static void Fields(auto& field, auto& self) {
    field("Key", self.Key);
    field("Format", self.Format);
    field("FormatMany", self.FormatMany);
  }
};

struct ClustersConfig {
  bool Disabled = false;
  double Radius = 0;  // In pixels.
  std::vector<ClusterMapping> GroupByKeys;

  static void Fields(auto& field, auto& self) {
    field("Disabled", self.Disabled);
    field("Radius", self.Radius);
    field("GroupByKeys", self.GroupByKeys);
  }
};

struct Display {
  QString Type;  // A `DisplayType`; any other word means the standard one.
  QString LatitudeKey;
  QString LongitudeKey;
  /// The list comes first, and the map when it is chosen.
  bool Optional = false;
  Json MapElementsStyle;
  Json ClusterElementsStyle;
  std::optional<double> DefaultLat;
  std::optional<double> DefaultLong;
  std::optional<double> DefaultZoomLevel;
  ClustersConfig Clusters;

  static void Fields(auto& field, auto& self) {
    field("type", self.Type);
    field("latitudeKey", self.LatitudeKey);
    field("longitudeKey", self.LongitudeKey);
    field("optional", self.Optional);
    field("mapElementsStyle", self.MapElementsStyle);
    field("clusterElementsStyle", self.ClusterElementsStyle);
    field("defaultLat", self.DefaultLat);
    field("defaultLong", self.DefaultLong);
    field("defaultZoomLevel", self.DefaultZoomLevel);
    field("clusters", self.Clusters);
  }
};

inline DisplayType DisplayTypeOf(const Display& display) {
  return TryFromJson<DisplayType>(display.Type).value_or(DisplayType::Standard);
}

/// The products below each product: the flats of a building.
struct Children {
  QString RelativeKey;
  QString ItemsPath;
  QString AltValueKey;
  QString BannerKey;
  QString BannerColor;
  QString TitleKey;
  QString TitleFormat;
  QString SubtitleKey;
  QString SubtitleFormat;
  QString Subtitle2Key;
  QString Subtitle2Format;
  ItemProductDisplay Display = ItemProductDisplay::Default;
  ItemProductDisplay ItemDisplay = ItemProductDisplay::Default;

  static void Fields(auto& field, auto& self) {
    field("relativeKey", self.RelativeKey);
    field("itemsPath", self.ItemsPath);
    field("altValueKey", self.AltValueKey);
    field("bannerKey", self.BannerKey);
    field("bannerColor", self.BannerColor);
    field("titleKey", self.TitleKey);
    field("titleFormat", self.TitleFormat, Framework::JsonFormatConverter{});
    field("subtitleKey", self.SubtitleKey);
    field("subtitleFormat", self.SubtitleFormat, Framework::JsonFormatConverter{});
    field("subtitle2Key", self.Subtitle2Key);
    field("subtitle2Format", self.Subtitle2Format, Framework::JsonFormatConverter{});
    field("display", self.Display);
    field("itemDisplay", self.ItemDisplay);
  }
};

/// Where the products stand in the universe's data, and where their items lie.
struct DataSource {
  QString ValueKey;
  QString AltValueKey;
  QString ItemsPath;
  /// With this, products are grouped by the catalogue's folders: each lies in those that its value here names.
  QString FolderTreeKey;
  ItemProductDisplay FolderItemDisplay = ItemProductDisplay::Default;
  ItemProductDisplay ItemDisplay = ItemProductDisplay::Default;
  QString TitleKey;
  QString TitleFormat;
  QString SubtitleKey;
  QString SubtitleFormat;
  QString DisplayMessageKey;
  QString DisplayMessageFormat;
  QString DescriptionKey;
  QString DescriptionFormat;
  QString BannerKey;
  QString BannerColor;
  std::optional<CatalogPlugin::Children> Children;
  std::optional<CatalogPlugin::Display> Display;

  static void Fields(auto& field, auto& self) {
    field("valueKey", self.ValueKey);
    field("altValueKey", self.AltValueKey);
    field("itemsPath", self.ItemsPath);
    field("folderTreeKey", self.FolderTreeKey);
    field("folderItemDisplay", self.FolderItemDisplay);
    field("itemDisplay", self.ItemDisplay);
    field("titleKey", self.TitleKey);
    field("titleFormat", self.TitleFormat, Framework::JsonFormatConverter{});
    field("subtitleKey", self.SubtitleKey);
    field("subtitleFormat", self.SubtitleFormat, Framework::JsonFormatConverter{});
    field("displayMessageKey", self.DisplayMessageKey);
    field("displayMessageFormat", self.DisplayMessageFormat);
    field("descriptionKey", self.DescriptionKey);
    field("descriptionFormat", self.DescriptionFormat);
    field("bannerKey", self.BannerKey);
    field("bannerColor", self.BannerColor);
    field("children", self.Children);
    field("display", self.Display);
  }
};

struct CatalogConfig {
  /// Texts with the number of results, or of flats, as {0}. Without the second of a pair, "s" is added to the first.
  QString ItemCountFormat;
  QString ItemCountFormatMany;
  QString ResultHeaderFormat;
  QString ResultHeaderFormatMany;
  QString TooManyResultsText;
  QString NoResultText;
  /// So many results are too many to be listed.
  int ResultsMaxCount = 40;
  /// Whoever goes down to a product's children sees the product's own item too.
  bool AutoShowResult = false;
  bool HideFilters = false;
  std::optional<CatalogPlugin::DataSource> DataSource;
  std::vector<FilterDescription> Filters;
  std::optional<SortingDescription> Sort;

  static void Fields(auto& field, auto& self) {
    field("itemCountFormat", self.ItemCountFormat);
    field("itemCountFormatMany", self.ItemCountFormatMany);
    field("resultHeaderFormat", self.ResultHeaderFormat);
    field("resultHeaderFormatMany", self.ResultHeaderFormatMany);
    field("tooManyResultsText", self.TooManyResultsText);
    field("noResultText", self.NoResultText);
    field("resultsMaxCount", self.ResultsMaxCount);
    field("autoShowResult", self.AutoShowResult);
    field("hideFilters", self.HideFilters);
    field("dataSource", self.DataSource);
    field("filters", self.Filters);
    field("sort", self.Sort);
  }
};

}  // namespace Ivra::CatalogPlugin
