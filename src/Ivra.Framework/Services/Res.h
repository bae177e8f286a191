#pragma once
#include <QLocale>
#include <QStringList>
#include <optional>

#include "Ivra.Framework/Core/Text/Format.h"

/// Every text that a user reads, by key, in the current language. Works on any thread.
///
/// A library keeps its texts in Strings/en.json and Strings/fr.json: one key a line, sorted by `tools/format`. They are
/// there in every program that links it; no two libraries have the same key.
/// The system's language stands in for one that has no texts, and English for a text that a language lacks.
namespace Ivra::Framework::Res {

/// An empty text counts as missing.
std::optional<QString> TryGet(const QString& key);

/// A missing text shows as "[key]".
QString Get(const QString& key);
QString Get(const QString& key, const QString& defaultText);

/// The text with its places filled. A missing one shows as "[key](first, second)".
QString FormatList(const QString& key, std::span<const QVariant> arguments);

template <class... Args>
QString Format(const QString& key, const Args&... arguments) {
  return Res::FormatList(key, FormatArguments(arguments...));
}

/// The text of the key that fits the count, with the count as {0}. An empty key gives an empty text.
QString FormatWithCount(qint64 count, const QString& manyKey, const QString& oneKey, const QString& zeroKey = {});

/// The same, with "a, b and c" as {0}.
QString FormatWithEnumeration(const QStringList& items, const QString& manyKey, const QString& oneKey,
                              const QString& zeroKey = {});

/// The language of texts: the one that was set, else the system's. Numbers and dates keep to the system's.
QLocale GetCurrentCulture();

/// `name` is like "fr-FR". False, and nothing changes, where it names no language.
bool SetCurrentCulture(const QString& name);
void ResetCurrentCulture();

/// A text file built into the program (":/Ivra/UI/…"). Where there is none, that is logged and the text is empty.
QString GetTextResource(const QString& path);

}  // namespace Ivra::Framework::Res

namespace Ivra {
namespace Res = Framework::Res;
}
