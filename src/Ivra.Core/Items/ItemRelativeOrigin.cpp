#include "Ivra.Core/Items/ItemRelativeOrigin.h"

#include "Ivra.Framework/Storage/IIvraCloudItem.h"

namespace Ivra::Core {

QString ItemRelativeOrigin::Name() const { return GivenName.isEmpty() ? NameOf(Type) : GivenName; }

QString ItemRelativeOrigin::Path() const {
  if (const auto cloud = std::dynamic_pointer_cast<IIvraCloudItem>(Folder); cloud && !cloud->WebUri().isEmpty())
    return cloud->WebUri().toString();
  return Folder ? Folder->Path().ToString() : QString();
}

bool ItemRelativeOrigin::IsToolbox() const {
  using enum ItemRelativeOriginType;
  return Type == LocalToolbox || Type == GlobalToolbox || Type == IntegratedToolbox;
}

}  // namespace Ivra::Core
