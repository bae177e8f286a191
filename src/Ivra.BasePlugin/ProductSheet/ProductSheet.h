#pragma once
#include "Ivra.Sdk/Export/IProductSheetExporter.h"

namespace Ivra::Core {
class Item;
class MetadataContainer;
}  // namespace Ivra::Core

namespace Ivra::BasePlugin {

/// Another item that a sheet offers as a tile.
struct ProductSheetItemLinkConfig {
  /// From the sheet's own place.
  QString RelativePath;

  static void Fields(auto& field, auto& self) { field("RelativePath", self.RelativePath); }
};

/// Where a sheet finds its texts: the value "productsheet" of its item, or of one instance alone. All other keys are
/// those of one record in the universe's data.
struct ProductSheetConfig {
  /// The key of the rows' descriptions in the metadata of the universe.
  QString DescriptionSource;
  /// The key of the record, in which "{name}" stands for the item's name.
  QString DataSource;
  QString TitleKey;
  QString SubtitleKey;
  /// Texts with keys in braces: "{Place}, {Country}". Each wins over its key above.
  QString TitleFormat;
  QString SubtitleFormat;
  std::vector<ProductSheetItemLinkConfig> ItemLinks;

  static void Fields(auto& field, auto& self) {
    field("DescriptionSource", self.DescriptionSource);
    field("DataSource", self.DataSource);
    field("TitleKey", self.TitleKey);
    field("SubtitleKey", self.SubtitleKey);
    field("TitleFormat", self.TitleFormat);
    field("SubtitleFormat", self.SubtitleFormat);
    field("ItemLinks", self.ItemLinks);
  }
};

/// The details of a row, each text as it stands or by the key of one.
struct ProductSheetInfoDetailsDescription {
  QString Title;
  QString TitleKey;
  QString Content;
  QString ContentKey;
  QString Glyph;

  /// Nothing without a content.
  std::optional<ProductSheetDetailsInfo> GetInfo(const Core::MetadataContainer& record) const;

  static void Fields(auto& field, auto& self) {
    field("Title", self.Title);
    field("TitleKey", self.TitleKey);
    field("Content", self.Content);
    field("ContentKey", self.ContentKey);
    field("Glyph", self.Glyph);
  }
};

/// How one row is made of a record.
struct ProductSheetInfoDescription {
  QString Label;
  /// "{0:N2} €"
  QString Format = "{0}";
  /// Below it may lie "valueString", which is shown as it stands, "color" and "label".
  QString ValueKey;
  bool DisableExport = false;
  std::optional<ProductSheetInfoDetailsDescription> Details;

  /// Nothing where the record has no value for the row.
  std::optional<ProductSheetInfo> GetInfo(const Core::MetadataContainer& record) const;

  static void Fields(auto& field, auto& self) {
    field("label", self.Label);
    field("format", self.Format);
    field("valuekey", self.ValueKey);
    field("disableExport", self.DisableExport);
    field("details", self.Details);
  }
};

/// What a sheet says. A title that the record lacks is empty: the item's own name then stands for it.
struct ProductSheet {
  QString Name;
  QString Subname;
  std::vector<ProductSheetInfo> Infos;

  /// Nothing where the configuration names no record or no descriptions.
  static std::optional<ProductSheet> Read(Core::Item& item, const ProductSheetConfig& config);

  QString TitleFor(const Core::Item& item) const;
  QString SubtitleFor(const Core::Item& item) const;
};

}  // namespace Ivra::BasePlugin
