#pragma once
#include <zip.h>

#include <QDateTime>
#include <vector>

#include "Ivra.Framework/Storage/Streams/ByteStream.h"

namespace Ivra::Framework {

/// An archive that libzip has open. All its bytes pass through our own readers and writers, whose failures wait here
/// until libzip has given up: no exception crosses it.
class LibZip {
 public:
  using WriteAt = std::function<void(qint64 offset, QByteArrayView bytes)>;

  struct Content {
    std::function<BlockingReader()> Open;  ///< Called when its turn comes, so that few files are open at a time.
    qint64 Size = 0;
    QDateTime Modified;
  };

  /// Without `write` it is only read. An archive of no bytes is a new one.
  explicit LibZip(BlockingReader archive, WriteAt write = {});
  LibZip(const LibZip&) = delete;
  ~LibZip();

  zip_t* Get() const { return _zip; }
  zip_source_t* NewSource(Content content);

  /// Writes the archive whole, and closes it. False where libzip saw no reason to write anything.
  bool Commit();

  /// Throws what a reader or writer threw, or else what libzip says.
  [[noreturn]] void Fail(const QString& what, zip_error_t* error = nullptr) const;

 private:
  class Source;

  std::exception_ptr _failure;
  std::vector<std::unique_ptr<Source>> _sources;  // The first is the archive's own.
  zip_t* _zip = nullptr;
};

}  // namespace Ivra::Framework
