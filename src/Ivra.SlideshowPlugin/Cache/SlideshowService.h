#pragma once
#include "Ivra.Framework/Core/Clock.h"
#include "Ivra.Framework/Storage/IIvraFile.h"
#include "Ivra.Sdk/Plugins/PluginInfo.h"
#include "Ivra.Slides/Model/Slide.h"

namespace Ivra::SlideshowPlugin {

/// Turns documents into slides, through a cache on disk with a folder for each.
class SlideshowService final : public Sdk::IPluginCache, public std::enable_shared_from_this<SlideshowService> {
 public:
  SlideshowService();

  using Imported = std::shared_ptr<const std::vector<Slides::Slide>>;

  /// Named after the document's path, size and date: one that is moved or changed starts afresh. It may not exist.
  /// What a project brings along lies elsewhere at each opening: there the name that it has in the project counts, and
  /// its content.
  static Task<FilePath> CacheFolderOfAsync(std::shared_ptr<IIvraFile> document, QString importedAs = {});

  /// All who ask for a document share one import, for as long as one of them keeps it. A failure is not remembered.
  /// An `urgency` of 0, as for a tile, lets those of others come first; it may rise meanwhile.
  Task<Imported> ImportSlideshowFileAsync(std::shared_ptr<IIvraFile> document, std::optional<int> dpi = {},
                                          QString importedAs = {},
                                          std::shared_ptr<quint64> urgency = std::make_shared<quint64>(1));
  /// Whether the disk has more room than people need to go on with their work, and to save it.
  static bool HasRoom();
  Task<> ClearCacheAsync(ItemProgressInfo progress) override;

 private:
  /// A cache folder, and the document's path.
  using Place = std::pair<FilePath, FilePath>;

  void tidyLater();
  Task<> removeUnusedPagesAsync();

  std::map<Place, Task<Imported>> _running;
  std::map<Place, std::weak_ptr<const std::vector<Slides::Slide>>> _inUse;
  int _visit = 0;  // Grows as projects close.
  Timer _tidying;
  Subscription _forgetting;
};

}  // namespace Ivra::SlideshowPlugin
