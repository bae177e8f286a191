#pragma once
#include "Ivra.Framework/UI/HostedView.h"
#include "Ivra.Framework/UI/ViewModels/PageViewModelBase.h"
#include "Ivra.Sdk/Settings/Settings.h"
#include "Ivra.UI/Controls/Standby/StandbyViewModel.h"
#include "Ivra.UI/Pages/Start/AccountPanelViewModel.h"
#include "Ivra.UI/Pages/Start/Sources/SourceViewModel.h"
#include "Ivra.UI/Services/Shell/AppActivation.h"
#include "Ivra.UI/Services/Shell/ILoadingPage.h"

namespace Ivra::UI {

/// The page on which the user arrives: it lists the sources, and of the selected one the universes or the projects.
class StartPageViewModel : public Ivra::Framework::UI::PageViewModelBase,
                           public IActivationHandlerPage,
                           public ILoadingPage {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("Navigation makes it.")
  IVRA_COMPUTED_PROPERTY(QString, AppTitle, appTitle)
  IVRA_COMPUTED_PROPERTY(QString, VersionNumber, versionNumber)
  IVRA_COMMAND(SettingsCommand, settingsCommand)
  Q_PROPERTY(Ivra::UI::AccountPanelViewModel* account READ Account CONSTANT)
  IVRA_COMMAND(AccountCommand, accountCommand)
  Q_PROPERTY(Ivra::UI::StandbyViewModel* standby READ Standby CONSTANT)

  // What the settings hide.
  IVRA_COMPUTED_PROPERTY(bool, AppLogoDisabled, appLogoDisabled)
  IVRA_COMPUTED_PROPERTY(bool, SourcesDisabled, sourcesDisabled)
  IVRA_COMPUTED_PROPERTY(bool, ShowSourcesPanel, showSourcesPanel)
  IVRA_COMPUTED_PROPERTY(bool, NewPanelDisabled, newPanelDisabled)
  IVRA_COMPUTED_PROPERTY(bool, OpenPanelDisabled, openPanelDisabled)
  IVRA_COMPUTED_PROPERTY(QString, NewPanelHeader, newPanelHeader)
  IVRA_COMPUTED_PROPERTY(bool, EmptyUniverseDisabled, emptyUniverseDisabled)
  IVRA_COMPUTED_PROPERTY(QString, DefaultEmptyUniverseName, defaultEmptyUniverseName)

  IVRA_LIST(sources)
  IVRA_READONLY_PROPERTY(bool, SourcesLoading, sourcesLoading, false)
  /// Never null.
  IVRA_COMPUTED_PROPERTY(Ivra::UI::SourceViewModel*, SelectedSource, selectedSource)

  /// The tab that the user wants, or else the one that the settings leave.
  IVRA_COMPUTED_PROPERTY(bool, IsOpenAction, isOpenAction)
  /// A `SortByEnum` and a `FilterAuthorEnum`. They hold for all sources.
  IVRA_PROPERTY(int, SortByIndex, sortByIndex, 0)
  IVRA_PROPERTY(int, AuthorIndex, authorIndex, 0)

  // Below the tabs stands one of these.
  /// The tiles of universes or of projects. Its view has a `page` too.
  IVRA_READONLY_PROPERTY(Ivra::Framework::UI::HostedView, Panel, panel)
  /// Another way to show the universes. It fills all beside the sources.
  IVRA_READONLY_PROPERTY(Ivra::Framework::UI::HostedView, Viewer, viewer)
  /// That the source is loading, or why it has failed.
  IVRA_READONLY_PROPERTY(Ivra::Framework::UI::HostedView, Status, status)
  /// In place of the refresh button, for a cloud with a local copy.
  IVRA_READONLY_PROPERTY(Ivra::Framework::UI::HostedView, UpdateButton, updateButton)
  /// The source has a viewer, which the user may exchange for the tiles.
  IVRA_COMPUTED_PROPERTY(bool, HasViewer, hasViewer)

 public:
  static constexpr auto View = "qrc:/Ivra/UI/Pages/Start/StartPage.qml";

  StartPageViewModel();
  void OnNavigatedTo() override;
  void OnNavigatedFrom() override;
  /// Leaves a category. The page itself has nowhere to go back to.
  void OnBackRequested() override;
  Task<> HandleActivationAsync(std::shared_ptr<IAppActivation> activation) override;
  /// Ends when the selected source has been read, as far as the chosen tab needs it.
  Task<> LoadedAsync() override;

  AccountPanelViewModel* Account() const { return _account.get(); }
  StandbyViewModel* Standby() const { return _standby.get(); }
  const ViewModelList<SourceViewModel>& Sources() const { return _sources; }
  /// Null is ignored.
  Q_INVOKABLE void Select(Ivra::UI::SourceViewModel* source);
  /// To a neighbour in the list, if there is one.
  Q_INVOKABLE void MoveToSource(int offset);
  Q_INVOKABLE void ForceShowSources();
  Q_INVOKABLE QVariantList AddSourceEntries();
  RelayCommand* AddLocalSourceCommand();

  Q_INVOKABLE void ChooseAction(bool isOpenAction);
  StartPageMode SourceStartPageMode() const;
  StartPageMode UserModeOrSourceMode() const;
  Q_INVOKABLE QVariantList ViewerEntries();
  Q_INVOKABLE void OnViewerFailed();

 private:
  using Entry = std::shared_ptr<SourceViewModel>;

  Task<> loadSourcesAsync(bool isBackFromProject);
  Task<> watchFoldersAsync();
  Task<> awaitKioskUniverseAsync(std::stop_token run);
  void followSources();
  Entry addSource(const SourceViewModel::Source& source, int place);
  void removeSource(const Entry& entry);
  /// Null where there is none.
  Entry entryOf(const QString& sourceUId) const;
  /// Selects it, on the tab "New".
  void present(const Entry& entry);
  void showSelected();
  void update();
  Framework::UI::HostedView makeViewer(StartPageMode mode);
  void show(const Framework::UI::HostedView& viewer);

  const std::shared_ptr<ISettings> _settings;
  const std::shared_ptr<AccountPanelViewModel> _account = MakeShared<AccountPanelViewModel>();
  std::stop_source _visit;
  ViewModelList<SourceViewModel> _sources;
  /// The documents with the samples.
  const Entry _defaultSource = MakeShared<SourceViewModel>(_visit.get_token());
  Entry _selected = _defaultSource;
  const std::shared_ptr<StandbyViewModel> _standby =
      MakeShared<StandbyViewModel>([this] { return _selected->StandbyInstances(); });
  /// Knows when whoever uses a shared computer has left it.
  IdleTimer _departure;
  TaskSource<> _sourcesLoaded;
  LatestRun _awaiting;
  bool _isKioskEmpty = false;  // When its universe was last looked for.
  bool _selectNextAddedSource = false;
  bool _forceShowSources = false;
  bool _wantsOpenAction = false;
  bool _wantsTiles = false;
  bool _lacksViewer = false;  // The selected source has none for the wanted mode, or it has failed.
  Subscription _viewerFailure;
  Subscriptions _followingSelected;
  Subscriptions _subscriptions;
};

}  // namespace Ivra::UI
