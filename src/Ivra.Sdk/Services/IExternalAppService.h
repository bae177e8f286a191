#pragma once
#include "Ivra.Sdk/Plugins/PluginInfo.h"

namespace Ivra::Sdk {

/// Answers the requests that a helper program sends under one key.
class IExternalServiceExtension {
 public:
  virtual ~IExternalServiceExtension() = default;
  virtual Task<QString> HandleRequestAsync(QString request) = 0;
};

class IExternalServicePlugin;

struct ExternalServicePluginInfo : PluginInfoOf<IExternalServicePlugin> {
  /// Where it is left empty, the name.
  QString Key;
  std::shared_ptr<IExternalServiceExtension> Extension;
};

class IExternalServicePlugin {
 public:
  using Info = ExternalServicePluginInfo;

  virtual ~IExternalServicePlugin() = default;
  virtual void Initialize(Info& info) = 0;
};

/// The channel to helper programs.
class IExternalAppService {
 public:
  virtual ~IExternalAppService() = default;
  virtual void RegisterExtension(const QString& key, std::shared_ptr<IExternalServiceExtension> extension) = 0;
};

}  // namespace Ivra::Sdk
