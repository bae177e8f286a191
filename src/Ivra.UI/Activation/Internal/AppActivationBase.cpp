#include "Ivra.UI/Activation/Internal/AppActivationBase.h"

#include "Ivra.Framework/Services/Res.h"
#include "Ivra.Framework/Storage/IIvraFile.h"
#include "Ivra.Sdk/Universes/IProjectFileInfo.h"
#include "Ivra.UI/Pages/ProjectLoading/EnterProject.h"

namespace Ivra::UI {
namespace {

QString nameOf(AppActivationUIContext context) {
  using enum AppActivationUIContext;
  return context == SetupLoading ? "SetupLoading" : context == Start ? "Start" : "Project";
}

/// Another board may have been opened while this one was looked for, and hold work by now.
void requireNoBoard() {
  if (Resolve<AppService>()->CurrentProject()) throw OperationCanceledException();
}

}  // namespace

Task<> AppActivationBase::HandleAsync(AppActivationUIContext context) {
  co_await HandleCoreAsync(context);
  const std::optional<Trace> trace = GetTrace();
  if (!Handled || !trace) co_return;
  Log.UIAction(nameOf(context) + ".Activation." + trace->UIAction, {.Properties = trace->UIParameters});
}

QString AppActivationBase::UIString() const { return Res::Get("Activation.External"); }

bool AppActivationBase::IsOpen(const ProjectInfo& project) {
  const auto open = Resolve<AppService>()->CurrentProject();
  const auto file = open ? open->LastSavedFileInfo() : nullptr;
  return file && project.ProjectFile && file->StorageFile()->Path() == project.ProjectFile->StorageFile()->Path();
}

void AppActivationBase::OpenProject(const ProjectInfo& project, JsonObject data) {
  requireNoBoard();
  EnterProject([&](AppService& app) { app.OpenProject(project, std::move(data)); });
}

void AppActivationBase::OpenUniverse(std::shared_ptr<IUniverseInfo> universe) {
  requireNoBoard();
  EnterProject([&](AppService& app) { app.OpenNewProject(std::move(universe)); });
}

void AppActivationBase::PutOnBoard(std::vector<std::shared_ptr<IIvraFile>> files) {
  const auto app = Resolve<AppService>();
  if (app->CurrentProject()) return app->ImportFiles(files);
  EnterProject([](AppService& opener) { opener.OpenNewProject(nullptr); }, std::move(files));
}

}  // namespace Ivra::UI
