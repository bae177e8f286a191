#pragma once
#include <deque>

#include "Ivra.Framework/Core/ObservableObject.h"
#include "Ivra.Framework/Services/Page.h"
#include "Ivra.Framework/UI/HostedView.h"

namespace Ivra::Framework::UI {

/// One page at a time, and the way back: for the window, a dialog's steps, a panel. `ViewHost { content: stack.current
/// }` shows it. A view-model that is a `PageViewModelBase` is told when it comes and goes.
///
/// Nothing here throws: a page that cannot be made is logged, and all stays as it was. A page may navigate while it
/// is made, shown or left; that takes its turn right afterwards.
class PageStack : public Ivra::Framework::ObservableObject {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("A view-model owns the stack.")
  IVRA_READONLY_PROPERTY(Ivra::Framework::UI::HostedView, Current, current)
  IVRA_READONLY_PROPERTY(bool, CanGoBack, canGoBack, false)

 public:
  explicit PageStack(QObject* parent = nullptr) : ObservableObject(parent) {}

  void NavigateTo(Page page);
  /// Shows that page in place of the current one, to which `GoBack` then doesn't return.
  void Replace(Page page);
  Q_INVOKABLE void GoBack();
  /// Returns to the latest visit of that page. If it was not visited, forgets all visits but the oldest, and navigates
  /// to the page.
  void GoBackTo(Page page);
  /// Leaves the current page and forgets all others.
  void Clear();

  /// Raised before a page is made. `Navigated` is raised after it is shown.
  Event<Page> Navigating;
  Event<> Navigated;

 private:
  void takeTurn(QString context, std::function<void()> step);
  void goForward(Page page, std::vector<Page> backStack);
  void show(Page page, std::vector<Page> backStack);

  Page _page;
  std::vector<Page> _backStack;  // Oldest first.
  std::deque<std::pair<QString, std::function<void()>>> _steps;
};

}  // namespace Ivra::Framework::UI

namespace Ivra {
using Framework::Page, Framework::UI::PageStack;
}
