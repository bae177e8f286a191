#pragma once
#include <QtQml/qqmlregistration.h>
#include <QObject>

#include "Ivra.Framework/Services/Res.h"

namespace Ivra::Framework::UI {

/// `Res` for views. A text is read when its view is made: the language changes only between pages.
class QmlRes : public QObject {
  Q_OBJECT
  QML_NAMED_ELEMENT(Res)
  QML_SINGLETON

 public:
  Q_INVOKABLE QString Get(const QString& key) const { return Res::Get(key); }
  Q_INVOKABLE QString Format(const QString& key, const QVariantList& arguments) const {
    return Res::FormatList(key, arguments);
  }
  Q_INVOKABLE QString FormatWithCount(int count, const QString& manyKey, const QString& oneKey,
                                      const QString& zeroKey = {}) const {
    return Res::FormatWithCount(count, manyKey, oneKey, zeroKey);
  }
  /// A number or date as text, in a format such as "C0" or "d".
  Q_INVOKABLE QString FormatValue(const QVariant& value, const QString& format) const {
    return Framework::FormatValue(value, format);
  }
};

}  // namespace Ivra::Framework::UI
