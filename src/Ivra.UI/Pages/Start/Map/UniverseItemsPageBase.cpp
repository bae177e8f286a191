/*
 * Reads the data of a source's universes, keeps an entry for each that has a value under the
 * page's key, and lists those that pass a filter. Initialize starts loadAsync, which reads the
 * entries, has the derived page complete itself in InitializeAsync, and then sets IsLoaded or
 * raises Failed. Derived pages choose what is listed through ShowUniverses; a removal goes to them
 * first and then rebuilds the tiles with the filter in force.
 */
#include "Ivra.UI/Pages/Start/Map/UniverseItemsPageBase.h"

#include "Ivra.Core/Metadata/MetadataContainer.h"
#include "Ivra.Framework/Core/Async/Safe.h"
#include "Ivra.Framework/Core/Ioc.h"
#include "Ivra.Framework/Services/IUIService.h"
#include "Ivra.Sdk/Settings/Settings.h"
#include "Ivra.UI/Pages/Start/Map/MapUniverseViewModel.h"

namespace Ivra::UI {

UniverseItemsPageBase::UniverseItemsPageBase(UniversesDisplayConfig configuration, QString key,
                                             std::shared_ptr<SourceViewModel> source)
    : _configuration(std::move(configuration)), _key(std::move(key)), _source(std::move(source)) {
  _subscriptions +=
      _source->Universes()->UniverseRemoved.Subscribe([this](const QString& uid) { onUniverseRemoved(uid); });
}

QUrl UniverseItemsPageBase::TileView() const {
  // This test must agree with the one in `add`, which picks the tile's view-model: each of the two
  // views gets its own type.
  return QUrl(_configuration.TitleKey.isEmpty() ? "qrc:/Ivra/UI/Pages/Start/Universes/UniverseTile.qml"
                                                : "qrc:/Ivra/UI/Pages/Start/Map/MapUniverseTile.qml");
}

bool UniverseItemsPageBase::IsFullScreen() const { return Resolve<ISettings>()->Get(Settings::Start::Sources::Hide); }

bool UniverseItemsPageBase::IsOverPicture() const { return Resolve<IUIService>()->AppBackground() != nullptr; }

bool UniverseItemsPageBase::HasUniverses() const { return !_entries.empty(); }

// Loading. The page may be gone after any await, which stops the run.

void UniverseItemsPageBase::Initialize() { Safe::Forget(loadAsync(_run.Restart())); }

Task<> UniverseItemsPageBase::loadAsync(std::stop_token run) {
  std::exception_ptr failure = co_await FailureOf(readEntriesAsync(run));
  // A stopped read ends by throwing, so the stop is checked before the failure, or leaving the
  // page would be logged as an error. `run` is in the coroutine's frame and can be read even when
  // the page is gone.
  if (run.stop_requested()) co_return;
  if (!failure) failure = co_await FailureOf(InitializeAsync(run));
  if (run.stop_requested()) co_return;
  // Keeps the page alive in case a handler of the events below lets go of it.
  const auto self = SharedFrom(this);
  if (failure) {
    ClassLogger().Error("Cannot show the universes of " + _source->ToString(), failure);
    co_return Failed.Raise();
  }
  SetIsLoaded(true);
  RaisePropertyChanged(&UniverseItemsPageBase::hasUniversesChanged);
}

Task<> UniverseItemsPageBase::readEntriesAsync(std::stop_token run) {
  constexpr int atOnce = 16;
  const auto universes = _source->Universes()->All();
  for (auto next = universes.begin(); next != universes.end();) {
    const auto first = std::exchange(next, std::ranges::next(next, atOnce, universes.end()));
    std::vector<Task<std::shared_ptr<MetadataContainer>>> reading;
    // The whole batch is requested before the first is awaited. Awaiting in list order keeps the
    // entries in the source's order, whichever load ends first.
    for (auto each = first; each != next; ++each) reading.push_back((*each)->EnsureDataLoadedAsync());
    for (auto each = first; each != next; ++each) {
      const Task<std::shared_ptr<MetadataContainer>> data = reading[each - first];
      const std::exception_ptr failure = co_await FailureOf(data);
      ThrowIfStopped(run);
      if (failure)
        ClassLogger().Error("The universe " + (*each)->Model()->Name() + " is left off: its data can't be read",
                            failure);
      else
        add(*each, *data.Result());
    }
    // Moves once per batch: 40 universes are read as 16, 16 and 8, giving 0.4, 0.8 and 1.
    SetProgress(static_cast<double>(next - universes.begin()) / static_cast<double>(universes.size()));
  }
}

void UniverseItemsPageBase::add(const std::shared_ptr<UniverseInfoViewModel>& universe, const MetadataContainer& data) {
  if (!Contains(_source->Universes()->All(), universe)) return;  // It was deleted meanwhile.
  if (!_configuration.DisabledKey.isEmpty() && data.GetValue<bool>(_configuration.DisabledKey)) return;
  const auto value = data.TryGetValue<QString>(_key);
  if (!value || value->isEmpty()) return;
  std::shared_ptr<QObject> tile = universe;
  if (!_configuration.TitleKey.isEmpty()) tile = MakeShared<MapUniverseViewModel>(universe, data, _configuration);
  _entries.push_back({universe, *value, tile});
}

void UniverseItemsPageBase::KeepEntries(const Filter& filter) {
  // The tiles on show don't change here; they follow at the next ShowUniverses or removal.
  std::erase_if(_entries, [&](const Entry& entry) { return !filter(entry.Value); });
}

void UniverseItemsPageBase::onUniverseRemoved(const QString& uid) {
  if (std::erase_if(_entries, [&](const Entry& entry) { return entry.Universe->Model()->UId() == uid; }) == 0) return;
  // While loading, erasing the entry is enough: the derived page may not have what its handler
  // needs yet, and builds on the remaining entries later.
  if (!IsLoaded()) return;
  // Comes before the tiles are rebuilt, because the derived page may step back and replace the
  // filter that `listed` uses.
  OnUniverseRemoved();
  _tiles.SetGroups(listed());
  RaisePropertyChanged(&UniverseItemsPageBase::hasUniversesChanged);
}

// What is listed.

void UniverseItemsPageBase::ShowUniverses(Filter filter) {
  _filter = std::move(filter);
  _tiles.StartOver(listed());
}

std::vector<TileGroup> UniverseItemsPageBase::listed() const {
  constexpr QSize leastWithTexts(216, 160);
  QSize size = _source->Universes()->TileSize();
  // Takes the larger of each dimension, so 200 by 200 becomes 216 by 200.
  if (!_configuration.TitleKey.isEmpty()) size = size.expandedTo(leastWithTexts);
  TileGroup group{{}, size, {}};
  for (const Entry& entry : _entries)
    if (_filter(entry.Value)) group.Tiles.push_back(entry.Tile);
  return {group};
}

RelayCommand* UniverseItemsPageBase::BackCommand() {
  return GetCheckCommand("Map.Back", [this] { OnBack(); });
}

bool UniverseItemsPageBase::GoBack() {
  // False tells the caller that there was no step to undo and that OnBack wasn't run.
  if (!CanGoBack()) return false;
  BackCommand()->Execute();
  return true;
}

}  // namespace Ivra::UI
