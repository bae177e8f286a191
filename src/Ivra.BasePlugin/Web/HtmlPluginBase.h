#pragma once
#include "Ivra.BasePlugin/Web/IWebViewCoreContext.h"
#include "Ivra.Core/Metadata/MetadataContainer.h"
#include "Ivra.Sdk/Editor/IEditorItemPlugin.h"
#include "Ivra.Sdk/Export/IExportableItemPlugin.h"
#include "Ivra.Sdk/Items/ItemExtensionInfo.h"

namespace Ivra::BasePlugin {

/// What web pages and HTML applications share as kinds.
class HtmlPluginBase : public Sdk::IItemExtensionPlugin, public Sdk::IExportableItemPlugin {
 public:
  void Initialize(Sdk::ItemExtensionInfo& kind) final;

  /// Whether the settings ask for the legacy engine's rules for items of that mode.
  bool UsesLegacyEngine(ManipulationMode mode) const;

  /// A page of the item's own leaves as one HTML file, or as a PDF of all its pages; a site as a PDF with a link.
  QString GetInstanceExportExtension(const IItemInstance& instance) const override;
  Task<> ExportInstanceAsync(ExportData data, std::shared_ptr<IItemInstance> instance,
                             std::shared_ptr<IExportHelper> helper) override;
  double GetInstanceAspectRatio(const InstancePage& page) const override;

 protected:
  virtual void InitializeCore(Sdk::ItemExtensionInfo& kind) = 0;

 private:
  std::shared_ptr<const Core::MetadataContainer> _settings;
};

class WebPlugin final : public HtmlPluginBase, public Sdk::IEditorItemPlugin {
 public:
  static constexpr auto Id = "Ivra.BasePlugin.Web.WebPlugin";

  std::vector<Sdk::EditorAddItemCommand> BuildAddItemEntries() const override;

 private:
  void InitializeCore(Sdk::ItemExtensionInfo& kind) override;
};

class HtmlAppPlugin final : public HtmlPluginBase {
 public:
  static constexpr auto Id = "Ivra.BasePlugin.Web.HtmlAppPlugin";

 private:
  void InitializeCore(Sdk::ItemExtensionInfo& kind) override;
};

}  // namespace Ivra::BasePlugin
