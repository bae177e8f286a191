#include "Ivra.Framework/Storage/Zip/Internal/ZipEntryItems.h"

#include "Ivra.Framework/Core/Async/TaskExtensions.h"
#include "Ivra.Framework/Services/Res.h"
#include "Ivra.Framework/Storage/Items/IvraVirtualFolder.h"
#include "Ivra.Framework/Storage/Streams/SeekableSubReadStream.h"
#include "Ivra.Framework/Storage/Zip/IvraZipArchiveFile.h"

namespace Ivra::Framework {
namespace {

using Data = IvraZipArchiveEntryData;

class IvraZipEntryFile : public IIvraFile, public IIvraZipEntryItem {
 public:
  IvraZipEntryFile(std::shared_ptr<IIvraFile> zip, Data data) : _zip(std::move(zip)), _data(std::move(data)) {}

  QString Name() const override { return _data.Name; }
  FilePath Path() const override { return Parent()->Path().Child(Name()); }
  FileAttributes Attributes() const override { return FileAttribute::Archive; }
  QDateTime DateCreated() const override { return DosTimeToDateTime(_data.DosTime); }

  Task<IvraBasicProperties> GetBasicPropertiesAsync() override { co_return {DateCreated(), DateCreated(), _data.Size}; }

  Task<std::shared_ptr<ByteStream>> OpenStreamForReadAsync() override {
    const auto self = SharedFrom(this);
    EnsureReadable();
    co_return std::make_shared<SeekableSubReadStream>(co_await _zip->OpenStreamForReadAsync(), _data.DataOffset,
                                                      _data.Size);
  }

  void EnsureReadable() const override {
    if (!_data.IsStored) throw NotSupportedException(Res::Format("Zip.NotReadable", Name()));
  }

  Task<std::optional<QImage>> GetScaledImageAsThumbnailAsync(int) override { co_return std::nullopt; }

  Task<std::shared_ptr<IIvraFile>> CopyAsync(std::shared_ptr<IIvraFolder>, QString, NameCollisionOption) override {
    return NotSupported<std::shared_ptr<IIvraFile>>("copy");
  }

 protected:
  const std::shared_ptr<IIvraFile>& Zip() const { return _zip; }

 private:
  std::shared_ptr<IIvraFile> _zip;
  Data _data;
};

class IvraZipEntryFolder : public IvraVirtualFolder, public IIvraZipEntryItem {
 public:
  IvraZipEntryFolder(std::shared_ptr<IIvraFile> zip, const Data& data)
      : IvraVirtualFolder(data.Name), _zip(std::move(zip)) {}

  using IvraVirtualFolder::Children;

  Task<IvraBasicProperties> GetBasicPropertiesAsync() override { co_return {_zip->DateCreated(), _zip->DateCreated()}; }

 protected:
  const std::shared_ptr<IIvraFile>& Zip() const { return _zip; }

 private:
  std::shared_ptr<IIvraFile> _zip;
};

/// The top item: it is named after the zip and lies where that does, and what is done to it is done to the zip.
template <class Entry>
class Root : public Entry {
 public:
  using Entry::Entry;

  QString Name() const final { return StemOf(this->Zip()->Name()) + ExtensionOf(Entry::Name()); }
  FilePath Path() const final { return this->Zip()->Path().Parent().Child(Name()); }
  Task<std::shared_ptr<IIvraFolder>> GetParentFolderAsync() final { return this->Zip()->GetParentFolderAsync(); }

  Task<> DeleteAsync() final { return this->Zip()->DeleteAsync(); }
  Task<> RenameAsync(QString newName, NameCollisionOption option) final {
    return this->Zip()->RenameAsync(zipNameFor(newName), option);
  }
  Task<> MoveAsync(std::shared_ptr<IIvraFolder> destination, QString newName, NameCollisionOption option) final {
    return this->Zip()->MoveAsync(std::move(destination), zipNameFor(newName), option);
  }

 protected:
  Task<std::shared_ptr<IIvraStoreItem>> CopyZipAsync(std::shared_ptr<IIvraFolder> destination, QString newName,
                                                     NameCollisionOption option) {
    const auto copy = co_await this->Zip()->CopyAsync(destination, zipNameFor(newName), option);
    const IvraZipArchiveFile archive = co_await IvraZipArchiveFile::OpenAsync(copy);
    if (!archive.Root) throw InvalidDataException("\"" + copy->Name() + "\" is empty.");
    co_return archive.Root;
  }

 private:
  /// The zip keeps its extension, or nobody would know it for one again.
  QString zipNameFor(QString name) const {
    const QString own = ExtensionOf(Entry::Name());
    const QString zip = ExtensionOf(this->Zip()->Name());
    if (!zip.isEmpty() && name.endsWith(zip, Qt::CaseInsensitive)) return name;
    if (name.endsWith(own, Qt::CaseInsensitive)) name.chop(own.size());
    return name + zip;
  }
};

class RootFile final : public Root<IvraZipEntryFile> {
 public:
  using Root::Root;

  Task<std::shared_ptr<IIvraFile>> CopyAsync(std::shared_ptr<IIvraFolder> destination, QString newName,
                                             NameCollisionOption option) override {
    co_return (co_await CopyZipAsync(destination, newName, option))->AsFile();
  }
};

class RootFolder final : public Root<IvraZipEntryFolder> {
 public:
  using Root::DeleteAsync;
  using Root::Root;

  Task<StorageItem> AsStorageItemAsync() override { return Zip()->AsStorageItemAsync(); }
  Task<> DeleteAsync(StorageDeleteOption, bool) override { return DeleteAsync(); }

  Task<std::shared_ptr<IIvraFolder>> CopyAsync(std::shared_ptr<IIvraFolder> destination, CreationCollisionOption option,
                                               std::shared_ptr<IIOProgressInfo>, std::stop_token) override {
    co_return (co_await CopyZipAsync(destination, Name(), ToNameCollisionOption(option)))->AsFolder();
  }
};

}  // namespace

Task<std::shared_ptr<IIvraStoreItem>> MakeEntryItemsAsync(std::shared_ptr<IIvraFile> zip, Data root) {
  const auto tree = std::make_shared<ItemTree>();
  if (!root.IsFolder) co_return tree->Add<RootFile>(nullptr, zip, std::move(root)).shared_from_this();

  auto& top = tree->Add<RootFolder>(nullptr, zip, root);
  std::vector<std::pair<IvraZipEntryFolder*, std::vector<Data>>> unfilled;
  unfilled.emplace_back(&top, std::move(root.Children));
  TimeSlice slice;
  for (int made = 0; !unfilled.empty();) {
    auto [folder, children] = std::move(unfilled.back());
    unfilled.pop_back();
    for (Data& data : children) {
      if (data.IsFolder) {
        auto& child = tree->Add<IvraZipEntryFolder>(folder, zip, data);
        folder->Children().Add(child);
        unfilled.emplace_back(&child, std::move(data.Children));
      } else {
        folder->Children().Add(tree->Add<IvraZipEntryFile>(folder, zip, std::move(data)));
      }
      if (++made % 256 == 0) co_await slice.GiveWayAsync();
    }
  }
  co_return top.shared_from_this();
}

}  // namespace Ivra::Framework
