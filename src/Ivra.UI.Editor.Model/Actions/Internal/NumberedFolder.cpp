#include "Ivra.UI.Editor.Model/Actions/Internal/NumberedFolder.h"

#include "Ivra.Framework/Storage/FindByName.h"
#include "Ivra.UI.Editor.Model/Files/StoreNames.h"

namespace Ivra::UI::Editor {
namespace {

using Arranged = FileChanges::Arranged;
using StoreNames::WithNumber, Framework::FoldedName;  // What folds to one is one name on many drives.
using Tools::Number;

QString Without(Number number, const QString& name) { return Tools::WithoutNumber(name, number).toString(); }

}  // namespace

NumberedFolder::NumberedFolder(std::vector<FileGroup> present) {
  for (const FileGroup& group : present) add(group, group.Name());
}

void NumberedFolder::add(FileGroup group, const QString& name) {
  for (const QString& former : StoreNames::FormerNamesOf(name)) _formerNames.insert(FoldedName(former));
  _items.push_back({std::move(group), name});
}

void NumberedFolder::Append(FileGroup group, const QString& stem) {
  const QString extension = group.Extension, whole = Without(Number::Position, stem + extension);
  QString free = whole;
  for (int copy = 1; _formerNames.contains(FoldedName(free)); ++copy)
    free = QString("%1 (%2)%3").arg(whole.chopped(extension.size())).arg(copy).arg(extension);
  add(std::move(group), free == whole ? stem + extension : WithNumber(free, 1));
}

void NumberedFolder::Rename(const FileGroup& group, const QString& stem) {
  for (auto& [each, name] : _items)
    if (each.Name() == group.Name()) std::tie(each, name) = std::pair(group, stem + group.Extension);
}

std::vector<Arranged> NumberedFolder::Groups() const {
  QSet<QString> present;
  QHash<QString, int> whole, shown;  // How many items would have that name behind their numbers.
  for (const auto& [group, name] : _items) {
    const QString own = FoldedName(Without(Number::Position, name));
    present.insert(FoldedName(name));
    ++whole[own];
    for (const QString& each : QSet{own, FoldedName(Without(Number::Order, name))}) ++shown[each];
  }

  std::vector<Arranged> numbered;
  for (const auto& [group, former] : _items) {
    const int number = static_cast<int>(numbered.size()) + 1;
    const auto isShared = [](const auto& names, const QString& name) { return names[FoldedName(name)] > 1; };
    const QString own = Without(Number::Position, former);
    QString name = Without(Number::Order, former);
    // "1 Hall" and "2 Hall" keep their numbers: nothing else tells them apart. "19.30 Choir" keeps its time.
    if (isShared(shown, name) || isShared(shown, own) || !StoreNames::TimeOf(former).isEmpty()) name = own;
    // "1 - Card" and "2 - Card" that change places become "2 - 1 - Card" and "1 - 2 - Card".
    const bool stays = former == WithNumber(name, number) && !present.contains(FoldedName(name));
    if (isShared(whole, name) && !stays) name = former;

    // Nobody gets a name that another has had: boards look for that one by it. "02 - Card" is found as well.
    // "02024 - Card" is no year.
    QString today = WithNumber(name, number);
    while (today != former && (_formerNames.contains(FoldedName(today)) || Without(Number::Position, today) == today))
      today.prepend('0');
    numbered.push_back({group, today.chopped(group.Extension.size())});
  }
  return numbered;
}

}  // namespace Ivra::UI::Editor
