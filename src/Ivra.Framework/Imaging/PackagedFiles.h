#pragma once
#include <QString>
#include <optional>

namespace Ivra::Framework {

bool IsPackagedAddress(QStringView text);

/// Where a file that comes with the program lies: "ms-appx:///Ivra.UI/Assets/img/pin.png" is the resource
/// ":/Ivra/UI/Assets/img/pin.png". Letter case does not matter, and a picture may be drawn as SVG under the same
/// name, since projects have stored these addresses. Nothing for a missing file or an address with "..".
std::optional<QString> ResolvePackagedFile(const QString& address);

}  // namespace Ivra::Framework
