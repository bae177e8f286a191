#pragma once
#include "Ivra.CloudPlugins.Core.MS/Graph/GraphResources.h"
#include "Ivra.CloudPlugins.Core/CloudStoragePluginBase.h"
#include "Ivra.CloudPlugins.Core/Items/IvraCloudFolder.h"

namespace Ivra::Office365Plugin {

enum class MSCloudSourceType { Me, Drive, TeamsChannel, Unknown };

constexpr auto NamesOf(MSCloudSourceType) {
  using enum MSCloudSourceType;
  return Framework::EnumNames<MSCloudSourceType>(
      {{Me, "Me"}, {Drive, "Drive"}, {TeamsChannel, "TeamsChannel"}, {Unknown, "Unknown"}});
}

/// Which drive, or which folder of one, a source shows: "*|TeamsChannel|b!x1|01AB". What stands in place of the "*" is
/// an account, through which links and old settings have reached it; it makes no difference.
struct MSCloudSourceId {
  MSCloudSourceType Type = MSCloudSourceType::Me;
  QString DriveId;
  QString FolderRelativeId;  ///< Of a channel only.

  static MSCloudSourceId Parse(const QString& relativeId);
  QString ToString() const;
  bool IsValid() const;
};

/// One source, as it is stored: on this computer, and for the user's others in their own drive.
struct OneDriveSettingSourceData : CloudSettingSourceDataBase {
  static OneDriveSettingSourceData CreateMyDrive(const std::optional<Cloud::Core::MS::Organization>& organization,
                                                 const QString& driveId, const QString& accountName);
  static OneDriveSettingSourceData CreateDrive(const Cloud::Core::MS::Site& site, const Cloud::Core::MS::Drive& drive,
                                               const QString& accountName);
  static OneDriveSettingSourceData CreateTeamsChannel(const Cloud::Core::MS::Site& site,
                                                      const IvraCloudFolder& channelFolder, const QString& accountName);
  /// Of a link. It may be invalid.
  static OneDriveSettingSourceData CreateFromRelativePath(const QString& relativePath, const QString& category,
                                                          const QString& name);

  MSCloudSourceId Id() const { return MSCloudSourceId::Parse(RelativeId); }
  bool IsValid() const { return Id().IsValid(); }
};

}  // namespace Ivra::Office365Plugin
