#include "Ivra.Common/UI/ItemViewModelBase.h"

#include <QQuickWindow>

#include "Ivra.Common/UI/ItemTextViewModel.h"
#include "Ivra.Core/Items/ItemCapabilities.h"
#include "Ivra.Core/Metadata/MetadataContainer.h"
#include "Ivra.Framework/Core/Ioc.h"

namespace Ivra::Common {

void ItemViewModelBase::Initialize(const std::shared_ptr<IWorkspaceItemInstance>& instance) {
  _instance = instance;
  SetTheme(instance->Theme());
  const auto followMenu = [this] { SetIsMenuLeft(_instance->MenuPosition() == Core::ItemMenuPosition::Left); };
  Listening += instance->MenuPositionChanged.Subscribe(followMenu);
  followMenu();
  OnInitialize();
}

void ItemViewModelBase::Cleanup() {
  Listening.Clear();
  if (!_instance) return;
  OnCleanup();
  for (const auto& part : _parts) part->Cleanup();
}

RelayCommand* ItemViewModelBase::AddCommand() {
  return GetCheckCommand<QQuickItem*>(WhatToAdd().ActionName, [this](QQuickItem* button) {
    const auto next = Session()->ShowNewItemInstance(Instance().Item(), ShowSourceOf(button), WhatToAdd().Data);
    ItemTextViewModel::GoOnWith(next, &Instance());
  });
}

void ItemViewModelBase::TreatAsItemButton(QQuickItem* element) {
  Instance().SetVisualBehavior(element, VisualBehavior::Default | VisualBehavior::ScaleWithItem);
}

std::shared_ptr<ISessionService> ItemViewModelBase::Session() { return Resolve<ISessionService>(); }

void ItemViewModelBase::OnDataChanged(const QString& key, std::function<void()> react) {
  Listening += _instance->Data().ValueChanged.Subscribe([key, react = std::move(react)](const QString& changed) {
    if (changed.isEmpty() || changed.compare(key, Qt::CaseInsensitive) == 0) react();
  });
}

ItemInstanceShowSource ItemViewModelBase::ShowSourceOf(const QQuickItem* element) {
  if (!element || !element->window()) return {};
  const QPointF centre = element->boundingRect().center();
  return ItemInstanceShowSource::FromUIElement(
      element->mapToScene(centre), element->mapToScene({element->width(), centre.y()}), element->window()->size());
}

}  // namespace Ivra::Common
