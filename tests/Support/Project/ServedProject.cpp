#include "Support/Project/ServedProject.h"

#include <QStandardPaths>

#include "Ivra.Core.UI/Services/ApplicationServices.h"
#include "Ivra.Core.UI/Services/PlatformService.h"
#include "Ivra.Core.UI/Services/Settings/SettingsService.h"
#include "Ivra.Core.UI/Storage/StorageNames.h"
#include "Ivra.Framework/Storage/Disk/Disk.h"
#include "Support/CleanUp.h"
#include "Support/FakeUI.h"

namespace Ivra::Testing {
namespace {

void startServices() {
  if (!Ioc::Instance().IsRegistered<IUIService>()) FakeUI::Install();
  InstallFakeDesktop();
  Core::UI::RegisterApplicationServices();
  WaitFor(Resolve<SettingsService>()->InitializeAsync());
  WaitFor(Resolve<PlatformService>()->InitializeAsync());
}

}  // namespace

ServedProject::ServedProject() {
  if (!Folder().IsInside(FilePath(QDir::tempPath())))
    throw InvalidOperationException("Tests never run on a real profile.");
  Disk::CreateFolder(Folder());
  if (!Ioc::Instance().IsRegistered<AppService>()) startServices();
}

ServedProject::~ServedProject() {
  CleanUp([this] { Close(); });
}

FilePath ServedProject::Folder() const {
  return FilePath(QStandardPaths::writableLocation(QStandardPaths::DocumentsLocation)) / StorageNames::ProductFolder /
         "Universe";
}

FilePath ServedProject::Write(const QString& path, const QByteArray& contents) const {
  const FilePath file = Folder() / path;
  Disk::CreateFolder(file.Parent());
  QFile out(file.ToString());
  if (!out.open(QFile::WriteOnly) || out.write(contents) < 0) throw Exception("Cannot write " + file.ToString());
  return file;
}

std::shared_ptr<IUniverseInfo> ServedProject::Universe() const {
  return WaitFor(App().TryFindUniverseInfoAsync("Local//Universe"));
}

std::shared_ptr<Project> ServedProject::Open() const {
  Close();
  App().OpenNewProject(Universe());
  WaitFor(App().PrepareProjectAsync());
  return App().CurrentProject();
}

std::shared_ptr<Project> ServedProject::Open(const ProjectInfo& stored) const {
  Close();
  App().OpenProject(stored);
  WaitFor(App().PrepareProjectAsync());
  return App().CurrentProject();
}

void ServedProject::Close() const {
  if (App().CurrentProject()) WaitFor(App().CloseProjectAsync());
}

std::shared_ptr<Project> ServedProject::Get() const { return App().CurrentProject() ? App().CurrentProject() : Open(); }

std::shared_ptr<Core::Item> ServedProject::Find(const QString& path) const {
  if (auto item = Get()->TryFindItem({.Origin = Core::ItemRelativeOriginType::Universe, .RelativePath = path}))
    return item;
  throw ArgumentException("The universe has no " + path);
}

std::shared_ptr<WorkspaceItemInstance> ServedProject::Show(const QString& path, JsonObject data) const {
  const auto shown = App().ShowNewItemInstance(Find(path), {}, std::move(data));
  WaitFor(shown->PrepareAsync());
  return WorkspaceItemInstance::From(shown);
}

ProjectInfo ServedProject::Save(const QString& name) const {
  const auto options = Get()->IsNew() ? std::optional(ProjectSaveOptions{.Name = name}) : std::nullopt;
  WaitFor(App().SaveCurrentProjectAsync(ProjectStore::Universe, options));
  return WaitFor(Get()->LastSavedFileInfo()->GetProjectAsync());
}

void ServedProject::Crash(const std::function<void()>& install) const {
  Settle();
  Ioc::Instance().Clear();
  Settle();
  if (install) install();
  startServices();
}

}  // namespace Ivra::Testing
