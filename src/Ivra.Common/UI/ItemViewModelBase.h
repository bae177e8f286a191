#pragma once
#include <QQuickItem>

#include "Ivra.Framework/Core/Colors/Theme.h"
#include "Ivra.Framework/UI/ViewModels/ViewModelBase.h"
#include "Ivra.Sdk/Items/IItemInstanceExtensionView.h"
#include "Ivra.Sdk/Project/IWorkspaceItemInstance.h"

namespace Ivra::Common {

/// The base of the view-model behind a kind's view: it keeps the instance, and stops listening when the view goes.
class ItemViewModelBase : public Ivra::Framework::UI::ViewModelBase, public Sdk::IItemInstanceExtensionView {
  Q_OBJECT
  QML_ANONYMOUS
  IVRA_READONLY_PROPERTY(Ivra::Framework::Theme, Theme, theme)

 public:
  void Initialize(const std::shared_ptr<IWorkspaceItemInstance>& instance) final;
  void Cleanup() final;

  /// Where a new instance comes from, if that element of the view asks for it.
  static ItemInstanceShowSource ShowSourceOf(const QQuickItem* element);

 protected:
  /// The item is prepared; the view does not exist yet.
  virtual void OnInitialize() = 0;
  virtual void OnCleanup() {}

  /// Both serve from `OnInitialize` on, also after the clean-up.
  IWorkspaceItemInstance& Instance() const { return *_instance; }
  const std::shared_ptr<IWorkspaceItemInstance>& SharedInstance() const { return _instance; }

  /// Runs `react` whenever that value of the instance's data may have changed.
  void OnDataChanged(const QString& key, std::function<void()> react);

  Subscriptions Listening;

 private:
  std::shared_ptr<IWorkspaceItemInstance> _instance;
};

}  // namespace Ivra::Common
