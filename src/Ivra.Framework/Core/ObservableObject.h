#pragma once
#include <QMetaMethod>
#include <QObject>
#include <memory>
#include <string_view>

#include "Ivra.Framework/Core/Event.h"
#include "Ivra.Framework/Core/Ownership.h"

// These stand at the top of a class, after Q_OBJECT. C++ knows the property as Name, QML as qmlName.

/// A stored property: `Name()`, `bool SetName(value)` and its notification. A fourth argument is its first value.
#define IVRA_PROPERTY(Type, Name, qmlName, ...)                                                \
  Q_PROPERTY(Type qmlName READ Name WRITE Set##Name RESET reset##Name NOTIFY qmlName##Changed) \
  IVRA_PROPERTY_MEMBERS(public, Type, Name, qmlName, __VA_ARGS__)

/// The same, but only the class and those derived from it may set it.
#define IVRA_READONLY_PROPERTY(Type, Name, qmlName, ...)                       \
  Q_PROPERTY(Type qmlName READ Name RESET reset##Name NOTIFY qmlName##Changed) \
  IVRA_PROPERTY_MEMBERS(protected, Type, Name, qmlName, __VA_ARGS__)

/// Declares `Type Name() const`. The class defines it, and calls `RaisePropertyChanged(&Class::qmlNameChanged)` when
/// its value has changed.
#define IVRA_COMPUTED_PROPERTY(Type, Name, qmlName)          \
  Q_PROPERTY(Type qmlName READ Name NOTIFY qmlName##Changed) \
 public:                                                     \
  Type Name() const;                                         \
  Q_SIGNAL void qmlName##Changed();                          \
                                                             \
 private:

// clang-format off
#define IVRA_PROPERTY_MEMBERS(setterAccess, Type, Name, qmlName, ...) \
 public:                                                              \
  Type const& Name() const { return _##qmlName.Value(); }             \
  Q_SIGNAL void qmlName##Changed();                                   \
 setterAccess:                                                        \
  bool Set##Name(Type value) {                                        \
    if (!_##qmlName.Store(std::move(value))) return false;            \
    Q_EMIT qmlName##Changed();                                        \
    notifySubscribers(#Name);                                         \
    return true;                                                      \
  }                                                                   \
 private:                                                             \
  void reset##Name() { _##qmlName = decltype(_##qmlName){__VA_ARGS__}; } \
  Ivra::Framework::PropertyEntry<Type> _##qmlName{__VA_ARGS__};
// clang-format on

namespace Ivra::Framework {

/// Where a property keeps its value. Without a first value, the first one stored counts as a change, whatever it is.
template <class T>
class PropertyEntry {
 public:
  PropertyEntry() = default;
  explicit PropertyEntry(T first) : _value(std::move(first)), _stored(true) {}

  const T& Value() const { return _value; }

  /// Whether that changed anything.
  bool Store(T value) {
    if (_stored && holds(value)) return false;
    std::swap(_value, value);
    _stored = true;
    return true;
  }

 private:
  bool holds(const T& value) const {
    if constexpr (std::is_floating_point_v<T>)
      if (_value != _value) return value != value;  // Not a number is the same as not a number.
    return _value == value;
  }

  T _value{};
  bool _stored = false;
};

/// The notification that the macros above declare for a property. It stands for that property wherever C++ names one.
template <class Object>
using PropertySignal = void (Object::*)();

std::string PropertyName(const QMetaMethod& signal);
/// The name that C++ knows, as `PropertyChanged` carries it: "IsMuted" for `&Player::isMutedChanged`.
template <class Object>
std::string PropertyName(PropertySignal<Object> property) {
  return PropertyName(QMetaMethod::fromSignal(property));
}

/// The base of observable models and of all view-models. A change reaches QML's bindings first, then the
/// subscribers of `PropertyChanged`. A subscriber that throws ends that delivery and is logged.
class ObservableObject : public QObject, public std::enable_shared_from_this<ObservableObject> {
  Q_OBJECT

 public:
  /// Carries the name that C++ knows. An empty name stands for all properties.
  Event<std::string_view> PropertyChanged;

  /// Runs `action` at each notification of that one property, not at those of all.
  template <class Object>
  Subscription RegisterPropertyChanged(PropertySignal<Object> property, std::function<void()> action) const {
    return onChangeOf(PropertyName(property), std::move(action));
  }

 protected:
  using QObject::QObject;

  template <class Object>
  void RaisePropertyChanged(PropertySignal<Object> property) {
    Q_EMIT(static_cast<Object*>(this)->*property)();
    notifySubscribers(PropertyName(property));
  }
  template <class... Objects>
  void RaisePropertiesChanged(PropertySignal<Objects>... properties) {
    (RaisePropertyChanged(properties), ...);
  }
  /// All bindings follow, and the subscribers hear of it once.
  void RaiseAllPropertyChanged();

  /// Gives a stored property its first value again, and notifies.
  template <class Object>
  void Reset(PropertySignal<Object> property) {
    reset(QMetaMethod::fromSignal(property));
    RaisePropertyChanged(property);
  }

  void notifySubscribers(std::string_view name) const;

 private:
  Subscription onChangeOf(std::string name, std::function<void()> action) const;
  void reset(const QMetaMethod& signal);
};

}  // namespace Ivra::Framework
