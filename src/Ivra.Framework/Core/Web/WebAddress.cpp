#include "Ivra.Framework/Core/Web/WebAddress.h"

namespace Ivra::Framework {
namespace {

int portOf(const QUrl& address) { return address.port(address.scheme() == u"https" ? 443 : 80); }

}  // namespace

bool IsWebAddress(const QUrl& address) {
  return (address.scheme() == u"http" || address.scheme() == u"https") && !address.host().isEmpty();
}

QString CompleteAddress(const QString& typed) {
  return typed.startsWith(u"www.", Qt::CaseInsensitive) ? "https://" + typed : typed;
}

bool HaveSameOrigin(const QUrl& a, const QUrl& b) {
  return a.scheme() == b.scheme() && a.host() == b.host() && portOf(a) == portOf(b);
}

}  // namespace Ivra::Framework
