#pragma once
#include "Ivra.Common/UI/ItemViewModelBase.h"
#include "Ivra.CorePlugin/FolderItem/FolderCardViewModel.h"

namespace Ivra::CorePlugin {

/// A folder on the board: its sub-folders are browsed inside its card. Where it stands is not saved.
class FolderItemViewModel : public Ivra::Common::ItemViewModelBase {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("The board makes it.")
  IVRA_READONLY_PROPERTY(Ivra::CorePlugin::FolderCardViewModel*, Card, card, nullptr)

 private:
  void OnInitialize() override;
  void show(const std::shared_ptr<Core::Item>& child, const QQuickItem* tile);
};

}  // namespace Ivra::CorePlugin
