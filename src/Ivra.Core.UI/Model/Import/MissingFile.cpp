#include "Ivra.Core.UI/Model/Import/MissingFile.h"

#include "Ivra.Framework/Storage/AskDisk.h"
#include "Ivra.Framework/Storage/Disk/Disk.h"
#include "Ivra.Framework/Storage/IvraStoreService.h"

namespace Ivra::Core::UI {
namespace {

/// Many sticks keep local time, which shifts with the computer's time zone.
bool isSameMoment(qint64 a, qint64 b) { return (a - b) % Milliseconds(15min).count() == 0; }

FilePath findAgain(const MissingFile& file) {
  try {
    const FilePath place(file.Path);
    const std::optional<Disk::Entry> entry = Disk::Find(place.Parent(), place.Name());
    const bool isIt = entry && !entry->IsFolder && (file.Created == 0 || isSameMoment(entry->CreatedMs, file.Created));
    return isIt ? entry->Path : FilePath();
  } catch (const IOException&) {
    return {};
  }
}

}  // namespace

Task<std::vector<std::shared_ptr<IIvraFile>>> FindAgainAsync(std::vector<MissingFile> files) {
  std::vector<std::shared_ptr<IIvraFile>> found(files.size());
  if (files.empty()) co_return found;
  const Task<std::vector<FilePath>> look = AskDisk(FilePath(files.front().Path).Parent(), [files] {
    std::vector<FilePath> places;
    for (const MissingFile& file : files) places.push_back(findAgain(file));
    return places;
  });
  if (co_await FailureOf(look)) co_return found;
  for (size_t i = 0; i < found.size(); ++i)
    if (const FilePath place = look.Result()[i]; !place.IsEmpty()) found[i] = FileAt(place);
  co_return found;
}

}  // namespace Ivra::Core::UI
