#include "Ivra.UI.Editor.Model/Actions/EditingAction.h"

#include "Ivra.Core/Resources/ResourceService.h"
#include "Ivra.Framework/Core/Async/Safe.h"
#include "Ivra.Framework/Core/Ioc.h"
#include "Ivra.Framework/Core/Logger.h"
#include "Ivra.Framework/Services/Res.h"
#include "Ivra.Framework/Storage/Disk/Drives.h"
#include "Ivra.Framework/Storage/WriteDisk.h"
#include "Ivra.UI.Editor.Model/Files/RecycleBin.h"
#include "Ivra.UI.Editor.Model/Items/EditorIndex.h"
#include "Ivra.UI.Editor.Model/UniverseEditor.h"

namespace Ivra::UI::Editor {
namespace {

constexpr Logger logger{"EditingAction"};

/// A share that is away leaves nothing, an empty mount point, or one that gives only errors.
bool IsAway(const FilePath& universe) {
  try {
    return Disk::List(universe).empty();
  } catch (const IOException&) {
    return true;
  }
}

/// The files have changed, and the history knows: it is no failure of the action if they cannot be read now.
Task<> readAgainAsync(std::shared_ptr<UniverseEditor> universe, std::shared_ptr<ItemContainerEditorBase> changed) {
  try {
    co_await universe->ReadAgainAsync(changed);
  } catch (const std::exception&) {
    logger.Error("could not read the universe again", std::current_exception());
  }
}

/// If that leaves the files half changed, the editors show how they are before the failure goes on.
template <class Work>
auto workOnFilesAsync(std::shared_ptr<UniverseEditor> universe, Work work) -> Task<std::invoke_result_t<Work&>> {
  const auto running = WriteDisk({universe->BinPath()}, std::move(work));
  if (Framework::Is<HalfDoneException>(co_await FailureOf(running)))
    co_await readAgainAsync(universe, universe->RootItem());
  co_return co_await running;
}

}  // namespace

EditingAction::EditingAction(const std::shared_ptr<UniverseEditor>& universe,
                             const std::shared_ptr<ItemContainerEditorBase>& target, QString logMessage,
                             Prepare prepare)
    : _universe(universe), _target(target), _logMessage(std::move(logMessage)), _prepare(std::move(prepare)) {}

Task<> EditingAction::DoAsync(ItemProgressInfo progress) {
  const auto self = shared_from_this();
  const auto universe = _universe.lock();
  if (!universe || std::exchange(_wasDone, true))
    throw InvalidOperationException("The action cannot be done any more.");
  universe->Changing.Raise();
  const auto hold = co_await universe->EnterAsync();
  logger.Info("[Do action] " + _logMessage);

  if (const auto target = _target.lock()) _targetBefore = target->DiskPath();
  const EditingPlan plan = co_await InvokeAsync(_prepare, std::move(progress));
  if (!plan.Work) co_return;
  _journal = co_await workOnFilesAsync(
      universe, [work = plan.Work, target = _targetBefore, bin = universe->BinPath(), drive = universe->Drive(),
                 endings = Resolve<Core::ResourceService>()->SideFileEndings()] {
        // An empty folder on another drive is what an unmounted share has left. On its own, it may be a new universe.
        if (const FilePath top = bin.Parent(); Disk::DriveOf(top) != drive && IsAway(top))
          throw FileNotFoundException(Res::Format("AppService.UniverseIsGone", top.Name()));
        // Another author may have numbered it since: its new settings would lie beside nothing.
        if (!target.IsEmpty() && !Disk::Exists(target))
          throw FileNotFoundException(Res::Format("Editor.Gone", target.Name()));
        FileChanges changes(bin, endings);
        work(changes);
        return changes.Commit();
      });
  if (_journal.Steps.empty()) co_return;
  _changed = plan.Changed;
  const std::vector<FilePath> added = followFiles(*universe);
  universe->History()->PushUndoRedoAction(self);
  co_await readAgainAsync(universe, _changed);
  EditorIndex editors(universe->RootItem());
  for (const FilePath& path : added | std::views::reverse)
    if (const auto editor = editors.Find(path)) co_return universe->SetSelectedItem(editor);  // Side files have none.
}

std::vector<FilePath> EditingAction::followFiles(UniverseEditor& universe) {
  std::map<FilePath, FilePath> origins;  // By where the files are now.
  for (const FileStep& step : _journal.Steps) {
    const auto known = origins.extract(step.From);
    origins[step.To] = known ? known.mapped() : step.From;
  }

  std::vector<FilePath> added;
  std::vector<Place> places;
  EditorIndex editors(universe.RootItem());
  for (const FileStep& step : _journal.Steps) {
    const auto known = origins.extract(step.To);
    if (!known || !step.Replaced.IsEmpty()) continue;
    const FilePath &path = known.key(), &origin = known.mapped();
    const bool isKept = !RecycleBin::Holds(path);
    if (RecycleBin::Holds(origin)) {
      if (isKept) added.push_back(path);
    } else if (const auto editor = ItemEditor::From(editors.Find(origin))) {
      _placesBefore.push_back({editor, editor->ParentEditor(), editor->ResourceName()});
      places.push_back({editor, isKept ? editors.Find(path.Parent()) : nullptr, isKept ? path.Name() : QString()});
    }
  }
  for (const auto& [editor, parent, name] : places) universe.Place(editor, parent, name);
  return added;
}

Task<> EditingAction::UndoAsync() {
  const auto self = shared_from_this();
  const auto universe = _universe.lock();
  if (!universe) co_return;
  logger.Info("[Undo action] " + _logMessage);
  const std::vector<FilePath> renamed =
      co_await workOnFilesAsync(universe, [bin = universe->BinPath(), journal = _journal,
                                           owner = _placesBefore.empty() ? _targetBefore : FilePath(),
                                           endings = Resolve<Core::ResourceService>()->SideFileEndings()] {
        try {
          return FileChanges::Undo(bin, journal, endings, owner);
        } catch (const FileNotFoundException&) {
          // Nothing has changed: the history must not go on with older steps.
          if (IsAway(bin.Parent())) throw IOException(Res::Format("AppService.UniverseIsGone", bin.Parent().Name()));
          throw;
        }
      });
  _journal = {};
  for (const auto& [editor, parent, name] : std::exchange(_placesBefore, {}))
    // Or else another's editor may have that name, or the folder has got another editor with its new number.
    if (renamed.empty() && parent->IsWithin(*universe->RootItem())) universe->Place(editor, parent, name);
  co_await readAgainAsync(universe, _changed);
  const FilePath& target = renamed.empty() ? _targetBefore : renamed.front();
  if (const auto editor = EditorIndex(universe->RootItem()).Find(target)) universe->SetSelectedItem(editor);
}

void EditingAction::OnRemovedFromHistory() {
  if (_journal.Binned.empty()) return;
  const std::vector<FilePath> binned = std::exchange(_journal.Binned, {});
  Safe::Forget(WriteDisk({binned.front()}, [binned] { RecycleBin::Clear(binned); }));
}

}  // namespace Ivra::UI::Editor
