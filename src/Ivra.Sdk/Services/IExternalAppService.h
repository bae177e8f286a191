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
  /// The key of the requests that the extension answers. If it is left empty, the plug-in's name serves.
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

  /// Sets who answers the requests under this key, in place of an earlier handler. Requests only come for keys that
  /// begin with "kova.".
  virtual void RegisterRequestHandler(const QString& key, RequestHandler handler) = 0;
  /// Adds an extension that answers the requests under this key. Fails if the key has one already.
  virtual void RegisterExtension(const QString& key, std::shared_ptr<IExternalServiceExtension> extension) = 0;
};

}  // namespace Ivra::Sdk
