#pragma once
#include "Ivra.BasePlugin/Web/IWebViewCoreContext.h"
#include "Ivra.Sdk/Items/ItemExtensionInfo.h"

namespace Ivra::BasePlugin {

struct PowerBIReport;

/// A list of the user's reports.
class PowerBIPlugin final : public Sdk::IItemExtensionPlugin {
 public:
  static constexpr auto Id = "Ivra.BasePlugin.PowerBI.PowerBIPlugin";
  void Initialize(Sdk::ItemExtensionInfo& kind) override;
};

class PowerBIExtension final : public Sdk::IItemExtension, public Sdk::IPluginItemExtension {
 public:
  void Setup(Core::Item& item) override;
};

/// One report. A list makes its items, each named by the report's id.
class PowerBIItemPlugin final : public Sdk::IItemExtensionPlugin {
 public:
  static constexpr auto Id = "Ivra.BasePlugin.PowerBI.PowerBIItemPlugin";
  void Initialize(Sdk::ItemExtensionInfo& kind) override;
};

class PowerBIItemExtension final : public Sdk::IItemExtension,
                                   public Sdk::IPluginItemExtension,
                                   public IWebViewCoreContext {
 public:
  void Setup(Core::Item& item) override;
  WebSettings Web() const override;

  /// The page that embeds the report. It holds the token: never store or log it.
  static QString GetPowerBiHtmlString(const PowerBIReport& report, const QString& token);
};

}  // namespace Ivra::BasePlugin
