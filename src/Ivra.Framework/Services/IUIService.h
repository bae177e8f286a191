#pragma once
#include <QSize>

#include "Ivra.Framework/Core/Colors/Theme.h"
#include "Ivra.Framework/Core/Event.h"
#include "Ivra.Framework/Services/Page.h"

namespace Ivra::Framework {

class IIvraFile;

enum class ApplicationTheme { Light, Dark };

/// The application's window, for everybody who is not a view. What covers it is `IDialogService`.
class IUIService {
 public:
  virtual ~IUIService() = default;

  /// No way of navigating throws: a page that cannot be made is logged, and the current one stays.
  virtual void NavigateTo(Page page) = 0;
  virtual void GoBack() = 0;
  /// Returns to the latest visit of that page. Without one, keeps only the oldest way back and navigates there.
  virtual void GoBackTo(Page page) = 0;

  template <class ViewModel, class... Parameters>
  void NavigateTo(Parameters... parameters) {
    NavigateTo(Page::Of<ViewModel>(std::move(parameters)...));
  }
  template <class ViewModel>
  void GoBackTo() {
    GoBackTo(Page::Of<ViewModel>());
  }

  /// The view-model of the page that is shown; null before the first.
  virtual std::shared_ptr<QObject> CurrentPage() const = 0;

  /// In device pixels.
  virtual QSize ScreenSize() const = 0;

  virtual bool IsFullscreen() const = 0;
  /// Both are remembered for the next start. False where there is no window, or nothing to leave.
  virtual bool TryEnterFullscreen() = 0;
  virtual bool LeaveFullscreen() = 0;

  /// The picture behind all pages, and the colours of all controls. Null is the default background.
  virtual void UpdateShellBackgroundImage(std::shared_ptr<IIvraFile> background, Theme theme = {}) = 0;
  virtual std::shared_ptr<IIvraFile> AppBackground() const = 0;
  virtual Theme CurrentTheme() const = 0;

  /// Whether a dialog, menu or flyout is open.
  virtual bool HasOpenPopups() const = 0;

  /// The desktop's choice at start-up. The application's own look does not follow it.
  virtual ApplicationTheme SystemTheme() const = 0;

  Event<> Navigated;
  Event<QSize> FrameSizeChanged;
};

}  // namespace Ivra::Framework

namespace Ivra {
using Framework::IUIService;
}
