#pragma once
#include "Ivra.CloudPlugins.Core.MS/Graph/GraphResources.h"
#include "Ivra.CloudPlugins.Core/Items/IvraCloudFolder.h"
#include "Ivra.Sdk/Universes/ICloudUniverseSource.h"

namespace Ivra::Office365Plugin {

/// What the plug-in's own views ask of it. What fails throws.
class IOneDriveForBusinessService {
 public:
  using Site = Cloud::Core::MS::Site;
  using Drive = Cloud::Core::MS::Drive;
  using Folders = std::vector<std::shared_ptr<IvraCloudFolder>>;

  virtual ~IOneDriveForBusinessService() = default;

  virtual Task<bool> HasAccountConnectedAsync() = 0;
  /// Lets the user sign in or out.
  virtual Task<> ManageAsync() = 0;

  virtual Task<std::vector<Site>> GetSitesAsync(QString query) = 0;
  virtual Task<Site> GetSiteByUriAsync(QUrl uri) = 0;
  virtual Task<std::vector<Drive>> GetSiteDrivesAsync(Site site) = 0;
  /// The folders of the drive that belong to a Teams channel each.
  virtual Task<Folders> GetTeamsChannelFoldersAsync(Drive drive) = 0;

  virtual std::shared_ptr<ICloudUniverseSource> AddDriveSource(const Site& site, const Drive& drive) = 0;
  virtual std::shared_ptr<ICloudUniverseSource> AddTeamsChannelSource(const Site& site,
                                                                      const IvraCloudFolder& channelFolder) = 0;
};

}  // namespace Ivra::Office365Plugin
