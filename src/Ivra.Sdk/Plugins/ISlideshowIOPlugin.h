#pragma once
#include "Ivra.Framework/Core/Ioc.h"
#include "Ivra.Framework/Core/Logger.h"
#include "Ivra.Sdk/Plugins/PluginInfo.h"

namespace Ivra::Sdk {

class ISlideshowIOPlugin;

/// Takes a plug-in's importers and exporters, which become services. One that cannot be made is logged, and the plug-in
/// keeps its others.
struct SlideshowIOPluginInfo : PluginInfoOf<ISlideshowIOPlugin> {
  template <class Service, class Class>
  void RegisterExporter() const {
    guard("SlideshowExporter", [] { Ioc::Instance().Register<Service, Class>(); });
  }

  template <class Class>
  void RegisterExporter(std::function<std::shared_ptr<Class>()> factory) const {
    guard("SlideshowExporter", [&] { Ioc::Instance().Register<Class>(factory); });
  }

  /// Makes the importer at once, and hands this record to its `Initialize`.
  template <class Service, class Class>
  void RegisterImporter() {
    guard("SlideshowImporter", [this] {
      Ioc::Instance().Register<Service, Class>();
      Resolve<Service>()->Initialize(*this);
    });
  }

 private:
  void guard(const QString& role, const auto& registration) const {
    try {
      registration();
    } catch (const std::exception&) {
      Logger("PluginService").Error("Failed to initiliaze " + role + " of type " + Id, std::current_exception());
    }
  }
};

/// Converts documents to slideshows, and back.
class ISlideshowIOPlugin {
 public:
  using Info = SlideshowIOPluginInfo;

  virtual ~ISlideshowIOPlugin() = default;
  virtual void Initialize(Info& info) = 0;
};

}  // namespace Ivra::Sdk
