#include "Ivra.Common/UI/ItemViewModelBase.h"

#include <QQuickWindow>

#include "Ivra.Core/Metadata/MetadataContainer.h"

namespace Ivra::Common {

void ItemViewModelBase::Initialize(const std::shared_ptr<IWorkspaceItemInstance>& instance) {
  _instance = instance;
  SetTheme(instance->Theme());
  OnInitialize();
}

void ItemViewModelBase::Cleanup() {
  Listening.Clear();
  if (_instance) OnCleanup();
}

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
