#pragma once
#include <QObject>

namespace Ivra::Platform {

class INetworkStatus : public QObject {
  Q_OBJECT

 public:
  virtual bool IsInternet() const = 0;

 Q_SIGNALS:
  void NetworkStatusChanged();
};

/// Asks the desktop's network manager. Without one, any network interface that is up counts as a way out.
/// What speaks to that manager is loaded when somebody first asks or listens: it would slow the start.
class NetworkStatus final : public INetworkStatus {
 public:
  bool IsInternet() const override;

 private:
  void connectNotify(const QMetaMethod& signal) override;
};

}  // namespace Ivra::Platform
