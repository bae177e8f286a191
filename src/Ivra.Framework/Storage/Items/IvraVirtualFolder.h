#pragma once
#include "Ivra.Framework/Storage/Items/ItemTree.h"

namespace Ivra::Framework {

/// A read-only folder in memory, whose children are given to it. It is always a node of an `ItemTree`.
class IvraVirtualFolder : public IIvraFolder {
 public:
  /// The top of a new tree. The parent may be null, and does not learn of its child.
  static std::shared_ptr<IvraVirtualFolder> Create(std::shared_ptr<IIvraFolder> parent, QString name);

  explicit IvraVirtualFolder(QString name) : _name(std::move(name)) {}

  std::shared_ptr<IvraVirtualFolder> AddFolder(QString name);
  /// An item of any storage, which keeps its own path and parent.
  void Add(std::shared_ptr<IIvraStoreItem> item);

  QString Name() const override { return _name; }
  FilePath Path() const override;
  FileAttributes Attributes() const override { return {FileAttribute::Directory, FileAttribute::Archive}; }
  bool ReadOnly() const override { return true; }
  /// The dates are the parent's.
  Task<IvraBasicProperties> GetBasicPropertiesAsync() override;

  Task<std::vector<std::shared_ptr<IIvraStoreItem>>> GetItemsAsync() override;
  Task<std::shared_ptr<IIvraFolder>> CopyAsync(std::shared_ptr<IIvraFolder> destination, CreationCollisionOption option,
                                               std::shared_ptr<IIOProgressInfo> progress = {},
                                               std::stop_token token = {}) override;

 protected:
  Task<std::vector<std::shared_ptr<IIvraStoreItem>>> GetCandidatesAsync(QString name) override;
  ChildList& Children() { return _children; }

 private:
  QString _name;
  ChildList _children;
  std::vector<std::shared_ptr<IIvraStoreItem>> _guests;  // The children that the tree does not own.
};

}  // namespace Ivra::Framework

namespace Ivra {
using Framework::IvraVirtualFolder;
}
