#pragma once
#include <memory>
#include <vector>

#include "Ivra.Framework/Core/Async/AsyncLock.h"
#include "Ivra.Framework/Core/ObservableObject.h"

namespace Ivra::UI::Editor {

/// What the history knows of an action that was done.
class IUndoRedoHistoryAction {
 public:
  virtual ~IUndoRedoHistoryAction() = default;

  /// If it fails, it has changed nothing.
  virtual Task<> UndoAsync() = 0;
  /// Called once. It cannot be undone any more, so what it kept for that may go.
  virtual void OnRemovedFromHistory() {}
};

/// The latest actions on one universe. It is also the queue in which all that changes or reads the universe stands.
class UndoRedoHistory final : public Framework::ObservableObject {
 public:
  static constexpr size_t Limit = 20;

  /// Whoever holds it has the universe for itself. Nobody enters twice: what is started meanwhile waits.
  Task<Subscription> EnterAsync();

  // Both tell of their changes by their names.

  bool CanUndo() const { return _doneCount > 0; }
  /// The action that was undone last is still known. Nothing can redo it.
  bool CanRedo() const { return _doneCount < _actions.size(); }

  /// Undoes the newest action, once those under way have ended. Without one it does nothing.
  /// An action that cannot be undone stays. One whose files have changed since lets the older ones go first.
  Task<> UndoAsync();
  void PushUndoRedoAction(std::shared_ptr<IUndoRedoHistoryAction> action);
  void Clear();

 private:
  void remove(size_t first, size_t count);
  void onHistoryUpdated();

  AsyncLock _queue;
  std::vector<std::shared_ptr<IUndoRedoHistoryAction>> _actions;  // Oldest first; those undone are the last.
  size_t _doneCount = 0;
  size_t _passedOver = 0;  // Of the newest that are done.
};

}  // namespace Ivra::UI::Editor
