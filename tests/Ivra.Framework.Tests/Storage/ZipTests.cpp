#include <QProcess>
#include <QtEndian>

#include "Ivra.Framework/Core/Async/TaskExtensions.h"
#include "Ivra.Framework/Storage/Disk/ChangeHook.h"
#include "Ivra.Framework/Storage/Disk/Disk.h"
#include "Ivra.Framework/Storage/IIvraCloudItem.h"
#include "Ivra.Framework/Storage/Streams/MemoryStream.h"
#include "Ivra.Framework/Storage/Zip/IvraZipArchiveFile.h"
#include "Ivra.Framework/Storage/Zip/ZipArchive.h"
#include "Ivra.Framework/Storage/Zip/ZipUnpacker.h"
#include "Ivra.Framework/Storage/Zip/ZipWriter.h"
#include "Support/LogRecorder.h"
#include "Support/TempFolder.h"
#include "Support/Waiting.h"

namespace Ivra::Testing {
namespace {

using enum CompressionLevel;
using Framework::ReadZipArchive;

/// Each file holds its own name.
QByteArray zipOf(const QStringList& names, CompressionLevel level = NoCompression) {
  ZipWriter writer;
  for (const QString& name : names) writer.CreateEntryFromString(name.endsWith('/') ? "" : name, name, level);
  return writer.ToBytes();
}

template <class Number>
QByteArray le(Number value) {
  value = qToLittleEndian(value);
  return {reinterpret_cast<const char*>(&value), sizeof value};
}

QByteArray patched(QByteArray zip, const char* signature, qsizetype offset, const QByteArray& bytes) {
  return zip.replace(zip.indexOf(signature) + offset, bytes.size(), bytes);
}

auto entriesOf(const QByteArray& zip) { return ReadZipArchive(MemoryStream(zip).Blocking()); }

/// "folder/" and "file=content", depth first.
QStringList describe(const std::shared_ptr<IIvraStoreItem>& item, const QString& above = {}) {
  if (!item) return {};
  if (const auto file = item->AsFile()) return {above + file->Name() + "=" + WaitFor(file->ReadTextAsync())};
  const QString path = above + item->Name() + "/";
  QStringList lines;
  for (const auto& child : WaitFor(item->AsFolder()->GetItemsAsync())) lines += describe(child, path);
  return lines.isEmpty() ? QStringList{path} : lines;
}

std::shared_ptr<IIvraStoreItem> rootOf(std::shared_ptr<IIvraFile> zip) {
  return WaitFor(IvraZipArchiveFile::OpenAsync(std::move(zip))).Root;
}

/// Its reads are truly asynchronous, and need the pool themselves.
class CloudStream final : public ByteStream {
 public:
  explicit CloudStream(QByteArray bytes) : _bytes(std::move(bytes)) {}
  qint64 Size() const override { return _bytes.size(); }

 private:
  Task<QByteArray> ReadRangeAsync(qint64 offset, qint64 count, std::stop_token) override {
    return RunInBackground([=, bytes = _bytes] { return bytes.mid(offset, count); });
  }
  QByteArray _bytes;
};

struct CloudFile final : IIvraFile, IIvraCloudItem {
  QByteArray Bytes;
  QVariantMap Stored;
  int Opened = 0;

