#include "Ivra.Core.UI/Storage/AppStorageService.h"

#include "Ivra.Core.UI/Storage/DemoStore.h"
#include "Ivra.Core.UI/Storage/Internal/ProjectFolders.h"
#include "Ivra.Core.UI/Storage/StorageNames.h"
#include "Ivra.Core/Sources/ItemIntegratedSource.h"
#include "Ivra.Framework/Storage/IvraStoreService.h"

namespace Ivra::Core::UI {
namespace {

using namespace ProjectFolders;

Task<Folder> loadDefaultTemplatesAsync(FilePath builtIn) {
  try {
    co_return co_await FolderAt(builtIn)->GetFolderAsync("DefaultTemplates");
  } catch (const Exception&) {
    logger.Error("default templates not found", std::current_exception());
  }
  co_return nullptr;
}

bool isProjectsFolder(const IIvraStoreItem& item) {
  return item.Name().compare(StorageNames::ProjectsFolder, Qt::CaseInsensitive) == 0;
}

Task<> replaceAsync(std::shared_ptr<IIvraStoreItem> item, Folder destination, StoreProgressInfo progress) {
  ThrowIfStopped(progress.CancellationToken);
  if (const Folder folder = item->AsFolder()) {
    co_await folder->CopyAsync(destination, CreationCollisionOption::ReplaceExisting, progress.ForCopying(),
                               progress.CancellationToken);
  } else {
    progress.OnStoreItemOperation(item);
    co_await item->AsFile()->CopyAsync(destination, item->Name(), NameCollisionOption::ReplaceExisting);
  }
}

/// Replaces the universe piece by piece, so that the user's projects never leave their place.
Task<> reinstallAsync(Folder sample, Folder installed, StoreProgressInfo progress) {
  for (const auto& item : co_await sample->GetItemsAsync())
    if (!isProjectsFolder(*item)) co_await replaceAsync(item, installed, progress);
  for (const auto& item : co_await installed->GetItemsAsync())
    if (!isProjectsFolder(*item) && !co_await sample->TryGetItemAsync(item->Name())) co_await item->DeleteAsync();

  const Folder sampleProjects = co_await sample->TryGetFolderAsync(StorageNames::ProjectsFolder);
  if (!sampleProjects) co_return;
  const Folder projects = co_await installed->GetOrCreateFolderAsync(StorageNames::ProjectsFolder);
  for (const auto& project : co_await sampleProjects->GetItemsAsync())
    if (!co_await projects->TryGetItemAsync(project->Name())) co_await replaceAsync(project, projects, progress);
}

}  // namespace

AppStorageService::AppStorageService(ReadStorageSettings settings, FilePath builtIn, FilePath installed)
    : _settings(settings),
      _installed(installed),
      _templates(MakeShared<ItemIntegratedSource>(std::bind_front(loadDefaultTemplatesAsync, builtIn),
                                                  [settings] { return settings().DisableIntegratedToolbox; })) {}

Task<> AppStorageService::PopulateDefaultTemplatesItemsSourceAsync() { return _templates->EnsureInitializedAsync(); }

Task<Folder> AppStorageService::GetPackageDemoContentsRootFolderAsync(QString language) {
  try {
    const Folder all = co_await FolderAt(_installed)->GetFolderAsync("DemoContents");
    if (Folder own = co_await all->TryGetFolderAsync(language)) co_return own;
    logger.Info("Demo content not found for language '" + language + "', using 'en'");
    co_return co_await all->TryGetFolderAsync("en");
  } catch (const Exception&) {
    logger.Error("Demo content not found", std::current_exception());
  }
  co_return nullptr;
}

Task<> AppStorageService::ExtractSampleUniversesAsync(Folder demoFolder, std::shared_ptr<IUniverseSource> source,
                                                      StoreProgressInfo progress) {
  DemoStore demos;
  demos.Clear();
  const Folder root = co_await source->GetOrCreateFolderAsync();
  const std::vector<Folder> samples = co_await demoFolder->GetFoldersAsync();

  for (size_t i = 0; i < samples.size(); ++i) {
    const QString name = samples[i]->Name();
    progress.Report(name, static_cast<double>(i) / static_cast<double>(samples.size()));
    const Folder installed = co_await root->TryGetFolderAsync(name);
    co_await (installed ? reinstallAsync(samples[i], installed, progress) : replaceAsync(samples[i], root, progress));
    demos.AddDemoFolderRelativeId((co_await root->GetFolderAsync(name))->Path().ToString());
  }
}

}  // namespace Ivra::Core::UI
