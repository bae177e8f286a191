#include "Ivra.BasePlugin/ProductSheet/ProductSheet.h"

#include "Ivra.Core/Items/ItemExtensions.h"
#include "Ivra.Framework/Core/Text/Format.h"
#include "Ivra.Framework/Core/Text/Interpolate.h"
#include "Ivra.Framework/Core/Text/StringExtensions.h"
#include "Ivra.Framework/Services/Res.h"
#include "Ivra.Framework/Storage/LikenessInData.h"

namespace Ivra::BasePlugin {
namespace {

std::optional<QString> textAt(const MetadataContainer& record, const QString& key) {
  return key.isEmpty() ? std::nullopt : record.TryGetValue<QString>(key);
}

/// A CSV file knows only texts. Where a pattern asks for a number, one that reads as a number is one.
QVariant argumentFor(const QString& pattern, const Json& value) {
  if (const qint64* integer = value.AsInteger()) return *integer;
  if (const double* number = value.AsDouble()) return *number;
  if (const bool* flag = value.AsBool()) return *flag;
  const QString text = value.ToText();
  const auto number = pattern.contains("{0:") ? Framework::ReadNumber(text, Res::GetCurrentCulture()) : std::nullopt;
  return number ? QVariant(*number) : QVariant(text);
}

QString valueOf(const ProductSheetInfoDescription& row, const MetadataContainer& record) {
  if (const auto ready = textAt(record, row.ValueKey + ".valueString")) return *ready;
  const Json stored = record.GetValue<Json>(row.ValueKey);
  const Json value = stored.AsObject() ? stored["value"] : stored;
  if (value.AsObject() || value.AsArray() || value.ToText().trimmed().isEmpty()) return {};
  const QString pattern = row.Format.isEmpty() ? "{0}" : row.Format;
  return Framework::FormatList(pattern, std::array{argumentFor(pattern, value)}, Res::GetCurrentCulture());
}

QString titleOf(const QString& format, const QString& key, const MetadataContainer& record) {
  if (!format.isEmpty())
    return Framework::Interpolate(format, [&](const QString& name) { return textAt(record, name); });
  if (key.isEmpty()) return {};
  return textAt(record, key + ".valueString").value_or(textAt(record, key).value_or(QString()));
}

/// Of the universe's data: what stands where the path has the item's name for "{name}", or what that was before the
/// universe editor has numbered it.
std::shared_ptr<MetadataContainer> recordOf(const Item& item, const MetadataContainer& data, const QString& path) {
  const auto at = [&](const QString& name) { return data.GetData(QString(path).replace("{name}", name)); };
  const QStringList names = Core::NamesOf(item);
  for (const QString& name : names)
    if (auto record = at(name)) return record;

  const QString place = path.section("{name}", 0, 0);
  const QStringList keys = data.GetKeys(place.endsWith('.') ? place.chopped(1) : place);
  for (const QString& name : names)
    if (const auto key = Framework::FindByName(keys, name); key != keys.cend()) return at(*key);
  const auto key =
      Framework::FindSurest(keys, [&](const QString& key) { return Framework::LikenessInData(key, names.first()); });
  return key == keys.cend() ? nullptr : at(*key);
}

}  // namespace

std::optional<ProductSheetDetailsInfo> ProductSheetInfoDetailsDescription::GetInfo(
    const MetadataContainer& record) const {
  ProductSheetDetailsInfo info;
  info.Title = Title.isEmpty() ? textAt(record, TitleKey).value_or(QString()) : Title;
  info.Content = Content.isEmpty() ? textAt(record, ContentKey).value_or(QString()) : Content;
  if (const auto glyph = Framework::TryGetGlyph(Glyph)) info.Glyph = *glyph;
  return info.Content.isEmpty() ? std::nullopt : std::optional(info);
}

std::optional<ProductSheetInfo> ProductSheetInfoDescription::GetInfo(const MetadataContainer& record) const {
  if (ValueKey.isEmpty()) return std::nullopt;
  ProductSheetInfo info{.Label = textAt(record, ValueKey + ".label").value_or(Label),
                        .Value = valueOf(*this, record).trimmed(),
                        .DisableExport = DisableExport};
  if (info.Value.isEmpty()) return std::nullopt;
  if (const auto color = textAt(record, ValueKey + ".color")) info.Color = *color;
  if (Details) info.Details = Details->GetInfo(record);
  return info;
}

QString ProductSheet::TitleFor(const Item& item) const { return Name.isEmpty() ? item.Name() : Name; }
QString ProductSheet::SubtitleFor(const Item& item) const { return Subname.isEmpty() ? item.Subname() : Subname; }

std::optional<ProductSheet> ProductSheet::Read(Item& item, const ProductSheetConfig& config) {
  if (config.DataSource.isEmpty() || config.DescriptionSource.isEmpty()) return std::nullopt;
  const auto root = Core::RootOf(item.shared_from_this());
  const auto record = recordOf(item, root->Data(), config.DataSource);
  if (!record) return ProductSheet();

  ProductSheet sheet{titleOf(config.TitleFormat, config.TitleKey, *record),
                     titleOf(config.SubtitleFormat, config.SubtitleKey, *record),
                     {}};
  const auto descriptions = root->Metadata().GetValue<std::vector<Json>>(config.DescriptionSource);
  for (const Json& description : descriptions)
    if (const auto row = Framework::TryFromJson<ProductSheetInfoDescription>(description))
      if (auto info = row->GetInfo(*record)) sheet.Infos.push_back(*std::move(info));
  return sheet;
}

}  // namespace Ivra::BasePlugin
