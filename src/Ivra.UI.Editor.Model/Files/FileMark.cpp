#include "Ivra.UI.Editor.Model/Files/FileMark.h"

#include "Ivra.Framework/Services/Res.h"

namespace Ivra::UI::Editor {

FileMark FileMark::Of(const FilePath& path) {
  FileMark mark;
  const auto add = [&](const QString& relative, const Disk::Entry& entry) {
    mark._parts.push_back({relative, entry.IsFolder, entry.Size, entry.IsFolder ? 0 : entry.ModifiedMs});
  };
  const std::optional<Disk::Entry> entry = Disk::Stat(path);
  if (!entry) return mark;
  add({}, *entry);
  if (entry->IsFolder)
    for (const Disk::Entry& below : Disk::ListDeep(path)) add(*below.Path.RelativeTo(path), below);
  return mark;
}

void FileMark::Check(const FilePath& path, const FilePath& shownAs) const {
  const FileMark now = Of(path);
  if (now._parts == _parts) return;
  const auto [ours, theirs] = std::ranges::mismatch(_parts, now._parts);
  const bool hasMore =
      theirs != now._parts.end() && (ours == _parts.end() || theirs->RelativePath < ours->RelativePath);
  const QString& relative = hasMore || ours == _parts.end() ? theirs->RelativePath : ours->RelativePath;
  throw InvalidOperationException(
      Res::Format("Editor.ChangedOutside", relative.isEmpty() ? shownAs.Name() : shownAs.Name() + '/' + relative));
}

}  // namespace Ivra::UI::Editor
