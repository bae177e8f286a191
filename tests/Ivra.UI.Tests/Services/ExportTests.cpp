#include <gmock/gmock.h>

#include <QImageReader>

#include "Ivra.Core.UI/Services/PlatformService.h"
#include "Ivra.Core.UI/Services/Settings/SettingsService.h"
#include "Ivra.Framework/Services/Res.h"
#include "Ivra.Framework/Storage/Disk/Disk.h"
#include "Ivra.Framework/Storage/IvraStoreService.h"
#include "Ivra.Platform/Launcher.h"
#include "Ivra.Platform/MailComposer.h"
#include "Ivra.Sdk/Export/DefaultShareTargets.h"
#include "Ivra.Sdk/Export/ExportedFiles.h"
#include "Ivra.Sdk/Export/IExportableInstanceContainer.h"
#include "Ivra.Sdk/Export/IExportableItemPlugin.h"
#include "Ivra.Sdk/Export/IPdfExporter.h"
#include "Ivra.UI/Services/Export/ExportHelper.h"
#include "Ivra.UI/Services/Export/ExportService.h"
#include "Ivra.UI/Services/Export/ShareSheet.h"
#include "Ivra.UI/Services/Shell/NoticeService.h"
#include "Rendering.h"
#include "Support/FakePickers.h"
#include "Support/FakeUI.h"

namespace Ivra::UI {
namespace {

using namespace DefaultShareTargets;
using testing::ElementsAre, testing::HasSubstr, testing::IsEmpty;
using Testing::WaitFor;

/// Writes the names of what it was given.
struct ListingPdfExporter final : IPdfExporter {
  Task<> ConcatInstancesToPdfAsync(ItemInstances instances, QImage cover, ExportData data,
                                   std::shared_ptr<IExportHelper>) override {
    QStringList names(cover.isNull() ? 0 : 1, "cover");
    for (const auto& instance : instances) names << instance->Name();
    return data.Stream->WriteAsync(names.join(',').toUtf8());
  }
  Task<> ExportWebUriAsync(QUrl, QImage, ExportData, Theme) override { return CompletedTask(); }
  Task<> ExportWebUriAsync(std::shared_ptr<IItemInstance>, QUrl, ExportData, std::shared_ptr<IExportHelper>,
                           std::optional<int>) override {
    return CompletedTask();
  }
  Task<> ExportLocalWebAsync(std::shared_ptr<IItemInstance>, ExportData, std::shared_ptr<IExportHelper>) override {
    return CompletedTask();
  }
};

/// Its instances leave as their "text", under their "extension".
struct TextPlugin final : Sdk::IItemExtensionPlugin, Sdk::IExportableItemPlugin {
  void Initialize(Sdk::ItemExtensionInfo&) override {}
  QString GetInstanceExportExtension(const IItemInstance& instance) const override {
    return instance.Data().GetValue("extension", "");
  }
  Task<> ExportInstanceAsync(ExportData data, std::shared_ptr<IItemInstance> instance,
                             std::shared_ptr<IExportHelper>) override {
    co_await Task(Drive);
    co_await data.Stream->WriteAsync(instance->Data().GetValue("text", "").toUtf8());
  }
  double GetInstanceAspectRatio(const InstancePage&) const override { return 1; }

  Task<> Drive = CompletedTask();  ///< Has answered.
};

struct SheetPlugin final : Sdk::IItemExtensionPlugin, Sdk::IExportableInstanceContainer {
  explicit SheetPlugin(std::shared_ptr<Core::Item> content) : Content{std::move(content)} {}
  void Initialize(Sdk::ItemExtensionInfo&) override {}
  Core::Item::List GetExportableItems(const IItemInstance&) const override { return Content; }

  Core::Item::List Content;
};

struct RefusingLauncher final : Platform::Launcher {
  void Launch(const QUrl&, std::function<void(bool)> answer) override { answer(false); }
};

struct Mailbox final : Platform::MailComposer {
  std::vector<Platform::MailDraft> Drafts;

