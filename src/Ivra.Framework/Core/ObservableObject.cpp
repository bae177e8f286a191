#include "Ivra.Framework/Core/ObservableObject.h"

#include <QMetaProperty>

#include "Ivra.Framework/Core/Logger.h"

namespace Ivra::Framework {
namespace {

constexpr Logger logger{"ObservableObject"};

}  // namespace

std::string PropertyName(const QMetaMethod& signal) {
  std::string name = signal.name().toStdString();
  Q_ASSERT(name.ends_with("Changed"));
  name.resize(name.size() - std::string_view("Changed").size());
  name[0] = static_cast<char>(QChar::toUpper(static_cast<char32_t>(name[0])));
  return name;
}

Subscription ObservableObject::onChangeOf(std::string name, std::function<void()> action) const {
  return PropertyChanged.Subscribe([name = std::move(name), action = std::move(action)](std::string_view changed) {
    if (changed == name) action();
  });
}

void ObservableObject::RaiseAllPropertyChanged() {
  for (int i = staticMetaObject.propertyCount(); i < metaObject()->propertyCount(); ++i) {
    const QMetaProperty property = metaObject()->property(i);
    if (property.hasNotifySignal()) property.notifySignal().invoke(this, Qt::DirectConnection);
  }
  notifySubscribers({});
}

void ObservableObject::reset(const QMetaMethod& signal) {
  for (int i = 0; i < metaObject()->propertyCount(); ++i)
    if (const QMetaProperty property = metaObject()->property(i); property.notifySignal() == signal)
      property.reset(this);
}

void ObservableObject::notifySubscribers(std::string_view name) const {
  try {
    PropertyChanged.Raise(name);
  } catch (...) {
    logger.Error("Exception on Raise property " + QString::fromUtf8(name) + " changed.", std::current_exception());
  }
}

}  // namespace Ivra::Framework
