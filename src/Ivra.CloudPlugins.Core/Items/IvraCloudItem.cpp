#include "Ivra.CloudPlugins.Core/Items/IvraCloudItem.h"

#include "Ivra.CloudPlugins.Core/Items/IvraCloudFolder.h"
#include "Ivra.Framework/Core/Logger.h"
#include "Ivra.Framework/Storage/FindByName.h"

namespace Ivra::Cloud::Core {
namespace {

constexpr Logger logger{"IvraCloudItem"};

}  // namespace

QString IvraCloudItem::ContainerId() const {
  if (!_record.ContainerId.isEmpty()) return _record.ContainerId;
  const auto parent = ParentFolder();
  return parent ? parent->ContainerId() : QString();
}

IIvraCloudItemWriteProvider& IvraCloudItem::GetWriteProvider() const {
  auto* writer = dynamic_cast<IIvraCloudItemWriteProvider*>(_provider.get());
  if (!writer) throw NotSupportedException("Cloud provider does not support write operation");
  return *writer;
}

Task<> TakePlaceAsync(IIvraCloudItemWriteProvider& writer, std::shared_ptr<IvraCloudItem> item, QString name,
                      std::shared_ptr<IvraCloudItem> old, QStringList takenNames) {
  const QString aside = Framework::UniqueBaseName(takenNames, StemOf(name), ExtensionOf(name)) + ExtensionOf(name);
  const auto rename = [&writer](std::shared_ptr<IvraCloudItem> which, QString newName) -> Task<> {
    which->SetRecord((co_await writer.RenameAsync(which, newName)).GetResultOrThrow());
  };
  co_await rename(old, aside);
  if (const auto failure = co_await FailureOf(rename(item, name))) {
    if (const auto second = co_await FailureOf(rename(old, name)))
      logger.Warn("An item that was to be replaced is now called " + aside, second);
    std::rethrow_exception(failure);
  }
  const CloudResponse deletion = co_await writer.DeleteAsync(old);
  if (!deletion.IsSuccess())
    logger.Warn("An item that was replaced is left as " + aside, deletion.Exception);
  else if (const auto folder = old->ParentFolder())
    folder->OnChildRemoved(*old);
}

Task<> IvraCloudItem::RenameCoreAsync(std::shared_ptr<IvraCloudItem> self, QString newName,
                                      NameCollisionOption option) {
  IIvraCloudItemWriteProvider& writer = GetWriteProvider();
  if (const auto folder = ParentFolder(); folder && option != NameCollisionOption::FailIfExists) {
    QStringList names;
    std::shared_ptr<IvraCloudItem> holder;
    for (const auto& sibling : co_await folder->GetCloudItemsAsync()) {
      if (sibling == self) continue;  // An item is never in its own way.
      names.append(sibling->Record().Name);
      if (names.last().compare(newName, Qt::CaseInsensitive) == 0) holder = sibling;
    }
    if (holder && option == NameCollisionOption::ReplaceExisting)
      co_return co_await TakePlaceAsync(writer, self, newName, holder, names);
    newName = Framework::UniqueBaseName(names, StemOf(newName), ExtensionOf(newName)) + ExtensionOf(newName);
  }
  SetRecord((co_await writer.RenameAsync(self, newName)).GetResultOrThrow());
}

Task<> IvraCloudItem::DeleteCoreAsync(std::shared_ptr<IvraCloudItem> self) {
  (co_await GetWriteProvider().DeleteAsync(self)).ThrowOnError();
  if (const auto folder = ParentFolder()) folder->OnChildRemoved(*self);
}

Task<> IvraCloudItem::SetMetadataCoreAsync(QString key, QVariant value) {
  if (value.isValid())
    _record.Metadata[key] = value;
  else
    _record.Metadata.remove(key);
  return _provider->SaveMetadataAsync(_record);
}

template <class Contract>
FilePath CloudStoreItem<Contract>::Path() const {
  const auto parent = ParentFolder();
  return (parent ? parent->Path() : FilePath("onedrive:")).Child(Name());
}

template <class Contract>
std::shared_ptr<IvraCloudFolder> CloudStoreItem<Contract>::ParentFolder() const {
  return std::dynamic_pointer_cast<IvraCloudFolder>(this->Parent());
}

template class CloudStoreItem<IIvraCloudFile>;
template class CloudStoreItem<IIvraCloudFolder>;

}  // namespace Ivra::Cloud::Core
