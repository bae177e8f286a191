/*
 * Takes the names of stored files apart into number, name and ending, and puts them together
 * again. Most of it rests on `Tools::WithoutNumber`, whose mode decides how much of the start
 * counts as a number. `WithTypedName` joins the parts: it keeps the old number and sets a dash
 * where number and name would otherwise be read as one.
 */
#include "Ivra.UI.Editor.Model/Files/StoreNames.h"

#include <QRegularExpression>
#include <algorithm>

#include "Ivra.Core/Metadata/DefaultMetadata.h"
#include "Ivra.Framework/Storage/Tools.h"

namespace Ivra::UI::Editor::StoreNames {

bool IsValid(const QString& name) {
  const auto isForbidden = [](QChar c) { return c.unicode() < 0x20 || QStringView(u"\"<>|:*?\\/.").contains(c); };
  return !name.trimmed().isEmpty() && std::ranges::none_of(name, isForbidden) &&
         !name.startsWith(Core::DefaultMetadata::MetadataPrefixChar);
}

QStringList FormerNamesOf(const QString& storeName) {
  QStringList names;
  // Takes off one number each time and ends when nothing more comes off, as the name is then in
  // the list already.
  for (QString name = storeName; !names.contains(name);
       name = Tools::WithoutNumber(name, Tools::Number::Position).toString())
    names.append(name);
  return names;
}

QString EndingOf(const QString& name, const QString& stem) {
  if (name.startsWith(stem)) return name.sliced(stem.size());
  const auto composed = [](const QString& text) { return text.normalized(QString::NormalizationForm_C); };
  // Only the length of the stem counts here, so the name must begin with it, apart from accents
  // and letter case. With a separate accent, "Café_meta.txt" is one character longer than it
  // looks; composed, four characters come off and "_meta.txt" is left.
  return composed(name).sliced(composed(stem).size());
}

QString WithNumber(QStringView name, int number) { return QString("%1 - %2").arg(number).arg(name); }

QString TimeOf(const QString& name) {
  // "1.3D pumps" and "2-2024 prices" have an order; "02-2024 prices" are of February.
  static const QRegularExpression timeOrDate(R"(\A(\d+[-–—.h]+\d\d?|\d\d[-–.]\d{4})(?![\dD]))");
  return timeOrDate.match(name).captured();
}

QString NumberOf(const QString& stem) {
  const QString name = stem + u'.';  // No dot of the stem itself begins an extension.
  // The added dot is in both sizes and cancels out. "03 - Sales." has 11 characters and "Sales."
  // has 6, so the first 5 are the number: "03 - ".
  return stem.first(name.size() - Tools::WithoutNumber(name, Tools::Number::Order).size());
}

QString WithTypedName(const QString& stem, const QString& name) {
  const QString number = NumberOf(stem), typed = Tools::WithoutNumber(name, Tools::Number::Position).toString();
  // Digits that would be taken for a number and not be shown. Without a number of its own, "2025
  // prices" so becomes "1 - 2025 prices".
  const bool hidesDigits = typed != Tools::WithoutNumber(typed);
  if (number.isEmpty()) return hidesDigits ? WithNumber(typed, 1) : typed;
  // "01Welcome" and "7.Welcome" need a dash before "12 rooms". "19.30 Choir" is shown as "30 Choir", and corrected so.
  const bool runsInto = (hidesDigits && number.back().isDigit()) || TimeOf(number + typed) != TimeOf(stem);
  return number + (runsInto ? " - " : "") + typed;
}

}  // namespace Ivra::UI::Editor::StoreNames
