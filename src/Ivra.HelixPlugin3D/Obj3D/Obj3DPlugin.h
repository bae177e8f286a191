#pragma once
#include "Ivra.Sdk/Items/ItemExtensionInfo.h"

namespace Ivra::HelixPlugin3D {

/// A 3D model: an OBJ or 3DS file, or a folder of them.
class Obj3DPlugin final : public Sdk::IItemExtensionPlugin {
 public:
  static constexpr auto Id = "Ivra.HelixPlugin3D.Obj3DPlugin";

  void Initialize(Sdk::ItemExtensionInfo& kind) override;
};

}  // namespace Ivra::HelixPlugin3D
