#include "Ivra.Core.Activities/Session/User.h"

#include <QTextBoundaryFinder>

#include "Ivra.Framework/Core/Colors/ColorHelper.h"

namespace Ivra::Core::Activities {
namespace {

/// By the first digit of a hexadecimal id: 0 to 3, 4 to 6, 7 to 9, a to c, d to f. Anything else gets the first.
Framework::Theme themeOf(const QString& id) {
  static constexpr std::array<QStringView, 5> colors{u"#FDD924", u"#FFA21E", u"#93E024", u"#59D0D1", u"#FD90A4"};
  const qsizetype digit = id.isEmpty() ? 0 : std::max<qsizetype>(0, QStringView(u"0123456789abcdef").indexOf(id[0]));
  return Framework::Theme(ColorHelper::ParseHexa(colors[digit * colors.size() / 16]).value(), false);
}

/// Characters as people see them: an emoji or an accented letter may be several code points.
QString charactersOf(const QString& text, int count) {
  QTextBoundaryFinder finder(QTextBoundaryFinder::Grapheme, text);
  while (count > 0 && finder.toNextBoundary() >= 0) --count;
  return text.left(std::max<qsizetype>(0, finder.position()));
}

}  // namespace

User::User(const QString& name, QString id, QString connectionId)
    : _name(name.trimmed()), _id(std::move(id)), _connectionId(std::move(connectionId)), _theme(themeOf(_id)) {}

QString User::ShortName() const {
  const QChar separator = _name.contains('-') ? '-' : ' ';
  const QString first = _name.section(separator, 0, 0).trimmed(), second = _name.section(separator, 1, 1).trimmed();
  if (!first.isEmpty() && !second.isEmpty()) return (charactersOf(first, 1) + charactersOf(second, 1)).toUpper();
  const QString initial = charactersOf(_name, 1);
  return initial.toUpper() + charactersOf(_name, 2).mid(initial.size()).toLower();
}

void User::Connect(const QString& name, QString connectionId) {
  if (const QString told = name.trimmed(); !told.isEmpty()) _name = told;
  _connectionId = std::move(connectionId);
}

}  // namespace Ivra::Core::Activities
