#include "Ivra.WebVisualizerPlugin/Link/HandlebarsTemplate.h"
#include "SharingPresenter.h"
#include "Support/FakeDesktop.h"

namespace Ivra::WebVisualizerPlugin {
namespace {

using testing::ElementsAre, testing::IsEmpty;

const JsonObject ByMail{
    {"ResultMode", "Email"},
    {"CcRecipients", JsonArray{"office@example.org"}},
    {"Signature",
     JsonObject{{"Fields", JsonArray{JsonObject{{"Label", "Your name"}, {"Id", "name"}},
                                     JsonObject{{"Label", "Company"}, {"Id", "company"}, {"Optional", true}}}}}},
};

TEST_F(SharingPresenter, AMailGoesOnceItsFormIsCompleteAndTheNextOneKnowsTheSender) {
  Configure(ByMail);
  const auto share = Export({Show("a.txt")});
  Task<> sharing = Start(share, "FormPage");
  auto form = Shown<MailFormViewModel>(*share);
  const auto canSend = [&] { return form->SendCommand()->CanExecute(); };
  form->SetSender("ada@example.org");
  form->TypeRecipient("bo@example.org; not an address\nchloe@example.org");
  form->Signature()->Initialize({{"NAME", " Ada "}, {"gone", "x"}});
  EXPECT_FALSE(canSend());
  form->RemoveRecipient(1);
  EXPECT_TRUE(canSend()) << "what is typed counts at once";
  form->SetSubject("");
  EXPECT_FALSE(canSend());
  form->SetSubject("Our day");
  form->Signature()->Initialize({{"name", " "}});
  EXPECT_FALSE(canSend());
  form->Signature()->Initialize({{"name", " Ada "}});

  form->SendCommand()->Execute();
  EXPECT_FALSE(canSend());
  form->SendCommand()->Execute();
  Await(share, sharing, "ExportFinishedPage");
  ASSERT_EQ(Service.Arrived(), 1);
  const Json sent = Service.Shares()[0].State()["sharingInfo"];
  EXPECT_EQ(sent["recipients"], Json(JsonArray{"bo@example.org", "chloe@example.org"}));
  EXPECT_EQ(sent["ccRecipients"], Json(JsonArray{"office@example.org"}));
  EXPECT_EQ(sent["subject"], Json("Our day"));
  EXPECT_EQ(sent["signatureFields"], Json(JsonObject{{"name", "Ada"}}));
  Shown<WebVisualizerViewModel>(*share)->CloseCommand()->Execute();
  WaitFor(sharing);

  const auto next = Export({Show("a.txt")});
  sharing = Start(next, "FormPage");
  form = Shown<MailFormViewModel>(*next);
  EXPECT_EQ(form->Sender(), "ada@example.org");
  EXPECT_EQ(form->Signature()->Summary(), "Ada");
  next->UserCancel();
  WaitFor(sharing);

  Disk::WriteSafely(ApplicationData::LocalCacheFolder() / "webVisualizer.json", "{\"Email\": ");
  EXPECT_FALSE(WaitFor(WebVisualizerDataStore::GetDataAsync()).Email) << "a damaged file must not stop the next mail";
}

Task<> send(const std::shared_ptr<FakeExport>& share) {
  const Task<> sharing = SharingPresenter::Start(share, "FormPage");
  const auto form = SharingPresenter::Shown<MailFormViewModel>(*share);
  form->SetSender("ada@example.org");
  form->TypeRecipient("bo@example.org");
  form->Signature()->Initialize({{"name", "Ada"}});
  form->SendCommand()->Execute();
  return sharing;
}

TEST_F(SharingPresenter, APackageOutlivesTheProgramOnlyWhileItIsToBeSent) {
  Configure(ByMail);
  const HttpResponse silent{.Status = 100, .Afterwards = HttpResponse::Then::Stall};
  Service.Instead["PUT"] = {silent, silent};
  const auto cancelled = Export({Show("a.txt")});
  Task<> sharing = send(cancelled);
  WaitUntil([&] { return Service.Instead["PUT"].size() == 1; });
  Shown<WebVisualizerViewModel>(*cancelled)->CancelOperationCommand()->Execute();
  WaitFor(sharing);
  WaitUntil([&] { return Leftovers().empty(); });

  const auto hidden = Export({Show("a.txt")});
  sharing = send(hidden);
  WaitUntil([&] { return Service.Instead["PUT"].empty(); });
  Shown<WebVisualizerViewModel>(*hidden)->HideUploadCommand()->Execute();
  WaitFor(sharing);
  const FilePath crashed = ApplicationData::TemporaryFolder() / "webExport/crashed";
  Disk::CreateFolder(crashed / "thumbnails");
  Configure(ByMail);  // It starts anew.

  const auto next = Export({Show("b.txt")});
  sharing = Start(next, "FormPage");
  EXPECT_FALSE(Disk::Exists(crashed));
  EXPECT_EQ(Service.Arrived(), 0);
  WaitFor(Resolve<IBackgroundSyncService>()->EnsureAllResumedAsync());
  WaitUntil([&] { return Service.Arrived() == 1; });
  next->UserCancel();
  WaitFor(sharing);
  WaitUntil([&] {  // The program learns a moment later that the package has arrived.
    WaitFor(WebExportPackager::RemoveLeftoversAsync());
    return Leftovers().empty();
  });
}

TEST_F(SharingPresenter, AHiddenUploadKeepsItsPackageWhileTheNextShareRuns) {
  Configure(ByMail);
  Service.Instead["PUT"] = {{.Status = 503}};  // It is tried again after a while.
  const auto hidden = Export({Show("a.txt")});
  const Task<> first = send(hidden);
  Await(hidden, first, "LoadingPage");
  WaitUntil([&] { return Service.Instead["PUT"].empty(); });
  Shown<WebVisualizerViewModel>(*hidden)->HideUploadCommand()->Execute();
  WaitFor(first);
  hidden->UserCancel();

  const auto other = Export({Show("b.txt")});
  const Task<> second = send(other);
  Await(other, second, "ExportFinishedPage");
  WaitUntil([&] { return Service.Arrived() == 2; });
  EXPECT_TRUE(Service.Shares()[0].Entries().contains("instances/a"));
  EXPECT_TRUE(Service.Shares()[1].Entries().contains("instances/b"));
  WaitUntil([&] { return Leftovers().empty(); });
}

TEST_F(SharingPresenter, WhatWasTypedForAMailStaysWithItsBoardUntilThatHasGone) {
  Configure(ByMail);
  WebVisualizerExportTarget target;
  std::shared_ptr<FakeExport> share;
  const auto open = [&] {
    share = Export({Show("a.txt")});
    const Task<> sharing = target.ShowExportUIAsync(share);
    Await(share, sharing, "FormPage");
    return sharing;
  };
  const auto form = [&] { return Shown<MailFormViewModel>(*share); };
  const auto upload = [&] { return Shown<WebVisualizerViewModel>(*share); };
  const HttpResponse refusal{.Status = 400}, silence{.Status = 100, .Afterwards = HttpResponse::Then::Stall};

  Service.Instead["PUT"] = {refusal, silence};
  Task<> sharing = open();
  form()->SetSender("ada@example.org");
  form()->Signature()->Initialize({{"name", "Ada"}});
  form()->TypeRecipient("bo@example.org, chloe@example.org");
  form()->SetSubject("Our day");
  form()->SetMessage("Hello,\nhere it is.");
  form()->SendCommand()->Execute();
  EXPECT_THROW(WaitFor(sharing), PackageUploadException);

  sharing = open();
  EXPECT_EQ(form()->Message(), "Hello,\nhere it is.");
  form()->SendCommand()->Execute();
  WaitUntil([&] { return Service.Instead["PUT"].empty(); });
  upload()->CancelOperationCommand()->Execute();
  WaitFor(sharing);

  sharing = open();
  form()->SendCommand()->Execute();
  Await(share, sharing, "ExportFinishedPage");
  const Json sent = Service.Shares().back().State()["sharingInfo"];
  EXPECT_EQ(sent["recipients"], Json(JsonArray{"bo@example.org", "chloe@example.org"}));
  EXPECT_EQ(sent["subject"], Json("Our day"));
  EXPECT_EQ(sent["message"], Json("Hello,\r\nhere it is."));
  upload()->CloseCommand()->Execute();
  WaitFor(sharing);

  Service.Instead["PUT"] = {silence, refusal};
  sharing = open();
  EXPECT_EQ(form()->Message(), "") << "the last one has gone";
  form()->TypeRecipient("bo@example.org");
  form()->SetMessage("For Bo alone");
  form()->SendCommand()->Execute();
  WaitUntil([&] { return Service.Instead["PUT"].size() == 1; });
  upload()->HideUploadCommand()->Execute();
  WaitFor(sharing);

  sharing = open();
  EXPECT_EQ(form()->Message(), "") << "the last one is on its way";
  form()->TypeRecipient("chloe@example.org");
  form()->SetMessage("For Chloe alone");
  form()->SendCommand()->Execute();
  EXPECT_THROW(WaitFor(sharing), PackageUploadException);

  Resolve<ISettings>()->Set(Settings::Kiosk, true);
  sharing = open();
  EXPECT_EQ(form()->Message(), "") << "the next visitor comes to the same board";
  share->UserCancel();
  WaitFor(sharing);
  Resolve<ISettings>()->Set(Settings::Kiosk, false);

  Project->Open();
  sharing = open();
  EXPECT_EQ(form()->Message(), "") << "another board may be another customer's";
}

/// Another plug-in's way to send mails.
struct MailTarget final : IExportTarget {
  QString TargetId() const override { return "OutlookO365ExportTarget"; }
  QString Icon() const override { return "mail"; }
  QString Name() const override { return "Outlook"; }
  QString Description() const override { return "A draft"; }
  QString ActionLogUI() const override { return "Share.Outlook"; }
  bool IsActive(const std::shared_ptr<IProject>&) const override { return true; }
  Task<> ShowExportUIAsync(std::shared_ptr<IExportContext>) override { return CompletedTask(); }
};

struct Mails final : IExportService {
  std::vector<ExportArgs> Sent;
  std::function<void(IExportUIContext&)> Presenter = [](IExportUIContext&) {};

