#pragma once
#include "Ivra.Core.Activities/Session/ActivitiesSession.h"
#include "Ivra.Framework/Core/Ioc.h"
#include "Ivra.Framework/Core/Web/HttpClientService.h"
#include "Ivra.Sdk/Activities/IActivitiesService.h"
#include "Ivra.Sdk/Activities/ICoreActivitiesService.h"

namespace Ivra::Core::Activities {

/// One session for each open project, and the plug-ins that offer the audience something. Nothing connects before the
/// presenter starts the session.
class ActivitiesService final : public Sdk::IActivitiesService, public Sdk::ICoreActivitiesService {
 public:
  using Dependencies = Needs<Framework::HttpClientService>;

  explicit ActivitiesService(std::shared_ptr<Framework::HttpClientService> http) : _http(std::move(http)) {}
  ~ActivitiesService() override { OnProjectClosing(nullptr); }

  bool IsEnabled() const override { return _session != nullptr; }
  std::shared_ptr<Sdk::IActivitySession> Session() const override { return _session; }
  QString NegotiateUri() const override;
  std::shared_ptr<const MetadataContainer> Settings() const override;
  std::vector<std::shared_ptr<MenuAction>> GetOrCreateDashboardActions() override;

  void RegisterPlugin(std::shared_ptr<Sdk::IActivityPlugin> plugin) override;
  void OnProjectEntered(const std::shared_ptr<Sdk::IProject>& project) override;
  void OnProjectClosing(const std::shared_ptr<Sdk::IProject>& project) override;

 private:
  QString serviceUrl() const;
  QUrl requireService() const;

  const std::shared_ptr<Framework::HttpClientService> _http;
  std::vector<std::shared_ptr<Sdk::IActivityPlugin>> _plugins;
  std::shared_ptr<ActivitiesSession> _session;
};

}  // namespace Ivra::Core::Activities
