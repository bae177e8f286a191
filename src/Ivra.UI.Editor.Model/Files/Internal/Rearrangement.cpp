/*
 * Gives groups of files names that are free in one folder, then works out the moves that bring
 * them there. The constructor takes the moving groups' own names out of `_names`. `Assign` tests a
 * stem against what is left, notes the renames and claims the new names, so that the next group
 * finds them taken; `Keep` claims names without a rename. `Steps` comes last, as it orders what
 * `Assign` has noted by then. It only returns the moves and carries none of them out.
 */
#include "Ivra.UI.Editor.Model/Files/Internal/Rearrangement.h"

#include <unordered_map>

#include "Ivra.Core/Metadata/DefaultMetadata.h"
#include "Ivra.Framework/Core/Collections/Sequences.h"
#include "Ivra.Framework/Storage/FindByName.h"
#include "Ivra.UI.Editor.Model/Files/StoreNames.h"

namespace Ivra::UI::Editor {
namespace {

QString Fold(const QString& name) { return Framework::FoldedName(name); }

FileGroup WithStem(const FileGroup& group, const QString& stem) {
  FileGroup renamed{group.Folder, stem, group.Extension, {}};
  for (const QString& name : group.SideFiles) renamed.SideFiles.append(stem + StoreNames::EndingOf(name, group.Stem));
  return renamed;
}

}  // namespace

QStringList SideFilesIn(const FolderNames& names, const QString& stem, const QStringList& sideFileEndings) {
  QStringList sideFiles;
  const QString folded = Fold(stem), start = folded + Core::DefaultMetadata::MetadataPrefixChar;
  // The keys are folded and sorted, so those with the same start lie together. The whole rest must
  // be a known ending: for the stem "Sales", "sales_meta.txt" leaves "_meta.txt", but
  // "sales_old_meta.txt" leaves "_old_meta.txt" and does not match it.
  for (auto each = names.lower_bound(start); each != names.end() && each->first.startsWith(start); ++each)
    if (sideFileEndings.contains(QStringView(each->first).sliced(folded.size()), Qt::CaseInsensitive))
      sideFiles.append(each->second);
  return sideFiles;
}

// `_names` can be copied from `_before` because that is declared, and so filled, before it.
// `_before` keeps the names as they were at the start, which `Steps` still needs.
Rearrangement::Rearrangement(const FilePath& folder, FolderNames names,
                             const std::vector<FileChanges::Arranged>& groups, QStringList sideFileEndings)
    : _folder(folder), _sideFileEndings(std::move(sideFileEndings)), _before(std::move(names)), _names(_before) {
  for (const auto& [group, stem] : groups)
    if (group.Folder == folder)
      for (const QString& name : group.AllNames()) _names.erase(Fold(name));
  for (const auto& [name, spelled] : _names) _stems.insert(StemOf(name));
}

// A free file name is not enough. If "Sales.docx" stays, a "Sales.pdf" with side files cannot come
// beside it, as both would claim "Sales_meta.txt". Without side files it can, unless some for
// "Sales" lie there already.
bool Rearrangement::isTaken(const FileGroup& group, const QString& stem) const {
  for (const QString& name : WithStem(group, stem).AllNames())
    if (_names.contains(Fold(name))) return true;
  // Whoever has the stem gets the side files that begin with it.
  return (!group.SideFiles.isEmpty() && _stems.contains(Fold(stem))) ||
         !SideFilesIn(_names, stem, _sideFileEndings).isEmpty();
}

void Rearrangement::Keep(const FileGroup& group) {
  _stems.insert(Fold(group.Stem));
  for (const QString& name : group.AllNames()) _names.emplace(Fold(name), name);
}

FileGroup Rearrangement::Assign(const FileGroup& group, const QString& stem) {
  QString free = stem;
  for (int number = 1; isTaken(group, free); ++number) free = QString("%1 (%2)").arg(stem).arg(number);
  FileGroup assigned = WithStem(group, free);
  assigned.Folder = _folder;
  const QStringList from = group.AllNames(), to = assigned.AllNames();
  // Both lists have the same order, so equal indexes mean the same file. The spelling is compared
  // exactly: "sales.pdf" to "Sales.pdf" is a rename, though both fold to one name.
  for (qsizetype i = 0; i < from.size(); ++i)
    if (group.Folder != _folder || from[i] != to[i]) _renames.emplace_back(group.Folder.Child(from[i]), to[i]);
  Keep(assigned);
  return assigned;
}

std::vector<FileStep> Rearrangement::Steps() const {
  auto renames = _renames;
  // What arrives comes first: it may leave a folder that gets another name.
  const auto stays = [&](const auto& each) { return each.first.Parent() == _folder; };
  Framework::SafeSort(renames, [&](const auto& a, const auto& b) { return stays(a) - stays(b); });
  std::unordered_map<QString, size_t> owners;  // Of the names that are yet to be given up.
  for (size_t i = 0; i < renames.size(); ++i)
    if (renames[i].first.Parent() == _folder) owners[Fold(renames[i].first.Name())] = i;

  std::vector<FileStep> steps;
  std::vector<bool> isDone(renames.size()), isWaiting(renames.size());
  const auto move = [&](size_t index, const QString& name) {
    // A reference, as `from` is updated below: a file that was put aside leaves from its free name
    // the next time.
    FilePath& from = renames[index].first;
    if (from.Parent() == _folder) owners.erase(Fold(from.Name()));
    steps.push_back({from, _folder.Child(name), {}, {}});
    from = _folder.Child(name);
  };
  const auto freeName = [&](const QString& name) {
    QString free = name;
    // Neither a name from the start nor one that was assigned will do, since either may be in use
    // while the steps run.
    for (int number = 1; _before.contains(Fold(free)) || _names.contains(Fold(free)); ++number)
      free = QString("%1 (%2)%3").arg(StemOf(name)).arg(number).arg(ExtensionOf(name));
    return free;
  };

  for (size_t first = 0; first < renames.size(); ++first) {
    std::vector<size_t> chain{first};
    while (!chain.empty()) {
      const size_t index = chain.back();
      const auto owner = owners.find(Fold(renames[index].second));
      if (isDone[index]) {
        chain.pop_back();
      } else if (owner == owners.end() || owner->second == index) {
        move(index, renames[index].second);
        isDone[index] = true;
      } else if (isWaiting[owner->second]) {
        // The chain has come back to a file that waits, so one must step aside. For A to B and B
        // to A, A goes to "A (1)", then B to A, and at last "A (1)" to B.
        move(owner->second, freeName(renames[owner->second].first.Name()));
      } else {
        isWaiting[index] = true;
        // The owner must leave first. This index stays below it in the chain and is looked at
        // again once the owner is done.
        chain.push_back(owner->second);
      }
    }
  }
  return steps;
}

}  // namespace Ivra::UI::Editor
