#pragma once
#include <QHostAddress>

#include "Ivra.Framework/Core/Async/Task.h"

namespace Ivra::Core::UI {

/// Whether only this computer, or the networks that it is in, can reach that address.
bool IsPrivateAddress(const QHostAddress& address);

/// Whether any address of that host is such a one. Fails for a host that has none.
Task<bool> HasPrivateAddressAsync(QString host);

}  // namespace Ivra::Core::UI
