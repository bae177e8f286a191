#include "Ivra.Framework/Storage/Items/DiskItem.h"

#include "Ivra.Framework/Services/Res.h"
#include "Ivra.Framework/Storage/Disk/Drives.h"
#include "Ivra.Framework/Storage/Items/Internal/Placing.h"
#include "Ivra.Framework/Storage/Items/ItemTree.h"
#include "Ivra.Framework/Storage/ReadDisk.h"
#include "Ivra.Framework/Storage/WriteDisk.h"

namespace Ivra::Framework {

template <class Contract>
bool DiskItem<Contract>::Equals(const IIvraStoreItem& other) const {
  const auto* const sibling = dynamic_cast<const DiskItem*>(&other);
  return sibling == this || (sibling && IsBrokered() && sibling->IsBrokered() && sibling->_path == _path);
}

template <class Contract>
Task<StorageItem> DiskItem<Contract>::AsStorageItemAsync() {
  const Disk::Entry facts = co_await readFactsAsync();
  co_return {facts.Path, IsFolder ? StorageItemTypes::Folder : StorageItemTypes::File};
}

template <class Contract>
Task<IvraBasicProperties> DiskItem<Contract>::GetBasicPropertiesAsync() {
  const auto self = SharedFrom(this);
  const Disk::Entry facts = _facts && !IsBrokered() ? *_facts : co_await readFactsAsync();
  if (facts.Path == _path) _facts = facts;
  co_return {facts.Modified(), facts.Modified(), facts.Size};
}

template <class Contract>
Task<std::shared_ptr<IIvraFolder>> DiskItem<Contract>::GetParentFolderAsync() {
  auto parent = this->Parent();
  if (!parent && !_path.Parent().IsEmpty() && (IsBrokered() || CanBeUnbrokered(_path))) {
    parent = FolderAt(_path.Parent(), Implementation());
    Adopt(parent);
  }
  return TaskFromResult(std::move(parent));
}

template <class Contract>
Task<> DiskItem<Contract>::RenameAsync(QString newName, NameCollisionOption option) {
  if (SplitPath(newName).size() != 1) throw ArgumentException("\"" + newName + "\" is no name for a file or folder.");
  co_await moveToAsync(_path.Parent(), newName, option);
}

template <class Contract>
void DiskItem<Contract>::OnParentModified(std::shared_ptr<IIvraFolder> parent) {
  _path = parent->Path().Child(_path.Name());
  _facts.reset();
  Adopt(std::move(parent));
}

template <class Contract>
Task<bool> DiskItem<Contract>::RefreshAsync() {
  const auto self = SharedFrom(this);
  try {
    if (Disk::Entry facts = co_await readFactsAsync(); facts.Path == _path) _facts = std::move(facts);
    co_return true;
  } catch (const FileNotFoundException&) {
    if (!IsBrokered()) _facts.reset();
    co_return false;
  }
}

template <class Contract>
void DiskItem<Contract>::Adopt(std::shared_ptr<IIvraFolder> parent) {
  // A brokered folder finds its parent by path each time, unless a cached tree has given it one.
  const bool keepsParent = (!IsFolder || !IsBrokered() || this->Parent()) && parent->Path() == _path.Parent();
  this->SetParent(keepsParent ? std::move(parent) : nullptr);
}

template <class Contract>
const Disk::Entry& DiskItem<Contract>::Facts() const {
  static const Disk::Entry unknown;
  try {
    if (!_facts && Disk::DriveOf(_path) == Disk::OwnDrive()) _facts = Disk::Stat(_path);
  } catch (const IOException&) {  // Whatever is done with the item next will tell of it.
  }
  return _facts ? *_facts : unknown;
}

template <class Contract>
Task<> DiskItem<Contract>::MoveOnDiskAsync(std::shared_ptr<IIvraFolder> destination, QString newName,
                                           NameCollisionOption option) {
  const auto self = SharedFrom(this);
  co_await moveToAsync(*destination->DiskPath(), std::move(newName), option);
  Adopt(std::move(destination));
}

template <class Contract>
Task<> DiskItem<Contract>::moveToAsync(FilePath folder, QString newName, NameCollisionOption option) {
  const auto self = SharedFrom(this);
  const Placing::Request request{folder, newName, IsFolder, Placing::ToCreationOption(option)};
  _path = co_await WriteDisk({folder, _path}, [source = _path, request] { return Placing::Move(source, request); });
  _facts.reset();
  if (const auto tree = ItemTree::Of(*this)) tree->NoteRename();
}

template <class Contract>
Task<Disk::Entry> DiskItem<Contract>::readFactsAsync() {
  return ReadDisk(_path, [path = _path] {
    std::optional<Disk::Entry> facts = Disk::Stat(path);
    if (!facts || facts->IsFolder != IsFolder)
      throw FileNotFoundException(Res::Format("Disk.Missing", path.Name(), path.Parent().ToString()));
    return *std::move(facts);
  });
}

template class DiskItem<IIvraFile>;
template class DiskItem<IIvraFolder>;

}  // namespace Ivra::Framework
