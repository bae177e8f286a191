/*
 * Gathers the ways to import content: single sources, and two sub-menus that join plug-in
 * collections with built-in sources. Collections have to be added first: the first request for a
 * sub-menu picks those of its kind and keeps the result, so a collection added later does not
 * appear in it.
 */
#include "Ivra.UI/Services/Import/ImportService.h"

#include "Ivra.Framework/Core/Text/Glyphs.h"
#include "Ivra.UI/Services/Import/Internal/BuiltInSources.h"
#include "Ivra.UI/Services/Import/Internal/SourceCollection.h"

namespace Ivra::UI {
namespace {

using Sources = std::vector<std::shared_ptr<Sdk::IImportSource>>;

// Keeps the collections that also implement Kind; one that implements both kinds lands in both
// sub-menus.
template <class Kind>
std::vector<ImportService::Collection> ofKind(std::vector<ImportService::Collection> collections) {
  std::erase_if(collections, [](const auto& collection) { return !dynamic_cast<Kind*>(collection.get()); });
  return collections;
}

}  // namespace

void ImportService::AddImportSourceCollection(Collection collection) {
  // Compares pointers: the same object is added once, while two objects with equal ids both stay.
  if (std::ranges::find(_collections, collection) == _collections.end()) _collections.push_back(std::move(collection));
}

Sources ImportService::GetImportSources() {
  Sources sources{std::make_shared<StoreItemSource>(), std::make_shared<ClipboardSource>()};
  // Asked anew at each call, so a changed setting shows at the next request.
  std::erase_if(sources, [](const auto& source) { return !source->IsAvailable(); });
  return sources;
}

ImportService::Collection ImportService::GetCaptureCollection() {
  if (!_captureCollection)
    _captureCollection = std::make_shared<SourceCollection>(
        ImportLabel{"Capture", Glyphs::Captures, "ImportSources.CaptureSourceCollection"},
        ofKind<Sdk::IImportCaptureSourceCollection>(_collections),
        Sources{std::make_shared<ApplicationCaptureSource>(), std::make_shared<WebcamCaptureSource>()});
  return _captureCollection;
}

ImportService::Collection ImportService::GetStreamableSourceCollection() {
  if (!_streamableCollection)
    _streamableCollection = std::make_shared<SourceCollection>(
        ImportLabel{"Streamable", Glyphs::LiveStreams, "ImportSources.StreamsSourceCollection"},
        ofKind<Sdk::IImportStreamableSourceCollection>(_collections), Sources());
  return _streamableCollection;
}

}  // namespace Ivra::UI
