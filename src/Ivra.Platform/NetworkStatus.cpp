#include "Ivra.Platform/NetworkStatus.h"

#include <QNetworkInformation>
#include <QNetworkInterface>
#include <algorithm>

namespace Ivra::Platform {

NetworkStatus::NetworkStatus() {
  if (QNetworkInformation::loadBackendByFeatures(QNetworkInformation::Feature::Reachability))
    connect(QNetworkInformation::instance(), &QNetworkInformation::reachabilityChanged, this,
            &INetworkStatus::NetworkStatusChanged);
}

bool NetworkStatus::IsInternet() const {
  using Reachability = QNetworkInformation::Reachability;
  const QNetworkInformation* manager = QNetworkInformation::instance();
  if (manager && manager->reachability() != Reachability::Unknown)
    return manager->reachability() == Reachability::Online;
  return std::ranges::any_of(QNetworkInterface::allInterfaces(), [](const QNetworkInterface& interface) {
    return interface.flags().testFlag(QNetworkInterface::IsRunning) &&
           !interface.flags().testFlag(QNetworkInterface::IsLoopBack);
  });
}

}  // namespace Ivra::Platform
