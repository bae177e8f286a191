#include "Ivra.UI.Editor.Model/Files/StoreNames.h"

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

QString WithNumber(const QString& stem, int number) { return QString("%1 - %2").arg(number).arg(FriendlyNameOf(stem)); }

QString WithFriendlyName(const QString& stem, const QString& friendlyName) {
  return stem.first(PrefixLength(stem)) + FriendlyNameOf(friendlyName);
}

}  // namespace Ivra::UI::Editor::StoreNames
