#pragma once
#include "Ivra.Core/Universes/UniverseSelector.h"
#include "Ivra.Framework/Core/Async/TaskSource.h"
#include "Ivra.Sdk/Project/IWorkspaceItemInstance.h"
#include "Ivra.UI/Pages/Start/Projects/ProjectListViewModel.h"
#include "Ivra.UI/Pages/Start/Universes/UniverseListViewModel.h"

namespace Ivra::UI {

/// One entry of the list of sources, with all that the page shows while it is selected.
class SourceViewModel : public Ivra::Framework::UI::ViewModelBase, public Sdk::ISourceViewModel {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("The start page makes it.")
  Q_PROPERTY(Ivra::UI::UniverseListViewModel* universes READ universesForQml CONSTANT)
  IVRA_COMPUTED_PROPERTY(QString, Name, name)
  IVRA_COMPUTED_PROPERTY(QString, Details, details)
  IVRA_COMPUTED_PROPERTY(QString, OriginIcon, originIcon)

  IVRA_COMPUTED_PROPERTY(bool, Loading, loading)
  /// Empty while all is well. An error ends all loading, until the next refresh.
  IVRA_READONLY_PROPERTY(QString, LoadingErrorInfo, loadingErrorInfo)
  IVRA_READONLY_PROPERTY(QString, LoadingErrorDetails, loadingErrorDetails)
  IVRA_COMMAND(RefreshSourceCommand, refreshSourceCommand)
  /// What it shows may be old until the user signs in. A refresh asks for that.
  IVRA_COMPUTED_PROPERTY(bool, NeedsSignIn, needsSignIn)
  IVRA_COMMAND(CopyErrorDetailsCommand, copyErrorDetailsCommand)

  IVRA_COMMAND(NewEmptyProjectCommand, newEmptyProjectCommand)
  IVRA_COMPUTED_PROPERTY(bool, CanCreateUniverse, canCreateUniverse)
  IVRA_COMMAND(EditNewUniverseCommand, editNewUniverseCommand)
  /// For a source without universes. May be empty.
  IVRA_COMPUTED_PROPERTY(QString, WhereUniversesGo, whereUniversesGo)
  IVRA_COMPUTED_PROPERTY(bool, ShowDemoContentMessage, showDemoContentMessage)
  IVRA_COMMAND(InstallDemoContentCommand, installDemoContentCommand)

 public:
  using Source = std::shared_ptr<IUniverseSource>;

  /// `visit` stops when the page is left.
  static std::shared_ptr<SourceViewModel> Create(std::stop_token visit, Source source);
  /// It loads nothing before `SetReady`.
  explicit SourceViewModel(std::stop_token visit);
  void Cleanup() override;

  // The entry (SourceViewModel.cpp).

  /// The user's documents share their entry with the samples. They are its main source, whichever comes first.
  void AddSource(Source source);
  void SetReady() { _ready.SetResult(); }
  /// Null while it has none.
  Source MainSource() const { return _sources.empty() ? nullptr : _sources.front(); }
  bool ContainsSource(const QString& uid) const;
  QString ToString() const;
  bool IsSelected() const { return _isSelected; }
  /// Only the selected source has its settings, colours and background applied.
  void SetSelected(bool isSelected);

  Q_INVOKABLE QVariantList MenuEntries();
  RelayCommand* RemoveSourceCommand();
  RelayCommand* ShareSourceCommand();

  // What it holds (SourceLoading.cpp).

  /// Each runs once, after the one before it, and never fails.
  Task<> EnsureSettingsAndMetadataAsync() { return _settingsStage.Run.GetAsync(); }
  Task<> EnsureUniversesLoadedAsync() { return _universesStage.Run.GetAsync(); }
  Task<> EnsureProjectsLoadedAsync() { return _projectsStage.Run.GetAsync(); }
  bool LoadingError() const { return !LoadingErrorInfo().isEmpty(); }
  bool HasUniverses() const { return _universesStage.IsDone && !LoadingError(); }
  bool HasProjects() const { return _projectsStage.IsDone && !(LoadingError() && _projects->IsEmpty()); }
  /// Forgets all, also the loads under way, and loads it again.
  Task<> RefreshCoreAsync();
  /// Whether its folder is away may change at any time. What has come back is loaded.
  Task<> LookForFolderAsync();
  Event<> Refreshed;

