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
class NetworkStatus final : public INetworkStatus {
 public:
  NetworkStatus();
  bool IsInternet() const override;
};

}  // namespace Ivra::Platform
