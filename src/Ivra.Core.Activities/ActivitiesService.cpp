#include "Ivra.Core.Activities/ActivitiesService.h"

#include "Ivra.Core/Metadata/MetadataContainer.h"
#include "Ivra.Core/Metadata/ProjectDataKeys.h"
#include "Ivra.Framework/Services/Res.h"
#include "Ivra.Sdk/Project/IProject.h"
#include "Ivra.Sdk/Settings/MissingSetting.h"
#include "Ivra.Sdk/Universes/IUniverseInfo.h"

namespace Ivra::Core::Activities {
namespace {

/// What the audience reads.
QString sessionNameOf(const IProject& project) {
  if (!project.IsNew()) return project.Name();
  const auto& universe = project.UniverseInfo();
  return universe && !universe->IsEmpty() ? universe->Name() : Res::Get("Activities.Session.DefaultName");
}

}  // namespace

QString ActivitiesService::serviceUrl() const {
  const auto settings = Settings();
  return settings ? settings->GetValue<QString>("serviceUrl").trimmed() : QString();
}

QString ActivitiesService::NegotiateUri() const {
  const QString service = serviceUrl();
  return service.isEmpty() ? QString() : NegotiateUriOf(QUrl(service)).toString();
}

QUrl ActivitiesService::requireService() const {
  const QUrl service(serviceUrl());
  if (service.scheme() == "https" || service.scheme() == "http") return service;
  Sdk::LogMissingSetting(u"activities.serviceUrl");
  throw NoServiceException(Res::Get("Activities.Session.NoService"));
}

std::shared_ptr<const MetadataContainer> ActivitiesService::Settings() const {
  return _plugins.empty() ? nullptr : _plugins.front()->Settings();
}

std::vector<std::shared_ptr<MenuAction>> ActivitiesService::GetOrCreateDashboardActions() {
  std::vector<std::shared_ptr<MenuAction>> all;
  for (const auto& plugin : _plugins) std::ranges::move(plugin->CreateDashboardActions(), std::back_inserter(all));
  return all;
}

void ActivitiesService::RegisterPlugin(std::shared_ptr<Sdk::IActivityPlugin> plugin) {
  if (!Framework::Contains(_plugins, plugin)) _plugins.push_back(std::move(plugin));
}

void ActivitiesService::OnProjectEntered(const std::shared_ptr<IProject>& project) {
  if (_session) return _session->SetName(sessionNameOf(*project));
  _session = std::make_shared<ActivitiesSession>(sessionNameOf(*project), project->Theme(), _http,
                                                 [this] { return requireService(); });
}

void ActivitiesService::OnProjectClosing(const std::shared_ptr<IProject>& project) {
  if (const auto session = std::exchange(_session, nullptr)) session->Close();
  if (project && project->Data().HasValue(ProjectDataKeys::ActivitiesSessionId))
    project->Data().Remove(ProjectDataKeys::ActivitiesSessionId);
}

}  // namespace Ivra::Core::Activities
