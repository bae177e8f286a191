#pragma once
#include <QtQml/qqmlregistration.h>
#include <QObject>
#include <QVariant>

namespace Ivra::Framework::UI {

/// For a control that changes one of its own properties. An assignment in QML would end its user's binding.
class PropertyWriter : public QObject {
  Q_OBJECT
  QML_ELEMENT
  QML_SINGLETON

 public:
  Q_INVOKABLE static void Write(QObject* target, const QString& name, const QVariant& value) {
    target->setProperty(qPrintable(name), value);
  }
};

}  // namespace Ivra::Framework::UI
