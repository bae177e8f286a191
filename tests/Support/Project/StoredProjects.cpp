#include "Support/Project/StoredProjects.h"

#include "Ivra.Core/Resources/ResourceService.h"
#include "Ivra.Core/Sources/ItemIntegratedSource.h"
#include "Ivra.Framework/Core/Ioc.h"
#include "Ivra.Sdk/Items/ItemExtensionInfo.h"
#include "Support/FakeUI.h"
#include "Support/Project/LentEnvironment.h"
#include "Support/Waiting.h"

namespace Ivra::Testing {
namespace {

struct StoredPaper final : Sdk::IItemExtension, Sdk::IPluginItemExtension {};

template <class Extension>
void declare(const QString& id, const QString& fileType) {
  const auto kind = std::make_shared<Sdk::ItemExtensionInfo>();
  kind->Id = id;
  kind->CanBeATemplate = true;
  kind->SetExtension<Extension>();
  kind->AddIdentifier(ResourceStoreType::File, {fileType});
  Resolve<ResourceService>()->RegisterItemExtension(kind);
}

}  // namespace

StoredProjects::StoredProjects() {
  Ioc& ioc = Ioc::Instance();
  ioc.Clear();
  ioc.Register<ResourceService>();
  FakeUI::Install();
  declare<Sdk::IItemExtension>("Test.Document", "doc");
  declare<StoredPaper>(PaperKind, "paper");

  Files.Write("source/Sales/a.doc");
  Files.Write("source/Sales/b.doc");
  Source = MakeShared<LocalUniverseSource>(nullptr, Files.Folder("source"), UniverseOrigin::Local,
                                           UniverseSourceNames{.Name = "Documents"}, [this] { return Settings; });
  Universe = WaitFor(Source->GetUniverseAsync("Sales"));
  Storage = newStorage();
}

std::shared_ptr<AppStorageService> StoredProjects::newStorage() {
  return MakeShared<AppStorageService>([this] { return Settings; }, Files / "installed", Files / "installed");
}

void StoredProjects::Open(const ProjectInfo& project) {
  if (Current) Close();
  Current = Project::Create(ToDescription(project), LentEnvironment(), OpenWith);
  WaitFor(Storage->PrepareCurrentProjectAsync(Current));
  WaitFor(Current->InitializeAsync());
  WaitFor(Storage->LoadCurrentProjectStateAsync(Current));
  if (!project.IsCrashed) Current->MarkUnmodified();
}

void StoredProjects::Close() {
  if (const auto project = std::exchange(Current, {})) WaitFor(project->CloseAsync());
  WaitFor(Storage->ClearCurrentProjectAsync());
  Settle();
}

std::shared_ptr<WorkspaceItemInstance> StoredProjects::Show(const QString& path, JsonObject data) {
  const auto item = Current->TryFindItem({.Origin = ItemRelativeOriginType::Universe, .RelativePath = path});
  if (!item) throw ArgumentException("The universe has no " + path);
  return Current->CreateWorkspaceInstance(item, {}, {.Data = std::move(data)});
}

std::shared_ptr<WorkspaceItemInstance> StoredProjects::ShowPaper(JsonObject data) {
  const MetadataContainer metadata(JsonObject{{"format", "A4"}});
  const auto item = Current->GetOrCreatePluginItem<StoredPaper>("sheet", {}, &metadata);
  return Current->CreateWorkspaceInstance(item, {}, {.Data = std::move(data)});
}

void StoredProjects::Import(const QString& name, const QByteArray& contents) {
  place(Current->Imported().CreateFileImportItem(FileAt(Files.Write("incoming/" + name, contents))));
}

void StoredProjects::Capture(const QByteArray& contents) {
  place(Current->Captures().CreateFileCaptureItem(FileAt(Files.Write("incoming/shot.doc", contents)), "Shot"));
}

void StoredProjects::place(const std::shared_ptr<Item>& imported) {
  WaitFor(imported->EnsureLoadedAsync());
  Current->CreateWorkspaceInstance(imported);
}

std::shared_ptr<IProjectFileInfo> StoredProjects::SaveAs(const QString& name, ProjectStore store) {
  return WaitFor(Storage->SaveProjectAsync(Current, {.Store = store, .NewName = name}));
}

void StoredProjects::BackUp() {
  WaitFor(Storage->MarkCurrentProjectAsSafeAsync(Current));
  WaitFor(Storage->WriteCurrentProjectStateAsync(Current));
}

void StoredProjects::Crash() {
  Settle();
  Current.reset();
  Storage = newStorage();
  Settle();
}

void StoredProjects::Open(const std::shared_ptr<IProjectFileInfo>& file) { Open(WaitFor(file->GetProjectAsync())); }

std::shared_ptr<IProjectFileInfo> StoredProjects::Save() { return WaitFor(Storage->SaveProjectAsync(Current)); }

std::optional<ProjectInfo> StoredProjects::Recover() { return WaitFor(Storage->RecoverLastProjectAsync(Finder())); }

std::vector<std::shared_ptr<IProjectFileInfo>> StoredProjects::List() const {
  return WaitFor(Universe->GetProjectFilesAsync());
}

FindUniverse StoredProjects::Finder() const {
  return [source = Source](const QString& uid) { return source->GetUniverseAsync(uid.section(u'/', 2)); };
}

ProjectInfo StoredProjects::ReadExternal(const FilePath& package) const {
  return WaitFor(Storage->ReadExternalPackageAsync(FileAt(package), Finder()));
}

}  // namespace Ivra::Testing
