#pragma once
#include <array>

#include "Ivra.Core/Metadata/MetadataInfo.h"

/// The values, side files and side folders that the core itself knows. These names are in users' content.
namespace Ivra::Core::DefaultMetadata {

/// What the names of side files and side folders begin with.
inline constexpr QChar MetadataPrefixChar = u'_';
inline constexpr int DefaultItemSize = 600;

inline const QString MetadataName = "meta";
inline const QString MetadataFolderName = MetadataPrefixChar + MetadataName;
inline const QString MetadataTextFileName = "meta.txt";
inline const QString MetadataJsonFileName = "meta.json";
inline const QString DataJsonFileName = "data.json";
inline const QString DataCsvFileName = "data.csv";

// Values.
inline const MetadataInfo ThemeColor("themeColor");
inline const MetadataInfo Culture("culture");
inline const MetadataInfo Hidden("hidden");
inline const MetadataInfo Name("name");
inline const MetadataInfo Subname("subname");

// Side files and side folders.
inline const MetadataInfo MetadataText(MetadataName, ResourceStoreType::File, {MetadataTextFileName});
inline const MetadataInfo MetadataJson(MetadataName, ResourceStoreType::File, {MetadataJsonFileName});
inline const MetadataInfo MetadataFolder(MetadataName, ResourceStoreType::Directory, {MetadataName});
inline const MetadataInfo Designer("designer", ResourceStoreType::Directory, {"designer"});
inline const MetadataInfo DataJson("data", ResourceStoreType::File, {DataJsonFileName});
inline const MetadataInfo DataCsv("data", ResourceStoreType::File, {DataCsvFileName});
inline const MetadataInfo Preview = MetadataInfo::Image("preview");
inline const MetadataInfo Icon = MetadataInfo::Image("icon");
inline const MetadataInfo MainBarTile = MetadataInfo::Image("mainbartile");
inline const MetadataInfo SideMenuIcon = MetadataInfo::Image("sidemenuicon");
inline const MetadataInfo Header = MetadataInfo::Image("header");
inline const MetadataInfo Footer = MetadataInfo::Image("footer");
inline const std::array<BackgroundImageMetadataInfo, 6> Backgrounds{{{}, {5, 4}, {4, 3}, {3, 2}, {16, 10}, {16, 9}}};
inline const BackgroundImageMetadataInfo& Background = Backgrounds[0];
inline const MetadataInfo Standby("standby", ResourceStoreType::File,
                                  {"standby.wmv", "standby.mp4", "standby.m4v", "standby.avi", "standby.mpg",
                                   "standby.mov", "standby.mpeg", "standby.ts", "standby.flv"});
inline const MetadataInfo UniverseSelector("universeSelector", ResourceStoreType::File,
                                           {"universeSelector.pdf", "universeSelector.pptx"});
inline const MetadataInfo StandbyFolder("standbyFolder", ResourceStoreType::Directory, {"standby"});

}  // namespace Ivra::Core::DefaultMetadata