  FilePath Path() const override { return FilePath("cloud/Harbour.zip"); }
  Framework::FileAttributes Attributes() const override { return {}; }
  QDateTime DateCreated() const override { return {}; }
  Task<IvraBasicProperties> GetBasicPropertiesAsync() override { co_return {}; }
  Task<std::shared_ptr<ByteStream>> OpenStreamForReadAsync() override {
    ++Opened;
    co_return std::make_shared<CloudStream>(Bytes);
  }
  QUrl WebUri() const override { return {}; }
  QString Title() const override { return Name(); }
  void SetTitle(const QString&) override {}
  QVariantMap Metadata() const override { return Stored; }
  Task<> SetMetadataAsync(QString key, QVariant value) override {
    Stored[key] = value;
    co_return;
  }
};

TEST(ZipArchive, SaysWhatIsWrongWithADamagedOne) {
  const QByteArray good = zipOf({"a", "b"});
  const auto end = [&](qsizetype offset, const QByteArray& bytes) { return patched(good, "PK\5\6", offset, bytes); };
  const std::pair<QByteArray, const char*> cases[] = {
      {"PK", "Central Directory corrupt."},
      {good.chopped(1), "could not be found"},
      {good + QByteArray(65'536, ' '), "could not be found"},
      {end(4, le<quint16>(1)), "Split or spanned"},
      {end(8, le<quint32>(0x00030003)), "Number of entries expected"},
      {end(8, le<quint32>(0xFFFFFFFF)), "Number of entries expected"},
      {end(16, le<quint32>(1 << 30)), "Offset to Central Directory"},
      {patched(good, "PK\1\2", 30, le<quint16>(60'000)), "Central Directory is invalid."},
      {patched(good, "PK\1\2", 42, le<quint32>(3)), "A local file header is corrupt."},
      {patched(good, "PK\1\2", 46, "b"), "\"b\" twice"},
  };
  for (const auto& [zip, message] : cases)
    EXPECT_THAT([&] { entriesOf(zip); }, testing::ThrowsMessage<Exception>(testing::HasSubstr(message)));
  EXPECT_EQ(entriesOf(good + QByteArray(65'535, ' ')).size(), 2u) << "behind the longest comment";
}

TEST(ZipArchive, TakesFromTheZip64RecordsWhatDidNotFit) {
  const auto withOffsetField = [](const QByteArray& values) {
    QByteArray zip = patched(zipOf({"a"}), "PK\1\2", 42, le<quint32>(0xFFFFFFFF));
    const qsizetype directory = zip.indexOf("PK\1\2");
    const QByteArray extras = le<quint32>(0x00010009) + "x" + le<quint16>(1) + le(quint16(values.size())) + values;
    zip = patched(zip, "PK\1\2", 30, le(quint16(extras.size()))).insert(directory + 47, extras);
    const qsizetype end = zip.indexOf("PK\5\6");
    const QByteArray record = QByteArray("PK\6\6").leftJustified(24, '\0') + le<qint64>(1) + le<qint64>(1) +
                              le<qint64>(0) + le<qint64>(directory);
    zip.insert(end, record + "PK\6\7" + le<quint32>(0) + le<qint64>(end) + le<quint32>(1));
    return entriesOf(patched(zip, "PK\5\6", 16, le<quint32>(0xFFFFFFFF))).at(0);
  };
  EXPECT_EQ(withOffsetField(le<qint64>(0)).OffsetOfCompressedData, 31);
  EXPECT_EQ(withOffsetField(le<qint64>(1) + le<qint64>(1) + le<qint64>(0)).OffsetOfCompressedData, 31);
  EXPECT_THROW(withOffsetField(le<qint64>(-1)), InvalidDataException);
}

TEST(ZipArchive, ReadsDosTimes) {
  EXPECT_EQ(Framework::DosTimeToDateTime(0x58B153C5), QDateTime({2024, 5, 17}, {10, 30, 10}));
  EXPECT_EQ(Framework::DosTimeToDateTime(0x581153C5), QDateTime({1980, 1, 1}, {0, 0}));
}

TEST(ZipInPlace, ShowsItsTopItemUnderTheZipsName) {
  const struct {
    const char* Why;
    QStringList Entries, Tree;
  } cases[] = {
      {"folders with and without entries",
       {"c/img/b", "c/a", "c/none/", "c/img/"},
       {"Harbour/a=c/a", "Harbour/img/b=c/img/b", "Harbour/none/"}},
      {"a folder whose entries are no neighbours",
       {"c/a/1", "c/a b", "c/ab/2", "C/A/3"},
       {"Harbour/a/1=c/a/1", "Harbour/a/3=C/A/3", "Harbour/a b=c/a b", "Harbour/ab/2=c/ab/2"}},
      {"several at the top", {"photo.jpg", "a.txt"}, {"Harbour.jpg=photo.jpg"}},
      {"an archiver's own folder", {"2024/a", "__extra/b"}, {"Harbour/a=2024/a"}},
      {"backslashes and a dot", {"./c\\é"}, {"Harbour/é=./c\\é"}},
      {"unsafe names", {"c/a", "c/../z", "c/...", "z\\..\\x", QString("z/").repeated(5000) + "x"}, {"Harbour/a=c/a"}},
      {"nothing", {}, {}},
  };
  const LogRecorder log;
  const TempFolder disk;
  for (const auto& c : cases)
    EXPECT_EQ(describe(rootOf(FileAt(disk.Write("Harbour.zip", zipOf(c.Entries))))), c.Tree) << c.Why;
  EXPECT_TRUE(log.Contains("Skipped 4 entries"));
}

TEST(ZipInPlace, HandsOutOnlyAnEntrysOwnPlainBytes) {
  const TempFolder disk;
  const auto open = [&](const QByteArray& zip) {
    return WaitFor(rootOf(FileAt(disk.Write("z.zip", zip)))->AsFile()->OpenStreamForReadAsync());
  };
  const QByteArray stored = zipOf({"0123456789"});
  const auto stream = open(stored);
  EXPECT_EQ(WaitFor(stream->ReadAsync(4)), "0123");
  EXPECT_EQ(WaitFor(stream->ReadAsync(4096)), "456789");
  EXPECT_THROW(stream->Seek(-1), IOException);
  EXPECT_EQ(stream->Seek(5, SeekOrigin::End), 15);
  EXPECT_EQ(WaitFor(stream->ReadAsync(1)), "");
  EXPECT_EQ(WaitFor(stream->ToBase64Async()), "MDEyMzQ1Njc4OQ==");
  EXPECT_THROW(WaitFor(stream->WriteAsync("x")), NotSupportedException);

  EXPECT_THROW(open(zipOf({QString(99, 'a')}, Optimal)), NotSupportedException);
  EXPECT_THROW(open(patched(stored, "PK\1\2", 8, le<quint16>(1))), NotSupportedException) << "encrypted";
  EXPECT_THROW(open(patched(stored, "PK\1\2", 20, le<quint32>(999) + le<quint32>(999))), InvalidDataException);
}

TEST(ZipInPlace, DoesToTheZipWhatIsDoneToItsRoot) {
  const TempFolder disk;
  disk.MakeFolder("d");
  auto root = rootOf(FileAt(disk.Write("Harbour.zip", zipOf({"c/a"}))))->AsFolder();
  const auto entry = WaitFor(root->GetFileAsync("A"));
  EXPECT_THROW(WaitFor(entry->DeleteAsync()), NotSupportedException);
  WaitFor(disk.Folder()->CreateFileCopyAsync("out", NameCollisionOption::FailIfExists, entry));
  EXPECT_EQ(disk.Read("out"), "c/a");

  EXPECT_EQ(describe(WaitFor(root->CopyAsync(disk.Folder("d"), CreationCollisionOption::OpenIfExists))),
            QStringList{"Harbour/a=c/a"});
  WaitFor(root->RenameAsync("Port"));
  WaitFor(root->MoveAsync(disk.Folder("d")));
  root.reset();
  EXPECT_TRUE(disk.Has("d/Harbour.zip") && disk.Has("d/Port.zip"));
  EXPECT_EQ(entry->Path(), disk / "d/Port/a");
  EXPECT_EQ(WaitFor(entry->ReadTextAsync()), "c/a");
  WaitFor(WaitFor(entry->GetParentFolderAsync())->DeleteAsync());
  EXPECT_FALSE(disk.Has("d/Port.zip"));
}

TEST(ZipInPlace, IsRememberedByACloudFileUnlessThatMemoryIsDamaged) {
  const auto zip = std::make_shared<CloudFile>();
  zip->Bytes = zipOf({"c/a", "c/img/b"});
  const QStringList tree = describe(rootOf(zip));
  const QByteArray memory = zip->Stored["IvraZipArchiveEntryData"].toByteArray();
  zip->Opened = 0;
  const auto recalled = rootOf(zip);
  EXPECT_EQ(zip->Opened, 0);
  EXPECT_EQ(describe(recalled), tree);

  const LogRecorder quiet;
  for (const QByteArray& damaged :
       {memory.chopped(3), QByteArray(memory).replace("img", "../"), QByteArray(1'000'000, '\x91')}) {
    zip->Stored["IvraZipArchiveEntryData"] = damaged;
    EXPECT_EQ(describe(rootOf(zip)), tree);
    EXPECT_EQ(zip->Stored["IvraZipArchiveEntryData"].toByteArray(), memory);
  }
}

TEST(ZipInPlace, OpensMoreCloudFilesAtOnceThanThePoolHasThreads) {
  std::vector<Task<IvraZipArchiveFile>> openings;
  for (int i = 0; i < 3 * QThreadPool::globalInstance()->maxThreadCount(); ++i) {
    const auto zip = std::make_shared<CloudFile>();
    zip->Bytes = zipOf({"a"});
    openings.push_back(IvraZipArchiveFile::OpenAsync(zip));
  }
  for (const auto& archive : WaitFor(WhenAll(openings))) EXPECT_EQ(archive.Root->Name(), "Harbour");
}

TEST(ZipWriter, WritesWhatOthersCanUnpack) {
  const TempFolder disk;
  const QByteArray large = QByteArray("0123456789").repeated(300'000);
  const auto cloud = std::make_shared<CloudFile>();
  cloud->Bytes = large;
  const auto stream = std::make_shared<MemoryStream>("skip rest");
  stream->Seek(5);
  QFile dated(disk.Write("dated", "old").ToString());
  const QDateTime date({2020, 2, 3}, {4, 5, 6});
  ASSERT_TRUE(dated.open(QIODevice::Append) && dated.setFileTime(date, QFile::FileModificationTime));

  ZipWriter writer;
  writer.CreateEntryFromString("été", "imported/é.txt", Fastest);
  writer.CreateEntryFromStream(stream, "rest", Optimal);
  WaitFor(writer.CreateEntryFromFileAsync(cloud, "large", NoCompression));
  WaitFor(writer.CreateEntryFromFileAsync(disk.File("dated"), "dated", Fastest));
  WaitFor(writer.SaveAsync(disk.File("p.zip")));

  EXPECT_EQ(QProcess::execute("unzip", {"-tqq", (disk / "p.zip").ToString()}), 0);
  const ZipUnpacker zip(disk / "p.zip");
  EXPECT_EQ(zip.Read(*zip.Find("Imported/É.txt")), "été");
  EXPECT_EQ(zip.Read(zip.Entries()[1]), "rest");
  EXPECT_TRUE(zip.Read(*zip.Find("large")) == large);
  EXPECT_THROW(zip.Read(*zip.Find("large"), 1000), InvalidDataException);
  zip.ExtractTo(*zip.Find("dated"), disk / "out/dated");
  EXPECT_EQ(Disk::Stat(disk / "out/dated")->Modified(), date);
}

TEST(ZipWriter, SendsASlowShareASmallZipInOnePiece) {
  const TempFolder disk;
  ZipWriter writer;
  for (const char* name : {"meta", "state", "thumbnail"}) writer.CreateEntryFromString(name, name, Optimal);
  int pieces = 0;
  Disk::SetChangeHook([&](Disk::Change change, const FilePath&) { pieces += change == Disk::Change::Write; });
  writer.Save(disk / "p.zip");
  Disk::SetChangeHook({});
  EXPECT_EQ(pieces, 1);
  EXPECT_EQ(QProcess::execute("unzip", {"-tqq", (disk / "p.zip").ToString()}), 0);
}

TEST(ZipWriter, UpdatesAZipOrLeavesItAsItWas) {
  const TempFolder disk;
  const QByteArray before = zipOf({"keep", "meta", "drop"}, Fastest);
  const FilePath path = disk.Write("p.zip", before);
  ZipWriter writer(path);
  writer.Save(path);
  writer.DeleteEntry("drop");
  writer.CreateEntryFromString("new", "meta", Fastest);

  std::stop_source stop;
  EXPECT_THROW(writer.Save(path, stop.get_token(), [&](double) { stop.request_stop(); }), OperationCanceledException);
  Disk::SetChangeHook([](Disk::Change change, const FilePath&) {
    if (change == Disk::Change::Write) throw DiskFullException("full");
  });
  EXPECT_THROW(writer.Save(path), DiskFullException);
  Disk::SetChangeHook({});
  EXPECT_EQ(disk.Tree().size(), 1);
  EXPECT_EQ(disk.Read("p.zip"), before);

  writer.Save(path);
  const ZipUnpacker zip(path);
  ASSERT_EQ(zip.Entries().size(), 2u);
  EXPECT_EQ(zip.Read(*zip.Find("keep")) + zip.Read(*zip.Find("meta")), "keepnew");
}

TEST(ZipUnpacker, BelievesNeitherChecksumNorSize) {
  const TempFolder disk;
  const QByteArray good = zipOf({QString(200, 'a')}, Optimal);
  for (const QByteArray& bad : {patched(good, "PK\1\2", 16, "crc!"), patched(good, "PK\1\2", 24, le<quint32>(10)),
                                patched(good, "PK\1\2", 24, le<quint32>(900)), good.left(40), QByteArray()}) {
    const auto extract = [&] {
      const ZipUnpacker zip(MemoryStream(bad).Blocking());
      zip.ExtractTo(zip.Entries()[0], disk / "out");
    };
    EXPECT_THROW(extract(), InvalidDataException);
    EXPECT_EQ(disk.Tree(), QStringList());
  }
}

}  // namespace
}  // namespace Ivra::Testing
