/*
 * Finds the universes a kiosk can offer and enters the project at once if there is exactly one.
 * Locations are tried in order until one lists something, and a failing location counts like an
 * empty one. TryEnterKioskAsync lists first, which also loads the sources that the settings are
 * then read from.
 */
#include "Ivra.UI/Pages/ProjectLoading/KioskUniverse.h"

#include "Ivra.Core.UI/Services/Settings/SettingsService.h"
#include "Ivra.Core.UI/Services/Sources/UniverseService.h"
#include "Ivra.Framework/Storage/AskDisk.h"
#include "Ivra.Framework/Storage/Disk/Disk.h"
#include "Ivra.UI/Pages/ProjectLoading/EnterProject.h"

namespace Ivra::UI {
namespace {

using Universes = std::vector<std::shared_ptr<IUniverseInfo>>;

constexpr Milliseconds LongestListing = 1min;

/// The location to start with, if it is listed, and then this computer's documents.
std::vector<UniverseService::Source> sourcesInTheirOrder() {
  std::vector<UniverseService::Source> sources;
  const auto listed = Resolve<UniverseService>()->Sources().Snapshot();
  std::ranges::copy_if(listed, std::back_inserter(sources), &IUniverseSource::IsStartingSource);
  std::ranges::copy_if(listed, std::back_inserter(sources), [](const auto& source) {
    // Without the second condition, a local starting location would be listed twice.
    return source->Origin() == UniverseOrigin::Local && !source->IsStartingSource();
  });
  return sources;
}

Task<Universes> listAsync(UniverseService::Source source) {
  const auto folder = co_await source->GetFolderAsync();
  // The answer is dropped, so a missing folder does not by itself end the listing here.
  if (const auto path = folder ? folder->DiskPath() : std::nullopt)
    co_await AskDisk(*path, [path] { return Disk::Exists(*path); });
  Universes universes = co_await source->GetUniversesAsync();
  std::erase_if(universes, &IUniverseInfo::IsEmpty);  // Projects without a universe may have been saved there.
  co_return universes;
}

}  // namespace

Task<Universes> FindKioskUniversesAsync() {
  co_await FailureOf(Resolve<UniverseService>()->EnsureSourcesLoadedAsync());
  for (const auto& source : sourcesInTheirOrder()) {
    // A failure, a minute without an answer or an empty list leads on to the next location. The
    // result is read only after success.
    const auto listing = WithTimeout(listAsync(source), LongestListing, "The location does not answer.");
    if (!co_await FailureOf(listing) && !listing.Result().empty()) co_return listing.Result();
  }
  co_return Universes();
}

Task<> ApplyKioskSettingsAsync() {
  const auto sources = sourcesInTheirOrder();
  if (sources.empty()) co_return;
  // The first location counts even if the universes came from a later one.
  const auto settings = co_await sources.front()->ReadSettingsAsync();
  Resolve<SettingsService>()->SetCurrentSource(settings.get(), {sources.front()->UId()});
}

Task<bool> TryEnterKioskAsync() {
  const auto universes = co_await FindKioskUniversesAsync();
  co_await ApplyKioskSettingsAsync();
  // The settings are applied by now, so they also hold when the visitor still has to choose.
  if (universes.size() != 1) co_return false;
  EnterProject([&](AppService& app) { app.OpenDefaultProject(universes.front()); });
  co_return true;
}

}  // namespace Ivra::UI
