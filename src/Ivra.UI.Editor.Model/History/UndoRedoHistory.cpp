#include "Ivra.UI.Editor.Model/History/UndoRedoHistory.h"

#include "Ivra.Framework/Core/Async/TaskExtensions.h"
#include "Ivra.Framework/Services/Res.h"
#include "Ivra.Framework/Storage/StorageExceptions.h"

namespace Ivra::UI::Editor {
namespace {

/// Its files are not as the action has left them. A full disk or a missing right can be mended, and it tried again.
bool isOutdated(const std::exception_ptr& failure) {
  return Framework::Is<FileNotFoundException>(failure) || Framework::Is<InvalidOperationException>(failure);
}

}  // namespace

// A coroutine of its own, so that the lock takes none of its caller's flow for the holder.
Task<Subscription> UndoRedoHistory::EnterAsync() {
  const auto self = SharedFrom(this);
  co_return co_await _queue.LockAsync();
}

Task<> UndoRedoHistory::UndoAsync() {
  const auto self = SharedFrom(this);
  const auto hold = co_await EnterAsync();
  if (!CanUndo()) co_return;
  const size_t index = _doneCount - 1 - _passedOver;
  if (const std::exception_ptr failure = co_await FailureOf(_actions[index]->UndoAsync())) {
    if (!isOutdated(failure) || _doneCount == 1) std::rethrow_exception(failure);
    _passedOver = (_passedOver + 1) % _doneCount;
    throw InvalidOperationException(MessageOf(failure) + ' ' + Res::Get("Editor.PassedOver"));
  }
  const auto undone = _actions.begin() + static_cast<ptrdiff_t>(index);
  std::rotate(undone, undone + 1, _actions.begin() + static_cast<ptrdiff_t>(_doneCount));
  if (--_doneCount == _passedOver) _passedOver = 0;
  onHistoryUpdated();
}

void UndoRedoHistory::PushUndoRedoAction(std::shared_ptr<IUndoRedoHistoryAction> action) {
  remove(_doneCount, _actions.size() - _doneCount);
  if (_actions.size() == Limit) remove(0, 1);
  _actions.push_back(std::move(action));
  _doneCount = _actions.size();
  _passedOver = 0;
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
