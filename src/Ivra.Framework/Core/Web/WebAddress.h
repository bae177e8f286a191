#pragma once
#include <QUrl>

namespace Ivra::Framework {

/// Whether a browser or an HTTP client may be sent there: http or https, with a host.
bool IsWebAddress(const QUrl& address);
/// What somebody has typed as an address, with the "https://" that most people leave out before "www.".
QString CompleteAddress(const QString& typed);
/// Whether scheme, host and port are the same. A port that is left out is the scheme's usual one.
bool HaveSameOrigin(const QUrl& a, const QUrl& b);

}  // namespace Ivra::Framework

namespace Ivra {
using Framework::CompleteAddress, Framework::HaveSameOrigin, Framework::IsWebAddress;
}
