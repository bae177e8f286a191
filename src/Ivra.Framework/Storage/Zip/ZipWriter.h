#pragma once
#include <variant>

#include "Ivra.Framework/Storage/IIvraFile.h"

namespace Ivra::Framework {

enum class CompressionLevel { Optimal, Fastest, NoCompression };

/// Collects what a zip shall hold; nothing is read or compressed before it is saved. Entries keep their order, and
/// one whose name is there already takes the earlier one's place.
///
/// A value that may go to the pool, unless it was given a stream or a store file: then it stays at home.
class ZipWriter {
 public:
  /// From 0 to 1, on the thread that writes. What it throws ends the writing.
  using Progress = std::function<void(double done)>;
  /// Called on that thread when the new file is whole and only has to take its place. What it throws ends that.
  using BeforePlacing = std::function<void()>;

  ZipWriter() = default;
  /// Starts with the entries of that zip, which are taken over without being unpacked. It may also be the target.
  explicit ZipWriter(FilePath original) : _plan{.Original = std::move(original)} {}

  void CreateEntryFromBytes(QByteArray bytes, QString name, CompressionLevel level);
  /// UTF-8 without a byte-order mark.
  void CreateEntryFromString(const QString& text, QString name, CompressionLevel level);
  /// The entry gets the file's date.
  void CreateEntryFromFile(FilePath file, QString name, CompressionLevel level);
  /// Of the original. One that it lacks is no failure.
  void DeleteEntry(QString name) { _plan.Deleted.append(std::move(name)); }

  // For the pool.

  /// As `Disk::WriteSafely`: the file is whole, old or new.
  void Save(const FilePath& file, const std::stop_token& token = {}, const Progress& progress = {},
            const BeforePlacing& beforePlacing = {}) const;
  QByteArray ToBytes(const std::stop_token& token = {}) const;

  // For the home thread.

  /// From the stream's position to its end.
  void CreateEntryFromStream(std::shared_ptr<ByteStream> stream, QString name, CompressionLevel level);
  /// The writer must outlive the task.
  Task<> CreateEntryFromFileAsync(std::shared_ptr<IIvraFile> file, QString name, CompressionLevel level);
  /// Replaces the file's content whole. `beforePlacing` is only called for a file on a disk.
  Task<> SaveAsync(std::shared_ptr<IIvraFile> file, std::stop_token token = {}, BeforePlacing beforePlacing = {}) const;

 private:
  QList<FilePath> sources() const;

  struct Entry {
    QString Name;
    CompressionLevel Level;
    std::variant<FilePath, BlockingReader> Content;
  };
  struct Plan {
    std::optional<FilePath> Original;
    QStringList Deleted;
    std::vector<Entry> Entries;
  };

  void write(const std::function<void(qint64, QByteArrayView)>& writeAt, const std::stop_token& token,
             const Progress& progress) const;

  Plan _plan;
  std::vector<std::shared_ptr<ByteStream>> _streams;  // Their readers work only while they live.
};

}  // namespace Ivra::Framework

namespace Ivra {
using Framework::CompressionLevel, Framework::ZipWriter;
}
