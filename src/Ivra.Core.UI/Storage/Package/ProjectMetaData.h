#pragma once

#include <QDateTime>

#include "Ivra.Framework/Core/Json/Json.h"
#include "Ivra.Platform/ApplicationPackage.h"
#include "Ivra.Sdk/Project/IDataProvider.h"

namespace Ivra::Sdk {
class IUniverseInfo;
}

namespace Ivra::Core::UI {

class Project;

/// "meta.json": what a package says of its project. A plain value, which may go to the pool.
struct ProjectMetaData {
  /// Of the format that we write.
  static constexpr int Version = 4;

  Platform::PackageVersion AppVersion;
  int FileVersion = Version;
  QString UId;
  QDateTime CreationTime;
  /// For older readers.
  QDateTime LastAccessTime;
  /// Of the project's last save. Its file's date may be that of a copy, or a drive's own.
  QDateTime LastWriteTime;
  QString ThemeColor;
  QString Name;
  /// The project's `Sdk::PagesId`. Empty where neither it nor the project's creation is known.
  QString PagesId;
  /// Only in the package of a project folder: that folder's own identifier, by which it is found under another name.
  /// Empty in older ones.
  QString FolderId;
  /// The identity of this save, then those of the latest saves that it was made from. What a save has replaced without
  /// having been made from it is not among them. One of an earlier version is known by its `LastWriteTime`, and alone.
  QStringList Saves;
  UserInfos CreatedBy;
  UserInfos LastModifiedBy;

  /// As if it were written now, by the current user.
  static ProjectMetaData Of(const Project& project);

  /// In that universe; in its own, where that is missing and an empty one stands in.
  static QString MakeUId(const Project& project, const Sdk::IUniverseInfo& universe, const QString& name);

  /// This and `Rename` throw a `JsonException`.
  static ProjectMetaData Parse(QByteArrayView text);
  /// What can still be read of a damaged record: at best, which project it is.
  static ProjectMetaData Salvage(const QByteArray& text);
  /// The text of a record with another name, and the identifier that goes with it. All else stays to the letter.
  static QByteArray Rename(QByteArrayView text, const QString& name);
  QByteArray Print() const;

  /// The part of its identifier that is its universe's; empty where there is none.
  QString UniverseUId() const;
};

}  // namespace Ivra::Core::UI
