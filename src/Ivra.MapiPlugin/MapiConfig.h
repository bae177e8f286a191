#pragma once
#include "Ivra.Framework/Core/Json/JsonConvert.h"

namespace Ivra::MapiPlugin {

/// How a universe or the settings word the mail. A text that begins with "@" names a value of the project.
struct MapiConfig {
  struct MapiTemplate {
    QString Body;             ///< Names values of the project between "{" and "}".
    QStringList DynamicData;  ///< Those that are filled in.

    static void Fields(auto& field, auto& self) {
      field("Body", self.Body);
      field("DynamicData", self.DynamicData);
    }
  };

  QString Recipient = "@email";
  QString Subject;
  MapiTemplate Template;

  static void Fields(auto& field, auto& self) {
    field("Recipient", self.Recipient);
    field("Subject", self.Subject);
    field("Template", self.Template);
  }
};

}  // namespace Ivra::MapiPlugin
