#pragma once
#include <QQuickItem>

#include "Ivra.BasePlugin/Common/DocumentTileViewModel.h"
#include "Ivra.BasePlugin/ProductSheet/ProductSheetExtension.h"
#include "Ivra.Common/UI/ItemViewModelBase.h"
#include "Ivra.Framework/UI/Lists/ViewModelList.h"

namespace Ivra::BasePlugin {

/// A tile that opens another item. One that leads to a sheet shows that sheet's own title.
class ProductSheetItemLink : public Ivra::BasePlugin::DocumentTileViewModel {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("A sheet makes it.")

 public:
  ProductSheetItemLink(const std::shared_ptr<Core::Item>& item, Framework::Theme theme)
      : DocumentTileViewModel(item), _theme(theme) {}

 private:
  void Present(const Core::Item& item) override;

  Framework::Theme _theme;
};

/// One row of a sheet.
class ProductSheetInfoViewModel : public Ivra::Framework::UI::ViewModelBase {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("A sheet makes it.")
  Q_PROPERTY(QString label READ Label CONSTANT)
  Q_PROPERTY(QString value READ Value CONSTANT)
  Q_PROPERTY(QColor color READ Color CONSTANT)
  Q_PROPERTY(bool hasDetails READ HasDetails CONSTANT)
  Q_PROPERTY(QString detailsTitle READ DetailsTitle CONSTANT)
  Q_PROPERTY(QString detailsContent READ DetailsContent CONSTANT)
  Q_PROPERTY(QString detailsGlyph READ DetailsGlyph CONSTANT)
  Q_PROPERTY(bool disableExport READ DisableExport CONSTANT)

 public:
  explicit ProductSheetInfoViewModel(ProductSheetInfo info) : _info(std::move(info)) {}

  const QString& Label() const { return _info.Label; }
  const QString& Value() const { return _info.Value; }
  /// White where the data names no colour.
  QColor Color() const;
  bool HasDetails() const { return _info.Details.has_value(); }
  QString DetailsTitle() const { return details().Title; }
  QString DetailsContent() const { return details().Content; }
  QString DetailsGlyph() const { return details().Glyph; }
  bool DisableExport() const { return _info.DisableExport; }

 private:
  ProductSheetDetailsInfo details() const { return _info.Details.value_or(ProductSheetDetailsInfo()); }

  ProductSheetInfo _info;
};

class ProductSheetViewModel : public Ivra::Common::ItemViewModelBase {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("The board makes it.")
  IVRA_READONLY_PROPERTY(QString, Name, name)
  IVRA_READONLY_PROPERTY(QString, Subname, subname)
  IVRA_LIST(infos)
  IVRA_LIST(items)
  /// In pixels: what all tiles like to have.
  Q_PROPERTY(double maxWidth READ MaxWidth CONSTANT)
  /// Each tile has found its picture, or that there is none.
  IVRA_READONLY_PROPERTY(bool, IsInitialized, isInitialized, false)

 public:
  const ViewModelList<ProductSheetInfoViewModel>& Infos() const { return _infos; }
  const ViewModelList<ProductSheetItemLink>& Items() const { return _items; }
  int MaxElementsPerColumn() const;
  double MaxWidth() const;
  /// Pictures of the board and of the sheet are handed out, too. `details` open beside the row.
  Q_INVOKABLE void KeepOutOfPictures(QQuickItem* row, QQuickItem* details);

 private:
  void OnInitialize() override;
  void showSheet();
  Task<> loadTilesAsync(std::vector<std::shared_ptr<Core::Item>> links);

  std::shared_ptr<ProductSheetExtension> _extension;
  ViewModelList<ProductSheetInfoViewModel> _infos;
  ViewModelList<ProductSheetItemLink> _items;
};

}  // namespace Ivra::BasePlugin
