#pragma once
#include <QQuickItem>

#include "Ivra.Common/UI/ItemLinkViewModel.h"

namespace Ivra::BasePlugin {

/// An item that a form or a quiz offers as a tile, to be opened on the board.
class DocumentTileViewModel : public Ivra::Common::ItemLinkViewModel {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("")
  /// A folder shows how many items it holds. A document without an icon of its kind counts as one too.
  IVRA_READONLY_PROPERTY(bool, IsFolder, isFolder)
  IVRA_READONLY_PROPERTY(int, ContentNumber, contentNumber)

 public:
  explicit DocumentTileViewModel(std::shared_ptr<Core::Item> item) : _item(std::move(item)) {}

  /// Shows the item's name at once, and its preview when that is found.
  void Load();
  /// Opens the item on the board. It grows out of that element of the view.
  Q_INVOKABLE void Show(QQuickItem* from);

 protected:
  void Present(const Core::Item& item) override;

 private:
  const std::shared_ptr<Core::Item> _item;
};

}  // namespace Ivra::BasePlugin
