#include "Ivra.Framework/Core/Text/StringExtensions.h"

#include <QCryptographicHash>
#include <QRegularExpression>
#include <cmath>

#include "Ivra.Framework/Core/Text/Culture.h"

namespace Ivra::Framework {

QString Hash(const QString& text) {
  return QString::fromLatin1(QCryptographicHash::hash(text.toUtf8(), QCryptographicHash::Md5).toHex());
}

QString CapitalizeFirstLetter(const QString& text) { return CurrentCulture().toUpper(text.left(1)) + text.mid(1); }

QString CapitalizeFirstLetterForEachWord(const QString& text) {
  if (text.size() <= 1) return text;
  QStringList words = CurrentCulture().toLower(text).split(' ', Qt::SkipEmptyParts);
  for (QString& word : words) word = CapitalizeFirstLetter(word);
  return words.join(' ');
}

QString Truncate(const QString& text, qsizetype maxLength, std::optional<QChar> end) {
  if (text.size() <= maxLength) return text;
  if (maxLength <= 0) return {};
  QString start = text.left(end ? maxLength - 1 : maxLength);
  if (!start.isEmpty() && start.back().isHighSurrogate()) start.chop(1);
  return end ? start + *end : start;
}

QString RemoveDiacritics(const QString& text) {
  QString letters = text.normalized(QString::NormalizationForm_D);
  letters.removeIf([](QChar c) { return c.category() == QChar::Mark_NonSpacing; });
  return letters.normalized(QString::NormalizationForm_C);
}

QString WithPlainDigits(const QString& typed) {
  QString text = typed.normalized(QString::NormalizationForm_KC);
  for (QChar& c : text)
    if (c.isDigit()) c = QChar('0' + c.digitValue());
  return text;
}

std::optional<double> ReadNumber(QString text, const QLocale& culture) {
  static const QRegularExpression sign(R"(\p{Sc})");
  // Before the amount or behind it: "12€50" has none that could be left out.
  static const QRegularExpression currency(R"(\A([-−(]?)\p{Sc} *|\p{Sc}(?=\)?\z))");
  static const QRegularExpression noCents(R"((?<=\d[.,])(--?|–|—)\z)");  // "1.290,-- €" is a format of spreadsheets.
  // As book-keepers write losses. Without cents, "95-" and "1.290-" may also be prices, for "95.-" and "1.290,-".
  static const QRegularExpression loss(R"(\A\((\d[^()]*?) *\)\z|\A(\d.*[.,]\d\d)[-−–]\z)");
  static const QRegularExpression oneMark(R"(\A\D?(0|[1-9]\d{0,2})([.,])\d{3}\z)");
  static const QLocale others[]{QLocale("en-US"), QLocale("de-DE"), QLocale("fr-FR"), QLocale("de-CH")};

  text = text.trimmed().replace(QChar::Nbsp, u' ').replace(u'\'', u'’');
  // Formats give it the culture's sign, and "£18,869.71" would be euros.
  const QString symbol = CurrencySymbol(culture);
  const bool isForeign = text.contains(sign) && !text.contains(symbol);
  // "1 290,00 kr", "CHF 1'290.-", "1.290,00 EUR". Danes also write "kr" for "kr."
  for (const QString& own : {symbol, CurrencySymbol(culture, QLocale::CurrencyIsoCode), QString(symbol).remove('.')})
    if (!own.isEmpty()) text.replace(own, "¤");
  const bool isPrice = text.contains(sign);
  text = text.replace(currency, "\\1").trimmed().replace(noCents, "00").replace(loss, "-\\1\\2");

  // Thousands in German, and a fraction in English. All else is one number, whichever country has written it, and so is
  // a price whose mark is foreign: there are no tenths of a cent.
  if (const auto match = oneMark.match(text); match.hasMatch()) {
    const QString mark = match.captured(2);
    const bool isFraction = match.captured(1) == u"0";
    // "1.532" francs may be a German's thousands, or the price of petrol.
    if (isPrice && !isFraction && mark == culture.decimalPoint()) return {};
    // Austrians write "1.290" as Germans do, though Qt groups their digits by a blank.
    const bool isGroup = mark != culture.decimalPoint() &&
                         (mark == culture.groupSeparator() || mark == QLocale(culture.language()).groupSeparator());
    text.replace(mark, !isFraction && (isPrice || isGroup) ? "" : ".");
  }
  bool isNumber = false;
  double number = text.toDouble(&isNumber);
  if (!isNumber) number = culture.toDouble(text, &isNumber);
  for (const QLocale& other : others)
    if (!isNumber && !isForeign) number = other.toDouble(text, &isNumber);
  return isNumber && std::isfinite(number) ? std::optional(number) : std::nullopt;
}

std::optional<double> ReadPrice(QString text, const QLocale& culture) {
  static const QRegularExpression around(R"(\A\D+|/\d{3}\D*\z|[^\d.,–—-]\D*\z)");  // "from 95,50 $ a day", "4.20/100 g"
  // Also that of a neighbour's country, as "1.532" francs are no fraction, and each of "₹12,50,000".
  static const QRegularExpression groupMark(R"((?<=\d)(?<!\b0)(?<!\d{4})([^\d–—-])(?=(\d\d\1)*\d{3}(?!\d)))");
  // "-Fr. 95", "CHF -95", "€ -95", "(95 €)"; not "VIP - 95", "+/- 95", "-.50" or "(450-650)".
  static const QRegularExpression owed(
      R"(\A([-−–]\pL|\D*\h[-−–]\d|[^\pL\d+]*([-−–][^\pL\d.,]*\d|\([^\pL+–-]+\)[^\pL\d]*\z)))");
  const QString symbol = CurrencySymbol(culture);
  const bool isOwed =
      QString(text).remove(symbol).remove(CurrencySymbol(culture, QLocale::CurrencyIsoCode)).contains(owed);
  return ReadNumber(symbol + (isOwed ? "-" : "") + text.remove(around).remove(groupMark), culture);
}

QString ToSearchable(const QString& text) {
  // What Unicode keeps apart, and a keyboard doesn't have.
  static constexpr std::pair<QChar, QLatin1String> plain[] = {
      {u'œ', QLatin1String("oe")}, {u'æ', QLatin1String("ae")}, {u'ß', QLatin1String("ss")},
      {u'ø', QLatin1String("o")},  {u'ł', QLatin1String("l")},  {u'đ', QLatin1String("d")},
      {u'ı', QLatin1String("i")},  {u'’', QLatin1String("'")},  {u'–', QLatin1String("-")},
  };
  QString searchable = RemoveDiacritics(text.normalized(QString::NormalizationForm_KC)).toCaseFolded();
  for (const auto& [letter, typed] : plain) searchable.replace(letter, typed);
  return searchable.simplified();
}

QString ToFriendlyString(std::span<const KeyValuePair> pairs) {
  QStringList lines;
  for (const auto& [key, value] : pairs) lines << key + " = " + value;
  return lines.join("\r\n");
}

std::vector<KeyValuePair> ReadAsKeyValuePairs(const QString& text) {
  static const QRegularExpression lineEnd("[\r\n]"), separator("[=:]");
  std::vector<KeyValuePair> pairs;
  for (const QString& line : text.split(lineEnd, Qt::SkipEmptyParts)) {
    const qsizetype at = line.indexOf(separator);
    if (at > 0 && at < line.size() - 1) pairs.emplace_back(line.left(at).trimmed(), line.mid(at + 1).trimmed());
  }
  return pairs;
}

std::optional<QString> TryGetGlyph(const QString& text) {
  static const QRegularExpression code(R"(\A(?|(?:\\u|u\+)?([ef][0-9a-f]{3})|&#x([ef][0-9a-f]{3});)\z)",
                                       QRegularExpression::CaseInsensitiveOption);
  const QString trimmed = text.trimmed();
  if (trimmed.size() == 1 && trimmed[0].unicode() >= 0xE000) return trimmed;
  const QRegularExpressionMatch match = code.match(trimmed);
  if (!match.hasMatch()) return std::nullopt;
  return QString(QChar(match.captured(1).toUShort(nullptr, 16)));
}

bool IsValidEmail(const QString& address) {
  constexpr qsizetype longestAddress = 320;
  static const QRegularExpression pattern(
      R"((*LIMIT_MATCH=100000)\A(?:[a-z0-9!#$%&'*+/=?^_`{|}~-]+(?:\.[a-z0-9!#$%&'*+/=?^_`{|}~-]+)*@)"
      R"((?:[a-z0-9](?:[a-z0-9-]*[a-z0-9])?\.)+[a-z0-9](?:[a-z0-9-]*[a-z0-9])?)\z)",
      QRegularExpression::CaseInsensitiveOption);
  return address.size() <= longestAddress && pattern.match(address).hasMatch();
}

std::map<QString, QString, IgnoringCase> ParseQueryString(const QUrl& url) {
  static const QRegularExpression pair(R"([?|&]([\w\.]+)(=([^?|^&]+))?)");
  std::map<QString, QString, IgnoringCase> values;
  for (const QRegularExpressionMatch& match : pair.globalMatch('?' + url.query(QUrl::FullyEncoded)))
    values[match.captured(1)] = match.captured(3);
  return values;
}

}  // namespace Ivra::Framework
