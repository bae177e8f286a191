#include "Ivra.Core.UI/Model/Import/PrivateNetworks.h"

#include <QCoreApplication>
#include <QHostInfo>

#include "Ivra.Core.UI/Model/Import/DownloadBrokenException.h"
#include "Ivra.Framework/Core/Async/TaskSource.h"

namespace Ivra::Core::UI {

bool IsPrivateAddress(const QHostAddress& address) {
  static const auto networks = [] {
    std::vector<QPair<QHostAddress, int>> all;
    for (const char* network :
         {"0.0.0.0/8", "10.0.0.0/8", "100.64.0.0/10", "127.0.0.0/8", "169.254.0.0/16", "172.16.0.0/12",
          "192.168.0.0/16", "224.0.0.0/3", "::/128", "::1/128", "fc00::/7", "fe80::/10", "fec0::/10", "ff00::/8"})
      all.push_back(QHostAddress::parseSubnet(network));
    return all;
  }();
  bool isOldInNew = false;  // "::ffff:127.0.0.1"
  const QHostAddress old(address.toIPv4Address(&isOldInNew));
  const QHostAddress& plain = isOldInNew ? old : address;
  return std::ranges::any_of(networks, [&](const auto& network) { return plain.isInSubnet(network); });
}

Task<bool> HasPrivateAddressAsync(QString host) {
  const TaskSource<QHostInfo> answer;
  QHostInfo::lookupHost(host, QCoreApplication::instance(),
                        [answer](const QHostInfo& info) { answer.SetResult(info); });
  const QHostInfo info = co_await answer.GetTask();
  if (info.addresses().isEmpty()) throw DownloadBrokenException(info.errorString());
  co_return std::ranges::any_of(info.addresses(), IsPrivateAddress);
}

}  // namespace Ivra::Core::UI