  void AddExportTarget(std::shared_ptr<IExportTarget>) override {}
  Targets GetExportTargets(const std::shared_ptr<IProject>&) const override { return {std::make_shared<MailTarget>()}; }
  Task<> ExportContentAsync(QString, std::shared_ptr<IProject>, ExportArgs args, std::stop_token,
                            std::shared_ptr<IExportUIContext> ui) override {
    Sent.push_back(std::move(args));
    Presenter(*ui);
    co_return;
  }
};

TEST_F(SharingPresenter, AMailThatIsCancelledLeavesTheLinkAndOneThatIsSentEndsTheShare) {
  Configure({{"ResultMode", "Link"}, {"ServerSettings", JsonObject{{"lifetime", 7}}}});
  const auto mails = std::make_shared<Mails>();
  Ioc::Instance().RegisterInstance<IExportService>(mails);
  const auto share = Export({Show("a.txt")});
  const Task<> sharing = Start(share, "KeepsakeLinkPage");
  const auto page = Shown<KeepsakeLinkViewModel>(*share);
  EXPECT_EQ(page->property("keepsakeActions").value<Framework::UI::ViewModelListModel*>()->Count(), 4);

  for (const auto& leaves : std::initializer_list<std::function<void(IExportUIContext&)>>{
           [](auto& ui) { ui.UserCancel(); }, [](auto& ui) { ui.OnError("No network", {}); },
           [&](auto&) { page->OnNavigatedTo(); }}) {
    mails->Presenter = leaves;
    WaitFor(page->SendOutlookOffice365MailCommand()->ExecuteAsync());
    Settle();
    EXPECT_FALSE(sharing.IsDone());
  }
  mails->Presenter = [](IExportUIContext&) {};
  page->SendOutlookOffice365MailCommand()->Execute();
  WaitFor(sharing);
  const ExportArgs& mail = mails->Sent.back();
  EXPECT_FALSE(mail.WorkspaceCapture.isNull());
  for (const char* part :
       {"/shared/keepsake-1/?a&#x3D;1&amp;b&#x3D;2\"", "cid:thumbnail", "This link works for 7 days."})
    EXPECT_TRUE(mail.MessageBody.contains(part)) << part << " in " << mail.MessageBody.toStdString();
  EXPECT_FALSE(mail.MessageBody.contains("Password"));
}

TEST_F(SharingPresenter, TheServicesLinkIsEscapedWhereverItGoes) {
  Configure({{"ResultMode", "Link"}, {"IsPasswordProtected", true}, {"WorkspaceRenderWidth", Json()}});
  const auto share = Export({Show("a.txt")});
  const Task<> sharing = Start(share, "KeepsakeLinkPage");
  const auto page = Shown<KeepsakeLinkViewModel>(*share);
  page->CopyLinkCommand()->Execute();
  page->SendMailCommand()->Execute();
  page->TryLinkCommand()->Execute();
  const QString link = Service.Server.Address("/shared/keepsake-1/").toString();
  ASSERT_TRUE(Copying->Copied);
  EXPECT_EQ(Copying->Copied->html(), "<a href=\"" + link +
                                         "?a=1&amp;b=2\">Open the presentation</a>"
                                         "<p>Password: <b>B&amp;B &lt;7&gt;</b></p>");
  EXPECT_EQ(Copying->Copied->text(), link + "?a=1&b=2, Password: B&B <7>");
  const auto launched = Resolve<FakeLauncher>()->Launched;
  ASSERT_EQ(launched.size(), 2);
  EXPECT_TRUE(launched[0].toEncoded().endsWith("%3Fa%3D1%26b%3D2%0D%0APassword%3A%20B%26B%20%3C7%3E"))
      << launched[0].toEncoded().toStdString();
  EXPECT_EQ(launched[1], QUrl(link));
  EXPECT_FALSE(Log.Contains("B&B"));
  EXPECT_EQ(QImage::fromData(Service.Shares()[0].Read("_thumb.jpg")).width(), 1200)
      << "without a width it keeps its own";
}

TEST(MailTemplate, IsHandlebars) {
  const JsonObject values{{"French", true}, {"Link", "https://x/?a&b"}, {"Password", "<b>"}};
  EXPECT_EQ(WaitFor(RenderHandlebarsAsync("{{#if French}}Voilà{{else}}Here{{/if}} {{Link}} {{Password}}", values)),
            "Voilà https://x/?a&amp;b &lt;b&gt;");
  EXPECT_THROW(WaitFor(RenderHandlebarsAsync("{{#if", values)), Exception);
}

}  // namespace
}  // namespace Ivra::WebVisualizerPlugin
