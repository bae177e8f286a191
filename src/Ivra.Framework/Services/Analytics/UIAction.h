#pragma once
#include <QString>
#include <optional>
#include <vector>

#include "Ivra.Framework/Core/Logger.h"

namespace Ivra::Framework {

/// Keys with their values, in order.
using UIProperties = std::vector<std::pair<QString, QString>>;

/// A value that a user action reports. `Anonymous` takes its place while analytics are anonymous, and an empty one
/// leaves the property out. A value without it tells nothing of the user.
struct UIActionProperty {
  QString Key;
  QString Value;
  std::optional<QString> Anonymous = {};
};
using UIActionProperties = std::vector<UIActionProperty>;

/// An item, as a user action tells of it.
struct UIActionItem {
  QString TypeName;
  QString Id;
  QString Name;
  QString Extension;
  /// Stands for id and name while analytics are anonymous. Only an item with a resource has it, if only an empty one.
  std::optional<QString> StoreId;
};

/// What `Logger::UIAction` tells beside the action's name:
/// `{.Properties = {{"page", "2"}, {"folder", folder.Name(), "anonym"}}}`.
struct UIActionDetails {
  std::optional<UIActionItem> Item;
  std::optional<QString> Instance;  ///< The id of the item's instance.
  std::optional<UIActionItem> ShownItem;
  UIActionProperties Properties;
};

}  // namespace Ivra::Framework

namespace Ivra {
using Framework::UIActionDetails, Framework::UIActionProperties, Framework::UIProperties;
}
