#include "Ivra.Core/IvraUri.h"

#include <QRegularExpression>
#include <QStringList>
#include <QUrl>

namespace Ivra::Core::IvraUri {

QString MakeUId(const QString& parentUId, const QString& part) {
  return parentUId + u'/' + (part.trimmed().isEmpty() ? QString() : QString::fromLatin1(QUrl::toPercentEncoding(part)));
}

std::optional<QString> GetRootParts(const QString& uid, int count) {
  if (uid.isEmpty() || uid.startsWith(u'/')) return std::nullopt;
  return uid.split(u'/').mid(0, count).join(u'/');
}

QString GetUnescapedPart(const QString& uid, int index) {
  const QStringList parts = uid.split(u'/');
  return UIString(parts.value(index, parts.last()));
}

QString UIString(const QString& uid) {
  // Qt's decoder would also eat a "%" that no two hexadecimal digits follow.
  static const QRegularExpression lonePercent("%(?![0-9A-Fa-f]{2})");
  return QUrl::fromPercentEncoding(QString(uid).replace(lonePercent, "%25").toUtf8());
}

}  // namespace Ivra::Core::IvraUri
