#pragma once
#include <QUrl>

#include "Ivra.WebVisualizerPlugin/WebVisualizerConfig.h"

// What the program and the web-share service tell each other.
namespace Ivra::WebVisualizerPlugin {

struct ExportProjectMessage {
  QString Culture;  ///< "fr-FR"
  std::optional<QString> MsAccountUserEmail;
  std::optional<QString> MsAccountUserName;
  std::optional<QString> HostName;
  KeepsakeResultMode ResultMode = KeepsakeResultMode::Auto;
  bool IsPasswordProtected = false;

  static void Fields(auto& field, auto& self) {
    field("Culture", self.Culture);
    field("MsAccountUserEmail", self.MsAccountUserEmail);
    field("MsAccountUserName", self.MsAccountUserName);
    field("HostName", self.HostName);
    field("ResultMode", self.ResultMode);
    field("IsPasswordProtected", self.IsPasswordProtected);
  }
};

/// Where a package goes.
struct ExportProjectResponse {
  QString Error;
  /// With a signature that lets anybody write there: never log it.
  QString SasUri;
  QString KeepsakeId;
  bool IsBusy = false;  ///< The service can't answer just now.

  static void Fields(auto& field, auto& self) {
    field("Error", self.Error);
    field("SasUri", self.SasUri);
    field("KeepsakeId", self.KeepsakeId);
  }
};

enum class KeepsakeState {
  None,
  UploadRequested,
  Preparing,
  Prepared,
  Ready,
  Consumed,
  Expired,
  Error,
  Undelivered,
};
constexpr auto NamesOf(KeepsakeState) {
  using enum KeepsakeState;
  return EnumNames<KeepsakeState>({
      {None, "None"},
      {UploadRequested, "UploadRequested"},
      {Preparing, "Preparing"},
      {Prepared, "Prepared"},
      {Ready, "Ready"},
      {Consumed, "Consumed"},
      {Expired, "Expired"},
      {Error, "Error"},
      {Undelivered, "Undelivered"},
  });
}

/// How far the service has come with a share, and where it shows it.
struct ExportProjectLink {
  QString Error;
  KeepsakeState State = KeepsakeState::None;
  QString PublicUrl;
  QString ReadOnlyUrl;
  QString Password;
  qint64 BytesUploaded = 0;
  bool IsBusy = false;  ///< The service can't answer just now.

  static void Fields(auto& field, auto& self) {
    field("Error", self.Error);
    field("State", self.State);
    field("PublicUrl", self.PublicUrl);
    field("ReadOnlyUrl", self.ReadOnlyUrl);
    field("Password", self.Password);
    field("BytesUploaded", self.BytesUploaded);
  }
};

}  // namespace Ivra::WebVisualizerPlugin
