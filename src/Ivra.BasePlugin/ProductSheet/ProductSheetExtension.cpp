#include "Ivra.BasePlugin/ProductSheet/ProductSheetExtension.h"

#include "Ivra.Core/Images/PackagedImage.h"
#include "Ivra.Core/Items/Item.h"
#include "Ivra.Framework/Core/Text/Glyphs.h"
#include "Ivra.Framework/Core/Text/StringExtensions.h"

namespace Ivra::BasePlugin {
namespace {

constexpr auto configKey = "productsheet";

}  // namespace

void ProductSheetExtension::Setup(Item& item) {
  item.InitialAspectRatio = 1.75;
  item.DesiredSize = QSizeF(1050, 600);
  item.CanExportAsFile = true;
  item.NoButtonChrome = true;
  item.LightButtonChrome = true;
}

Task<> ProductSheetExtension::PrepareAsync(ItemProgressInfo) {
  Sheet();
  co_return;
}

/// Only a sheet that leads nowhere needs a picture that stands for it.
Task<std::shared_ptr<ImageInfo>> ProductSheetExtension::GetPreviewAsync() {
  co_return GetItem().VisibleContent().empty()
      ? Core::PackagedImage("qrc:/Ivra/BasePlugin/Assets/img/ProductsheetPreview.svg")
      : nullptr;
}

const ProductSheetConfig& ProductSheetExtension::Config() {
  if (!_config) _config = GetItem().Metadata().GetValue<ProductSheetConfig>(configKey);
  return *_config;
}

const ProductSheet& ProductSheetExtension::Sheet() {
  if (!_sheet) {
    const auto read = ProductSheet::Read(GetItem(), Config());
    _sheet = read ? *read : ProductSheet{.Infos = infosFromMetadata()};
  }
  return *_sheet;
}

ProductSheet ProductSheetExtension::SheetOf(const IItemInstance& instance) {
  const auto own = instance.Data().TryGetValue<ProductSheetConfig>(configKey);
  const auto read = own ? ProductSheet::Read(GetItem(), *own) : std::nullopt;
  return read ? *read : Sheet();
}

/// The value may also be an object of rows that are ready to be shown.
std::vector<ProductSheetInfo> ProductSheetExtension::infosFromMetadata() const {
  std::vector<ProductSheetInfo> infos;
  const auto rows = GetItem().Metadata().GetValue<JsonObject>(configKey);
  for (const auto& [name, row] : rows) {
    auto info = row.AsObject() ? Framework::TryFromJson<ProductSheetInfo>(row) : std::nullopt;
    if (!info) continue;
    info->Value = info->Value.trimmed();
    if (info->Details) info->Details->Glyph = Framework::TryGetGlyph(info->Details->Glyph).value_or(Glyphs::RowDetails);
    infos.push_back(*std::move(info));
  }
  return infos;
}

}  // namespace Ivra::BasePlugin
