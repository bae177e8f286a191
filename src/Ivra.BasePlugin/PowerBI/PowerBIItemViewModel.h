#pragma once
#include "Ivra.BasePlugin/Web/WebViewModelBase.h"
#include "Ivra.Framework/Core/Async/Safe.h"

namespace Ivra::BasePlugin {

/// Shows one report in a page of our own, which embeds the service's.
class PowerBIItemViewModel : public Ivra::BasePlugin::WebViewModelBase {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("")

 private:
  void OnCoreReady() override { Safe::Forget("OnCoreReady", loadAsync()); }
  Task<> loadAsync();
  Task<> showReportAsync();
};

}  // namespace Ivra::BasePlugin
