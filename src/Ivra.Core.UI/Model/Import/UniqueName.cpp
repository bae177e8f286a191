#include "Ivra.Core.UI/Model/Import/UniqueName.h"

#include <QRegularExpression>
#include <QUuid>

#include "Ivra.Platform/Storage/FilePath.h"

namespace Ivra::Core::UI {

QString UniqueName(const QString& fileName) {
  QString mark = QUuid::createUuid().toString(QUuid::Id128).first(6);
  mark[0] = QChar(u'a' + mark[0].unicode() % 6);  // Or it might be a date or a "facade", which belong to the name.
  mark[1] = QChar(u'0' + mark[1].unicode() % 10);
  return StemOf(fileName) + u'-' + mark + ExtensionOf(fileName);
}

QString MarkOf(const QString& fileName) {
  static const QRegularExpression mark("-[a-f][0-9][0-9a-f]{4}$");
  return mark.match(StemOf(fileName)).captured();
}

bool MayBeNamedIn(const QByteArray& state, const QString& fileName) {
  return state.isEmpty() || state.contains(MarkOf(fileName).toLatin1());  // As each text holds an empty one.
}

QString PlainName(const QString& fileName) {
  return StemOf(fileName).chopped(MarkOf(fileName).size()) + ExtensionOf(fileName);
}

}  // namespace Ivra::Core::UI
