#pragma once
#include "Ivra.UI.Editor.Model/Files/FileChanges.h"
#include "Ivra.UI.Editor.Model/History/UndoRedoHistory.h"
#include "Ivra.UI.Editor.Model/Items/ItemEditor.h"

namespace Ivra::UI::Editor {

/// What one action is about to do. It is made when the action's turn has come, from what the universe is then.
struct EditingPlan {
  /// Runs on the pool, with values.
  std::function<void(FileChanges&)> Work;
  /// All that may look different afterwards lies in it.
  std::shared_ptr<ItemContainerEditorBase> Changed;
};

/// The one kind of action: renames of files, which undo takes back in reverse. Editors follow their files.
class EditingAction final : public IDoAction,
                            public IUndoRedoHistoryAction,
                            public std::enable_shared_from_this<EditingAction> {
 public:
  /// A plan without `Work` stands for a change that would change nothing.
  using Prepare = std::function<Task<EditingPlan>(ItemProgressInfo)>;

  /// What then stands for the target's file is selected when the action was undone, unless the target is null.
  EditingAction(const std::shared_ptr<UniverseEditor>& universe, const std::shared_ptr<ItemContainerEditorBase>& target,
                QString logMessage, Prepare prepare);

  /// One that changes the target itself.
  static std::shared_ptr<IDoAction> On(const std::shared_ptr<ItemContainerEditorBase>& target,
                                       const QString& logMessage, Prepare prepare) {
    return std::make_shared<EditingAction>(target->OwningUniverse(), target, logMessage, std::move(prepare));
  }

  Task<> DoAsync(ItemProgressInfo progress) override;
  Task<> UndoAsync() override;
  void OnRemovedFromHistory() override;

 private:
  struct Place {
    std::shared_ptr<ItemEditor> Editor;
    std::shared_ptr<ItemContainerEditorBase> Parent;
    QString Name;
  };
  /// Gives the new items' paths.
  std::vector<FilePath> followFiles(UniverseEditor& universe);

  std::weak_ptr<UniverseEditor> _universe;
  std::weak_ptr<ItemContainerEditorBase> _target;
  FilePath _targetBefore;
  QString _logMessage;
  Prepare _prepare;

  FileJournal _journal;
  std::vector<Place> _placesBefore;
  std::shared_ptr<ItemContainerEditorBase> _changed;
  bool _wasDone = false;
};

}  // namespace Ivra::UI::Editor
