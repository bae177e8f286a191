#include "Ivra.Framework/UI/Controls/Symbols/Icons.h"

#include <QFile>
#include <QHash>
#include <QRegularExpression>

namespace Ivra::Framework::UI {
namespace {

QHash<QString, QString> readTable() {
  QFile file(":/Ivra/Framework/UI/Controls/Symbols/icons.tsv");
  file.open(QIODevice::ReadOnly);
  QHash<QString, QString> table;
  for (const QString& line : QString::fromUtf8(file.readAll()).split('\n')) {
    const QStringList cells = line.split('\t');
    if (!line.startsWith("U+")) continue;
    table.insert(QChar(cells.first().mid(2).toUShort(nullptr, 16)), cells.last() == "-" ? QString() : cells.last());
  }
  return table;
}

bool isName(const QString& text) {
  static const QRegularExpression name("^[a-z0-9_]{2,}$");
  return name.match(text).hasMatch();
}

QString nameOrPath(const QString& text, const QString& fallback) {
  static const QHash<QString, QString> table = readTable();
  const QString icon = text.trimmed();
  return icon.isEmpty() || icon.size() > 2 || isName(icon) ? icon : table.value(icon, fallback);
}

}  // namespace

QString Icons::GlyphOf(const QString& text, const QString& fallback) {
  const QString icon = nameOrPath(text, fallback);
  return isName(icon) ? icon : QString();
}

QString Icons::PathOf(const QString& text) {
  const QString icon = nameOrPath(text, {});
  return isName(icon) ? QString() : icon;
}

}  // namespace Ivra::Framework::UI
