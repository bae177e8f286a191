/*
 * Tidies the CRM's addresses and judges by their text alone, without any request, whether tokens
 * may go there.
 */
#include "Ivra.DynamicsCrmPlugin/Service/CrmAddresses.h"

#include <QHostAddress>

#include "Ivra.Framework/Core/Web/WebAddress.h"

namespace Ivra::DynamicsCrmPlugin {

QString TidyAddress(QString address) {
  address = address.trimmed();
  while (address.endsWith('/')) address.chop(1);
  return address;
}

bool IsSafeForTokens(const QString& address) {
  const QUrl url(address, QUrl::StrictMode);
  if (!IsWebAddress(url) || !url.userInfo().isEmpty()) return false;
  return url.scheme() == "https" || url.host() == "localhost" || QHostAddress(url.host()).isLoopback();
}

bool BelongTogether(const CrmAddresses& addresses) {
  const QString server = QUrl(addresses.Server).host(), organization = QUrl(addresses.Organization).host();
  QStringList labels = server.split('.');
  if (server.isEmpty()) return false;
  if (organization == server) return true;
  if (labels.size() < 4) return false;
  // The API's host carries "api" as its second label, so the server "a.b.c.d" expects
  // "a.api.b.c.d". With fewer than four labels only equal hosts belong together.
  labels.insert(1, "api");
  return organization == labels.join('.');
}

}  // namespace Ivra::DynamicsCrmPlugin