  bool IsAvailable() const override { return true; }
  std::function<void()> FailLate;
  void Compose(const Platform::MailDraft& draft, std::function<void(bool)> answer,
               std::function<void()> failedLate) override {
    Drafts.push_back(draft);
    FailLate = std::move(failedLate);
    answer(true);
  }
};

class Exporting : public Rendering {
 protected:
  Exporting() {
    Ioc::Instance().RegisterInstance<Platform::MailComposer>(_mail);
    Ioc::Instance().RegisterInstance<INoticeService>(_notices);
    Ioc::Instance().Register<Platform::Launcher, RefusingLauncher>();
    Ioc::Instance().Register<IPdfExporter, ListingPdfExporter>();
    Framework::ServiceList::Add<IPlatformService, PlatformService>();
    Framework::ServiceList::Add<ISettings, SettingsService>();
    _pickers->Answer = {_saved.Path()};
  }

  std::shared_ptr<IItemInstance> named(const std::shared_ptr<Core::Item>& item, const QString& name) {
    WaitFor(item->EnsurePreparedAsync());
    item->CanExportAsFile = true;
    const auto instance = offBoard(item);
    instance->SetName(name);
    return instance;
  }
  std::shared_ptr<IItemInstance> text(const QString& name, const QString& extension, const QString& content = "x") {
    const auto kind = std::make_shared<Sdk::ItemExtensionInfo>(colored("red")->ExtensionInfo());
    kind->Plugin = std::make_shared<TextPlugin>();
    const auto instance = named(Testing::OpenProject::MakeItem(kind), name);
    instance->Data().SetValue("extension", extension);
    instance->Data().SetValue("text", content);
    return instance;
  }
  Task<> start(const QString& target, ExportArgs args) { return _service->ExportContentAsync(target, {}, args); }
  void save(ExportArgs args) { WaitFor(start(WindowsFilePickerTarget, args)); }
  static Testing::FakeUI& ui() { return dynamic_cast<Testing::FakeUI&>(*Resolve<IDialogService>()); }
  static QImage boardPicture() {
    QImage picture(40, 20, QImage::Format_RGB32);
    picture.fill(Qt::red);
    return picture;
  }

