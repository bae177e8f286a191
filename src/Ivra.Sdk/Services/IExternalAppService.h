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

class IFullTrustProcessService {
 public:
  virtual ~IFullTrustProcessService() = default;
  /// Starts the installation's helper program, which asks for what it needs later. Fails where there is none.
  virtual Task<> LaunchAsync(QString scenario) = 0;
};

/// The channel to helper programs. A null text is an absent one, in a request as in an answer.
class IExternalAppService : public IFullTrustProcessService {
 public:
  using RequestHandler = std::function<Task<QString>(QString request)>;

  /// Replaces an earlier one. Only a key that begins with "kova." is ever asked for.
  virtual void RegisterRequestHandler(const QString& key, RequestHandler handler) = 0;
  /// Fails for a key that another extension has.
  virtual void RegisterExtension(const QString& key, std::shared_ptr<IExternalServiceExtension> extension) = 0;
};

}  // namespace Ivra::Sdk
