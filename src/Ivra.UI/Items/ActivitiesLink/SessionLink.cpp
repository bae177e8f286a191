/*
 * Turns a session's link into an address to open, a text to read and a picture to scan.
 */
#include "Ivra.UI/Items/ActivitiesLink/SessionLink.h"

#include <qrcodegen/qrcodegen.hpp>

namespace Ivra::UI::Items {

QUrl SessionUriOf(const QString& link) {
  const QUrl address(link);
  // Text such as "host/join" has no scheme and counts as relative, so it gives an empty address,
  // though QrCodeOf would still encode it.
  return address.isValid() && !address.isRelative() && !address.host().isEmpty() ? address : QUrl();
}

QString FriendlyUri(const QUrl& address) {
  if (address.isEmpty()) return "-";
  // An address that names no port has -1 here and is left as it is.
  const bool hasUsualPort = address.port() == (address.scheme() == "https" ? 443 : 80);
  const QUrl shown = hasUsualPort ? address.adjusted(QUrl::RemovePort) : address;
  // Without the scheme the text still starts with two slashes, which are cut off.
  return shown.toString(QUrl::RemoveScheme | QUrl::RemoveUserInfo | QUrl::RemoveFragment).mid(qstrlen("//"));
}

QImage QrCodeOf(const QString& link, QColor dark) {
  using qrcodegen::QrCode, qrcodegen::QrSegment;
  constexpr int border = 4, pixelsPerModule = 8, anyMask = -1;

  const QByteArray payload = (link.startsWith("http") ? link : "http://" + link).toUtf8();
  const QrCode code = QrCode::encodeSegments(QrSegment::makeSegments(payload.constData()), QrCode::Ecc::MEDIUM,
                                             QrCode::MIN_VERSION, QrCode::MAX_VERSION, anyMask, /*boostEcl=*/false);
  QImage modules(code.getSize() + 2 * border, code.getSize() + 2 * border, QImage::Format_RGB32);
  // getModule answers false outside the code, which paints the border white. The smallest code has
  // 21 modules, so 29 with its border and 232 pixels after scaling.
  for (int y = 0; y < modules.height(); ++y)
    for (int x = 0; x < modules.width(); ++x)
      modules.setPixel(x, y, code.getModule(x - border, y - border) ? dark.rgb() : qRgb(255, 255, 255));
  return modules.scaled(modules.size() * pixelsPerModule);
}

}  // namespace Ivra::UI::Items
