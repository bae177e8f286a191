#pragma once
#include <QString>
#include <functional>
#include <memory>
#include <vector>

#include "Ivra.Framework/Core/Async/TaskExtensions.h"

namespace Ivra::Framework {

/// A step that can be undone, and done again.
class IAsyncRevertableAction {
 public:
  virtual ~IAsyncRevertableAction() = default;
  virtual Task<> DoAsync() = 0;
  virtual Task<> RevertAsync() = 0;
};

using RevertableActions = std::vector<std::shared_ptr<IAsyncRevertableAction>>;

/// A step made of two functions. What the first gives (unless `T` is void), the second receives; it is kept until
/// the step ends, so a value that needs cleaning up does that in its destructor.
template <class T = void>
class AsyncRelayRevertableAction final : public IAsyncRevertableAction {
 public:
  AsyncRelayRevertableAction(std::function<Task<T>()> perform, std::function<Task<>(T)> revert)
      : _perform(std::move(perform)), _revert(std::move(revert)) {}

  Task<> DoAsync() override {
    const auto value = _value;
    *value = co_await InvokeAsync(_perform);
  }
  Task<> RevertAsync() override { return InvokeAsync(_revert, *_value); }

 private:
  std::function<Task<T>()> _perform;
  std::function<Task<>(T)> _revert;
  std::shared_ptr<T> _value = std::make_shared<T>();
};

template <>
class AsyncRelayRevertableAction<void> final : public IAsyncRevertableAction {
 public:
  AsyncRelayRevertableAction(std::function<Task<>()> perform, std::function<Task<>()> revert)
      : _perform(std::move(perform)), _revert(std::move(revert)) {}

  Task<> DoAsync() override { return InvokeAsync(_perform); }
  Task<> RevertAsync() override { return InvokeAsync(_revert); }

 private:
  std::function<Task<>()> _perform;
  std::function<Task<>()> _revert;
};

/// Steps that happen all or not at all; itself a step. Held by a `std::shared_ptr`, and used by one caller at a time.
class AsyncAtomic final : public IAsyncRevertableAction, public std::enable_shared_from_this<AsyncAtomic> {
 public:
  /// The context heads its log lines.
  explicit AsyncAtomic(RevertableActions actions, QString context = "AsyncAtomic")
      : _actions(std::move(actions)), _context(std::move(context)) {}

  /// Runs after every do and revert, however that went.
  std::function<void()> AfterDoOrRevert;

  /// When a step fails, those before it are reverted, and this fails as the step did.
  Task<> DoAsync() override;
  /// Newest first. A step that cannot be reverted is logged and does not stop the others.
  Task<> RevertAsync() override;

 private:
  RevertableActions _actions;
  RevertableActions _done;
  QString _context;
};

/// A group with one step for each item: `perform(item)`, undone by `revert(item)` or `revert(item, what perform gave)`.
template <class Item, class Perform, class Revert>
std::shared_ptr<AsyncAtomic> AsyncEnumerableAtomic(const std::vector<Item>& items, Perform perform, Revert revert,
                                                   QString context) {
  using Action = AsyncRelayRevertableAction<typename std::invoke_result_t<Perform&, const Item&>::ResultType>;
  RevertableActions actions;
  for (const Item& item : items)
    actions.push_back(std::make_shared<Action>(std::bind_front(perform, item), std::bind_front(revert, item)));
  return std::make_shared<AsyncAtomic>(std::move(actions), std::move(context));
}

}  // namespace Ivra::Framework
