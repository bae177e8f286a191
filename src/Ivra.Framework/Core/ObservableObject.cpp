#include "Ivra.Framework/Core/ObservableObject.h"

#include <QMetaProperty>

#include "Ivra.Framework/Core/Logger.h"

namespace Ivra::Framework {
namespace {

constexpr Logger logger{"ObservableObject"};

void notifyBindings(QObject* object, const QMetaProperty& property) {
  if (property.hasNotifySignal()) property.notifySignal().invoke(object, Qt::DirectConnection);
}

}  // namespace

Subscription ObservableObject::RegisterPropertyChanged(std::string_view name, std::function<void()> action) const {
  return PropertyChanged.Subscribe([wanted = std::string(name), action = std::move(action)](std::string_view changed) {
    if (changed == wanted) action();
  });
}

void ObservableObject::RaisePropertyChanged(std::string_view name) {
  if (name.empty()) {
    for (int i = staticMetaObject.propertyCount(); i < metaObject()->propertyCount(); ++i)
      notifyBindings(this, metaObject()->property(i));
  } else {
    notifyBindings(this, propertyNamed(name));
  }
  notifySubscribers(name);
}

void ObservableObject::RaisePropertiesChanged(std::initializer_list<std::string_view> names) {
  for (const std::string_view name : names) RaisePropertyChanged(name);
}

void ObservableObject::Reset(std::string_view name) {
  propertyNamed(name).reset(this);
  RaisePropertyChanged(name);
}

void ObservableObject::notifySubscribers(std::string_view name) const {
  try {
    PropertyChanged.Raise(name);
  } catch (...) {
    logger.Error("Exception on Raise property " + QString::fromUtf8(name) + " changed.", std::current_exception());
  }
}

QMetaProperty ObservableObject::propertyNamed(std::string_view name) const {
  std::string qmlName(name);
  qmlName[0] = static_cast<char>(QChar::toLower(static_cast<char32_t>(qmlName[0])));
  return metaObject()->property(metaObject()->indexOfProperty(qmlName.c_str()));
}

}  // namespace Ivra::Framework
