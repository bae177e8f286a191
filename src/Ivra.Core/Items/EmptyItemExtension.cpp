#include "Ivra.Core/Items/EmptyItemExtension.h"

#include "Ivra.Core/Items/Item.h"

namespace Ivra::Core {
namespace {

std::shared_ptr<const Sdk::ItemExtensionInfo> emptyKind(const QString& id) {
  const auto kind = std::make_shared<Sdk::ItemExtensionInfo>();
  kind->Id = kind->Name = id;
  kind->SetExtension<EmptyItemExtension>();
  return kind;
}

}  // namespace

void EmptyItemExtension::Setup(Item& item) {
  item.DesiredSize = QSizeF(400, 350);
  item.InitialAspectRatio = 8.0 / 7;
  item.NoButtonChrome = item.LightButtonChrome = true;
  item.CanHostStickedItems = item.CanDuplicate = item.CanBePinned = item.CanBeTaped = item.CanBelongToSelection = false;
}

const std::shared_ptr<const Sdk::ItemExtensionInfo>& UnknownItemKind() {
  static const auto kind = emptyKind("Unknown");
  return kind;
}

const std::shared_ptr<const Sdk::ItemExtensionInfo>& LiveItemKind() {
  static const auto kind = emptyKind("Live");
  return kind;
}

}  // namespace Ivra::Core
