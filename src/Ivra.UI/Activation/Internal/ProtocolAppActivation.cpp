#include "Ivra.UI/Activation/Internal/ProtocolAppActivation.h"

#include "Ivra.Core.UI/Model/Project.h"
#include "Ivra.Core.UI/Storage/Projects/ProjectFileInfo.h"
#include "Ivra.Core/IvraUri.h"
#include "Ivra.Framework/Services/IDialogService.h"
#include "Ivra.Framework/Services/INoticeService.h"
#include "Ivra.Framework/Services/ITaskService.h"
#include "Ivra.Framework/Services/IUIService.h"
#include "Ivra.Framework/Services/Res.h"

namespace Ivra::UI {
namespace {

QString universeNameIn(const QString& path) { return Core::IvraUri::GetUnescapedPart(path, 2); }
QString projectNameIn(const QString& path) { return Core::IvraUri::GetUnescapedPart(path, 3); }

Exception noSuchUniverse(const QString& path) {
  return Exception(Res::Format("Activation.NoSuchUniverse", universeNameIn(path)));
}
Exception noSuchProject(const QString& path) {
  return Exception(Res::Format("Activation.NoSuchProject", projectNameIn(path)));
}

/// Whether that is recovered work on the project, whose universe is away.
bool isWaiting(const Core::UI::Project& open, const QString& path) {
  return !open.MissingUniverse().isEmpty() && open.MissingUniverse() == Core::IvraUri::GetRootParts(path, 3) &&
         open.Name() == projectNameIn(path);
}

/// A cloud may take its time. Whoever cancels gets the start page, and what else is opened meanwhile stays.
template <class T>
Task<T> waitForAsync(Task<T> search) {
  std::stop_source stop;
  const auto end = [stop]() mutable { stop.request_stop(); };
  const Subscription waiting = Resolve<IDialogService>()->OnLoading({}, end);
  const Subscription leaving = Resolve<IUIService>()->Navigated.Subscribe(end);
  co_return co_await WaitAsync(std::move(search), stop.get_token());
}

}  // namespace

Task<> ProtocolAppActivation::HandleCoreAsync(AppActivationUIContext context) {
  if (_uri.host() == "share") co_return;  // Only the user shares, on the share page.
  const bool addsSource = _link.Action == UriAction::OpenOrAddSource;
  if (!addsSource && _link.ProjectPath.isEmpty() && _link.UniversePath.isEmpty())
    throw Exception(Res::Get("Activation.UnknownLink"));

  if (context == AppActivationUIContext::Project && !addsSource && co_await isOpenAsync()) co_return;
  if (context == AppActivationUIContext::Project || (addsSource && context == AppActivationUIContext::SetupLoading))
    Decline();
  else if (addsSource)
    co_await addSourceAsync();
  else if (_link.Action == UriAction::OpenUniverse)
    co_await openUniverseAsync();
  else
    co_await openProjectAsync();
}

/// Fails for what is not there, unless the link may make it or add its location: no board closes for that.
Task<bool> ProtocolAppActivation::isOpenAsync() const {
  const auto app = Resolve<AppService>();
  if (_link.Action == UriAction::OpenUniverse) {
    if (!describesSource() && !co_await app->TryFindUniverseInfoAsync(_link.UniversePath))
      throw noSuchUniverse(_link.UniversePath);
    co_return false;
  }
  const std::optional<ProjectInfo> project = co_await app->TryFindProjectInfoAsync(_link.ProjectPath);
  if (const auto open = app->CurrentProject(); !project && open && isWaiting(*open, _link.ProjectPath)) {
    TellNotice(Res::Format("Activation.Waiting", open->Name()));
    co_return true;
  }
  if (!project && _link.Action == UriAction::OpenProject && !describesSource()) throw noSuchProject(_link.ProjectPath);
  co_return project.has_value() && IsOpen(*project) && _link.ProjectData.IsEmpty();
}

Task<> ProtocolAppActivation::openProjectAsync() {
  const auto app = Resolve<AppService>();
  const QString& path = _link.ProjectPath;
  const auto find = [&] { return waitForAsync(app->TryFindProjectInfoAsync(path)); };
  std::optional<ProjectInfo> project = co_await find();
  if (!project && describesSource()) {
    co_await addSourceAsync();
    project = co_await find();
  }
  if (!project && _link.Action == UriAction::OpenOrCreateProject)
    if (const auto universe = co_await app->TryFindUniverseInfoAsync(Core::IvraUri::GetRootParts(path, 3).value_or("")))
      project = DescribeNamedProject(universe, projectNameIn(path));

  if (!project) throw noSuchProject(path);
  OpenProject(*project, _link.ProjectData);
}

Task<> ProtocolAppActivation::openUniverseAsync() {
  const auto app = Resolve<AppService>();
  const auto find = [&] { return waitForAsync(app->TryFindUniverseInfoAsync(_link.UniversePath)); };
  auto universe = co_await find();
  if (!universe && describesSource()) {
    co_await addSourceAsync();
    universe = co_await find();
  }
  if (!universe) throw noSuchUniverse(_link.UniversePath);
  OpenUniverse(universe);
}

/// Only a registered cloud plug-in can add one: a link never names a folder of this computer.
Task<> ProtocolAppActivation::addSourceAsync() {
  const auto universes = Resolve<UniverseService>();
  const auto before = universes->Sources().Snapshot();
  co_await Resolve<ITaskService>()->CheckWithLoadingAsync([&] { return universes->AddSourceAsync(_link.Source); },
                                                          Res::Get("StartPage.AddSourceWhenActivated"),
                                                          {.Silent = true, .Rethrow = true});
  CurrentSource = universes->GetSourceByPath(_link.Source.Path);
  for (const auto& source : universes->Sources())
    if (!CurrentSource && std::ranges::find(before, source) == before.end()) CurrentSource = source;
}

QString ProtocolAppActivation::UIString() const {
  if (!_link.ProjectPath.isEmpty()) return Res::Format("Activation.Project", projectNameIn(_link.ProjectPath));
  if (!_link.UniversePath.isEmpty()) return Res::Format("Activation.Universe", universeNameIn(_link.UniversePath));
  return AppActivationBase::UIString();
}

std::optional<AppActivationBase::Trace> ProtocolAppActivation::GetTrace() const {
  const QString& path = _link.ProjectPath;
  if (path.isEmpty()) return Trace{_uri.host(), {}};
  return Trace{_uri.host(), {{"Project", projectNameIn(path), ""}, {"Universe", universeNameIn(path), ""}}};
}

}  // namespace Ivra::UI
