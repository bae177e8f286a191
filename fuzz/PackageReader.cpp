// The reader of project packages, in all three formats.
#include <QDirIterator>
#include <QTemporaryDir>

#include "Ivra.Core.UI/Storage/Package/ProjectPackager.h"
#include "Ivra.Framework/Storage/Streams/MemoryStream.h"
#include "Support.h"

using namespace Ivra;
using namespace Ivra::Core::UI;
using namespace Ivra::Framework;

namespace {

// Reading the state may fail, and the caller takes that as a refusal. What has been printed once,
// however, must parse, and print to the same bytes.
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
  // Three levels below the root, so that a file whose name climbs with "../" still lands where the
  // search below finds it.
  const FilePath session = FilePath(root.path()) / "a/b/session";
  QDir().mkpath(session.ToString());
  ProjectPackager::ExtractFiles(package, session);
  for (QDirIterator each(root.path(), QDir::Files | QDir::Hidden, QDirIterator::Subdirectories); each.hasNext();) {
    const FilePath folder = FilePath(each.next()).Parent();
    // Files must lie directly in one of the two folders, and a subfolder already counts as
    // outside.
    if (folder != session / "imported" && folder != session / "captures") qFatal("A file has left its folder.");
  }
}

}  // namespace

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
  const QByteArray bytes = Fuzz::BytesOf(data, size);
  try {
    const BlockingReader package = MemoryStream(Fuzz::Pack(bytes)).Blocking();
    ProjectPackager::ReadProjectPackageInfo(package).Meta.Print();
    checkState(package);
    // Extracting writes to the disk, which is slow, so it is done only for input that mentions one
    // of the folders.
    if (bytes.contains("imported") || bytes.contains("captures")) checkFiles(package);
  } catch (const Exception&) {
  }
  return 0;
}
