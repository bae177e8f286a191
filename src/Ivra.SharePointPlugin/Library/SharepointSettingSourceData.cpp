#include "Ivra.SharePointPlugin/Library/SharepointSettingSourceData.h"

#include "Ivra.SharePointPlugin/Library/SharePointSourceRelativeId.h"

namespace Ivra::SharePointPlugin {

bool SharepointSettingSourceData::IsValid() const {
  try {
    SharePointSourceRelativeId::FromString(RelativeId);
    return true;
  } catch (const ArgumentException&) {
    return false;
  }
}

}  // namespace Ivra::SharePointPlugin
