#pragma once
#include <QLocale>
#include <QString>
#include <QUrl>
#include <map>
#include <optional>
#include <span>
#include <vector>

namespace Ivra::Framework {

/// 32 lower-case hexadecimal digits (MD5). Folders on users' disks are named by it: it must never change.
QString Hash(const QString& text);

QString CapitalizeFirstLetter(const QString& text);
/// For people's names: also lowers the other letters and tidies the spaces.
QString CapitalizeFirstLetterForEachWord(const QString& text);
/// The end character counts towards the length. No character is cut in two.
QString Truncate(const QString& text, qsizetype maxLength, std::optional<QChar> end = {});
QString RemoveDiacritics(const QString& text);
/// For numbers that people type: Japanese input methods write "１２" for "12", and Persian keyboards "۱۲".
QString WithPlainDigits(const QString& typed);
/// In the form of files, or else as people and spreadsheets write it: "1120.5", "1 120,50 €". That may be another
/// country's way where it can mean only one number.
std::optional<double> ReadNumber(QString text, const QLocale& culture);
/// The one amount of a text, in any currency: "from £95.50 a day". "1.532" are thousands, as prices have no tenths of a
/// cent.
std::optional<double> ReadPrice(QString text, const QLocale& culture);
/// For searches: in one letter case, without accents, and with "L’œuvre" as people type it, "l'oeuvre".
QString ToSearchable(const QString& text);

using KeyValuePair = std::pair<QString, QString>;
/// A line "key = value" for each.
QString ToFriendlyString(std::span<const KeyValuePair> pairs);
/// The first "=" or ":" of a line separates; lines without a key or a value are skipped.
std::vector<KeyValuePair> ReadAsKeyValuePairs(const QString& text);

/// The icon character that "E700", "\uE700", "U+E700", "&#xE700;" or the character itself stands for.
std::optional<QString> TryGetGlyph(const QString& text);

bool IsValidEmail(const QString& address);

struct IgnoringCase {
  bool operator()(const QString& a, const QString& b) const { return a.compare(b, Qt::CaseInsensitive) < 0; }
};
/// The values stay escaped. Of two equal keys the last counts.
std::map<QString, QString, IgnoringCase> ParseQueryString(const QUrl& url);

}  // namespace Ivra::Framework
