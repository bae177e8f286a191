/*
 * Reads and changes plain files on the disk. Changes of whole content go through `ChangeAsync`,
 * which queues them by path, while streams are opened directly. The brokered and unbrokered kinds
 * differ in how they open for writing.
 */
#include "Ivra.Framework/Storage/Items/DiskFile.h"

#include <QScopeGuard>

#include "Ivra.Framework/Core/Async/TaskSource.h"
#include "Ivra.Framework/Storage/Streams/FileStream.h"
#include "Ivra.Framework/Storage/WriteDisk.h"

namespace Ivra::Framework {
namespace {

using Mode = Disk::OpenFile::Mode;

/// For each path that is being changed, the end of its last change.
QHash<FilePath, std::optional<Task<>>>& lastChanges() {
  // Never destroyed, so that a change ending late in the program's shutdown still finds it.
  static auto* const changes = new QHash<FilePath, std::optional<Task<>>>;
  return *changes;
}

}  // namespace

Task<std::shared_ptr<ByteStream>> DiskFile::OpenStreamForReadAsync() {
  return FileStream::OpenAsync(Path(), Mode::Read);
}

Task<QByteArray> DiskFile::ReadBytesAsync() {
  return ReadDisk(Path(), [path = Path()] { return Disk::ReadAll(path); });
}

Task<> DiskFile::WriteBytesAsync(QByteArray contents) {
  return ChangeAsync([contents](const FilePath& path) { Disk::WriteSafely(path, contents); });
}

Task<> DiskFile::MoveAsync(std::shared_ptr<IIvraFolder> destination, QString newName, NameCollisionOption option) {
  const auto self = SharedFrom(this);
  if (destination->DiskPath()) co_return co_await MoveOnDiskAsync(destination, newName, option);
  // Deleting comes second, so a failed copy leaves the source in place.
  co_await CopyAsync(destination, newName, option);
  co_await DeleteAsync();
}

Task<> DiskFile::ChangeAsync(std::function<void(const FilePath&)> change) {
  const auto self = SharedFrom(this);
  const FilePath path = Path();
  const TaskSource<> turn;
  // Of three writes to one path, the second waits for the first and the third for the second.
  const std::optional<Task<>> earlier = std::exchange(lastChanges()[path], turn.GetTask());
  // Set up before the first wait, so that a failed change also ends its turn and the next can run.
  // The entry is removed only by the last in the queue.
  const QScopeGuard ending([&] {
    if (lastChanges().value(path) == turn.GetTask()) lastChanges().remove(path);
    turn.SetResult();
    ForgetFacts();
  });
  if (earlier) co_await *earlier;
  // The job gets copies of the path and the change, and does not touch this object.
  co_await WriteDisk({path}, [path, change] { change(path); });
}

FileAttributes IvraBrokeredFile::Attributes() const {
  return FileAttributes(FileAttribute::Archive).setFlag(FileAttribute::ReadOnly, Facts().IsReadOnly);
}

Task<std::shared_ptr<ByteStream>> IvraBrokeredFile::OpenStreamForWriteAsync() {
  return FileStream::OpenAsync(Path(), Mode::Update);
}

Task<std::shared_ptr<ByteStream>> IvraUnbrokeredFile::OpenStreamForWriteAsync() {
  const auto stream = co_await OpenAsync(FileAccessMode::ReadWrite);
  // Opening keeps existing content, so it is cut off here.
  if (stream->Size() > 0) co_await stream->SetSizeAsync(0);
  co_return stream;
}

Task<std::shared_ptr<ByteStream>> IvraUnbrokeredFile::OpenAsync(FileAccessMode mode) {
  if (mode == FileAccessMode::Read) return OpenStreamForReadAsync();
  ForgetFacts();
  return FileStream::OpenAsync(Path(), Mode::Create);
}

Task<> IvraUnbrokeredFile::WriteTextAsync(QString contents, UnicodeEncoding encoding) {
  if (encoding != UnicodeEncoding::Utf8) return NotSupported("write anything but UTF-8 into");
  // The text follows a UTF-8 byte-order mark: "a" becomes four bytes, and an empty text three.
  return ChangeAsync([contents](const FilePath& path) { Disk::WriteSafely(path, "\xEF\xBB\xBF" + contents.toUtf8()); });
}

}  // namespace Ivra::Framework
