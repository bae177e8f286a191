#pragma once
#include <QLocale>
#include <QString>

namespace Ivra::Framework {

/// The program's language and formats: Qt's default locale, or English where the machine has none.
QLocale CurrentCulture();

/// The money of the culture's country, or of the one that was chosen.
QString CurrencySymbol(const QLocale& culture, QLocale::CurrencySymbolFormat format = QLocale::CurrencySymbol);
/// For pairs that Qt doesn't have: its "ru-AT" is "ru-RU". `AnyTerritory` takes that back.
void ChooseMoneyOf(QLocale::Territory country);

/// The order in which people look for names in the current culture, "Hall 9" before "Hall 10": below, at or above zero.
/// Works on any thread.
int CompareForUser(QStringView a, QStringView b, Qt::CaseSensitivity letterCase = Qt::CaseSensitive);
/// The same, but digit by digit, "10" before "9": for what is stored or written to rely on it.
int CompareInDictionary(QStringView a, QStringView b, Qt::CaseSensitivity letterCase = Qt::CaseSensitive);

/// "2 KB", "1.5 GB"; in French "1,5 Go".
QString GetBytesReadable(qint64 count);

/// Texts that say yes ("Oui", "Yes", "Si") come first, the others alphabetically. An empty text is equal to
/// everything, which is no strict order: sort with `SafeSort`.
struct YesOrNoComparer {
  int operator()(const QString& a, const QString& b) const;
};

}  // namespace Ivra::Framework
