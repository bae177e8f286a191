/*
 * Holds what files and folders have in common: handles to themselves and their parents, the walk
 * along relative paths and the settling of name collisions. Changes are refused here until a kind
 * of storage overrides them. Handles come from `shared_from_this`, which lets a node of a tree
 * keep the whole tree alive, and `SetParent` has to respect that to avoid a cycle.
 */
#include "Ivra.Framework/Storage/IIvraStoreItem.h"

#include <QUuid>

#include "Ivra.Framework/Storage/FindByName.h"
#include "Ivra.Framework/Storage/IIvraFile.h"
#include "Ivra.Framework/Storage/IIvraFolder.h"

namespace Ivra::Framework {

// Made on the first call and then kept, so that the object gives the same answer from then on.
QString IIvraStoreItem::FolderRelativeId() const {
  if (_id.isEmpty()) _id = QUuid::createUuid().toString(QUuid::WithoutBraces);
  return _id;
}

// The static cast relies on each item that answers to `File` being derived from `IIvraFile`.
std::shared_ptr<IIvraFile> IIvraStoreItem::AsFile() {
  return IsOfType(StorageItemTypes::File) ? SharedFrom(static_cast<IIvraFile*>(this)) : nullptr;
}

std::shared_ptr<IIvraFolder> IIvraStoreItem::AsFolder() {
  return IsOfType(StorageItemTypes::Folder) ? SharedFrom(static_cast<IIvraFolder*>(this)) : nullptr;
}

Task<StorageItem> IIvraStoreItem::AsStorageItemAsync() { return NotSupported<StorageItem>("hand over"); }

Task<std::shared_ptr<IIvraFolder>> IIvraStoreItem::GetParentFolderAsync() { return TaskFromResult(Parent()); }

// From "/t/pages/p.html", the path "../img/a.png" starts in "/t/pages", goes up to "/t", down to
// "img", and looks there for "a.png".
Task<std::shared_ptr<IIvraStoreItem>> IIvraStoreItem::GetItemFromRelativePathAsync(QString relativePath) {
  const auto self = shared_from_this();
  std::shared_ptr<IIvraFolder> folder = AsFolder();
  if (!folder) folder = co_await GetParentFolderAsync();
  QStringList names = SplitPath(relativePath.trimmed());
  if (names.isEmpty()) co_return nullptr;
  const QString last = names.takeLast();
  try {
    for (const QString& name : names) {
      if (!folder) co_return nullptr;
      const auto next =
          name == u".." ? co_await folder->GetParentFolderAsync() : co_await folder->TryGetWrittenItemAsync(name);
      // A "." stays in the same folder. A file in the middle of the path gives null, which ends
      // the walk on the next turn.
      if (name != u".") folder = next ? next->AsFolder() : nullptr;
    }
    co_return folder ? co_await folder->TryGetWrittenItemAsync(last) : nullptr;
  } catch (const Exception&) {
    co_return nullptr;
  }
}

Task<> IIvraStoreItem::DeleteAsync() { return NotSupported("delete"); }
Task<> IIvraStoreItem::RenameAsync(QString, NameCollisionOption) { return NotSupported("rename"); }
Task<> IIvraStoreItem::MoveAsync(std::shared_ptr<IIvraFolder>, QString, NameCollisionOption) {
  return NotSupported("move");
}
Task<> IIvraStoreItem::MoveAsync(std::shared_ptr<IIvraFolder> destination) {
  return MoveAsync(std::move(destination), Name(), NameCollisionOption::FailIfExists);
}

// Only the base name is returned: the caller appends the extension again. A unique name is chosen
// against files and folders alike.
Task<QString> IIvraStoreItem::HandleNameCollisionAsync(std::shared_ptr<IIvraFolder> folder, NameCollisionOption option,
                                                       QString baseName, QString extension) {
  if (option == NameCollisionOption::GenerateUniqueName) {
    QStringList names;
    for (const auto& item : co_await folder->GetItemsAsync()) names.append(item->Name());
    co_return UniqueBaseName(names, baseName, extension);
  }
  if (const auto holder = co_await folder->TryGetItemAsync(baseName + extension)) {
    if (option == NameCollisionOption::FailIfExists)
      throw AlreadyExistsException(baseName + extension + " already exists");
    // Only replacing is left at this point. The holder may be a folder, or differ in letter case.
    co_await holder->DeleteAsync();
  }
  co_return baseName;
}

Task<QString> IIvraStoreItem::HandleNameCollisionAsync(NameCollisionOption option, QString baseName,
                                                       QString extension) {
  const auto self = shared_from_this();
  const auto folder = co_await GetParentFolderAsync();
  if (!folder) throw InvalidOperationException("The folder of \"" + Name() + "\" cannot be reached.");
  // Look-ups ignore letter case, so renaming "a.txt" to "A.txt" finds the item itself. Without
  // this check, replacing would delete it.
  if (const auto holder = co_await folder->TryGetItemAsync(baseName + extension); holder && holder->Path() == Path())
    co_return baseName;  // An item is never in its own way.
  co_return co_await HandleNameCollisionAsync(folder, option, baseName, extension);
}

std::shared_ptr<IIvraStoreItem> IIvraStoreItem::shared_from_this() {
  // The pointer leads to this item but shares ownership of the tree, so a handle to one node keeps
  // its relatives valid.
  if (auto tree = _tree.lock()) return {std::move(tree), this};
  return enable_shared_from_this::shared_from_this();
}

std::shared_ptr<IIvraFolder> IIvraStoreItem::Parent() const { return _parent ? SharedFrom(_parent) : nullptr; }

void IIvraStoreItem::SetParent(std::shared_ptr<IIvraFolder> parent) {
  _parent = parent.get();
  // The test for an expired tree matters: two items outside any tree both lock to null and would
  // pass for relatives, leaving the parent unkept.
  const bool isOfSameTree = parent && !_tree.expired() && parent->_tree.lock() == _tree.lock();
  // A node that held a handle into its own tree would keep that tree alive forever. A null parent
  // clears both fields.
  _keptParent = isOfSameTree ? nullptr : std::move(parent);
}

// The verb must fit between "Cannot" and the quoted name, as "create a file in" does.
std::exception_ptr IIvraStoreItem::refusal(const char* verb) const {
  return std::make_exception_ptr(NotSupportedException(
      QString("Cannot %1 \"%2\": the place where it is kept does not allow it.").arg(verb, Name())));
}

}  // namespace Ivra::Framework
