#pragma once
#include <QStringList>

#include "Ivra.Framework/Core/Json/JsonConverters.h"

namespace Ivra::CatalogPlugin {

/// A column of a catalogue, and the filter on it. The member names are those of the stored configuration.
struct FilterDescription {
  QString Label;
  /// Where products have the value. "[flats].price" is the price of the products below them.
  QString RelativeKey;
  /// "date_until": a keyword of `CreateFilter`, and what else that kind of filter wants to know.
  QString Type;
  /// "{0:C0}"; null where nothing was said.
  QString Format;
  /// It filters, but people don't see it.
  bool Hidden = false;
  /// One value or a list.
  Json DefaultValue;
  /// The members of a group, or of a combined filter.
  std::vector<FilterDescription> Filters;
  /// The columns that a text is looked for in. `TextKeys` stands in where there are none.
  QStringList RelativeKeys;
  /// "RangeOnly", "TextMinOnly" and "TextMaxOnly".
  QString Flags;
  QString Glyph;
  QString Placeholder;

  /// The key without the names in brackets at its front.
  QString ValueKey() const { return WithoutPrefix(RelativeKey); }
  QStringList TextKeys() const { return RelativeKeys.isEmpty() ? QStringList(RelativeKey) : RelativeKeys; }
  /// `TextKeys` without the names in brackets.
  QStringList ValueKeys() const;
  static QString WithoutPrefix(const QString& key);

  /// Whether the values are numbers, or dates. Letter case counts here, and so does what follows the keyword: a column
  /// of the type "Price" holds texts.
  bool IsDouble() const;
  bool IsDate() const { return Type == u"quarter" || Type.startsWith(u"date"); }
  bool IsText() const { return Type == u"text" || Type == u"itemName"; }

  static void Fields(auto& field, auto& self) {
    field("label", self.Label);
    field("relativeKey", self.RelativeKey);
    field("type", self.Type);
    field("format", self.Format);
    field("hidden", self.Hidden);
    field("defaultValue", self.DefaultValue);
    field("filters", self.Filters);
    field("relativeKeys", self.RelativeKeys);
    field("flags", self.Flags);
    field("glyph", self.Glyph, Framework::JsonGlyphConverter{});
    field("placeholder", self.Placeholder);
  }
};

}  // namespace Ivra::CatalogPlugin
