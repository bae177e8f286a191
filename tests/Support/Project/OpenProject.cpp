#include "Support/Project/OpenProject.h"

#include "Ivra.Core.UI/Storage/Projects/ProjectFileInfo.h"
#include "Ivra.Core.UI/Storage/Universes/UniverseInfo.h"
#include "Ivra.Core/Resources/ResourceService.h"
#include "Ivra.Framework/Core/Ioc.h"
#include "Support/CleanUp.h"
#include "Support/FakeUI.h"
#include "Support/Project/LentEnvironment.h"

namespace Ivra::Testing {
namespace {

std::array<Core::UI::ItemImportSourceBase*, 2> importSourcesOf(const Project& project) {
  return {&project.Imported(), &project.Captures()};
}

}  // namespace

OpenProject::OpenProject() {
  if (!Ioc::Instance().IsRegistered<ResourceService>()) Ioc::Instance().Register<ResourceService>();
  if (!Ioc::Instance().IsRegistered<IUIService>()) FakeUI::Install();
  Source = MakeShared<LocalUniverseSource>(nullptr, Files.Folder("source"), UniverseOrigin::Local,
                                           UniverseSourceNames{.Name = "Source"});
  Description.Universe = MakeShared<UniverseInfo>(Source, FolderAt(Files.MakeFolder("source/universe")));
}

OpenProject::~OpenProject() {
  CleanUp([this] { Close(); });
}

void OpenProject::Register(std::shared_ptr<const Sdk::ItemExtensionInfo> kind) {
  Resolve<ResourceService>()->RegisterItemExtension(std::move(kind));
}

FilePath OpenProject::Write(const QString& path, const QByteArray& contents) const {
  return Files.Write("source/universe/" + path, contents);
}

void OpenProject::Initialize() {
  Close();
  _project = Project::Create(Description, LentEnvironment(), Settings);
  for (auto* source : importSourcesOf(*_project))
    WaitFor(source->SetSessionFolderAsync(FolderAt(Files.MakeFolder("session"))));
  WaitFor(_project->InitializeAsync());
}

void OpenProject::Open() {
  Initialize();
  WaitFor(_project->PrepareWorkspaceAsync());
  _project->MarkUnmodified();
}

void OpenProject::Close() {
  if (const auto project = std::exchange(_project, {})) WaitFor(project->CloseAsync());
}

const std::shared_ptr<Project>& OpenProject::Get() {
  if (!_project) Open();
  return _project;
}

std::shared_ptr<Core::Item> OpenProject::Find(const QString& path) {
  if (auto item = Get()->TryFindItem({.Origin = Core::ItemRelativeOriginType::Universe, .RelativePath = path}))
    return item;
  throw ArgumentException("The universe has no " + path);
}

std::shared_ptr<Core::Item> OpenProject::MakeItem(std::shared_ptr<const Sdk::ItemExtensionInfo> kind,
                                                  JsonObject metadata) {
  const auto item = MakeShared<Core::Item>();
  item->Setup({.Id = kind->Id, .ExtensionInfo = kind});
  item->Metadata().Merge(MetadataContainer(std::move(metadata)), true);
  return item;
}

std::shared_ptr<WorkspaceItemInstance> OpenProject::Show(const std::shared_ptr<Core::Item>& item, JsonObject data) {
  const auto shown = Get()->CreateWorkspaceInstance(item, {}, {.Data = std::move(data)});
  WaitFor(shown->PrepareAsync());
  return shown;
}

void OpenProject::Save(const QString& folder, const std::function<void()>& meanwhile) {
  WaitFor(Get()->EnsureWorkspaceDataIsUpToDateAsync());
  const ProjectRevision revision = _project->TakeRevision();
  if (!Files.Has(folder)) {
    for (auto* source : importSourcesOf(*_project)) {
      const auto target = FolderAt(Files.MakeFolder(folder + '/' + source->Origin().Folder->Name()));
      for (const auto& item : source->Items()) WaitFor(item->Resource()->File()->CopyAsync(target));
    }
  }
  if (meanwhile) meanwhile();

  const auto file = MakeShared<ProjectFileInfo>(Description.Universe, ProjectStore::Universe,
                                                FileAt(Files.Write(folder + "/project.kova")), folder,
                                                IvraBasicProperties{.ItemDate = QDateTime({2024, 5, 17}, {10, 30})});
  WaitFor(_project->OnSavedAsync(revision, {.Name = "project", .File = file}));
  Description.ProjectFile = file;
  Description.IsNew = false;
}

}  // namespace Ivra::Testing
