// From a project's description to its first screen.
#include <QElapsedTimer>

#include "Ivra.Core.UI/Model/BackgroundHelper.h"
#include "Ivra.Core.UI/Model/Import/ItemImportedSource.h"
#include "Ivra.Core.UI/Model/ItemPluginSource.h"
#include "Ivra.Core.UI/Model/Project.h"
#include "Ivra.Core.UI/Model/Standby.h"
#include "Ivra.Core/Images/ImageService.h"
#include "Ivra.Core/Items/ItemExtensions.h"
#include "Ivra.Core/Resources/Resource.h"
#include "Ivra.Core/Sources/ItemUniverseSource.h"
#include "Ivra.Framework/Core/Async/Safe.h"
#include "Ivra.Framework/Core/Colors/ColorHelper.h"
#include "Ivra.Framework/Core/Logger.h"
#include "Ivra.Framework/Services/Res.h"
#include "Ivra.Framework/Storage/IIvraCloudItem.h"
#include "Ivra.Sdk/Universes/IUniverseInfo.h"
#include "Ivra.Sdk/Universes/IUniverseSource.h"

namespace Ivra::Core::UI {
namespace {

constexpr Logger logger{"Project"};

using Sources = std::vector<std::shared_ptr<ItemSourceBase>>;

/// How long the first screen waits for what may come later.
constexpr Milliseconds Patience = 1s;

/// "00:01:02.345"
QString elapsed(const QElapsedTimer& watch) {
  return QTime(0, 0).addMSecs(int(watch.elapsed())).toString("HH:mm:ss.zzz");
}

/// One after the other, until the token stops. Reports the share that is done, at most once a percent.
template <class T, class Action>
Task<> allWithProgressAsync(std::vector<T> elements, ItemProgressInfo progress, Action action) {
  TimeSlice slice;
  size_t reported = 0;
  for (size_t done = 0; done < elements.size() && !progress.CancellationToken.stop_requested(); ++done) {
    if ((done - reported) * 100 >= elements.size()) {
      reported = done;
      progress.Report({}, double(done) / double(elements.size()));
    }
    try {
      co_await WaitAsync(action(elements[done]), progress.CancellationToken);
    } catch (const OperationCanceledException&) {
      if (!progress.CancellationToken.stop_requested()) throw;
    }
    co_await slice.GiveWayAsync();
  }
}

Task<> prepareItemsAsync(Sources sources, ItemProgressInfo progress, bool allowStreaming, QString where) {
  Item::List items;
  for (const auto& source : sources) std::ranges::move(source->GetItemsForPreparation(), std::back_inserter(items));
  logger.Info(Format("Prepare {0} items {1} - Allow cloud stream: {2}", qint64(items.size()), where, allowStreaming));

  QElapsedTimer watch;
  watch.start();
  const ItemProgressInfo each{
      [progress](const QString& message, std::optional<double>) {  // Their fractions are not ours.
        if (!message.isEmpty()) progress.OnProgress(message);
      },
      progress.CancellationToken};
  co_await allWithProgressAsync(items, progress,
                                [&](const auto& item) { return item->EnsurePreparedAsync(each, allowStreaming); });
  if (!progress.CancellationToken.stop_requested()) logger.Info(Format("All items prepared ({0}).", elapsed(watch)));
}

Task<> downloadResourcesAsync(Sources sources, ItemProgressInfo progress, QString where) {
  std::vector<std::shared_ptr<IIvraCloudFile>> files;
  for (const auto& source : sources) {
    for (const auto& resource : source->GetResourcesForPreparation()) {
      const auto file = resource ? std::dynamic_pointer_cast<IIvraCloudFile>(resource->StoreItem) : nullptr;
      if (file && !co_await file->IsLocallyCachedAsync()) files.push_back(file);
    }
  }
  logger.Info(Format("Download {0} resources {1}", qint64(files.size()), where));

  QElapsedTimer watch;
  watch.start();
  co_await allWithProgressAsync(files, progress, [](const auto& file) { return file->EnsureLocallyCompleteAsync(); });
  if (!progress.CancellationToken.stop_requested())
    logger.Info(Format("All resources locally completed ({0}).", elapsed(watch)));
}

/// For the tiles that the first screen shows, as far as they are quick: a deck's first slide may take many seconds.
/// What is late appears when it is ready, and the other tiles load theirs as they come into view.
Task<> preparePreviewsAsync(std::shared_ptr<Item> root, std::stop_token token) {
  constexpr size_t firstTiles = 12;
  std::vector<Task<>> previews;
  Item::List items = root->VisibleContent();
  items.resize(std::min(items.size(), firstTiles));
  logger.Info(Format("Ensure preview loaded for {0} root items", qint64(items.size())));
  for (const auto& item : items) previews.push_back(item->EnsurePreviewLoadedAsync());
  const Task<> all = WithTimeout(WhenAll(std::move(previews)), Patience, "Some previews come later");
  const std::exception_ptr failure = co_await FailureOf(WaitAsync(all, token));
  if (failure) logger.Info(MessageOf(failure));
}

Task<> prepareTreesAsync(WorkspaceItemInstances instances, ItemProgressInfo progress, bool allowStreaming);

/// Its children come after it: they exist only then. One that is closed meanwhile is no reason to stop.
Task<> prepareTreeAsync(std::shared_ptr<IWorkspaceItemInstance> top, ItemProgressInfo progress, bool allowStreaming) {
  const std::exception_ptr failure = co_await FailureOf(top->PrepareAsync(progress, allowStreaming));
  if (failure && !IsCancellation(failure)) std::rethrow_exception(failure);
  ThrowIfStopped(progress.CancellationToken);
  co_await prepareTreesAsync(top->Children(), progress, allowStreaming);
}

/// Side by side: most only read the size of a picture.
Task<> prepareTreesAsync(WorkspaceItemInstances instances, ItemProgressInfo progress, bool allowStreaming) {
  TimeSlice slice;
  std::vector<Task<>> trees;
  for (const auto& top : instances) {
    trees.push_back(prepareTreeAsync(top, progress, allowStreaming));
    co_await slice.GiveWayAsync();
  }
  co_await WhenAll(std::move(trees));
}

/// The one made for this screen, else the plain one, else any.
std::shared_ptr<Item> findBackgroundItem(const Item& root, const BackgroundImageMetadataInfo& best) {
  const std::function<bool(const Item&)> rules[] = {
      [&](const Item& item) { return IsBackground(item, best.StoreName()); },
      [](const Item& item) { return IsBackground(item); },
      [](const Item& item) { return HasBackgroundName(item); },
  };
  for (const auto& rule : rules)
    for (const auto& item : root.Content())
      if (rule(*item)) return item;
  return nullptr;
}

std::optional<Sdk::ChromakeyTheme> readChromakey(const MetadataContainer& metadata) {
  if (!metadata.GetValue("studio.chromakey.enabled", false)) return std::nullopt;
  const auto base = ColorHelper::Parse(metadata.GetValue<QString>("studio.chromakey.basecolor"));
  const auto contrast = ColorHelper::Parse(metadata.GetValue<QString>("studio.chromakey.contrastcolor"));
  if (!base) return std::nullopt;
  return Sdk::ChromakeyTheme{*base, contrast.value_or(QColor(Qt::transparent))};
}

Task<Theme> themeFromFileAsync(std::shared_ptr<IIvraFile> file) {
  co_return Theme(co_await ImageService::GetAverageColorAsync(file), false);
}

}  // namespace

Task<> Project::InitializeAsync(ItemProgressInfo progress) {
  return RunAsync(std::move(progress), std::bind_front(&Project::discoverItemsAsync, this));
}

Task<> Project::discoverItemsAsync(ItemProgressInfo progress) {
  if (const auto source = UniverseInfo()->Source())
    _sourceMetadata = co_await WaitAsync(source->ReadMetadataAsync(), progress.CancellationToken);
  _universe->SetSourceMetadata(_sourceMetadata);

  logger.Info("Discover items from universe, imported & captured");
  std::vector<Task<>> sources{_universe->EnsureInitializedAsync(progress), _captures->EnsureInitializedAsync(progress)};
  if (!Settings.DisableImported) sources.push_back(_imported->EnsureInitializedAsync(progress));
  co_await WhenAll(std::move(sources));
}

Task<> Project::PrepareWorkspaceAsync(ItemProgressInfo progress) {
  return RunAsync(std::move(progress), std::bind_front(&Project::prepareFirstScreenAsync, this));
}

Task<> Project::prepareFirstScreenAsync(ItemProgressInfo progress) {
  for (const auto& shown : _workspace)  // Ahead of the tiles' pictures.
    if (const auto extension = shown->Item()->Extension()) extension->Hurry();
  if (preloadUniverseItems()) {
    logger.Debug("Preload universe activated.");
    co_await prepareAllItemsAsync(progress, false);
  } else if (const auto root = UniverseRootItem()) {
    co_await preparePreviewsAsync(root, progress.CancellationToken);
  }
  ThrowIfStopped(progress.CancellationToken);

  co_await initializeBackgroundAsync(progress);
  co_await initializeThemeAsync(progress);
  co_await initializeStandbyAsync(progress);
  ThrowIfStopped(progress.CancellationToken);

  populateShowOnStartWorkspaceInstance();
  if (!_workspace.IsEmpty()) logger.Info(Format("Prepare {0} root workspace item instance(s)", _workspace.Count()));
  const bool waitsForAll = preloadUniverseItems();
  const Task<> preparing = prepareTreesAsync(_workspace.Snapshot(), progress, !waitsForAll);
  // A deck may take many seconds: it gets ready on the board, where all else can be used meanwhile.
  if (!waitsForAll) co_await FailureOf(WithTimeout(preparing, Patience, "Some items come later"));
  if (waitsForAll || preparing.IsDone()) co_await preparing;
}

void Project::populateShowOnStartWorkspaceInstance() {
  const auto root = UniverseRootItem();
  if (!IsNew() || !root) return;
  for (const auto& item : root->Content())
    if (item->Metadata().GetValue("table.showonstart", false) && !_instanceCounts.contains(item.get()))
      GetOrCreateWorkspaceInstance(item);
}

Task<> Project::initializeStandbyAsync(ItemProgressInfo progress) {
  _standby =
      co_await Standby::CreateInstancesAsync(Standby::FindMedia(UniverseMetadata()), _environment.Resources, progress);
  if (_standby.empty() && _sourceMetadata)
    _standby =
        co_await Standby::CreateInstancesAsync(Standby::FindMedia(*_sourceMetadata), _environment.Resources, progress);
}

void Project::AddProjectService(std::shared_ptr<Sdk::IProjectService> service) {
  if (_isClosed) return;
  service->OnProjectEntered(shared_from_this());
  _services.push_back(std::move(service));
}

// All items.

void Project::StartBackgroundItemsPreparation(ItemProgressInfo progress) {
  const auto prepare = [this](ItemProgressInfo inner) { return prepareAllItemsAsync(std::move(inner), true); };
  Safe::Forget(RunAsync(std::move(progress), prepare));
}

Task<> Project::prepareAllItemsAsync(ItemProgressInfo progress, bool inBackground) {
  Sources sources{_universe, _environment.IntegratedToolbox, _imported, _captures};
  std::erase(sources, nullptr);
  const QString where = inBackground ? "in background" : "";
  const std::stop_token& token = progress.CancellationToken;
  try {
    co_await prepareItemsAsync(sources, progress, Settings.IsSharedMode && !preloadUniverseItems(), where);
    if (!token.stop_requested()) co_await downloadResourcesAsync(sources, progress, where);
    if (token.stop_requested()) logger.Info("Preparation canceled");
    progress.Report({}, {});
  } catch (...) {
    logger.Error("Error in preparation loop! ", std::current_exception());
  }
}

// Background and theme.

std::vector<std::shared_ptr<Resource>> Project::BackgroundResources() const {
  std::vector<std::shared_ptr<Resource>> resources;
  const auto& files = UniverseMetadata().GetFileResources();
  for (const BackgroundImageMetadataInfo& kind : DefaultMetadata::Backgrounds)
    for (const FileResource& file : files)
      if (file.MetadataName == kind.Name) resources.push_back(file.Resource);
  return resources;
}

Task<> Project::initializeBackgroundAsync(ItemProgressInfo progress) {
  const BackgroundImageMetadataInfo& best =
      BackgroundHelper::GetBestBackgroundInfoOrDefault(_environment.ScreenAspectRatio);
  const auto root = UniverseRootItem();
  if (const auto item = root ? findBackgroundItem(*root, best) : nullptr) {
    logger.Info("Prepare background item");
    progress.OnProgress(Res::Get("Project.Background"));
    co_await item->EnsurePreparedAsync({.CancellationToken = progress.CancellationToken});
    ThrowIfStopped(progress.CancellationToken);
    // It knows the project, but is in none of its lists.
    _background = WorkspaceItemInstance::Create(
        MakeShared<ItemInstance>(item, ItemInstanceSetup{.Id = "background"}, weak_from_this()));
  }
  if (_sourceMetadata) {
    const auto find = [this](const MetadataInfo& info) { return _sourceMetadata->GetFileResource(info.Name); };
    _sourceBackground = BackgroundHelper::GetBackgroundImage(find, best.Ratio);
  }
}

Task<> Project::initializeThemeAsync(ItemProgressInfo progress) {
  if (UniverseRootItem()) progress.OnProgress(Res::Get("ProjectLoading.Universe"));
  _chromakey = readChromakey(UniverseMetadata());
  _theme = co_await chooseThemeAsync();

  _universe->SetTheme(_theme);
  if (_environment.IntegratedToolbox) _environment.IntegratedToolbox->SetTheme(_theme);
  _imported->SetTheme(_theme);
  _captures->SetTheme(_theme);
  _plugins->SetTheme(_theme);
}

Task<Theme> Project::chooseThemeAsync() {
  using Framework::Theme;
  const auto root = UniverseRootItem();
  if (root && root->Theme() != Theme::Default()) {
    logger.Debug("Set theme as root item theme");
    co_return root->Theme();
  }
  if (const auto provider = _background ? _background->Item()->Extension<Sdk::IBackgroundImageProvider>() : nullptr) {
    if (const std::optional<QColor> color = co_await provider->GetBackgroundColorAsync()) {
      logger.Debug("Set background instance theme as project theme");
      co_return Theme(*color, false);
    }
  }
  if (const auto pictures = BackgroundResources(); !pictures.empty() && pictures.front()->File()) {
    logger.Debug("Set theme based on background image average color");
    co_return co_await themeFromFileAsync(pictures.front()->File());
  }
  if (const auto source = UniverseInfo()->Source(); source && source->Theme() != Theme::Default()) {
    logger.Debug("Set source theme as project theme");
    co_return source->Theme();
  }
  if (root && _sourceBackground && _sourceBackground->File()) {
    logger.Debug("Set theme based on source background image average color");
    co_return co_await themeFromFileAsync(_sourceBackground->File());
  }
  logger.Debug("Set theme as default");
  co_return Theme::Default();
}

}  // namespace Ivra::Core::UI
