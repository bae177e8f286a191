#include "Ivra.UI.Editor.Model/History/UndoRedoHistory.h"

namespace Ivra::UI::Editor {

// A coroutine of its own, so that the lock takes none of its caller's flow for the holder.
Task<Subscription> UndoRedoHistory::EnterAsync() {
  const auto self = SharedFrom(this);
  co_return co_await _queue.LockAsync();
}

Task<> UndoRedoHistory::UndoAsync() {
  const auto self = SharedFrom(this);
  const auto hold = co_await EnterAsync();
  if (!CanUndo()) co_return;
  co_await _actions[_doneCount - 1]->UndoAsync();
  --_doneCount;
  onHistoryUpdated();
}

void UndoRedoHistory::PushUndoRedoAction(std::shared_ptr<IUndoRedoHistoryAction> action) {
  remove(_doneCount, _actions.size() - _doneCount);
  if (_actions.size() == Limit) remove(0, 1);
  _actions.push_back(std::move(action));
  _doneCount = _actions.size();
  onHistoryUpdated();
}

void UndoRedoHistory::Clear() {
  remove(0, _actions.size());
  onHistoryUpdated();
}

void UndoRedoHistory::remove(size_t first, size_t count) {
  const auto begin = _actions.begin() + static_cast<ptrdiff_t>(first), end = begin + static_cast<ptrdiff_t>(count);
  const std::vector removed(begin, end);
  _actions.erase(begin, end);
  if (first < _doneCount) _doneCount -= std::min(count, _doneCount - first);
  for (const auto& action : removed) action->OnRemovedFromHistory();
}

void UndoRedoHistory::onHistoryUpdated() {
  for (const char* name : {"CanUndo", "CanRedo"}) notifySubscribers(name);
}

}  // namespace Ivra::UI::Editor
