/*
 * Works out the colours and pictures for a product, or for the catalogue where there is none.
 * Colours and background are set at once, while the header may have to wait for a preview. Each
 * Show restarts that loading, so an earlier, slower one cannot replace a newer header.
 */
#include "Ivra.CatalogPlugin/Results/ResultsLook.h"

#include "Ivra.CatalogPlugin/Results/CatalogExtension.h"
#include "Ivra.Core/Images/ImageInfo.h"
#include "Ivra.Core/Resources/Resource.h"
#include "Ivra.Framework/Core/Async/Safe.h"
#include "Ivra.Framework/Core/Colors/ColorHelper.h"

namespace Ivra::CatalogPlugin {
namespace {

PictureSource sideFileOf(const std::shared_ptr<Item>& item, const char* name) {
  const auto resource = item ? item->Metadata().GetFileResource(QString(name)) : nullptr;
  return resource ? PictureSource(resource->File()) : PictureSource();
}

}  // namespace

QColor ResultsLook::colorOf(const char* key, const QColor& otherwise) const {
  // A setting that is missing or cannot be parsed gives the fallback.
  return ColorHelper::Parse(Find<QString>(key).value_or(QString())).value_or(otherwise);
}

void ResultsLook::Show(std::shared_ptr<Item> product) {
  _product = std::move(product);
  const Theme theme = (_product ? _product : _catalog)->Theme();
  // Without a setting this compares an empty optional, which gives false and so the dark look.
  SetIsLight(Find<ElementTheme>("catalog.resultTheme") == ElementTheme::Light);
  // The order matters from here on: later colours fall back on the properties set before them.
  SetBackgroundColor(IsLight() ? QColor(Qt::white) : theme.DarkDarkColor);
  SetHeaderGradientColor(colorOf("catalog.resultHeaderGradient", BackgroundColor()));
  SetTextColor(colorOf("catalog.resultHeaderColor", IsLight() ? theme.DarkDarkColor : QColor(Qt::white)));
  SetTitleColor(colorOf("catalog.resultTitleColor", TextColor()));
  SetSubtitleColor(colorOf("catalog.resultSubtitleColor", TextColor()));
  const PictureSource own = sideFileOf(_product, "background");
  SetBackground(own.IsEmpty() ? sideFileOf(_catalog, "background") : own);
  Safe::Forget("Catalog Header loading", loadAsync(_loading.Restart()));
}

/// A preview may have to be drawn first. The old header stays meanwhile.
Task<> ResultsLook::loadAsync(std::stop_token run) {
  const auto self = SharedFrom(this);
  // The first picture found wins: the product's header, its preview file, then the catalogue's
  // header.
  for (const auto& [item, name] : {std::pair(_product, "header"), {_product, "preview"}, {_catalog, "header"}})
    if (const PictureSource picture = sideFileOf(item, name); !picture.IsEmpty()) {
      SetHeader(picture);
      co_return;
    }
  // A copy, since another Show may change `_product` during the wait.
  const auto product = _product;
  if (product) co_await product->EnsurePreviewLoadedAsync();
  if (!run.stop_requested()) SetHeader(product ? GetImageSource(product->Preview()) : PictureSource());
}

}  // namespace Ivra::CatalogPlugin
