#pragma once
#include "Ivra.Framework/UI/Lists/ObservableCollectionMapper.h"
#include "Ivra.Framework/UI/ViewModels/DialogViewModelBase.h"
#include "Ivra.Sdk/Project/IProject.h"
#include "Ivra.Sdk/Universes/IProjectFileInfo.h"
#include "Ivra.Sdk/Universes/IUniverseSource.h"

namespace Ivra::Core::UI {
struct ProjectSaveOptions;
}

namespace Ivra::UI {

/// A place in which the project may be saved.
class ProjectDestinationViewModel final : public Ivra::Framework::ObservableObject {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("The save dialog makes it.")
  IVRA_READONLY_PROPERTY(QString, Name, name)
  IVRA_READONLY_PROPERTY(QString, Details, details)
  IVRA_READONLY_PROPERTY(QString, StoreIcon, storeIcon)

 public:
  ProjectDestinationViewModel(std::shared_ptr<IUniverseSource> source, ProjectStore store);

  const std::shared_ptr<IUniverseSource> Model;
  /// The project is kept on this computer instead: by the settings, or because the source cannot be written to.
  const bool Local;
};

/// Only a project of no universe, or of a sample, may go elsewhere than its universe is.
class SaveDialogViewModel final : public Ivra::Framework::UI::DialogViewModelBase {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("SaveDialog.h shows it.")
  IVRA_PROPERTY(QString, Name, name)
  IVRA_LIST(destinations)
  /// Null while there is none.
  IVRA_PROPERTY(Ivra::UI::ProjectDestinationViewModel*, Destination, destination, nullptr)
  IVRA_READONLY_PROPERTY(bool, Loading, loading, true)
  IVRA_READONLY_PROPERTY(bool, CanSave, canSave, false)
  IVRA_READONLY_PROPERTY(bool, CanChooseDestination, canChooseDestination, false)
  /// It is shown, and not offered for choice.
  IVRA_READONLY_PROPERTY(bool, FixedDestination, fixedDestination, false)
  /// For a project whose universe's drive is not there, or whose cloud may be out of reach.
  IVRA_READONLY_PROPERTY(bool, CanSaveHere, canSaveHere, false)
  /// What the user has to add or plug in first; else empty.
  IVRA_READONLY_PROPERTY(QString, Request, request)
  IVRA_READONLY_PROPERTY(QStringList, AddSourceNames, addSourceNames)
  /// Takes the index of one of those.
  IVRA_COMMAND(AddSourceCommand, addSourceCommand)
  /// Each may be empty. The first two are the universe's.
  IVRA_READONLY_PROPERTY(QString, InfosTitle, infosTitle)
  IVRA_READONLY_PROPERTY(QString, InfosContent, infosContent)
  IVRA_READONLY_PROPERTY(QString, WarningMessage, warningMessage)

 public:
  static constexpr auto View = "qrc:/Ivra/UI/Pages/Project/SaveDialog/SaveDialogView.qml";

  SaveDialogViewModel(const std::shared_ptr<IProject>& project, ProjectStore store, bool warnRecycleBin);

  Task<> InitSourcesAsync();
  Q_INVOKABLE void Save();
  /// On this computer, where the project belongs to its universe all the same.
  Q_INVOKABLE void SaveHere();
  /// What was chosen at `Save` or `SaveHere`.
  Core::UI::ProjectSaveOptions GetOptions() const;

 private:
  using Entry = std::shared_ptr<ProjectDestinationViewModel>;

  Task<> addSourceAsync(int index);
  void populateAndSelectDefault();
  void update();
  /// Null where none matches.
  ProjectDestinationViewModel* first(const std::function<bool(const IUniverseSource&)>& matches) const;
  ProjectDestinationViewModel* origin() const;
  bool mayGoElsewhere() const;
  bool needAny() const;
  bool needOrigin() const;
  bool goesToCloud() const;

  const std::shared_ptr<Sdk::IUniverseInfo> _universe;
  const ProjectStore _store;
  ObservableCollectionMapper<std::shared_ptr<IUniverseSource>, ProjectDestinationViewModel> _destinations;
  std::vector<std::function<Task<>()>> _addSource;
  Entry _chosen;
  Subscriptions _subscriptions;
};

}  // namespace Ivra::UI
