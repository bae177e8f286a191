#include "Ivra.NdiPlugin/Runtime/NDIFinder.h"

#include "Ivra.Framework/Core/Async/Safe.h"
#include "Ivra.Framework/Core/Logger.h"
#include "Ivra.Framework/Core/Text/Format.h"

namespace Ivra::NdiPlugin {
namespace {

constexpr Logger logger{"NDIFinder"};

QString Describe(const std::optional<QStringList>& list) {
  return list && !list->isEmpty() ? '[' + list->join(", ") + ']' : "none";
}

void AddNew(const std::weak_ptr<ObservableCollection<Source>>& list, const QStringList& names) {
  const auto sources = list.lock();
  for (const QString& name : names) {
    if (!sources || sources->Contains({name})) continue;
    logger.Info("new source [" + name + "] added");
    Safe::Run("FinderSources_CollectionChanged", [&] { sources->Add({name}); });
  }
}

}  // namespace

NDIFinder::NDIFinder(NdiRuntime& runtime, const FindOptions& options) {
  const auto find = [options, list = std::weak_ptr(_sources)](INdiLibrary& library, std::stop_token token) {
    const auto search = library.CreateSearch(options);
    for (bool hasChanged = true; search && !token.stop_requested(); hasChanged = search->WaitForSources(500ms))
      if (hasChanged) Framework::PostHome([list, names = search->CurrentSources()] { AddNew(list, names); });
    logger.Info("NdiFinder Stopped");
  };
  _searching = runtime.Run("NdiFindThread", find);
  logger.UIAction(Format("Initializing NDI Finder with {0}local sources, groups : {1} and extraIps : {2}",
                         options.ShowLocalSources ? "" : "no ", Describe(options.Groups), Describe(options.ExtraIps)));
}

}  // namespace Ivra::NdiPlugin
