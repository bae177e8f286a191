#include "Ivra.UI.Editor.Model/Files/StoreNames.h"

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
  for (QString name = storeName; !names.contains(name);
       name = Tools::WithoutNumber(name, Tools::Number::Position).toString())
    names.append(name);
  return names;
}

QString EndingOf(const QString& name, const QString& stem) {
  if (name.startsWith(stem)) return name.sliced(stem.size());
  const auto composed = [](const QString& text) { return text.normalized(QString::NormalizationForm_C); };
  return composed(name).sliced(composed(stem).size());
}

QString WithNumber(QStringView name, int number) { return QString("%1 - %2").arg(number).arg(name); }

QString NumberOf(const QString& stem) {
  const QString name = stem + u'.';  // No dot of the stem itself begins an extension.
  return stem.first(name.size() - Tools::WithoutNumber(name, Tools::Number::Order).size());
}

QString WithTypedName(const QString& stem, const QString& name) {
  QString number = NumberOf(stem);
  const QStringView typed = Tools::WithoutNumber(name, Tools::Number::Position);
  const bool hidesDigits = typed != Tools::WithoutNumber(typed);
  if (hidesDigits && number.isEmpty()) return WithNumber(typed, 1);
  if (hidesDigits && number.back().isDigit()) number += " - ";  // "01Welcome"
  return number + typed.toString();
}

}  // namespace Ivra::UI::Editor::StoreNames
