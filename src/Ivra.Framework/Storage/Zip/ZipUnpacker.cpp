#include "Ivra.Framework/Storage/Zip/ZipUnpacker.h"

#include "Ivra.Framework/Storage/Disk/Disk.h"
#include "Ivra.Framework/Storage/FindByName.h"
#include "Ivra.Framework/Storage/Streams/FileStream.h"
#include "Ivra.Framework/Storage/Zip/Internal/LibZip.h"

namespace Ivra::Framework {

ZipUnpacker::ZipUnpacker(const FilePath& file) : ZipUnpacker(OpenBlocking(file)) {}

ZipUnpacker::ZipUnpacker(BlockingReader archive) : _zip(std::make_unique<LibZip>(std::move(archive))) {
  for (qint64 index = 0, count = zip_get_num_entries(_zip->Get(), 0); index < count; ++index) {
    zip_stat_t facts;
    if (zip_stat_index(_zip->Get(), index, 0, &facts) != 0) _zip->Fail("list the zip");
    if (!std::in_range<qint64>(facts.size)) throw InvalidDataException("The zip announces an impossible size.");
    _entries.push_back({QString::fromUtf8(facts.name), static_cast<qint64>(facts.size), facts.mtime * 1000, index});
  }
}

ZipUnpacker::ZipUnpacker(ZipUnpacker&&) noexcept = default;
ZipUnpacker::~ZipUnpacker() = default;

const ZipUnpacker::Entry* ZipUnpacker::Find(const QString& name) const {
  const auto found = FindByName(_entries, name, &Entry::Name);
  return found == _entries.end() ? nullptr : &*found;
}

QByteArray ZipUnpacker::Read(const Entry& entry, qint64 maxSize) const {
  if (entry.Size > maxSize) throw InvalidDataException("\"" + entry.Name + "\" is too large to be read.");
  QByteArray bytes;
  unpack(entry, [&](QByteArrayView part) { bytes.append(part); });
  return bytes;
}

void ZipUnpacker::ExtractTo(const Entry& entry, const FilePath& file, const std::stop_token& token) const {
  const auto write = [&](Disk::OpenFile& target) {
    unpack(entry, [&](QByteArrayView part) {
      ThrowIfStopped(token);
      target.Append(part);
    });
    target.SetModified(entry.ModifiedMs);
  };
  Disk::CreateFolder(file.Parent());
  Disk::Exists(file) ? Disk::WriteSafely(file, write) : Disk::WriteNew(file, write);
}

void ZipUnpacker::unpack(const Entry& entry, const std::function<void(QByteArrayView)>& take) const {
  const QString what = "unpack \"" + entry.Name + "\"";
  const std::unique_ptr<zip_file_t, int (*)(zip_file_t*)> file(zip_fopen_index(_zip->Get(), entry.Index, 0),
                                                               zip_fclose);
  if (!file) _zip->Fail(what);

  // One byte more than was announced, to see whether the entry ends where it should.
  QByteArray buffer(std::min<qint64>(entry.Size, 1 << 20) + 1, Qt::Uninitialized);
  for (qint64 left = entry.Size;;) {
    const qint64 count = zip_fread(file.get(), buffer.data(), buffer.size());
    if (count < 0) _zip->Fail(what, zip_file_get_error(file.get()));
    if (count > left || (count == 0 && left > 0))
      throw InvalidDataException("Could not " + what + ": it is not of the size that the zip announces.");
    if (count == 0) return;
    take(QByteArrayView(buffer).first(count));
    left -= count;
  }
}

}  // namespace Ivra::Framework
