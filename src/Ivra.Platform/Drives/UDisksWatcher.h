#pragma once
#include <QDBusConnection>
#include <QDBusObjectPath>
#include <QMap>
#include <QObject>
#include <QVariantMap>

#include "Ivra.Platform/Drives/IDriveWatcher.h"

namespace Ivra::Platform {

/// Lists all of UDisks2's objects anew at each of its signals and reports the difference: drives come rarely, and one
/// listing is never half a picture.
class UDisksWatcher final : public QObject, public IDriveWatcher {
  Q_OBJECT

 public:
  /// Properties by interface by object.
  using Objects = QMap<QDBusObjectPath, QMap<QString, QVariantMap>>;

  explicit UDisksWatcher(QDBusConnection bus);
  void Start(Listener listener) override;

 private:
  Q_SLOT void list();
  void report(const QMap<QString, QString>& mounted);

  QDBusConnection _bus;
  Listener _listener;
  QMap<QString, QString> _mounted;  // Root paths by identifier.
};

}  // namespace Ivra::Platform
