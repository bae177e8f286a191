#pragma once
#include "Ivra.Framework/Core/Async/AsyncLazy.h"
#include "Ivra.HelixPlugin3D/Scenes/Scene.h"
#include "Ivra.Sdk/Items/IItemExtension.h"

namespace Ivra::HelixPlugin3D {

/// What all instances of one 3D model share but its meshes, which lie in the `Obj3DModelsPool`. Preparing reads no
/// file: a universe may hold many large models, and show none.
class Obj3DExtension final : public Sdk::IItemExtension {
 public:
  void Setup(Core::Item& item) override;
  Task<> PrepareAsync(ItemProgressInfo progress) override;

  // Chosen by `PrepareAsync`: a sky box, else a background, else a colour.
  std::shared_ptr<Framework::IIvraFile> Skybox;
  std::shared_ptr<Framework::IIvraFile> Background;
  QColor BackgroundColor;
  bool DisableShadow = false;

  /// Reads what was chosen, once. A picture that cannot be read gives way to the default background.
  Task<SceneBackdrop> GetBackdropAsync() { return _backdrop.GetAsync(); }

 private:
  void chooseBackdrop();
  Task<SceneBackdrop> readBackdropAsync();

  AsyncLazy<SceneBackdrop> _backdrop{[this] { return readBackdropAsync(); }};
};

}  // namespace Ivra::HelixPlugin3D
