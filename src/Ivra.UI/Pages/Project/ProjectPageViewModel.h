#pragma once
#include "Ivra.Framework/UI/ViewModels/PageViewModelBase.h"
#include "Ivra.UI/Controls/Board/Board.h"
#include "Ivra.UI/Controls/Standby/StandbyViewModel.h"
#include "Ivra.UI/Pages/Project/BottomBar/BottomBarViewModel.h"
#include "Ivra.UI/Pages/Project/Internal/Shortcuts.h"
#include "Ivra.UI/Pages/Project/ProjectBackgroundViewModel.h"
#include "Ivra.UI/Pages/Project/RequestCloseResult.h"
#include "Ivra.UI/Pages/Project/SideBar/SideBarViewModel.h"
#include "Ivra.UI/Services/Shell/AppActivation.h"

namespace Ivra::UI {

class DriveWatch;
class ProjectExit;

/// The page of the current project, which the loading page has prepared. It serves this one opening.
class ProjectPageViewModel : public Ivra::Framework::UI::PageViewModelBase, public IActivationHandlerPage {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("Navigation makes it.")
  Q_PROPERTY(Ivra::UI::ProjectBackgroundViewModel* background READ Background CONSTANT)
  Q_PROPERTY(Ivra::UI::BottomBarViewModel* bottomBar READ BottomBar CONSTANT)
  Q_PROPERTY(Ivra::UI::SideBarViewModel* leftBar READ LeftBar CONSTANT)
  Q_PROPERTY(Ivra::UI::SideBarViewModel* rightBar READ RightBar CONSTANT)
  Q_PROPERTY(Ivra::UI::StandbyViewModel* standby READ Standby CONSTANT)
  IVRA_READONLY_PROPERTY(Ivra::UI::BoardSource, Workspace, workspace)

  /// A studio keys the board's ground out: it has one colour then, and the bar none.
  IVRA_READONLY_PROPERTY(bool, HasChromakey, hasChromakey, false)
  IVRA_READONLY_PROPERTY(QColor, ChromakeyColor, chromakeyColor)
  /// What stands out against the ground.
  IVRA_READONLY_PROPERTY(QColor, HilightColor, hilightColor)

  IVRA_READONLY_PROPERTY(bool, Kiosk, kiosk)
  /// False for a kiosk's own project, which has no side bars and no way out.
  IVRA_READONLY_PROPERTY(bool, CanGoBackToStartPage, canGoBackToStartPage)

  /// How far the items have been prepared in the background, from 0 to 1, while `ItemPreparation` holds.
  IVRA_READONLY_PROPERTY(bool, ItemPreparation, itemPreparation, false)
  IVRA_READONLY_PROPERTY(double, ItemPreparationProgress, itemPreparationProgress, 0)
  IVRA_READONLY_PROPERTY(bool, ExportInProgress, exportInProgress, false)
  IVRA_READONLY_PROPERTY(bool, ShowDebug, showDebug, false)
  IVRA_READONLY_PROPERTY(QString, DebugCounters, debugCounters)

  IVRA_COMMAND(RefreshUniverseCommand, refreshUniverseCommand)
  IVRA_COMMAND(SettingsCommand, settingsCommand)
  IVRA_COMMAND(ShareFavoritesCommand, shareFavoritesCommand)

 public:
  static constexpr auto View = "qrc:/Ivra/UI/Pages/Project/ProjectPage.qml";

  ProjectPageViewModel();
  ~ProjectPageViewModel() override;

  const std::shared_ptr<IProject>& Project() const { return _project; }
  ProjectBackgroundViewModel* Background() const { return _background.get(); }
  BottomBarViewModel* BottomBar() const { return _bottomBar.get(); }
  SideBarViewModel* LeftBar() const { return _leftBar.get(); }
  SideBarViewModel* RightBar() const { return _rightBar.get(); }
  StandbyViewModel* Standby() const { return _standby.get(); }

  void OnNavigatedTo() override;
  void OnNavigatedFrom() override;
  void Cleanup() override;

  // A project is left only by closing it.
  bool IsWayBack() const override { return false; }
  void OnBackRequested() override {}
  bool OnCloseRequested() override;
  Task<> HandleActivationAsync(std::shared_ptr<IAppActivation> activation) override;
  /// Asks about unsaved work. `activation` may be null. While the page is being left already, it gives `Canceled`.
  Task<RequestCloseResult> RequestCloseProjectAsync(std::shared_ptr<IAppActivation> activation, bool goBack);
  /// Drops all work unasked.
  void ResetProject();

  Task<> PasteClipboardAsync();
  /// Imports files, or a picture of a web page, around that place, in fractions of the page, as if they had been
  /// pasted. `png` and `html` are that picture, as far as the browser offers it. Links are left alone: pages let theirs
  /// be dragged by accident.
  Q_INVOKABLE void Drop(const QList<QUrl>& dropped, const QByteArray& png, const QString& html, QPointF place);
  Q_INVOKABLE void OnKeyDown(int key, bool withControl) { _shortcuts.OnKeyDown(key, withControl); }
  Q_INVOKABLE void OnKeyUp(int key, bool withControl);

 private:
  void initialize();
  void followApplication();
  void onItemPreparation(const QString& message, std::optional<double> fraction);
  Task<> closeWindowAsync();
  Task<> refreshUniverseAsync();
  Task<> openSettingsAsync();
  void toggleDebug();

  const std::shared_ptr<IProject> _project;
  const std::shared_ptr<ProjectExit> _exit;
  const std::shared_ptr<ProjectBackgroundViewModel> _background;
  const std::shared_ptr<BottomBarViewModel> _bottomBar;
  std::shared_ptr<SideBarViewModel> _leftBar;
  std::shared_ptr<SideBarViewModel> _rightBar;
  const std::shared_ptr<StandbyViewModel> _standby =
      MakeShared<StandbyViewModel>([this] { return _project->StandbyItemInstances(); });
  std::unique_ptr<DriveWatch> _driveWatch;
  Shortcuts _shortcuts;
  LatestRun _preparation;
  Subscription _counting;
  Subscriptions _subscriptions;
};

}  // namespace Ivra::UI
