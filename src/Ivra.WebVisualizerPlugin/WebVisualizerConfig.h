#pragma once
#include "Ivra.Framework/Core/Json/JsonConvert.h"
#include "Ivra.Sdk/Settings/ISettings.h"

namespace Ivra::WebVisualizerPlugin {

// Neither the service nor its pages come with the program.
namespace ServiceSettings {
constexpr Sdk::Setting<QString> ServiceAddress{u"kova.webShare.serviceAddress"};
/// The page on which a presenter manages what was shared. Without it, nothing leads there.
constexpr Sdk::Setting<QString> DashboardAddress{u"kova.webShare.dashboardAddress"};
}  // namespace ServiceSettings

/// Whether the presenter may go on while the upload finishes.
enum class ShareMode { Auto, UIWithBackground, UIOnly };
constexpr auto NamesOf(ShareMode) {
  using enum ShareMode;
  return EnumNames<ShareMode>({{Auto, "Auto"}, {UIWithBackground, "UIWithBackground"}, {UIOnly, "UIOnly"}});
}

/// Whether the service mails the link, or the presenter gets it. The service knows the numbers.
enum class KeepsakeResultMode { Auto, Email, Link };
constexpr auto NamesOf(KeepsakeResultMode) {
  using enum KeepsakeResultMode;
  return EnumNames<KeepsakeResultMode>({{Auto, "Auto"}, {Email, "Email"}, {Link, "Link"}});
}

struct SignatureFieldConfig {
  QString Label;
  QString Id;
  QString Placeholder;
  bool Optional = false;
  bool IsMultiline = false;

  static void Fields(auto& field, auto& self) {
    field("Label", self.Label);
    field("Id", self.Id);
    field("Placeholder", self.Placeholder);
    field("Optional", self.Optional);
    field("IsMultiline", self.IsMultiline);
  }
};

struct WebSignatureConfig {
  std::vector<SignatureFieldConfig> FormFields;

  bool IsValid() const {
    return std::ranges::all_of(FormFields, [](const auto& field) {
      return !field.Label.trimmed().isEmpty() && !field.Id.trimmed().isEmpty();
    });
  }

  static void Fields(auto& field, auto& self) { field("Fields", self.FormFields); }
};

/// The section "webVisualizer" of the settings.
struct WebVisualizerConfig {
  WebVisualizerPlugin::ShareMode ShareMode = ShareMode::Auto;
  KeepsakeResultMode ResultMode = KeepsakeResultMode::Auto;
  bool DisableNotification = false;
  bool DisableDashboardLink = false;
  /// The package then holds the content of cloud files, and never an address that needs no sign-in.
  bool DisableAuthenticatedDownload = false;
  std::optional<WebSignatureConfig> Signature;
  qint64 MaxPackageSize = 200;  ///< In units of 1,000,000 bytes.
  std::optional<QStringList> CcRecipients;
  std::optional<QStringList> CciRecipients;
  QString HtmlMailTemplate;
  /// For the service's viewer.
  std::optional<JsonObject> ServerSettings;
  /// The longer side of the board's picture. Without a value it keeps its size.
  std::optional<int> WorkspaceRenderWidth = 600;
  bool IsPasswordProtected = false;

  static void Fields(auto& field, auto& self) {
    field("ShareMode", self.ShareMode);
    field("ResultMode", self.ResultMode);
    field("DisableNotification", self.DisableNotification);
    field("DisableDashboardLink", self.DisableDashboardLink);
    field("DisableAuthenticatedDownload", self.DisableAuthenticatedDownload);
    field("Signature", self.Signature);
    field("MaxPackageSize", self.MaxPackageSize);
    field("CcRecipients", self.CcRecipients);
    field("CciRecipients", self.CciRecipients);
    field("HtmlMailTemplate", self.HtmlMailTemplate);
    field("ServerSettings", self.ServerSettings);
    field("WorkspaceRenderWidth", self.WorkspaceRenderWidth);
    field("IsPasswordProtected", self.IsPasswordProtected);
  }
};

}  // namespace Ivra::WebVisualizerPlugin
