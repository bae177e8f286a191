#include "Ivra.UI.Editor.Model/Actions/Internal/NumberedFolder.h"

#include "Ivra.Framework/Storage/FindByName.h"
#include "Ivra.UI.Editor.Model/Files/StoreNames.h"

namespace Ivra::UI::Editor {
namespace {

using Arranged = FileChanges::Arranged;
using StoreNames::FriendlyNameOf, StoreNames::TypedName, StoreNames::WithNumber;

/// Equal for what is one name on many drives.
QString FullName(const QString& stem, const FileGroup& group) {
  return Framework::FoldedName(stem + ExtensionOf(group.Name));
}

}  // namespace

NumberedFolder::NumberedFolder(std::vector<FileGroup> present) {
  for (FileGroup& group : present) {
    const QString stem = group.Stem();
    add(std::move(group), stem);
  }
}

void NumberedFolder::add(FileGroup group, const QString& stem) {
  for (const QString& name : StoreNames::FormerNamesOf(stem)) _formerNames.insert(FullName(name, group));
  _items.push_back({std::move(group), stem});
}

void NumberedFolder::Append(FileGroup group, const QString& stem) {
  const QString name = TypedName(stem);
  QString free = name;
  for (int copy = 1; _formerNames.contains(FullName(free, group)); ++copy)
    free = QString("%1 (%2)").arg(name).arg(copy);
  add(std::move(group), free == name ? stem : WithNumber(free, 1));
}

std::vector<Arranged> NumberedFolder::Groups() const {
  QSet<QString> present;
  QHash<QString, int> typed, shown;  // How many items would have that name behind their numbers.
  for (const auto& [group, stem] : _items) {
    present.insert(FullName(stem, group));
    ++typed[FullName(TypedName(stem), group)];
    for (const QString& name : QSet<QString>{TypedName(stem), FriendlyNameOf(stem)}) ++shown[FullName(name, group)];
  }

  std::vector<Arranged> numbered;
  for (const auto& [group, stem] : _items) {
    const int number = static_cast<int>(numbered.size()) + 1;
    const auto isShared = [&](const auto& names, const QString& name) { return names[FullName(name, group)] > 1; };
    QString name = FriendlyNameOf(stem);
    // "2024 Prices" and "2025 Prices" keep their years: nothing else tells them apart.
    if (isShared(shown, name) || isShared(shown, TypedName(stem))) name = TypedName(stem);
    // "1 - Card" and "2 - Card" that change places become "2 - 1 - Card" and "1 - 2 - Card".
    const bool stays = stem == WithNumber(name, number) && !present.contains(FullName(name, group));
    if (isShared(typed, name) && !stays) name = stem;

    // Nobody gets a name that another has had: boards look for that one by it. "02 - Card" is found as well.
    QString newStem = WithNumber(name, number);
    while (newStem != stem && _formerNames.contains(FullName(newStem, group))) newStem.prepend('0');
    numbered.push_back({group, newStem});
  }
  return numbered;
}

}  // namespace Ivra::UI::Editor
