#include "Ivra.Framework/Storage/Zip/ZipWriter.h"

#include "Ivra.Framework/Storage/Disk/Disk.h"
#include "Ivra.Framework/Storage/Streams/FileStream.h"
#include "Ivra.Framework/Storage/Streams/MemoryStream.h"
#include "Ivra.Framework/Storage/Streams/SeekableSubReadStream.h"
#include "Ivra.Framework/Storage/WriteDisk.h"
#include "Ivra.Framework/Storage/Zip/Internal/LibZip.h"

namespace Ivra::Framework {
namespace {

LibZip::Content contentOf(const std::variant<FilePath, BlockingReader>& source) {
  if (const auto* reader = std::get_if<BlockingReader>(&source))
    return {.Open = [reader = *reader] { return reader; }, .Size = reader->Size};
  const FilePath& path = std::get<FilePath>(source);
  const std::optional<Disk::Entry> file = Disk::Stat(path);
  if (!file) throw FileNotFoundException("Could not find \"" + path.ToString() + "\".");
  return {[path] { return OpenBlocking(path); }, file->Size, file->Modified()};
}

/// The same content, which tells how many bytes each read takes from it.
LibZip::Content observed(LibZip::Content content, std::function<void(qint64)> onRead) {
  content.Open = [open = content.Open, onRead] {
    const BlockingReader reader = open();
    return BlockingReader{reader.Size, [reader, onRead](qint64 offset, qint64 count) {
                            onRead(count);
                            return reader.ReadAt(offset, count);
                          }};
  };
  return content;
}

void add(LibZip& zip, const QString& name, CompressionLevel level, LibZip::Content content) {
  zip_source_t* const source = zip.NewSource(std::move(content));
  const zip_int64_t index =
      zip_file_add(zip.Get(), name.toUtf8().constData(), source, ZIP_FL_ENC_UTF_8 | ZIP_FL_OVERWRITE);
  if (index < 0) {
    zip_source_free(source);
    zip.Fail("add \"" + name + "\" to the zip");
  }
  if (level == CompressionLevel::NoCompression)
    zip_set_file_compression(zip.Get(), index, ZIP_CM_STORE, 0);
  else
    zip_set_file_compression(zip.Get(), index, ZIP_CM_DEFLATE, level == CompressionLevel::Fastest ? 1 : 6);
  zip_file_set_external_attributes(zip.Get(), index, 0, ZIP_OPSYS_UNIX,
                                   (name.endsWith('/') ? 040755u : 0100644u) << 16);
}

}  // namespace

void ZipWriter::CreateEntryFromBytes(QByteArray bytes, QString name, CompressionLevel level) {
  _plan.Entries.push_back({std::move(name), level, MemoryStream(std::move(bytes)).Blocking()});
}

void ZipWriter::CreateEntryFromString(const QString& text, QString name, CompressionLevel level) {
  CreateEntryFromBytes(text.toUtf8(), std::move(name), level);
}

void ZipWriter::CreateEntryFromFile(FilePath file, QString name, CompressionLevel level) {
  _plan.Entries.push_back({std::move(name), level, std::move(file)});
}

void ZipWriter::CreateEntryFromStream(std::shared_ptr<ByteStream> stream, QString name, CompressionLevel level) {
  const qint64 start = std::min(stream->Position(), stream->Size());
  _plan.Entries.push_back(
      {std::move(name), level, SeekableSubReadStream(stream, start, stream->Size() - start).Blocking()});
  _streams.push_back(std::move(stream));
}

Task<> ZipWriter::CreateEntryFromFileAsync(std::shared_ptr<IIvraFile> file, QString name, CompressionLevel level) {
  if (const std::optional<FilePath> path = file->DiskPath())
    CreateEntryFromFile(*path, name, level);
  else
    CreateEntryFromStream(co_await file->OpenStreamForReadAsync(), name, level);
}

void ZipWriter::Save(const FilePath& file, const std::stop_token& token, const Progress& progress,
                     const BeforePlacing& beforePlacing) const {
  Disk::WriteSafely(file, [&](Disk::OpenFile& target) {
    write([&](qint64 offset, QByteArrayView bytes) { target.WriteAt(offset, bytes); }, token, progress);
    target.Flush();
    if (beforePlacing) beforePlacing();
    ThrowIfStopped(token);  // The disk may have been silent for long.
  });
}

QByteArray ZipWriter::ToBytes(const std::stop_token& token) const {
  QByteArray archive;
  const auto writeAt = [&](qint64 offset, QByteArrayView bytes) {
    const qint64 overwritten = std::min(bytes.size(), archive.size() - offset);
    std::ranges::copy(bytes.first(overwritten), archive.begin() + offset);
    archive.append(bytes.sliced(overwritten));
  };
  write(writeAt, token, {});
  return archive;
}

Task<> ZipWriter::SaveAsync(std::shared_ptr<IIvraFile> file, std::stop_token token, BeforePlacing beforePlacing) const {
  const auto streams = _streams;
  ZipWriter traveller;
  traveller._plan = _plan;
  if (const std::optional<FilePath> path = file->DiskPath()) {
    co_await WriteDisk(sources() << *path, [=] { traveller.Save(*path, token, {}, beforePlacing); });
    if (const auto refreshable = std::dynamic_pointer_cast<IRefreshableIvraStoreItem>(file))
      co_await refreshable->RefreshAsync();
  } else {
    co_await file->WriteBytesAsync(
        co_await WriteDisk(sources(), [traveller, token] { return traveller.ToBytes(token); }));
  }
}

QList<FilePath> ZipWriter::sources() const {
  QList<FilePath> places{_plan.Original.value_or(FilePath())};
  for (const Entry& entry : _plan.Entries) {
    const auto* const reader = std::get_if<BlockingReader>(&entry.Content);
    places.append(reader ? reader->Place : std::get<FilePath>(entry.Content));
  }
  return places;
}

void ZipWriter::write(const LibZip::WriteAt& writeAt, const std::stop_token& token, const Progress& progress) const {
  const BlockingReader original = _plan.Original ? OpenBlocking(*_plan.Original) : BlockingReader();
  qint64 total = original.Size;
  qint64 done = 0;
  const auto onRead = [&](qint64 count) {
    ThrowIfStopped(token);
    done += count;
    if (progress) progress(std::min(1.0, static_cast<double>(done) / static_cast<double>(total)));
  };

  std::vector<LibZip::Content> contents;
  for (const Entry& entry : _plan.Entries) total += contents.emplace_back(contentOf(entry.Content)).Size;

  LibZip zip(observed(contentOf(original), onRead).Open(), writeAt);
  qint64 kept = zip_get_num_entries(zip.Get(), 0);
  for (const QString& name : _plan.Deleted)
    if (const auto index = zip_name_locate(zip.Get(), name.toUtf8().constData(), 0); index >= 0)
      kept -= zip_delete(zip.Get(), index) == 0;
  for (size_t i = 0; i < contents.size(); ++i)
    add(zip, _plan.Entries[i].Name, _plan.Entries[i].Level, observed(std::move(contents[i]), onRead));

  // libzip writes neither an empty archive nor one in which nothing has changed.
  if (!zip.Commit()) {
    constexpr qint64 step = 1 << 20;
    if (kept == 0) writeAt(0, QByteArray("PK\5\6").leftJustified(22, '\0'));
    for (qint64 offset = 0; kept > 0 && offset < original.Size; offset += step)
      writeAt(offset, original.ReadAt(offset, std::min(step, original.Size - offset)));
  }
  ThrowIfStopped(token);
}

}  // namespace Ivra::Framework
