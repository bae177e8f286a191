#pragma once
#include "Ivra.Framework/UI/ViewModels/ViewModelBase.h"

namespace Ivra::Framework::UI {

/// The view-model of a page. It names its view, `static constexpr auto View = "qrc:/…/StartPage.qml";`, and is
/// reached by `IUIService::NavigateTo<StartPageViewModel>(…)`.
class PageViewModelBase : public Ivra::Framework::UI::ViewModelBase {
  Q_OBJECT
  QML_ANONYMOUS
  IVRA_COMMAND(GoBackCommand, goBackCommand)

 public:
  /// Called when the page is shown. A failure of this or of `OnNavigatedFrom` is logged.
  virtual void OnNavigatedTo() {}
  virtual void OnNavigatedFrom() {}

  /// Called when the user presses a Back key. By default the window goes back.
  virtual void OnBackRequested();

  /// Called when the user wants to close the window. A page that answers false closes it itself, once it is ready.
  virtual bool OnCloseRequested() { return true; }

  /// Called when something that was opened from outside waits for another page. One that can be left goes back.
  virtual void OnPageWanted() {}

  /// Whether this is a waiting screen.
  virtual bool IsTransient() const { return false; }
  /// Whether going back may lead here again.
  virtual bool IsWayBack() const { return !IsTransient(); }
};

}  // namespace Ivra::Framework::UI

namespace Ivra {
using Framework::UI::PageViewModelBase;
}
