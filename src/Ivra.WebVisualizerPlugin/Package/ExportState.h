#pragma once
#include <QDateTime>
#include <QMap>

#include "Ivra.Framework/Core/Colors/ThemeRecord.h"
#include "Ivra.Sdk/Export/IExportContext.h"
#include "Ivra.WebVisualizerPlugin/WebVisualizerConfig.h"

namespace Ivra::Framework {
class IIvraCloudFile;
}

// What "exportState.json" tells the service's viewer. An optional value that is missing is left out of the file.
namespace Ivra::WebVisualizerPlugin {

/// What the service needs to mail the link.
struct SharingInfo {
  std::optional<QString> From;
  std::optional<QStringList> CcRecipients;
  std::optional<QStringList> CciRecipients;
  std::optional<QStringList> Recipients;
  std::optional<QString> Subject;
  std::optional<QString> Message;
  std::optional<QMap<QString, QString>> SignatureFields;
  std::optional<QDateTime> Date;

  static void Fields(auto& field, auto& self) {
    field("from", self.From);
    field("ccRecipients", self.CcRecipients);
    field("cciRecipients", self.CciRecipients);
    field("recipients", self.Recipients);
    field("subject", self.Subject);
    field("message", self.Message);
    field("signatureFields", self.SignatureFields);
    field("date", self.Date);
  }
};

/// Where the viewer finds the item.
struct ExportItemReferenceData {
  std::optional<QString> ParentRelativePath;
  std::optional<QString> RelativePath;
  std::optional<QString> TypeId;
  int RelativeOrigin = 0;  ///< An `ItemRelativeOriginType`.
  std::optional<JsonObject> Metadata;
  std::optional<QString> PublicWebUrl;
  std::optional<QString> WebUrl;

  static void Fields(auto& field, auto& self) {
    field("parentRelativePath", self.ParentRelativePath);
    field("relativePath", self.RelativePath);
    field("typeId", self.TypeId);
    field("relativeOrigin", self.RelativeOrigin);
    field("metadata", self.Metadata);
    field("publicWebUrl", self.PublicWebUrl);
    field("webUrl", self.WebUrl);
  }
};

struct ExportItemInstanceData;

/// A page that is not empty.
struct ExportItemInstancePageData {
  std::optional<QString> Id;
  std::optional<JsonObject> Data;
  std::optional<QString> Annotations;
  std::optional<std::vector<ExportItemInstanceData>> Instances;

  static void Fields(auto& field, auto& self) {
    field("id", self.Id);
    field("data", self.Data);
    field("annotations", self.Annotations);
    field("instances", self.Instances);
  }
};

struct ExportItemInstanceData {
  std::optional<QString> Id;
  std::optional<QString> ThumbnailUrl;
  std::optional<QString> SourceUrl;
  int NaturalOrder = -1;  ///< Its place in the list that it was taken from.
  std::optional<QString> ZIndex;
  std::optional<QString> Position;
  bool HasRoundedCorner = false;
  std::optional<std::vector<ExportItemInstancePageData>> Pages;
  ExportItemReferenceData ReferenceData;
  std::optional<QString> CurrentPageId;
  std::optional<QString> FileName;

  static void Fields(auto& field, auto& self) {
    field("id", self.Id);
    field("thumbnailUrl", self.ThumbnailUrl);
    field("sourceUrl", self.SourceUrl);
    field("naturalOrder", self.NaturalOrder);
    field("zIndex", self.ZIndex);
    field("position", self.Position);
    field("hasRoundedCorner", self.HasRoundedCorner);
    field("pages", self.Pages);
    field("referenceData", self.ReferenceData);
    field("currentPageId", self.CurrentPageId);
    field("fileName", self.FileName);
  }
};

struct ExportProjectStateData {
  std::optional<QString> Name;
  Framework::ThemeRecord Theme;
  bool SharingFavorites = false;
  std::optional<QString> BackgroundPath;
  std::optional<JsonObject> ServerSettings;
  WebVisualizerPlugin::SharingInfo SharingInfo;
  std::optional<std::vector<ExportItemInstanceData>> Instances;

  static void Fields(auto& field, auto& self) {
    field("name", self.Name);
    field("theme", self.Theme);
    field("sharingFavorites", self.SharingFavorites);
    field("backgroundPath", self.BackgroundPath);
    field("serverSettings", self.ServerSettings);
    field("sharingInfo", self.SharingInfo);
    field("instances", self.Instances);
  }
};

/// Without the paths of the package's files.
Task<ExportProjectStateData> CreateExportProjectStateDataAsync(std::shared_ptr<IExportContext> context,
                                                               WebVisualizerConfig config, SharingInfo sharing);

/// Calls `visit` for every instance of the tree, each before those that are attached to it.
void ForEachInstance(std::optional<std::vector<ExportItemInstanceData>>& instances,
                     const std::function<void(ExportItemInstanceData&)>& visit);

/// Where the web has what the instance shows. An item can name a key for its address that has no value yet.
std::optional<QString> PublicAddressOf(const IItemInstance& instance);

/// The item's file if the viewer can get it from its cloud, without signing in; else null.
std::shared_ptr<Framework::IIvraCloudFile> OnlineFileOf(const Core::Item& item, const WebVisualizerConfig& config);

}  // namespace Ivra::WebVisualizerPlugin
