/*
 * Answers from the desktop's network manager where that knows the state, else from the list of
 * interfaces.
 */
#include "Ivra.Platform/NetworkStatus.h"

#include <QNetworkInformation>
#include <QNetworkInterface>
#include <algorithm>

namespace Ivra::Platform {

namespace {

/// Null without one.
QNetworkInformation* networkManager() {
  QNetworkInformation::loadBackendByFeatures(QNetworkInformation::Feature::Reachability);
  return QNetworkInformation::instance();
}

}  // namespace

// Qt calls this for every connection to a signal of this object; the unique connection keeps one
// change from being passed on several times.
void NetworkStatus::connectNotify(const QMetaMethod&) {
  if (const QNetworkInformation* manager = networkManager())
    connect(manager, &QNetworkInformation::reachabilityChanged, this, &INetworkStatus::NetworkStatusChanged,
            Qt::UniqueConnection);
}

bool NetworkStatus::IsInternet() const {
  using Reachability = QNetworkInformation::Reachability;
  const QNetworkInformation* manager = networkManager();
  // An unknown state falls through to the interfaces, while one that reaches only the local
  // network is a plain no.
  if (manager && manager->reachability() != Reachability::Unknown)
    return manager->reachability() == Reachability::Online;
  return std::ranges::any_of(QNetworkInterface::allInterfaces(), [](const QNetworkInterface& interface) {
    return interface.flags().testFlag(QNetworkInterface::IsRunning) &&
           !interface.flags().testFlag(QNetworkInterface::IsLoopBack);
  });
}

}  // namespace Ivra::Platform
