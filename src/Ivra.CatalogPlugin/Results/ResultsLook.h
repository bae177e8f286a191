#pragma once
#include <QColor>

#include "Ivra.Core/Items/Item.h"
#include "Ivra.Framework/Core/Async/LatestRun.h"
#include "Ivra.Framework/Imaging/PictureSource.h"
#include "Ivra.Framework/UI/ViewModels/ViewModelBase.h"

namespace Ivra::CatalogPlugin {

/// The pictures and colours around the results. The product that somebody went down to may have its own.
class ResultsLook final : public Ivra::Framework::UI::ViewModelBase {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("")
  IVRA_READONLY_PROPERTY(Ivra::Framework::PictureSource, Header, header)
  IVRA_READONLY_PROPERTY(Ivra::Framework::PictureSource, Background, background)
  IVRA_READONLY_PROPERTY(bool, IsLight, isLight, false)
  IVRA_READONLY_PROPERTY(QColor, BackgroundColor, backgroundColor)
  /// What the header's picture fades into.
  IVRA_READONLY_PROPERTY(QColor, HeaderGradientColor, headerGradientColor)
  IVRA_READONLY_PROPERTY(QColor, TextColor, textColor)
  IVRA_READONLY_PROPERTY(QColor, TitleColor, titleColor)
  IVRA_READONLY_PROPERTY(QColor, SubtitleColor, subtitleColor)

 public:
  explicit ResultsLook(std::shared_ptr<Core::Item> catalog) : _catalog(std::move(catalog)) {}

  /// Null for the catalogue's own.
  void Show(std::shared_ptr<Core::Item> product);
  void Cleanup() override { _loading.Stop(); }

  /// A setting of the product's item, or else of the catalogue.
  template <class T>
  std::optional<T> Find(const QString& key) const {
    for (const auto& item : {_product, _catalog})
      if (item && item->Metadata().HasValue(key)) return item->Metadata().TryGetValue<T>(key);
    return std::nullopt;
  }

 private:
  QColor colorOf(const char* key, const QColor& otherwise) const;
  Task<> loadAsync(std::stop_token run);

  const std::shared_ptr<Core::Item> _catalog;
  std::shared_ptr<Core::Item> _product;
  LatestRun _loading;
};

}  // namespace Ivra::CatalogPlugin
