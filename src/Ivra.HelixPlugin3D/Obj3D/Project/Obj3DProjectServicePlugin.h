#pragma once
#include "Ivra.Sdk/Plugins/IProjectServicePlugin.h"

namespace Ivra::HelixPlugin3D {

/// Releases what all 3D models have read, and what draws them, when a project is left.
class Obj3DProjectService final : public Sdk::IProjectService {
 public:
  void OnProjectEntered(const std::shared_ptr<Sdk::IProject>&) override {}
  void OnProjectExit() override;
};

class Obj3DProjectServicePlugin final : public Sdk::IProjectServicePlugin {
 public:
  static constexpr auto Id = "Ivra.HelixPlugin3D.Obj3D.Project.Obj3DProjectServicePlugin";

  void Initialize(Info& info) override { info.RegisterService<Obj3DProjectService>(); }
};

}  // namespace Ivra::HelixPlugin3D
