#pragma once
#include "Ivra.Framework/Core/Colors/Theme.h"
#include "Ivra.Framework/Imaging/PictureSource.h"
#include "Ivra.Framework/UI/Lists/ObservableCollectionMapper.h"
#include "Ivra.Framework/UI/Navigation/PageStack.h"
#include "Ivra.UI/Services/Dialogs/DialogService.h"
#include "Ivra.UI/Services/Logging/LogEntry.h"
#include "Ivra.UI/Services/Shell/AppActivation.h"
#include "Ivra.UI/Services/Shell/NoticeService.h"

namespace Ivra::UI {

class LogEntryViewModel : public Ivra::Framework::ObservableObject {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("The shell makes it.")
  IVRA_READONLY_PROPERTY(QString, Text, text)
  IVRA_READONLY_PROPERTY(bool, IsWarning, isWarning)
  IVRA_READONLY_PROPERTY(bool, IsError, isError)

 public:
  explicit LogEntryViewModel(const LogEntry& entry);
};

/// What the window holds: background, pages, a notification, dialogs and the log viewer.
class ShellViewModel : public Ivra::Framework::ObservableObject {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("The UI service makes it.")
  Q_PROPERTY(Ivra::Framework::UI::PageStack* pages READ NavigationFrame CONSTANT)
  Q_PROPERTY(Ivra::UI::DialogService* dialogs READ Dialogs CONSTANT)
  Q_PROPERTY(Ivra::UI::NoticeService* notices READ Notices CONSTANT)
  IVRA_PROPERTY(Ivra::Framework::Theme, CurrentTheme, currentTheme)
  /// Empty for the default background.
  IVRA_READONLY_PROPERTY(Ivra::Framework::PictureSource, Background, background)
  /// Lies over the page and fills the window. Without an address there is none.
  IVRA_PROPERTY(Ivra::Framework::UI::HostedView, Notification, notification)
  /// Its visitors get no way out of full screen.
  IVRA_PROPERTY(bool, IsKiosk, isKiosk, false)
  IVRA_PROPERTY(bool, DisplayLogs, displayLogs, false)
  /// Follows the log only while it is displayed.
  IVRA_LIST(lastLogs)

 public:
  ShellViewModel(std::shared_ptr<DialogService> dialogs, std::shared_ptr<NoticeService> notices);

  PageStack* NavigationFrame() { return &_pages; }
  DialogService* Dialogs() const { return _dialogs.get(); }
  NoticeService* Notices() const { return _notices.get(); }

  const std::shared_ptr<Framework::IIvraFile>& AppBackground() const { return _appBackground; }
  void SetAppBackground(std::shared_ptr<Framework::IIvraFile> file);

  /// Keeps the latest activation, and offers it to each page until one takes it.
  void OnActivation(std::shared_ptr<IAppActivation> activation);
  /// A Back key: the topmost dialog gets it, else the page.
  void OnBackRequested();
  /// Whether the page lets the window close now.
  bool OnCloseRequested();
  Q_INVOKABLE void ToggleFullscreen();

 private:
  Task<> dispatchActivationOnCurrentPageAsync();
  void followLog();

  const std::shared_ptr<DialogService> _dialogs;
  const std::shared_ptr<NoticeService> _notices;
  PageStack _pages{this};
  std::shared_ptr<Framework::IIvraFile> _appBackground;
  std::shared_ptr<IAppActivation> _pendingActivation;
  ObservableCollectionMapper<LogEntry, LogEntryViewModel> _lastLogs;
  Subscriptions _subscriptions;
};

}  // namespace Ivra::UI
