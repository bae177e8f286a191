#pragma once
#include "Ivra.Sdk/Export/IExportableItemPlugin.h"
#include "Ivra.Sdk/Items/ItemExtensionInfo.h"
#include "Ivra.Sdk/Items/UniverseSelectorExtensionInfo.h"

namespace Ivra::SlideshowPlugin {

/// Every slideshow leaves as a PDF, and a slide on which nothing lies is its own picture.
class SlideshowPluginBase : public Sdk::IItemExtensionPlugin,
                            public Sdk::IExportableItemPlugin,
                            public Sdk::ICustomRenderItemPlugin {
 public:
  QString GetInstanceExportExtension(const IItemInstance&) const override { return ".pdf"; }
  Task<> ExportInstanceAsync(ExportData data, std::shared_ptr<IItemInstance> instance,
                             std::shared_ptr<IExportHelper> helper) override;
  double GetInstanceAspectRatio(const InstancePage& page) const override;

  bool CanRender(const InstancePage& page) const override;
  Task<std::shared_ptr<Core::ImageInfo>> RenderAsync(InstancePage page, std::stop_token token) override;
};

class SlideshowFilePlugin final : public SlideshowPluginBase {
 public:
  static constexpr auto Id = "Ivra.BasePlugin.Slideshow.SlideshowFilePlugin";
  void Initialize(Info& kind) override;
};

class SlideshowFolderPlugin final : public SlideshowPluginBase {
 public:
  static constexpr auto Id = "Ivra.BasePlugin.Slideshow.SlideshowFolderPlugin";
  void Initialize(Info& kind) override;
};

class ReportPlugin final : public SlideshowPluginBase {
 public:
  static constexpr auto Id = "Ivra.BasePlugin.Slideshow.ReportPlugin";
  void Initialize(Info& kind) override;
};

class SlideshowUniverseSelectorPlugin final : public Sdk::IUniverseSelectorPlugin {
 public:
  static constexpr auto Id = "Ivra.BasePlugin.Slideshow.SlideshowUniverseSelectorPlugin";
  void Initialize(Info& kind) override;
};

}  // namespace Ivra::SlideshowPlugin