  const std::shared_ptr<UniverseListViewModel>& Universes() const { return _universes; }
  const std::shared_ptr<ProjectListViewModel>& Projects() const { return _projects; }
  /// Its settings do, also while the rest of it is away.
  bool MakesKiosk() const;
  /// Each may be null.
  const std::shared_ptr<const Core::MetadataContainer>& Metadata() const { return _content.Metadata; }
  const std::shared_ptr<Core::UniverseSelector>& UniverseSelector() const { return _content.Selector; }
  const Sdk::WorkspaceItemInstances& StandbyInstances() const { return _content.Standby; }

  Theme SourceTheme() const override { return MainSource() ? MainSource()->Theme() : Theme(); }
  std::vector<std::shared_ptr<Sdk::ISourceUniverseActionViewModel>> UniverseEntries() const override;

 protected:
  virtual void OnSelectedChanged() {}
  virtual RelayCommand* makeRefreshCommand();
  void OnLoadingChanged() { RaiseAllPropertyChanged(); }

 private:
  using Step = Task<> (SourceViewModel::*)(std::stop_token);
  struct Stage {
    Stage(SourceViewModel& owner, Step step, const char* errorKey);
    AsyncLazy<void> Run;
    bool IsRunning = false;
    bool IsDone = false;
  };
  struct Content {
    std::shared_ptr<Core::MetadataContainer> Settings;
    std::shared_ptr<const Core::MetadataContainer> Metadata;
    std::shared_ptr<Framework::IIvraFolder> Folder;
    std::shared_ptr<Framework::IIvraFile> Background;
    std::shared_ptr<Core::UniverseSelector> Selector;
    Sdk::WorkspaceItemInstances Standby;
    UniverseListViewModel::UniverseInfos Universes;
  };

  UniverseListViewModel* universesForQml() const { return _universes.get(); }
  UniverseOrigin origin() const { return MainSource() ? MainSource()->Origin() : UniverseOrigin::Local; }
  bool canRemoveSource() const { return origin() != UniverseOrigin::Local && origin() != UniverseOrigin::Samples; }
  UIActionDetails identification() const;

  Task<> runStageAsync(Stage& stage, Step step, const char* errorKey);
  Task<> initializeSettingsAndMetadataAsync(std::stop_token run);
  Task<> initializeUniverseSelectorAsync(std::stop_token run);
  Task<> initializeStandbyAsync(std::stop_token run);
  Task<> initializeUniversesAsync(std::stop_token run);
  Task<> initializeProjectsAsync(std::stop_token run);
  void applyIfSelected();

  const std::stop_token _visit;
  std::vector<Source> _sources;
  bool _isSelected = false;
  enum class Place { Silent, Away, Empty, Filled } _place = Place::Filled;
  TaskSource<> _ready;
  LatestRun _loads;
  std::stop_token _run = _loads.Restart();
  Stage _settingsStage{*this, &SourceViewModel::initializeSettingsAndMetadataAsync, "Source.Error.Settings"};
  Stage _universesStage{*this, &SourceViewModel::initializeUniversesAsync, "Source.Error.Universes"};
  Stage _projectsStage{*this, &SourceViewModel::initializeProjectsAsync, "Source.Error.Projects"};
  Content _content;
  const std::shared_ptr<UniverseListViewModel> _universes = MakeShared<UniverseListViewModel>(_visit);
  const std::shared_ptr<ProjectListViewModel> _projects = MakeShared<ProjectListViewModel>(_visit);
  Subscription _damageNotice;
  Subscriptions _subscriptions;
};

}  // namespace Ivra::UI
