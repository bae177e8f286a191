#include "Ivra.Framework/Storage/Tools.h"

#include <algorithm>

#include "Ivra.Framework/Core/Text/StringExtensions.h"

namespace Ivra::Framework::Tools {
namespace {

bool isSortDigit(QChar c) { return c >= '0' && c <= '9'; }
bool isAnyDigit(QChar c) { return c.isDigit(); }
bool isSeparator(QChar c) { return QStringView(u" -–—._").contains(c); }

qsizetype countLeading(QStringView text, bool (*is)(QChar)) {
  return std::find_if_not(text.begin(), text.end(), is) - text.begin();
}
qsizetype countTrailing(QStringView text, bool (*is)(QChar)) {
  return std::find_if_not(text.rbegin(), text.rend(), is) - text.rbegin();
}

}  // namespace

QString GetSafeFilename(QString name, int maxLength) {
  if (maxLength > 0) name = Truncate(name, maxLength, QChar(u'…'));
  if (name.count('.') == name.size()) return name.fill('_');
  for (QChar& c : name)
    if (c.unicode() < 0x20 || QStringView(u"\"*/:<>?\\|").contains(c)) c = '_';
  return name;
}

bool IsLitter(QStringView name) {
  constexpr QStringView starts[] = {u"~$", u"._", u".Trash"};
  constexpr QStringView names[] = {u"$RECYCLE.BIN", u"System Volume Information", u"lost+found", u".Spotlight-V100",
                                   u".fseventsd"};
  return std::ranges::any_of(starts, [&](QStringView start) { return name.startsWith(start); }) ||
         std::ranges::any_of(names, [&](QStringView own) { return name.compare(own, Qt::CaseInsensitive) == 0; });
}

std::optional<int> GetSortNumber(const QString& name) {
  const QString stem = StemOf(name);
  if (const qsizetype digits = countLeading(stem.left(2), isSortDigit)) return stem.left(digits).toInt();
  if (const qsizetype digits = countTrailing(stem.right(2), isSortDigit)) return stem.right(digits).toInt();
  return std::nullopt;
}

QString NormalizeSortNumber(const QString& text, int width) {
  const auto padded = [&](const QString& digits) {
    return digits.isEmpty() ? digits : digits.rightJustified(width, '0');
  };
  const qsizetype leading = countLeading(text, isAnyDigit);
  const QString rest = text.mid(leading);
  const qsizetype trailing = countTrailing(rest, isAnyDigit);
  return padded(text.left(leading)) + rest.chopped(trailing) + padded(rest.right(trailing));
}

QString GetFriendlyName(const QString& name, const FilePath& path, const std::optional<QString>& extension) {
  QString rest = !extension             ? StemOf(name)
                 : extension->isEmpty() ? name
                                        : name.left(std::max<qsizetype>(0, name.size() - extension->size() - 1));
  rest.remove(0, countLeading(rest, isSortDigit));
  const QString shown = rest.isEmpty() ? path.Stem() : rest.mid(countLeading(rest, isSeparator));
  return shown.normalized(QString::NormalizationForm_C);  // Few fonts can join the pieces of a Mac's Korean names.
}

QStringView WithoutNumber(QStringView name, Number number) {
  constexpr QStringView dash = u" - ";
  const qsizetype digits = countLeading(name, isSortDigit);
  const QStringView rest = name.sliced(digits);
  const bool isYear = digits == 4 && (name.startsWith(u"19") || name.startsWith(u"20"));
  const bool isPosition = digits > 0 && !isYear && rest.startsWith(dash);
  // "0815 Bolt" is an article, and "3D models" aren't third.
  const bool isOrder = name.startsWith(u'0') ? digits <= 3 : digits <= 2 && countLeading(rest, isSeparator) > 0;

  qsizetype start = 0;
  if (number == Number::Position)
    start = isPosition ? digits + dash.size() : 0;
  else if (number == Number::Any || isPosition || isOrder)
    start = digits + countLeading(rest, isSeparator);
  const bool isAllOfIt = start == name.size() || name.lastIndexOf(u'.') == start - 1;  // "2024", "2024.pdf"
  return name.sliced(isAllOfIt ? 0 : start);
}

QString GetRelativePath(const QString& rootPath, const QString& path) {
  const QStringList root = SplitPath(rootPath);
  const QStringList names = SplitPath(path);
  if (root.isEmpty() || names.isEmpty()) return names.join('/');
  if (root == names) return names.last();

  const auto isSame = [](const QString& a, const QString& b) { return a.compare(b, Qt::CaseInsensitive) == 0; };
  if (std::ranges::equal(root, names, isSame)) return {};
  const qsizetype shared =
      std::mismatch(root.begin(), root.end() - 1, names.begin(), names.end() - 1, isSame).first - root.begin();
  return QString("../").repeated(root.size() - 1 - shared) + names.mid(shared).join('/');
}

}  // namespace Ivra::Framework::Tools
