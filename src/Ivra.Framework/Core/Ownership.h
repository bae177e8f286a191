#pragma once
#include <QObject>
#include <memory>

namespace Ivra::Framework {

/// Says out loud that QML's garbage collector must leave the object alone.
void KeepCppOwnership(QObject* object);

/// How shared objects are made. A QObject made so may be handed to QML, and stays ours.
template <class T, class... Args>
std::shared_ptr<T> MakeShared(Args&&... args) {
  auto object = std::make_shared<T>(std::forward<Args>(args)...);
  if constexpr (std::is_base_of_v<QObject, T>) KeepCppOwnership(object.get());
  return object;
}

/// `shared_from_this()` with the caller's own type: the first line of a member coroutine.
template <class T>
std::shared_ptr<T> SharedFrom(T* self) {
  return {self->shared_from_this(), self};
}

template <class T>
std::weak_ptr<T> WeakFrom(T* self) {
  return SharedFrom(self);
}

/// Holds the object until the event loop's next turn: for letting go of something that may be on the stack.
void ReleaseLater(std::shared_ptr<const void> object);

}  // namespace Ivra::Framework

namespace Ivra {
using Framework::MakeShared, Framework::ReleaseLater, Framework::SharedFrom, Framework::WeakFrom;
}
