#pragma once
#include <QString>
#include <optional>
#include <vector>

#include "Ivra.Framework/Core/Logger.h"

namespace Ivra::Framework {

/// Keys with their values, in order.
using UIProperties = std::vector<std::pair<QString, QString>>;

/// An item, as a user action tells of it.
struct UIActionItem {
  QString TypeName;
  QString Id;
  QString Name;
  QString Extension;
  /// Stands for id and name while analytics are anonymous. Only an item with a resource has it, if only an empty one.
  std::optional<QString> StoreId;
};

/// What `Logger::UIAction` tells beside the action's name: `{.Properties = {{"page", "2"}}}`.
struct UIActionDetails {
  std::optional<UIActionItem> Item;
  std::optional<QString> Instance;  ///< The id of the item's instance.
  std::optional<UIActionItem> ShownItem;
  UIProperties Properties;
};

}  // namespace Ivra::Framework

namespace Ivra {
using Framework::UIActionDetails, Framework::UIProperties;
}
