/*
 * Reads and writes a small file as one whole value by queueing jobs on the container store.
 * Reading streams work on a copy in memory. The writing stream also starts from a copy, but each
 * change sends its complete content back through the file object, which then refreshes its facts.
 */
#include "Ivra.CloudPlugins.Core/Store/Internal/IvraLiteDbFile.h"

#include "Ivra.CloudPlugins.Core/Store/Internal/Running.h"
#include "Ivra.Framework/Storage/Streams/MemoryStream.h"

namespace Ivra::Cloud::Core {
namespace {

class WritingStream final : public ByteStream {
 public:
  WritingStream(std::shared_ptr<IvraLiteDbFile> file, QByteArray content)
      : _file(std::move(file)), _bytes(std::move(content)) {}

  qint64 Size() const override { return _bytes.size(); }
  // Growing fills with zero bytes and shrinking cuts the end; either way the whole content is
  // stored again.
  Task<> SetSizeAsync(qint64 size) override {
    _bytes.resize(size, '\0');
    return _file->WriteBytesAsync(_bytes);
  }

 private:
  Task<QByteArray> ReadRangeAsync(qint64 offset, qint64 count, std::stop_token) override {
    return TaskFromResult(_bytes.mid(offset, count));
  }
  Task<> WriteRangeAsync(qint64 offset, QByteArray bytes) override {
    // A gap is filled with zeros first: with 4 bytes held, 3 bytes at offset 6 pad to 6 and end at
    // 9.
    if (offset > _bytes.size()) _bytes.resize(offset, '\0');
    _bytes.replace(offset, bytes.size(), bytes);
    return _file->WriteBytesAsync(_bytes);
  }

  std::shared_ptr<IvraLiteDbFile> _file;
  QByteArray _bytes;
};

}  // namespace

Task<QByteArray> IvraLiteDbFile::ReadBytesAsync() {
  return _store->run([name = Name()](ContainerDatabase& database) { return database.ReadFile(name); });
}

Task<std::shared_ptr<ByteStream>> IvraLiteDbFile::OpenStreamForReadAsync() {
  const auto self = SharedFrom(this);
  co_return std::make_shared<Framework::MemoryStream>(co_await ReadBytesAsync());
}

Task<std::shared_ptr<ByteStream>> IvraLiteDbFile::OpenStreamForWriteAsync() {
  const auto self = SharedFrom(this);
  co_return std::make_shared<WritingStream>(self, co_await ReadBytesAsync());
}

Task<> IvraLiteDbFile::WriteBytesAsync(QByteArray contents) {
  // Keeps this object alive over the wait, because `_facts` is assigned after it.
  const auto self = SharedFrom(this);
  _facts = co_await _store->run(
      [name = Name(), contents](ContainerDatabase& database) { return database.WriteFile(name, contents); });
}

Task<> IvraLiteDbFile::DeleteAsync() {
  return _store->run([name = Name()](ContainerDatabase& database) { database.DeleteFile(name); });
}

}  // namespace Ivra::Cloud::Core
