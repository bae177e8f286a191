/*
 * Joins the sources of several plug-ins and the built-in ones into one list that follows the
 * plug-ins' changes. The constructor subscribes to each plug-in and copies what it has so far;
 * onSourceCollectionChanged then applies what comes and goes, matching by id without regard to
 * case.
 */
#include "Ivra.UI/Services/Import/Internal/SourceCollection.h"

#include "Ivra.Framework/Core/Async/Safe.h"

namespace Ivra::UI {
namespace {

auto hasIdOf(const SourceCollection::Source& source) {
  return [id = source->TargetId()](const SourceCollection::Source& other) {
    return other->TargetId().compare(id, Qt::CaseInsensitive) == 0;
  };
}

}  // namespace

SourceCollection::SourceCollection(ImportLabel label,
                                   const std::vector<std::shared_ptr<Sdk::IImportSourceCollection>>& plugins,
                                   std::vector<Source> builtIn)
    : ImportSourceBase(label) {
  for (const auto& plugin : plugins)
    Safe::Run("Sources of " + plugin->TargetId(), [&] {
      const ObservableCollection<Source>& sources = plugin->Sources();
      _subscriptions +=
          sources.CollectionChanged.Subscribe(std::bind_front(&SourceCollection::onSourceCollectionChanged, this));
      _allSources.AddRange(sources.Snapshot());
    });
  _allSources.AddRange(std::move(builtIn));
}

void SourceCollection::onSourceCollectionChanged(const CollectionChange<Source>& change) {
  // Removal goes first: a source replaced by one with the same id would otherwise be taken for a
  // duplicate and left out.
  for (const Source& gone : change.OldItems) _allSources.RemoveAll(hasIdOf(gone));
  for (const Source& come : change.NewItems)
    if (std::ranges::none_of(_allSources, hasIdOf(come))) _allSources.Add(come);
}

}  // namespace Ivra::UI
