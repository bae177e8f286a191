#include "Ivra.UI/Pages/Project/SaveDialog/SaveDialogViewModel.h"

#include "Ivra.Core.UI/Services/App/Saving.h"
#include "Ivra.Core.UI/Services/Sources/UniverseService.h"
#include "Ivra.Core/Metadata/ProjectDataKeys.h"
#include "Ivra.Framework/Core/Text/Glyphs.h"
#include "Ivra.Framework/Services/Res.h"

namespace Ivra::UI {
namespace {

using enum UniverseOrigin;

bool isSharedMode() { return Resolve<ISettings>()->IsSharedMode(); }

QString iconOf(UniverseOrigin origin) {
  if (origin == Samples) return Glyphs::Samples;
  if (origin == RemovableDevice) return Glyphs::RemovableDrive;
  return origin == CloudProvider ? Glyphs::Cloud : Glyphs::Folder;
}

}  // namespace

ProjectDestinationViewModel::ProjectDestinationViewModel(std::shared_ptr<IUniverseSource> source, ProjectStore store)
    : Model(std::move(source)), Local(Model->ReadOnly() || store == ProjectStore::Local) {
  const QString place = Model->Origin() == CustomUserLocalLocation ? Model->Description() : Model->Category();
  SetName(Model->Name());
  SetDetails(Local ? Res::Get("ProjectPage.SaveDialog.SavedLocally") : place);
  SetStoreIcon(Local ? Glyphs::ThisDevice : iconOf(Model->Origin()));
}

SaveDialogViewModel::SaveDialogViewModel(const std::shared_ptr<IProject>& project, ProjectStore store,
                                         bool warnRecycleBin)
    : _universe(project->UniverseInfo()), _store(store) {
  SetName(project->Data().GetValue(Core::ProjectDataKeys::ProjectName,
                                   project->Name().isEmpty() ? Res::Get("Project") : project->Name()));
  SetInfosTitle(project->UniverseMetadata().GetValue("save.infos.title", ""));
  SetInfosContent(project->UniverseMetadata().GetValue("save.infos.content", ""));
  if (warnRecycleBin) SetWarningMessage(Res::Get("ProjectPage.Dialogs.WarningRecycleBin"));

  const auto universes = Resolve<UniverseService>();
  QStringList names;
  for (const StorageProviderInfo& cloud : universes->GetSourceProviders())
    for (const auto& command : cloud.Provider->AddSourceCommands()) {
      if (!command.CanExecute) continue;
      names << command.Name;
      _addSource.push_back(command.ExecuteAsync);
    }
  SetAddSourceNames(names);

  // On a shared computer nobody's work stays behind. A sample's universe goes along, which it cannot into a cloud.
  const bool isSample = _universe->Source()->Origin() == Samples;
  const auto isOffered = [isSample, isShared = isSharedMode()](const auto& source) {
    if (isSample && source->Origin() == CloudProvider) return false;
    return isShared ? !source->ReadOnly() : source->Origin() != Samples;
  };
  const auto describe = [store](const auto& source) { return MakeShared<ProjectDestinationViewModel>(source, store); };
  _destinations.Follow(universes->Sources(), describe, isOffered);
  connect(&_destinations, &Framework::UI::ViewModelListModel::countChanged, this,
          &SaveDialogViewModel::populateAndSelectDefault);
  for (const auto input : {&SaveDialogViewModel::nameChanged, &SaveDialogViewModel::destinationChanged})
    _subscriptions += RegisterPropertyChanged(input, [this] { update(); });
}

Task<> SaveDialogViewModel::InitSourcesAsync() {
  const auto self = SharedFrom(this);
  const std::exception_ptr failure = co_await FailureOf(Resolve<UniverseService>()->EnsureSourcesLoadedAsync());
  SetLoading(false);
  populateAndSelectDefault();
  if (failure) std::rethrow_exception(failure);
}

void SaveDialogViewModel::Save() {
  if (!CanSave()) return;
  _chosen = SharedFrom(Destination());
  Close(DialogResult::Primary);
}

void SaveDialogViewModel::SaveHere() {
  if (!CanSaveHere()) return;
  _chosen = MakeShared<ProjectDestinationViewModel>(_universe->Source(), ProjectStore::Local);
  Close(DialogResult::Primary);
}

ProjectSaveOptions SaveDialogViewModel::GetOptions() const {
  return {Name().trimmed(), _chosen->Model, _chosen->Local ? ProjectStore::Local : _store};
}

RelayCommand* SaveDialogViewModel::AddSourceCommand() {
  return GetCheckCommand<int>("SaveDialog.AddLocation", [this](int index) { return addSourceAsync(index); });
}

Task<> SaveDialogViewModel::addSourceAsync(int index) {
  const auto self = SharedFrom(this);
  QStringList known;
  for (const Entry& entry : _destinations.Snapshot()) known << entry->Model->UId();
  co_await InvokeAsync(_addSource.at(index));
  auto* const added = first([&](const auto& source) { return !known.contains(source.UId()); });
  if (added && CanChooseDestination()) SetDestination(added);
}

void SaveDialogViewModel::populateAndSelectDefault() {
  const auto of = [this](UniverseOrigin wanted) {
    return first([wanted](const auto& source) { return source.Origin() == wanted; });
  };
  ProjectDestinationViewModel* choice = _destinations.IndexOf(Destination()) >= 0 ? Destination() : origin();
  if (!choice && !Loading() && !needOrigin()) {
    choice = of(isSharedMode() ? RemovableDevice : Local);
    if (!choice && isSharedMode() && _universe->IsEmpty())
      choice = first([](const auto& source) { return source.Origin() != Local; });
  }
  SetDestination(choice);
  update();
}

void SaveDialogViewModel::update() {
  SetCanChooseDestination(_store != ProjectStore::Local && !needOrigin() && mayGoElsewhere());
  SetFixedDestination(Destination() && !CanChooseDestination());
  SetCanSave(Destination() && !Name().trimmed().isEmpty());
  SetCanSaveHere((needOrigin() || goesToCloud()) && !isSharedMode() && !Name().trimmed().isEmpty());
  if (needAny())
    SetRequest(Res::Get("ProjectPage.SaveDialog.RequestAddSource"));
  else if (needOrigin())
    SetRequest(Res::Get("ProjectPage.SaveDialog.InsertUniverseUSB"));
  else
    SetRequest(Loading() || Destination() ? QString() : Res::Get("ProjectPage.SaveDialog.InsertUSB"));
}

ProjectDestinationViewModel* SaveDialogViewModel::first(
    const std::function<bool(const IUniverseSource&)>& matches) const {
  for (const Entry& entry : _destinations.Snapshot())
    if (matches(*entry->Model)) return entry.get();
  return nullptr;
}

ProjectDestinationViewModel* SaveDialogViewModel::origin() const {
  return first([this](const auto& source) { return source.UId() == _universe->Source()->UId(); });
}

bool SaveDialogViewModel::mayGoElsewhere() const {
  return _universe->IsEmpty() || _universe->Source()->Origin() == Samples;
}

bool SaveDialogViewModel::needAny() const {
  return !Loading() && !needOrigin() && mayGoElsewhere() && _destinations.IsEmpty();
}

bool SaveDialogViewModel::needOrigin() const {
  return !Loading() && _universe->Source()->Origin() == RemovableDevice && !origin();
}

bool SaveDialogViewModel::goesToCloud() const {
  return FixedDestination() && !Destination()->Local && Destination()->Model->Origin() == CloudProvider;
}

}  // namespace Ivra::UI
