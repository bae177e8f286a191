#pragma once
#include <QString>

/// The rules for the names that the editor gives to files and folders. "03 - Sales.pdf" is shown as "Sales"; its stem
/// is "03 - Sales", and so its side files are "03 - Sales_meta.txt" and the like.
namespace Ivra::UI::Editor::StoreNames {

/// Of an item, a folder or a universe, without its extension. It may hold no dot, nor what some system forbids, nor
/// begin like a side file.
bool IsValid(const QString& name);

QString FriendlyNameOf(const QString& stem);
/// "4 - Sales". Digits in front of the old name are dropped.
QString WithNumber(const QString& stem, int number);
/// Keeps the number. Digits in front of the new name are dropped, unless it has nothing else.
QString WithFriendlyName(const QString& stem, const QString& friendlyName);

}  // namespace Ivra::UI::Editor::StoreNames
