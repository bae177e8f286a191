#pragma once
#include <QtQml/qqmlregistration.h>
#include <QObject>
#include <QVariant>

namespace Ivra::Framework::UI {

/// Lets a control change one of its own properties without ending the binding that its user has made. An assignment in
/// QML would end it.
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
