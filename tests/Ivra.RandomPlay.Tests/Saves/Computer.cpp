#include "Computer.h"

#include "Ivra.Core.UI/Services/ApplicationServices.h"
#include "Ivra.Core.UI/Services/PlatformService.h"
#include "Ivra.Core.UI/Services/Settings/SettingsService.h"
#include "Ivra.Core.UI/Services/Sources/UniverseService.h"
#include "Ivra.Core/Items/Item.h"
#include "Ivra.Core/Resources/Resource.h"
#include "Ivra.Core/Resources/ResourceService.h"
#include "Ivra.Framework/Core/IocOfMany.h"
#include "Ivra.Framework/Services/TaskService.h"
#include "Ivra.Framework/Storage/ApplicationDataContainer.h"
#include "Ivra.Framework/Storage/Disk/Disk.h"
#include "Ivra.Framework/Storage/IvraStoreService.h"
#include "Ivra.Sdk/Items/ItemExtensionInfo.h"
#include "Ivra.UI/Activation/Activations.h"
#include "Ivra.UI/Activation/DefaultAppActivation.h"
#include "Ivra.UI/Pages/Project/Dialogs/QuitDialogViewModel.h"
#include "Ivra.UI/Pages/Project/Internal/ProjectExit.h"
#include "Ivra.UI/Pages/Project/SaveDialog/SaveDialogViewModel.h"
#include "Ivra.UI/Pages/SetupLoading/SetupLoadingPageViewModel.h"
#include "Ivra.UI/Pages/Start/StartPageViewModel.h"
#include "Ivra.UI/Services/Dialogs/DialogService.h"
#include "Ivra.UI/Services/Shell/IStartStages.h"
#include "Support/FakeDesktop.h"
#include "Support/FakeUI.h"
#include "Support/Waiting.h"

namespace Ivra::Testing {
namespace {

struct ClockSwitch : Clock {
  using Clock::SetCurrent;
};

struct NoStages final : UI::IStartStages {
  Task<> EnsureMinimalServicesInitializedAsync() override { return CompletedTask(); }
  Task<> EnsureShellInitializedAsync() override { return CompletedTask(); }
  Task<> EnsureShellFullyInitializedAsync() override { return CompletedTask(); }
};

/// Files "….text" are notes, whose words lie in the project.
void declareNotes() {
  const auto kind = std::make_shared<Sdk::ItemExtensionInfo>();
  kind->Id = "Test.Note";
  kind->SetExtension<Sdk::IItemExtension>();
  kind->AddIdentifier(ResourceStoreType::File, {"text"});
  Resolve<ResourceService>()->RegisterItemExtension(kind);
}

}  // namespace

class Computer::Dialogs final : public IDialogService {
 public:
  explicit Dialogs(Person& person) : _person(person) {}

  Task<DialogResult> AskAsync(Question question) override { return TaskFromResult(_person.Answer(question)); }
  Task<std::optional<QString>> AskTextAsync(Framework::TextQuestion) override {
    return TaskFromResult(std::optional<QString>());
  }
  Task<DialogResult> ShowAsync(QString, std::shared_ptr<Framework::Dialog> dialog) override {
    if (const auto save = std::dynamic_pointer_cast<UI::SaveDialogViewModel>(dialog))
      co_await fillAsync(*save);
    else if (std::dynamic_pointer_cast<UI::QuitDialogViewModel>(dialog))
      dialog->Close(_person.AnswerWhenClosing());
    else
      dialog->Dismiss();
    co_return co_await dialog->ClosedAsync();
  }
  Subscription OnProgressLoading(UIProgress, QString, std::function<void()>) override { return {}; }

 private:
  Task<> fillAsync(UI::SaveDialogViewModel& dialog) {
    while (dialog.Loading()) co_await RunInBackground([] {});
    if (const auto name = _person.NameProject(dialog.Name())) {
      dialog.SetName(*name);
      dialog.Save();
      dialog.SaveHere();
    }
    dialog.Close();
  }