  Testing::TempFolder _saved;
  std::shared_ptr<Testing::FakePickers> _pickers = Testing::FakePickers::Install();
  std::shared_ptr<NoticeService> _notices = MakeShared<NoticeService>();
  std::shared_ptr<Mailbox> _mail = std::make_shared<Mailbox>();
  std::shared_ptr<ExportService> _service = MakeShared<ExportService>(MakeShared<ExportHelper>(_renderer));
};

TEST_F(Exporting, MergesPicturesAndTheBoardIntoOnePdfAndLeavesOtherFormatsApart) {
  save({.Title = QString(40, 'T'),
        .ItemInstances = {text("A", ".PNG"), text("Film", "mp4"), named(colored("red"), "B"), text("C", "pdf"),
                          text("D", "jpeg")},
        .WorkspaceCapture = boardPicture(),
        .IncludeWorkspaceCapture = true});

  EXPECT_THAT(_saved.Tree(), ElementsAre("Film.mp4=x", QString(29, 'T') + "….pdf=cover,A,B,C,D"));
}

TEST_F(Exporting, ADocumentThatLeavesAloneIsItselfWithAllOfItsName) {
  const QString name(40, 'N');
  _pickers->Answer = {_saved / "bundle.pdf"};
  save({.Title = name, .ItemInstances = {text("Bundle", "pdf", "pages")}, .ConcatInPdf = true});
  EXPECT_THAT(_pickers->Asked, ElementsAre("save " + name + ".pdf"));
  EXPECT_THAT(_saved.Tree(), ElementsAre("bundle.pdf=pages"));
}

TEST_F(Exporting, AddsWhatASheetLeadsToAndNoNamesakeFromElsewhere) {
  const auto kind = std::make_shared<Sdk::ItemExtensionInfo>(colored("red")->ExtensionInfo());
  const auto own = Testing::OpenProject::MakeItem(kind), imported = Testing::OpenProject::MakeItem(kind);
  ASSERT_EQ(own->Id(), imported->Id());
  own->SetName("Own");
  imported->SetName("Imported");
  _board.Project.Show(imported);
  const auto sheet = std::make_shared<Sdk::ItemExtensionInfo>(*kind);
  sheet->Plugin = std::make_shared<SheetPlugin>(own);

  _pickers->Answer = {_saved / "Sheet.pdf"};
  save({.ItemInstances = {named(Testing::OpenProject::MakeItem(sheet), "Sheet")}});
  EXPECT_THAT(_saved.Tree(), ElementsAre("Sheet.pdf=Sheet,Own"));
}

TEST_F(Exporting, GivesEachItemAFileWhoseNameIsSafeAndReplacesNothing) {
  _saved.Write("Twin.txt", "mine");

  save({.ItemInstances = {text("Twin", "txt", "1"), text("Twin", ".TXT", "2"), text("../up", "txt", "3"),
                          text(QString(300, u'語'), "txt", "4"), text("con", "txt", "5"), text("LPT1.old", "txt", "6"),
                          text("Console", "txt", "7"), text("", "txt", "Or more light")},
        .ConcatInPdf = false});

  EXPECT_THAT(_saved.Tree(),
              testing::UnorderedElementsAre("Twin.txt=mine", "Twin (1).txt=1", "Twin(1).txt=2", "_.._up.txt=3",
                                            QString(69, u'語') + "….txt=4", "_con.txt=5", "_LPT1.old.txt=6",
                                            "Console.txt=7", "Or more light.txt=Or more light"));
}

TEST_F(Exporting, SavesOneItemAsAPictureOverTheFileThatWasPicked) {
  _pickers->Answer = {_saved.Write("old.jpg", "old")};

  save({.ItemInstances = {named(colored("red"), "Card")}, .ConcatInPdf = false});

  EXPECT_THAT(_pickers->Asked, ElementsAre("save Card.jpg"));
  EXPECT_EQ(QImageReader((_saved / "old.jpg").ToString()).size(), QSize(1920, 960));
}

TEST_F(Exporting, SavesAlsoWhatIsPickedOnceTheBoardBehindIsClosed) {
  std::stop_source closed;
  _pickers->Meanwhile = [&] { closed.request_stop(); };
  _pickers->Answer = {_saved / "Kept.txt"};
  WaitFor(_service->ExportContentAsync(WindowsFilePickerTarget, {}, {.ItemInstances = {text("A", "txt")}},
                                       closed.get_token()));
  EXPECT_THAT(_saved.Tree(), ElementsAre("Kept.txt=x"));
}

TEST_F(Exporting, LeavesOutWhatHasNoContentAndSaysSo) {
  const auto empty = text("Nothing", "txt", "");

  save({.ItemInstances = {text("A", "txt"), empty, text("B", "txt")}});

  EXPECT_THAT(_saved.Tree(), ElementsAre("A.txt=x", "B.txt=x"));
  ASSERT_EQ(ui().Messages().size(), 1);
  EXPECT_THAT(ui().Messages()[0].toStdString(), HasSubstr("Nothing.txt"));
  EXPECT_THROW(save({.ItemInstances = {empty}}), Exception);
  EXPECT_THROW(save({.IncludeWorkspaceCapture = true}), Exception) << "the board could not be drawn";
}

TEST_F(Exporting, SendsWhatIsPinnedWithItsBoard) {
  const auto cork = named(colored("red", {}, R"({"cork": true})"), "Cork");
  for (const auto& [name, x] : {std::pair("Right", 0.8), {"Left", 0.2}}) {
    const auto note = stick(named(colored("blue"), name)->Item(), *cork, {x, 0.5}, 0.2);
    note->SetName(name);
  }
  _pickers->Answer = {_saved / "all.pdf"};

  save({.ItemInstances = {cork}, .IsPinnedItems = true});

  EXPECT_THAT(_saved.Tree(), ElementsAre("all.pdf=Cork,Left,Right"));
}

TEST_F(Exporting, CancellingEndsItBeforeAnyPicker) {
  const Task<> running = start(WindowsFilePickerTarget, {.ItemInstances = {text("A", "txt"), text("B", "txt")}});
  Testing::WaitUntil([&] { return !ui().Loadings().empty(); });

  ui().Loadings().back().OnCancel();

  EXPECT_THROW(WaitFor(running), OperationCanceledException);
  EXPECT_THAT(_pickers->Asked, IsEmpty());
  EXPECT_THAT(ui().Loadings(), IsEmpty());
}

TEST_F(Exporting, CancellingEndsItAlsoWhereADriveIsSilent) {
  const auto silent = text("A", "txt");
  const TaskSource<> answer;
  dynamic_cast<TextPlugin&>(*silent->Item()->ExtensionInfo().Plugin).Drive = answer.GetTask();
  const Task<> running = start(WindowsFilePickerTarget, {.ItemInstances = {silent, text("B", "txt")}});
  Testing::WaitUntil([&] { return !ui().Loadings().empty(); });
  Testing::Settle();

  ui().Loadings().back().OnCancel();
  _board.Clock.Advance(2s);

  EXPECT_TRUE(IsCancellation(running.Failure()));
  EXPECT_THAT(ui().Loadings(), IsEmpty());
  save({.ItemInstances = {text("C", "txt"), text("D", "txt")}});
  answer.SetResult();
  Testing::Settle();
  EXPECT_THAT(_saved.Tree(), ElementsAre("C.txt=x", "D.txt=x"));
}

TEST_F(Exporting, ReportsARefusedLaunchAndAnUnknownTargetAfterItsEnd) {
  int running = 0;
  const Subscription starts = _service->ExportStarted.Subscribe([&] { ++running; });
  const Subscription ends = _service->ExportEnded.Subscribe([&] { --running; });

  EXPECT_THROW(WaitFor(start(WindowsOpenFileTarget, {.ItemInstances = {text("A", "txt")}})), Exception);
  EXPECT_THROW(WaitFor(start("windowsopenfiletarget", {})), ArgumentException);
  EXPECT_EQ(running, 0);
}

TEST_F(Exporting, NeitherOffersNorPromisesAnEmailOnASharedComputer) {
  const auto isPromised = [&] { return _service->GetExportTargets({}).front()->Description().contains("email"); };
  EXPECT_TRUE(isPromised());
  const FilePath shared = ApplicationData::SharedLocalFolder() / "shared-pc";
  Disk::CreateFolder(shared.Parent());
  Disk::WriteSafely(shared, QByteArray());
  EXPECT_FALSE(isPromised());
  const Task<> sharing = start(WindowsShareUITarget, {.ItemInstances = {text("A", "txt")}});
  Testing::WaitUntil([&] { return !ui().Views.empty(); });
  const auto sheet = std::dynamic_pointer_cast<ShareSheet>(ui().Views.back().second);
  EXPECT_EQ(sheet->Ways().front().toMap()["name"], Res::Get("ShareSheet.Copy"));
  sheet->Close();
  WaitFor(sharing);
  Disk::Delete(shared);
}

TEST_F(Exporting, WhatAnotherProgramGotOutlivesStartsAndWhatItMadeOfThatStaysForGood) {
  const Task<> mailing =
      start(WindowsShareUITarget,
            {.MessageBody = "Hello", .ItemInstances = {text("A, or", "txt"), text("B", "txt")}, .ConcatInPdf = false});
  Testing::WaitUntil([&] { return !ui().Views.empty(); });
  std::dynamic_pointer_cast<ShareSheet>(ui().Views.back().second)->Choose(0);
  WaitFor(mailing);
  ASSERT_EQ(_mail->Drafts.size(), 1);
  EXPECT_EQ(_mail->Drafts[0].Body, "Hello");
  EXPECT_EQ(_notices->Message(), "");
  _mail->FailLate();
  EXPECT_EQ(_notices->Message(), Res::Get("Export.CannotMail"));
  save({.ItemInstances = {text("C", "txt"), text("D", "txt")}});

  const FilePath run = _mail->Drafts[0].Attachments.at(0).Parent();
  const auto startAnew = [&] {
    MakeShared<ExportService>(MakeShared<ExportHelper>(_renderer));
    Testing::Settle();
    QStringList files;
    for (const Disk::Entry& entry : Disk::ListDeep(run.Parent()))
      if (entry.Path.IsInside(run) || entry.Path.Name() == "C.txt") files << entry.Path.Name();
    return files;
  };
  EXPECT_EQ(_mail->Drafts[0].Attachments.at(0).Name(), "A_ or.txt") << "a comma would end the name in some programs";
  EXPECT_THAT(startAnew(), ElementsAre("A_ or.txt", "B.txt")) << "what was saved elsewhere has gone";

  Disk::WriteSafely(run / "B.txt", "edited there");
  Disk::WriteSafely(run / "Saved as.txt", "x");
  QFile record(run.ToString() + ".json");
  ASSERT_TRUE(record.open(QFile::ReadWrite));
  record.setFileTime(QDateTime::currentDateTime().addDays(-30), QFile::FileModificationTime);
  record.close();
  for (int i = 0; i < 2; ++i) EXPECT_THAT(startAnew(), ElementsAre("B.txt", "Saved as.txt"));

  Disk::Delete(run / "B.txt");
  Disk::Delete(run / "Saved as.txt");
  startAnew();
  EXPECT_FALSE(Disk::Exists(run) || record.exists());
}

TEST_F(Exporting, TheNextExportRemovesWhatTheLastHasLeft) {
  for (const char* name : {"A", "B", "C"}) save({.ItemInstances = {text(name, "txt"), text("D", "txt")}});
  EXPECT_EQ(Disk::List(ExportedFiles::Folder()).size(), 1);
}

TEST_F(Exporting, AnotherProgramCannotWriteIntoItsCopyButKeepsTheRightsOfOtherFiles) {
  const FilePath log = _saved.Write("kova.log", "x");
  EXPECT_THROW(WaitFor(start(WindowsOpenFileTarget, {.ItemInstances = {text("Mine", "txt")}, .Files = {FileAt(log)}})),
               Exception);

  const auto entries = Disk::ListDeep(ExportedFiles::Folder());
  const auto copy = std::ranges::find_if(entries, [](const auto& entry) { return entry.Path.Name() == "Mine.txt"; });
  ASSERT_NE(copy, entries.end());
  EXPECT_TRUE(copy->IsReadOnly);
  EXPECT_FALSE(Disk::Stat(log)->IsReadOnly);
}

TEST_F(Exporting, WhereTheFolderTakesNothingTheReadyFilesGoElsewhere) {
  _pickers->Answer = {_saved.Write("a file", "no folder")};
  ui().KeepsQuestionsOpen = true;
  const Task<> saving = start(WindowsFilePickerTarget, {.ItemInstances = {text("A", "txt"), text("B", "txt")}});
  Testing::WaitUntil([&] { return !ui().Questions.empty(); });
  _pickers->Answer = {_saved / "elsewhere"};
  Disk::CreateFolder(_saved / "elsewhere");
  ui().AnswerOldest(DialogResult::Primary);
  WaitFor(saving);

  // What keeps the path from breaking after its first "/".
  const QString told = QString(_notices->Message()).remove(QChar(0x2060));
  EXPECT_EQ(told, "2 files were saved in " + (_saved / "elsewhere").ToString() + '.');
  EXPECT_THAT(_pickers->Asked, ElementsAre("folder", "folder"));
  EXPECT_THAT(_saved.Tree(), ElementsAre("a file=no folder", "elsewhere/A.txt=x", "elsewhere/B.txt=x"));
}

}  // namespace
}  // namespace Ivra::UI
