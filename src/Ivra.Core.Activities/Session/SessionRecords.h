#pragma once
#include "Ivra.Framework/Core/Colors/ThemeRecord.h"
#include "Ivra.Framework/Core/Json/JsonConvert.h"

// What the session, the hub and the audience's devices tell one another.
namespace Ivra::Core::Activities {

/// One device of somebody in the audience.
struct SessionUser {
  QString UserName;
  QString UserId;
  QString ConnectionId;

  static void Fields(auto& field, auto& self) {
    field("userName", self.UserName);
    field("userId", self.UserId);
    field("connectionId", self.ConnectionId);
  }
};

struct SessionUsersChangedEventArgs {
  std::optional<SessionUser> NewUser;
  std::optional<SessionUser> OldUser;

  static void Fields(auto& field, auto& self) {
    field("newUser", self.NewUser);
    field("oldUser", self.OldUser);
  }
};

/// What begins; and what runs, for those who come later.
struct ActivityInfo {
  std::optional<QString> Activity;
  Json Args;

  static void Fields(auto& field, auto& self) {
    field("activity", self.Activity);
    field("args", self.Args);
  }
};

/// Welcomes a device.
struct SessionInfo : ActivityInfo {
  QString Name;
  QString Id;
  Framework::ThemeRecord Theme;  ///< The project's.
  /// The presenter's own.
  QString AdminConnectionId;
  QString ServiceVersion = "1.0";

  static void Fields(auto& field, auto& self) {
    ActivityInfo::Fields(field, self);
    field("name", self.Name);
    field("id", self.Id);
    field("theme", self.Theme);
    field("adminConnectionId", self.AdminConnectionId);
    field("serviceVersion", self.ServiceVersion);
  }
};

/// Names the file, or the type of one to come.
struct FileRequest {
  std::optional<QString> FileId;
  std::optional<QString> ContentType;

  static void Fields(auto& field, auto& self) {
    field("fileId", self.FileId);
    field("contentType", self.ContentType);
  }
};

}  // namespace Ivra::Core::Activities
