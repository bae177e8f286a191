#include <gmock/gmock.h>

#include "Ivra.Core/Items/Item.h"
#include "Ivra.Framework/Services/Res.h"
#include "Ivra.MapiPlugin/MapiExportTarget.h"
#include "Ivra.MapiPlugin/MapiExternalService.h"
#include "Ivra.MapiPlugin/MapiViewModel.h"
#include "Ivra.Platform/MailComposer.h"
#include "Support/FakeUI.h"
#include "Support/ManualClock.h"
#include "Support/Project/FakeExport.h"
#include "Support/Project/ServedProject.h"

namespace Ivra::MapiPlugin {
namespace {

using namespace Testing;

struct FakeHelper final : Sdk::IFullTrustProcessService {
  bool IsMissing = false;
  QStringList Scenarios;

  Task<> LaunchAsync(QString scenario) override {
    Scenarios << scenario;
    if (IsMissing) throw NotSupportedException("There is no helper.");
    co_return;
  }
};

struct FakeComposer final : Platform::MailComposer {
  bool IsAvailable() const override { return IsThere; }
  bool IsThere = true;
};

struct MailProgram : testing::Test {
  MailProgram() {
    Ioc::Instance().RegisterInstance<Platform::MailComposer>(Composer);
    Ioc::Instance().RegisterInstance<MapiExternalService>(Service);
    User = FakeUI::Install();
    Project.emplace();
    Share->Package = DataPackage{.GetStorageItemsAsync = [this](UIProgress) -> Task<std::vector<FilePath>> {
      if (Fails) throw Exception("The disk is full.");
      co_return std::vector{Project->Write("a b.pdf", "12345")};
    }};
    Share->Info()->Project = Project->Get();
  }

  std::shared_ptr<FakeHelper> Helper = std::make_shared<FakeHelper>();
  std::shared_ptr<MapiExternalService> Service = std::make_shared<MapiExternalService>(Helper);
  std::shared_ptr<FakeComposer> Composer = std::make_shared<FakeComposer>();
  std::shared_ptr<FakeUI> User;
  std::optional<ServedProject> Project;
  std::shared_ptr<FakeExport> Share = std::make_shared<FakeExport>(ExportArgs());
  bool Fails = false;
};

TEST_F(MailProgram, TheHelperGetsTheWordsOfTheUniverse) {
  EXPECT_EQ(WaitFor(Service->HandleRequestAsync("getMail")), "null");
  Project->Get()->Data().SetValue("firstname", "Chloé");
  Project->Get()->Data().SetValue("greeting", "Hello {firstname} {firstname} {age}");
  const auto mail = MakeShared<MapiViewModel>(
      Share, MapiConfig{.Subject = "@@greeting", .Template = {"@greeting", {"firstname", "age"}}});
  const Task<> showing = mail->ShowAsync();
  WaitUntil([&] { return Share->Pages.size() == 1; });
  EXPECT_EQ(mail->FilesCountString(), Res::Get("ExportTarget.Mapi.Document.One"));
  mail->SendCommand()->Execute();
  WaitFor(showing);
  EXPECT_EQ(Helper->Scenarios, QStringList("MAPI"));
  EXPECT_EQ(WaitFor(Service->HandleRequestAsync("getMail")),
            R"({"To":null,"CC":null,"BCC":null,"Subject":"Hello {firstname} {firstname} {age}",)"
            R"("Body":"Hello Chloé Chloé {age}","Attachments":[")" +
                (Project->Folder() / "a b.pdf").ToString() + "\"]}");
  EXPECT_EQ(WaitFor(Service->HandleRequestAsync("GetMail")), "bad request");
}

TEST_F(MailProgram, WhatFailsIsToldAndEndsTheExport) {
  const struct {
    const char* Key;
    std::function<void()> Breaks;
  } cases[] = {
      {"ExportTarget.Mapi.SendError", [&] { Helper->IsMissing = true; }},
      {"ExportTarget.Mapi.PrepareError", [&] { Fails = true; }},
      {"ExportTarget.Mapi.SendError", [&] { Composer->IsThere = false; }},
  };
  for (const auto& c : cases) {
    c.Breaks();
    Share->Errors.clear();
    const auto mail = MakeShared<MapiViewModel>(Share, MapiConfig());
    const Task<> showing = mail->ShowAsync();
    WaitUntil([&] { return showing.IsDone() || !std::exchange(Share->Pages, {}).empty(); });
    if (!showing.IsDone()) mail->SendCommand()->Execute();
    WaitFor(showing);
    EXPECT_TRUE(Share->Errors.join("").startsWith(Res::Get(c.Key))) << Share->Errors.join("").toStdString();
  }
}

TEST_F(MailProgram, FullScreenReturnsByItselfWhereNoMailOpens) {
  ManualClock clock;
  WaitFor(Service->SendMailAsync({}, /*leftFullscreen=*/true));
  clock.Advance(9s);
  EXPECT_FALSE(User->Fullscreen);
  clock.Advance(2s);
  EXPECT_TRUE(User->Fullscreen);

  User->Fullscreen = false;
  WaitFor(Service->SendMailAsync({}, true));
  WaitFor(Service->HandleRequestAsync("success"));
  clock.Advance(60s);
  EXPECT_FALSE(User->Fullscreen) << "it would cover the draft";
}

TEST_F(MailProgram, IsOfferedWhereAMailIsDescribed) {
  const MapiExportTarget target;
  EXPECT_FALSE(target.IsActive(Project->Get()));
  Project->Write("_meta.json", R"({"mapi": {"subject": "Your visit"}})");
  EXPECT_TRUE(target.IsActive(Project->Open()));
  Project->Write("_meta.json", R"({"mapi": {"template": "no object"}})");
  EXPECT_FALSE(target.IsActive(Project->Open()));
}

}  // namespace
}  // namespace Ivra::MapiPlugin
