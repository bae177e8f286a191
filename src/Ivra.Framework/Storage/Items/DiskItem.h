#pragma once
#include "Ivra.Framework/Storage/Disk/Disk.h"
#include "Ivra.Framework/Storage/IvraStoreService.h"

namespace Ivra::Framework {

/// What files and folders on a disk have in common. `Contract` is `IIvraFile` or `IIvraFolder`.
template <class Contract>
class DiskItem : public Contract, public IRefreshableIvraStoreItem {
 public:
  explicit DiskItem(FilePath path) : _path(std::move(path)) {}
  explicit DiskItem(Disk::Entry facts) : _path(facts.Path), _facts(std::move(facts)) {}

  FilePath Path() const final { return _path; }
  std::optional<FilePath> DiskPath() const final { return _path; }
  bool Equals(const IIvraStoreItem& other) const final;

  Task<StorageItem> AsStorageItemAsync() final;
  /// An item of the application's own data answers from what it has read before, until `RefreshAsync`.
  Task<IvraBasicProperties> GetBasicPropertiesAsync() final;
  Task<std::shared_ptr<IIvraFolder>> GetParentFolderAsync() final;

  Task<> RenameAsync(QString newName, NameCollisionOption option = NameCollisionOption::FailIfExists) final;

  void OnParentModified(std::shared_ptr<IIvraFolder> parent) final;
  Task<bool> RefreshAsync() final;

  /// For the folder that made this object.
  void Adopt(std::shared_ptr<IIvraFolder> parent);

 protected:
  static constexpr bool IsFolder = std::is_same_v<Contract, IIvraFolder>;

  /// `Brokered` or `Unbrokered`.
  virtual IvraItemImplementation Implementation() const = 0;
  bool IsBrokered() const { return Implementation() == IvraItemImplementation::Brokered; }

  /// As last read. An item that was made from a bare path looks at the program's own drive when first asked, and knows
  /// nothing of another, which might never answer.
  const Disk::Entry& Facts() const;
  void ForgetFacts() { _facts.reset(); }

  /// The destination lies on a disk.
  Task<> MoveOnDiskAsync(std::shared_ptr<IIvraFolder> destination, QString newName, NameCollisionOption option);

 private:
  Task<> moveToAsync(FilePath folder, QString newName, NameCollisionOption option);
  Task<Disk::Entry> readFactsAsync();

  FilePath _path;
  mutable std::optional<Disk::Entry> _facts;
};

extern template class DiskItem<IIvraFile>;
extern template class DiskItem<IIvraFolder>;

}  // namespace Ivra::Framework
