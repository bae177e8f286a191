#pragma once
#include "Ivra.CloudPlugins.Core/Items/IIvraCloudItemProvider.h"

namespace Ivra::Cloud::Core {

/// What a cloud's files and folders have in common: their record, and the provider that reaches them.
class IvraCloudItem {
 public:
  virtual ~IvraCloudItem() = default;

  /// As it was last listed. A folder's children are not in it.
  const CloudItem& Record() const { return _record; }
  virtual void SetRecord(CloudItem record) { _record = std::move(record); }

  const std::shared_ptr<IIvraCloudItemProvider>& Provider() const { return _provider; }
  /// Null for the top of a source.
  virtual std::shared_ptr<IvraCloudFolder> ParentFolder() const = 0;
  /// The record's own, or else that of the folder above.
  QString ContainerId() const;

 protected:
  IvraCloudItem(CloudItem record, std::shared_ptr<IIvraCloudItemProvider> provider)
      : _record(std::move(record)), _provider(std::move(provider)) {}

  /// Fails where the provider cannot write.
  IIvraCloudItemWriteProvider& GetWriteProvider() const;
  Task<> RenameCoreAsync(std::shared_ptr<IvraCloudItem> self, QString newName, NameCollisionOption option);
  Task<> DeleteCoreAsync(std::shared_ptr<IvraCloudItem> self);
  Task<> SetMetadataCoreAsync(QString key, QVariant value);

 private:
  CloudItem _record;
  std::shared_ptr<IIvraCloudItemProvider> _provider;
};

/// Puts `item` under that name in place of `old`, which gives up its name for it, and goes only when that went well.
Task<> TakePlaceAsync(IIvraCloudItemWriteProvider& writer, std::shared_ptr<IvraCloudItem> item, QString name,
                      std::shared_ptr<IvraCloudItem> old, QStringList takenNames);

/// `Contract` is `IIvraCloudFile` or `IIvraCloudFolder`. Lives in a tree: a handle on one item keeps all.
template <class Contract>
class CloudStoreItem : public Contract, public IvraCloudItem {
 public:
  using Contract::DeleteAsync;
  using Contract::MoveAsync;

  QString Name() const override { return Record().Name; }
  FilePath Path() const override;
  /// The cloud's own identifier.
  QString FolderRelativeId() const override { return Record().Id; }
  Task<IvraBasicProperties> GetBasicPropertiesAsync() override {
    return TaskFromResult(IvraBasicProperties{Record().LastModifiedDateTime, Record().CreatedDateTime, Record().Size});
  }

  QUrl WebUri() const override {
    const QUrl address(Record().WebUrl);
    return address.isRelative() ? QUrl() : address;
  }
  QString Title() const override { return Record().Title; }
  void SetTitle(const QString&) override { throw NotSupportedException("A cloud's titles cannot be changed."); }
  QVariantMap Metadata() const override { return Record().Metadata; }
  Task<> SetMetadataAsync(QString key, QVariant value) override {
    return SetMetadataCoreAsync(std::move(key), std::move(value));
  }

  Task<> RenameAsync(QString newName, NameCollisionOption option = NameCollisionOption::FailIfExists) override {
    return RenameCoreAsync(handle(), std::move(newName), option);
  }

  std::shared_ptr<IvraCloudFolder> ParentFolder() const override;

 protected:
  using IvraCloudItem::IvraCloudItem;

  std::shared_ptr<IvraCloudItem> handle() { return SharedFrom(this); }
};

extern template class CloudStoreItem<IIvraCloudFile>;
extern template class CloudStoreItem<IIvraCloudFolder>;

}  // namespace Ivra::Cloud::Core

namespace Ivra {
using Cloud::Core::IvraCloudItem;
}
