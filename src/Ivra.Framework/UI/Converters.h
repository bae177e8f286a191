#pragma once
#include <QtQml/qqmlregistration.h>
#include <QObject>

namespace Ivra::Framework::UI {

/// What a binding cannot say in one expression. See `Colors` for colours, and `Res` for formats.
class Converters : public QObject {
  Q_OBJECT
  QML_ELEMENT
  QML_SINGLETON

 public:
  /// The name of the object's class, without the namespace; empty for null.
  Q_INVOKABLE static QString TypeNameOf(QObject* object) {
    return object ? QString::fromLatin1(object->metaObject()->className()).section("::", -1) : QString();
  }
};

}  // namespace Ivra::Framework::UI
