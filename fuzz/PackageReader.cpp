// The reader of project packages, in all three formats. Checksums would stop nearly every changed zip at the door, so
// an input that is no zip is packed first: each line "@name" begins an entry.
#include <QDirIterator>
#include <QTemporaryDir>

#include "Ivra.Core.UI/Storage/Package/ProjectPackager.h"
#include "Ivra.Framework/Core/Logger.h"
#include "Ivra.Framework/Storage/Streams/MemoryStream.h"

using namespace Ivra;
using namespace Ivra::Core::UI;
using namespace Ivra::Framework;

namespace {

struct Silence final : ILoggerFactory, ILogger {
  std::shared_ptr<ILogger> GetLogger(const QString&) override { return std::make_shared<Silence>(); }
  void Write(LogEntryLevel, const QString&, const std::exception_ptr&) override {}
};

QByteArray pack(const QByteArray& text) {
  ZipWriter zip;
  for (const QByteArray& entry : text.split('@')) {
    const qsizetype end = entry.indexOf('\n');
    if (end > 0)
      zip.CreateEntryFromBytes(entry.mid(end + 1), QString::fromUtf8(entry.left(end)), CompressionLevel::NoCompression);
  }
  return zip.ToBytes();
}

void checkState(const BlockingReader& package) {
  const QByteArray text = ProjectPackager::ReadState(package).State.Print();
  try {
    if (ProjectStateData::Parse(text).Print() != text) qFatal("A state does not come back as it was written.");
  } catch (const Exception& failure) {
    qFatal("A state that was written cannot be read: %s", failure.what());
  }
}

void checkFiles(const BlockingReader& package) {
  const QTemporaryDir root;
  const FilePath session = FilePath(root.path()) / "a/b/session";
  QDir().mkpath(session.ToString());
  ProjectPackager::ExtractFiles(package, session);
  for (QDirIterator each(root.path(), QDir::Files | QDir::Hidden, QDirIterator::Subdirectories); each.hasNext();) {
    const FilePath folder = FilePath(each.next()).Parent();
    if (folder != session / "imported" && folder != session / "captures") qFatal("A file has left its folder.");
  }
}

}  // namespace

extern "C" int LLVMFuzzerInitialize(int*, char***) {
  SetLoggerFactory(std::make_shared<Silence>());
  return 0;
}

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
  const QByteArray bytes(reinterpret_cast<const char*>(data), static_cast<qsizetype>(size));
  try {
    const BlockingReader package = MemoryStream(bytes.startsWith("PK") ? bytes : pack(bytes)).Blocking();
    ProjectPackager::ReadProjectPackageInfo(package).Meta.Print();
    checkState(package);
    if (bytes.contains("imported") || bytes.contains("captures")) checkFiles(package);
  } catch (const Exception&) {
  }
  return 0;
}
