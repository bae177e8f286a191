#include "Ivra.Office365Plugin/Sources/OneDriveSettingSourceData.h"

namespace Ivra::Office365Plugin {
namespace {

constexpr auto AnyAccount = "*";

QString orAnyAccount(const QString& accountName) { return accountName.isEmpty() ? AnyAccount : accountName; }

OneDriveSettingSourceData sourceOf(const MSCloudSourceId& id, const QString& name, const QString& category,
                                   const QString& accountName) {
  OneDriveSettingSourceData source;
  source.RelativeId = id.ToString();
  source.Name = name;
  source.Category = category;
  source.ConnectionInfo = orAnyAccount(accountName);
  return source;
}

}  // namespace

MSCloudSourceId MSCloudSourceId::Parse(const QString& relativeId) {
  const QStringList parts = relativeId.split('|', Qt::SkipEmptyParts);
  MSCloudSourceId id;
  if (parts.size() > 1) {
    id.Type = MSCloudSourceType::Unknown;
    for (const auto type : {MSCloudSourceType::Me, MSCloudSourceType::Drive, MSCloudSourceType::TeamsChannel})
      if (parts[1] == NameOf(type) || parts[1] == QString::number(static_cast<int>(type))) id.Type = type;
  }
  id.DriveId = parts.value(2);
  id.FolderRelativeId = parts.value(3);
  return id;
}

QString MSCloudSourceId::ToString() const {
  QStringList parts{AnyAccount, NameOf(Type), DriveId};
  if (!FolderRelativeId.isEmpty()) parts.append(FolderRelativeId);
  return parts.join('|');
}

bool MSCloudSourceId::IsValid() const {
  return Type != MSCloudSourceType::Unknown && !DriveId.isEmpty() &&
         (Type != MSCloudSourceType::TeamsChannel || !FolderRelativeId.isEmpty());
}

OneDriveSettingSourceData OneDriveSettingSourceData::CreateMyDrive(
    const std::optional<Cloud::Core::MS::Organization>& organization, const QString& driveId,
    const QString& accountName) {
  const QString name = organization ? organization->DisplayName : accountName;
  return sourceOf({MSCloudSourceType::Me, driveId, {}}, name.isEmpty() ? "OneDrive" : name, "OneDrive", accountName);
}

OneDriveSettingSourceData OneDriveSettingSourceData::CreateDrive(const Cloud::Core::MS::Site& site,
                                                                 const Cloud::Core::MS::Drive& drive,
                                                                 const QString& accountName) {
  return sourceOf({MSCloudSourceType::Drive, drive.Id, {}}, drive.Name, site.DisplayName, accountName);
}

OneDriveSettingSourceData OneDriveSettingSourceData::CreateTeamsChannel(const Cloud::Core::MS::Site& site,
                                                                        const IvraCloudFolder& channelFolder,
                                                                        const QString& accountName) {
  return sourceOf({MSCloudSourceType::TeamsChannel, channelFolder.ContainerId(), channelFolder.Record().Id},
                  channelFolder.Name(), site.DisplayName, accountName);
}

OneDriveSettingSourceData OneDriveSettingSourceData::CreateFromRelativePath(const QString& relativePath,
                                                                            const QString& category,
                                                                            const QString& name) {
  const QString first = relativePath.section('|', 0, 0, QString::SectionSkipEmpty);
  return sourceOf(MSCloudSourceId::Parse(relativePath), name, category, first.contains('@') ? first : QString());
}

}  // namespace Ivra::Office365Plugin
