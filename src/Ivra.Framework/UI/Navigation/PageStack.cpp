#include "Ivra.Framework/UI/Navigation/PageStack.h"

#include "Ivra.Framework/Core/Async/Safe.h"
#include "Ivra.Framework/UI/ViewModels/PageViewModelBase.h"

namespace Ivra::Framework::UI {
namespace {

PageViewModelBase* asPage(const HostedView& view) { return qobject_cast<PageViewModelBase*>(view.ViewModel.get()); }

}  // namespace

void PageStack::NavigateTo(Page page) {
  takeTurn("navigateTo", [this, page] { goForward(page, _backStack); });
}

void PageStack::Replace(Page page) {
  takeTurn("Replace", [this, page] { show(page, _backStack); });
}

void PageStack::GoBack() {
  takeTurn("GoBack", [this] {
    if (!_backStack.empty()) show(_backStack.back(), {_backStack.begin(), _backStack.end() - 1});
  });
}

void PageStack::GoBackTo(Page page) {
  takeTurn("GoBackTo", [this, page] {
    auto kept = _backStack;
    while (kept.size() > 1 && kept.back().View != page.View) kept.pop_back();
    if (!kept.empty() && kept.back().View == page.View)
      show(kept.back(), {kept.begin(), kept.end() - 1});
    else
      goForward(page, kept);
  });
}

void PageStack::Clear() {
  takeTurn("Clear", [this] { show({}, {}); });
}

void PageStack::takeTurn(QString context, std::function<void()> step) {
  _steps.emplace_back(std::move(context), std::move(step));
  if (_steps.size() > 1) return;
  for (; !_steps.empty(); _steps.pop_front()) Safe::Run(_steps.front().first, _steps.front().second);
}

void PageStack::goForward(Page page, std::vector<Page> backStack) {
  if (!page.HasParameter && page.View == _page.View) return;
  const PageViewModelBase* leaving = asPage(Current());
  if (!_page.View.isEmpty() && (!leaving || leaving->IsWayBack())) backStack.push_back(_page);
  show(std::move(page), std::move(backStack));
}

void PageStack::show(Page page, std::vector<Page> backStack) {
  if (!page.View.isEmpty()) Navigating.Raise(page);
  const HostedView entering{page.View, page.CreateViewModel ? page.CreateViewModel() : nullptr};

  if (auto* leaving = asPage(Current())) Safe::Run("OnNavigatedFrom", [leaving] { leaving->OnNavigatedFrom(); });
  ReleaseLater(Current().ViewModel);  // It may be the caller.
  _page = std::move(page);
  _backStack = std::move(backStack);
  SetCanGoBack(!_backStack.empty());
  SetCurrent(entering);
  if (auto* shown = asPage(entering)) Safe::Run("OnNavigatedTo", [shown] { shown->OnNavigatedTo(); });
  Navigated.Raise();
}

}  // namespace Ivra::Framework::UI
