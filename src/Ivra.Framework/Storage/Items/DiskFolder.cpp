#include "Ivra.Framework/Storage/Items/DiskFolder.h"

#include <QUuid>

#include "Ivra.Framework/Core/Async/Safe.h"
#include "Ivra.Framework/Services/Res.h"
#include "Ivra.Framework/Storage/Disk/OpenFile.h"
#include "Ivra.Framework/Storage/Internal/AskHome.h"
#include "Ivra.Framework/Storage/Items/DiskFile.h"
#include "Ivra.Framework/Storage/Items/Internal/Placing.h"
#include "Ivra.Framework/Storage/ReadDisk.h"
#include "Ivra.Framework/Storage/WriteDisk.h"

namespace Ivra::Framework {
namespace {

using Disk::IfTaken;

template <class Kind, class Source>
std::shared_ptr<Kind> makeChild(Source source, std::shared_ptr<IIvraFolder> parent) {
  auto child = std::make_shared<Kind>(std::move(source));
  child->Adopt(std::move(parent));
  return child;
}

void writeCopy(const BlockingReader& source, const FilePath& target, IfTaken ifTaken) {
  const auto write = [&](Disk::OpenFile& file) {
    for (qint64 offset = 0; offset < source.Size;) {
      const QByteArray bytes = source.ReadAt(offset, std::min<qint64>(4 << 20, source.Size - offset));
      if (bytes.isEmpty()) throw IOException("The source of \"" + target.ToString() + "\" ended too early.");
      file.WriteAt(offset, bytes);
      offset += bytes.size();
    }
    if (ifTaken == IfTaken::Fail) file.Flush();  // The source may be deleted next.
  };
  ifTaken == IfTaken::Fail ? Disk::WriteNew(target, write) : Disk::WriteSafely(target, write);
}

/// The sink stays at home, where the copy's coroutine holds it.
Disk::CopyProgress tellAtHome(std::weak_ptr<IIOProgressInfo> progress, IvraItemImplementation implementation) {
  if (progress.expired()) return {};
  return {.BeforeFile = [=](const Disk::Entry& file) {
    AskHome([=] {
      if (const auto sink = progress.lock()) sink->OnStoreItemOperation(FileAt(file.Path, implementation));
    });
  }};
}

}  // namespace

std::shared_ptr<IIvraFile> DiskFolder::fileChild(auto source) {
  if (IsBrokered()) return makeChild<IvraBrokeredFile>(std::move(source), AsFolder());
  return makeChild<IvraUnbrokeredFile>(std::move(source), AsFolder());
}

std::shared_ptr<IIvraFolder> DiskFolder::folderChild(auto source) {
  if (IsBrokered()) return makeChild<IvraBrokeredFolder>(std::move(source), AsFolder());
  return makeChild<IvraUnbrokeredFolder>(std::move(source), AsFolder());
}

std::shared_ptr<IIvraStoreItem> DiskFolder::child(Disk::Entry entry) {
  if (entry.IsFolder) return folderChild(std::move(entry));
  return fileChild(std::move(entry));
}

Task<std::vector<std::shared_ptr<IIvraStoreItem>>> DiskFolder::GetItemsAsync() {
  const auto self = SharedFrom(this);
  std::vector<Disk::Entry> entries = co_await ReadDisk(Path(), [path = Path()] { return Disk::List(path); });
  std::vector<std::shared_ptr<IIvraStoreItem>> items;
  items.reserve(entries.size());
  TimeSlice slice;
  for (Disk::Entry& entry : entries) {
    items.push_back(child(std::move(entry)));
    if (items.size() % 256 == 0) co_await slice.GiveWayAsync();
  }
  co_return std::move(items);
}

Task<std::shared_ptr<IIvraStoreItem>> DiskFolder::FindAsync(QString name, StorageItemTypes type) {
  const auto self = SharedFrom(this);
  const auto entry = co_await ReadDisk(Path(), [path = Path(), name] { return Disk::Find(path, name); });
  const auto item = entry ? child(*entry) : nullptr;
  co_return item && (type == StorageItemTypes::None || item->IsOfType(type)) ? item : nullptr;
}

Task<std::shared_ptr<IIvraStoreItem>> DiskFolder::getAsync(QString name, StorageItemTypes type) {
  const FilePath path = Path();
  if (auto item = co_await DiskFolder::FindAsync(name, type)) co_return item;
  throw FileNotFoundException(Res::Format("Disk.Missing", name, path.ToString()));
}

Task<std::shared_ptr<IIvraFile>> DiskFolder::GetFileAsync(QString name) {
  co_return (co_await getAsync(name, StorageItemTypes::File))->AsFile();
}

Task<std::shared_ptr<IIvraFolder>> DiskFolder::GetFolderAsync(QString name) {
  co_return (co_await getAsync(name, StorageItemTypes::Folder))->AsFolder();
}

Task<std::shared_ptr<IIvraFile>> DiskFolder::CreateFileAsync(QString name, CreationCollisionOption option) {
  const auto self = SharedFrom(this);
  const Placing::Request request{Path(), name, false, option, uniquePattern()};
  co_return fileChild(co_await WriteDisk({Path()}, [request] { return Placing::CreateFile(request); }));
}

Task<std::shared_ptr<IIvraFolder>> DiskFolder::CreateFolderAsync(QString name, CreationCollisionOption option) {
  const auto self = SharedFrom(this);
  const Placing::Request request{Path(), name, true, option, uniquePattern()};
  co_return folderChild(co_await WriteDisk({Path()}, [request] { return Placing::CreateFolder(request); }));
}

Task<std::shared_ptr<IIvraFile>> DiskFolder::CreateFileCopyAsync(QString name, NameCollisionOption option,
                                                                 std::shared_ptr<IIvraFile> source) {
  const auto self = SharedFrom(this);
  std::shared_ptr<ByteStream> stream;
  FilePath from;
  Placing::Put put;
  if (const std::optional<FilePath> path = source->DiskPath()) {
    from = *path;
    put = [from](const FilePath& target, IfTaken ifTaken) { Disk::Copy(from, target, ifTaken); };
  } else {
    stream = co_await source->OpenStreamForReadAsync();
    const BlockingReader bytes = stream->Blocking();
    from = bytes.Place;
    put = std::bind_front(writeCopy, bytes);
  }
  const Placing::Request request{Path(), name, false, Placing::ToCreationOption(option)};
  co_return fileChild(co_await WriteDisk({Path(), from}, [request, put] { return Placing::Place(request, put); }));
}

Task<std::shared_ptr<IIvraFolder>> DiskFolder::CopyAsync(std::shared_ptr<IIvraFolder> destination,
                                                         CreationCollisionOption option,
                                                         std::shared_ptr<IIOProgressInfo> progress,
                                                         std::stop_token token) {
  const auto target = std::dynamic_pointer_cast<DiskFolder>(destination);
  if (!target) co_return co_await IIvraFolder::CopyAsync(destination, option, progress, token);

  const Placing::Request request{target->Path(), Name(), true, option};
  const Placing::Put put = [source = Path(), token, hooks = tellAtHome(progress, Implementation())](const FilePath& to,
                                                                                                    IfTaken ifTaken) {
    if (ifTaken == IfTaken::Fail && Disk::Exists(to)) throw AlreadyExistsException("Already exist");
    Disk::Copy(source, to, ifTaken, token, hooks);
  };
  co_return target->folderChild(
      co_await WriteDisk({target->Path(), Path()}, [request, put] { return Placing::Place(request, put); }));
}

Task<> DiskFolder::MoveAsync(std::shared_ptr<IIvraFolder> destination, QString newName, NameCollisionOption option) {
  if (!destination->DiskPath()) throw NotSupportedException("Can only copy to brokered folder");
  co_await MoveOnDiskAsync(destination, newName, option);
}

Task<> DiskFolder::DeleteContentsAsync(StorageDeleteOption option) {
  const bool recycles = IsBrokered() && option == StorageDeleteOption::Default;
  return WriteDisk({Path()}, [path = Path(), recycles] {
    for (const Disk::Entry& entry : Disk::List(path)) recycles ? Disk::Recycle(entry.Path) : Disk::Delete(entry.Path);
  });
}

FileAttributes IvraBrokeredFolder::Attributes() const {
  return FileAttributes(FileAttribute::Directory).setFlag(FileAttribute::ReadOnly, ReadOnly());
}

Task<> IvraBrokeredFolder::DeleteAsync(StorageDeleteOption option, bool) {
  return WriteDisk({Path()}, [path = Path(), option] {
    option == StorageDeleteOption::Default ? Disk::Recycle(path) : Disk::Delete(path);
  });
}

Task<> IvraBrokeredFolder::FastDeleteAsync() {
  const auto self = SharedFrom(this);
  co_await RenameAsync("delete_" + QUuid::createUuid().toString(QUuid::WithoutBraces));
  Safe::Forget("FastDelete " + Path().ToString(), DeleteAsync());
}

Task<std::shared_ptr<IIvraFolder>> IvraUnbrokeredFolder::CreateFolderAsync(QString name,
                                                                           CreationCollisionOption option) {
  using enum CreationCollisionOption;
  return DiskFolder::CreateFolderAsync(std::move(name), option == FailIfExists ? OpenIfExists : option);
}

Task<> IvraUnbrokeredFolder::DeleteAsync(StorageDeleteOption, bool recursive) {
  ForgetFacts();
  return WriteDisk({Path()},
                   [path = Path(), recursive] { recursive ? Disk::Delete(path) : Disk::DeleteEmptyFolder(path); });
}

}  // namespace Ivra::Framework
