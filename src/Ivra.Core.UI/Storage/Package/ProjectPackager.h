#pragma once

#include "Ivra.Core.UI/Storage/Package/ProjectMetaData.h"
#include "Ivra.Core.UI/Storage/Package/ProjectStateData.h"
#include "Ivra.Framework/Storage/Zip/ZipWriter.h"

/// The format of a package: a zip of "meta.json", "state.json", "_thumb", "imported/…" and "captures/…", in that order.
/// Plain functions for the pool. A damaged package fails with an `InvalidDataException`.
namespace Ivra::Core::UI::ProjectPackager {

/// The project could not be opened again.
class TooLargeException final : public InvalidDataException {
 public:
  explicit TooLargeException(QString instance)
      : InvalidDataException("The project's state is too large."), Instance(std::move(instance)) {}
  /// The identifier of the one that holds most.
  QString Instance;
};

/// Without files. The thumbnail may be empty. Fails with a `TooLargeException`.
ZipWriter CreatePackage(const ProjectMetaData& meta, const ProjectStateData& state, const QByteArray& thumbnail,
                        qint64 maxStateSize = ProjectStateData::MaxSize);

/// For the home thread. `folder` is the name of that for imported or for captured files.
/// The package must outlive the task.
Task<> AddFilesAsync(ZipWriter& package, QString folder, std::vector<std::shared_ptr<IIvraFile>> files);

/// The same package, of whatever version, under another name.
ZipWriter RenameProject(const FilePath& package, const QString& name);

ProjectMetaData ReadMetaData(Framework::BlockingReader package);

struct PackageInfo {
  ProjectMetaData Meta;
  QByteArray Thumbnail;
};
/// Reads those two entries and no other.
PackageInfo ReadProjectPackageInfo(Framework::BlockingReader package);

struct PackageState {
  ProjectStateData State;
  /// As "state.json" of the current version; empty where the package has no state.
  QByteArray Text;
  /// For both, see `ProjectMetaData`.
  QString PagesId;
  QString FolderId;
};
/// Converts what older versions wrote. `NotSupportedException` for a version that is too old.
PackageState ReadState(Framework::BlockingReader package);

/// Into "imported" and "captures" in that folder; files from deeper folders lie directly in these.
/// It writes nothing unless all names are sound and the disk has room for all.
void ExtractFiles(Framework::BlockingReader package, const FilePath& folder, const std::stop_token& token = {});

}  // namespace Ivra::Core::UI::ProjectPackager
