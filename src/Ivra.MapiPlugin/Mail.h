#pragma once
#include <optional>

#include "Ivra.Framework/Core/Json/JsonConvert.h"

namespace Ivra::MapiPlugin {

/// What the helper program gets. Its names and their order are those that helpers know.
struct Mail {
  std::optional<QString> To;
  std::optional<QString> CC;
  std::optional<QString> BCC;
  std::optional<QString> Subject;
  std::optional<QString> Body;
  QStringList Attachments;  ///< Whole paths.

  static void Fields(auto& field, auto& self) {
    field("To", self.To);
    field("CC", self.CC);
    field("BCC", self.BCC);
    field("Subject", self.Subject);
    field("Body", self.Body);
    field("Attachments", self.Attachments);
  }
};

}  // namespace Ivra::MapiPlugin