  Person& _person;
};

Computer::Computer(size_t number, FilePath home, FilePath share, Person& person)
    : _number(number), _home(std::move(home)), _share(std::move(share)), _person(person) {}

Computer::~Computer() {
  Use({});
  end();
  Framework::UseServicesOf(0);
}

void Computer::Use(Milliseconds now) {
  Settle();
  qputenv("HOME", _home.ToString().toUtf8());
  Framework::UseServicesOf(_number);
  ClockSwitch::SetCurrent(&_clock);
  if (now > _clock.Elapsed()) Rest(now - _clock.Elapsed());
}

void Computer::Start() {
  Ioc& services = Ioc::Instance();
  services.RegisterInstance<IUIService>(std::make_shared<FakeUI>());
  services.RegisterInstance<IDialogService>(std::make_shared<Dialogs>(_person));
  services.RegisterInstance<UI::DialogService>(MakeShared<UI::DialogService>());  // Shows nothing.
  services.Register<ITaskService, Framework::TaskService>();
  services.RegisterInstance<UI::IStartStages>(std::make_shared<NoStages>());
  InstallFakeDesktop();
  Core::UI::RegisterApplicationServices();
  ApplicationDataContainer().SetValue("app.firstRun", false);
  WaitFor(Resolve<SettingsService>()->InitializeAsync());
  WaitFor(Resolve<PlatformService>()->InitializeAsync());
  declareNotes();
  if (Disk::Exists(_share)) WaitFor(Resolve<UniverseService>()->AddCustomLocalSourceAsync(_share));
  _isRunning = true;

  const auto firstPage = MakeShared<UI::SetupLoadingPageViewModel>();
  WaitFor(firstPage->HandleActivationAsync(std::make_shared<UI::DefaultAppActivation>()));
  enterBoard();
}

/// As the loading page and the project's page do.
void Computer::enterBoard() {
  if (!app().CurrentProject()) return;
  try {
    WaitFor(app().PrepareProjectAsync());
  } catch (const Exception&) {
    return WaitFor(app().CloseProjectAsync());
  }
  app().OnProjectWorkspaceReady();
  _exit = std::make_shared<UI::ProjectExit>(app().CurrentProject());
}

void Computer::LogOut() {
  WaitFor(app().KeepWorkAsync());
  WaitFor(Resolve<ProjectService>()->StopAsync());
  end();
}

void Computer::Kill() { end(); }

void Computer::end() {
  Settle();
  _exit.reset();
  Ioc::Instance().Clear();
  _isRunning = false;
  Settle();
}

std::shared_ptr<Core::UI::Project> Computer::Board() const { return _exit ? app().CurrentProject() : nullptr; }

std::shared_ptr<IUniverseInfo> Computer::Universe() const {
  for (const auto& source : Resolve<UniverseService>()->Sources().Snapshot())
    if (const auto folder = WaitFor(source->GetFolderAsync()); folder && folder->Path() == _share)
      return Disk::Exists(_share) ? WaitFor(source->GetUniverseAsync("Sales")) : nullptr;
  return nullptr;
}

void Computer::OpenNew() {
  app().OpenNewProject(Universe());
  enterBoard();
}

void Computer::Open(const std::shared_ptr<IProjectFileInfo>& listed) {
  app().OpenProject(WaitFor(listed->GetProjectAsync()));
  enterBoard();
}

void Computer::Open(const QString& argument) {
  const auto activation = UI::ActivationFromArgs({.Arguments = {argument}, .WorkingFolder = _home});
  activation->Handled = true;
  WaitFor(activation->HandleAsync(UI::AppActivationUIContext::Start));
  enterBoard();
}

QStringList Computer::Notes() const {
  QStringList notes;
  for (const auto& shown : Board()->Workspace()) notes << shown->Data().GetValue("text", "");
  return notes;
}

QStringList Computer::Texts() const {
  QStringList texts = Notes();
  for (const auto& shown : Board()->Workspace()) {
    const auto& resource = shown->Item()->Resource();
    const auto reading = resource ? resource->File()->ReadTextAsync() : TaskFromResult(QString());
    if (!WaitFor(FailureOf(reading))) texts << reading.Result();
  }
  return texts;
}

void Computer::Write(const QString& text) {
  const auto note = Board()->TryFindItem({.Origin = ItemRelativeOriginType::Universe, .RelativePath = "note.text"});
  if (note) app().ShowNewItemInstance(note, {}, {{"text", text}});
}

void Computer::Change(const QString& text, const QString& newText) {
  for (const auto& shown : Board()->Workspace())
    if (shown->Data().GetValue("text", "") == text) shown->Data().SetValue("text", newText);
}

void Computer::ShowPicture(const FilePath& file) {
  app().ImportFiles({FileAt(file)});
  for (const auto& shown : Board()->Workspace().Snapshot()) WaitFor(FailureOf(shown->PrepareAsync()));
  WaitFor(FailureOf(Board()->FinishImportsAsync()));
}

FilePath Computer::Rename(const std::shared_ptr<IProjectFileInfo>& listed, const QString& name) {
  const ProjectInfo renamed = WaitFor(app().RenameProjectAsync(WaitFor(listed->GetProjectAsync()), name));
  return renamed.ProjectFile->StorageFile()->Path();
}

bool Computer::save(const std::function<Task<>()>& way) {
  bool isSaved = false;
  const Subscription hearing = _exit->Saved.Subscribe([&] { isSaved = true; });
  const auto before = app().CurrentProject();
  const Task<> saving = way();
  if (const auto work = std::exchange(DuringNextSave, {})) work(saving);
  WaitFor(saving);
  if (app().CurrentProject() == before) return isSaved;
  _exit.reset();  // It opens anew.
  enterBoard();
  return HasBoard();
}

bool Computer::Save() {
  return save([this] { return _exit->SaveAsync(); });
}

bool Computer::SaveAs() {
  return save([this] { return _exit->SaveAsAsync(); });
}

bool Computer::SaveWithName(const QString& name) {
  return save([this, name] { return _exit->RenameAsync(name); });
}

bool Computer::Refresh() {
  return save([this]() -> Task<> {
    co_await FailureOf(_exit->RefreshUniverseAsync({}, Framework::Page::Of<UI::StartPageViewModel>()));
  });
}

UI::RequestCloseResult Computer::Close() {
  const auto result = WaitFor(_exit->RequestCloseAsync({}, /*goBack=*/true));
  if (UI::HasClosed(result)) _exit.reset();
  return result;
}

}  // namespace Ivra::Testing
