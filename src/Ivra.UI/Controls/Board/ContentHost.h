#pragma once
#include "Ivra.Core.UI/Model/WorkspaceItemInstance.h"
#include "Ivra.Framework/UI/Controls/Board/ItemView.h"
#include "Ivra.Framework/UI/ViewHost.h"
#include "Ivra.UI/Controls/Board/Input/IInkSurface.h"

namespace Ivra::UI {

/// Shows an instance's content: the view of its kind, or a placeholder while that cannot be.
/// An `ItemView` is the root of either.
class ContentHost final : public Ivra::Framework::UI::ViewHost {
  Q_OBJECT

 public:
  /// `owner` was made by QML.
  ContentHost(QObject& owner, const std::shared_ptr<IWorkspaceItemInstance>& instance, std::function<void()> onClosed);

  /// Shows what the instance's state asks for, unless it does already. Tells whether the view has changed.
  bool Update(double cornerRadius);
  /// Rather than a placeholder.
  bool ShowsItem() const { return _shownState == ItemInstanceState::Prepared; }
  /// Fills an item of that size, turned by whole quarters.
  void Fit(QSizeF item, int orientation);

  /// Null for a moment at most.
  Framework::UI::ItemView* View() const { return qobject_cast<Framework::UI::ItemView*>(ViewHost::View()); }
  /// The first item in the view that is one, or null.
  IInkSurface* InkSurface();

 private:
  Framework::UI::HostedView viewOfState();

  std::shared_ptr<WorkspaceItemInstance> _instance;
  std::optional<ItemInstanceState> _shownState;
  QPointer<QQuickItem> _inkSurface;
  Subscription _closing;
};

}  // namespace Ivra::UI
