#include "Ivra.UI.Editor.Model/Files/StoreNames.h"

#include <QRegularExpression>
#include <algorithm>

#include "Ivra.Core/Metadata/DefaultMetadata.h"

namespace Ivra::UI::Editor::StoreNames {
namespace {

/// How much of the stem stands before the name that is shown: the number, and what parts it from the name.
qsizetype PrefixLength(QStringView stem) {
  const auto isDigit = [](QChar c) { return c >= '0' && c <= '9'; };
  const auto isSeparator = [](QChar c) { return QStringView(u" -._").contains(c); };
  const auto name = std::find_if_not(stem.begin(), stem.end(), isDigit);
  const auto start = std::find_if_not(name, stem.end(), isSeparator);
  return name == stem.end() || start == stem.end() ? 0 : start - stem.begin();
}

}  // namespace

bool IsValid(const QString& name) {
  const auto isForbidden = [](QChar c) { return c.unicode() < 0x20 || QStringView(u"\"<>|:*?\\/.").contains(c); };
  return !name.trimmed().isEmpty() && std::ranges::none_of(name, isForbidden) &&
         !name.startsWith(Core::DefaultMetadata::MetadataPrefixChar);
}

QString FriendlyNameOf(const QString& stem) { return stem.sliced(PrefixLength(stem)); }

QString TypedName(const QString& name) {
  static const QRegularExpression number(R"(^\s*[0-9]+ - (?=.*\S))");
  return QString(name).remove(number);
}

QStringList FormerNamesOf(const QString& stem) {
  QStringList names{stem};
  for (QString name = TypedName(stem); name != names.last(); name = TypedName(name)) names.append(name);
  return names;
}

QString EndingOf(const QString& name, const QString& stem) {
  if (name.startsWith(stem)) return name.sliced(stem.size());
  const auto composed = [](const QString& text) { return text.normalized(QString::NormalizationForm_C); };
  return composed(name).sliced(composed(stem).size());
}

QString WithNumber(const QString& friendlyName, int number) { return QString("%1 - %2").arg(number).arg(friendlyName); }

QString WithTypedName(const QString& stem, const QString& name) {
  const qsizetype prefix = PrefixLength(stem);
  return prefix > 0 ? stem.first(prefix) + TypedName(name) : FriendlyNameOf(name);
}

}  // namespace Ivra::UI::Editor::StoreNames
