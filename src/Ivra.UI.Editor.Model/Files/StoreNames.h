#pragma once
#include <QStringList>

/// The rules for the names that the editor gives to files and folders. "03 - Sales.pdf" is shown as "Sales"; its stem
/// is "03 - Sales", and so its side files are "03 - Sales_meta.txt" and the like.
namespace Ivra::UI::Editor::StoreNames {

/// Of an item, a folder or a universe, without its extension. It may hold no dot, nor what some system forbids, nor
/// begin like a side file.
bool IsValid(const QString& name);

/// All that it can have been called so far, the present name first: "2 - 1 - Card", "1 - Card" and "Card".
QStringList FormerNamesOf(const QString& storeName);
/// What follows the stem in the name of an item or of its side file: "_meta.txt". A side file's accents may be stored
/// otherwise, in more characters.
QString EndingOf(const QString& name, const QString& stem);
/// "4 - Sales"
QString WithNumber(QStringView name, int number);
/// The "19.30" of "19.30 Choir", or the "24.12" of "24.12.2026 Play": a part of the name, though its start is not
/// shown.
QString TimeOf(const QString& name);
/// What orders it: the "03 - " of "03 - Sales". Empty for "2025 prices", whose year is a part of the name.
QString NumberOf(const QString& stem);
/// The stem that a file or folder gets with a new name. It keeps its number. "2025 prices" needs one, as nobody would
/// see the year without it.
QString WithTypedName(const QString& stem, const QString& name);

}  // namespace Ivra::UI::Editor::StoreNames
