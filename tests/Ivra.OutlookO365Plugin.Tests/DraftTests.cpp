/*
 * Sends exports through the mail view model and looks at the drafts that land in a pretend
 * mailbox. Export shares a picture of the board, ExportFilm a file of a given size. Start returns
 * once a page is shown or the dialog has ended, while its task is done only at the end: true after
 * a "saved" message for this draft, false after a failure or a cancel. Tests that only need the
 * draft therefore ignore the task.
 */
#include <gmock/gmock.h>

#include "Ivra.Core/Items/Item.h"
#include "Ivra.Framework/Services/Res.h"
#include "Ivra.OutlookO365Plugin/OutlookO365ExportTarget.h"
#include "Ivra.OutlookO365Plugin/OutlookViewModel.h"
#include "Ivra.Sdk/Export/InstanceExportException.h"
#include "Support/Cloud/Mailbox.h"
#include "Support/FakeUI.h"
#include "Support/Project/Exports.h"
#include "Support/Project/OpenProject.h"
#include "Support/Project/ServedProject.h"

namespace Ivra::OutlookO365Plugin {
namespace {

using namespace Testing;
using testing::ElementsAre, testing::HasSubstr, testing::IsEmpty;

struct Drafts : testing::Test {
  Drafts() {
    // The mailbox's settings are written first, as the project reads its settings when it starts.
    Org.WriteSettings(Mail.Settings());
    Org.Install();
    User = FakeUI::Install();
    User->Answers = {DialogResult::Primary};  // Signs in.
    Project.emplace();
  }

  std::shared_ptr<FakeExport> Export(const QString& body = {}) {
    // 700 wide, so that a width of 350 in a draft shows that the board was halved.
    QImage board(700, 350, QImage::Format_RGB32);
    board.fill(Qt::blue);
    return Exports.Make(ExportArgs{.MessageBody = body, .WorkspaceCapture = board, .IncludeWorkspaceCapture = true},
                        Project->Get());
  }
  /// Of a film with so many bytes.
  std::shared_ptr<FakeExport> ExportFilm(qsizetype size) {
    const auto item = OpenProject::MakeItem(std::make_shared<Sdk::ItemExtensionInfo>());
    item->CanExportAsFile = true;
    const auto film = (*Project)->CreateItemInstance(item);
    film->SetName("Film");
    const auto share = Exports.Make(ExportArgs{.ItemInstances = {film}}, Project->Get());
    share->Helper->File.resize(size);
    // The pattern repeats every 251 bytes, a prime, so a slice of round size that is lost or
    // misplaced shows: byte 0 is 0, but byte 1024 is 20.
    for (qsizetype i = 0; i < size; ++i) share->Helper->File[i] = static_cast<char>(i % 251);
    return share;
  }
  Task<bool> Begin(const std::shared_ptr<FakeExport>& share) {
    // Shown is always the latest dialog, so a test with two exports must be through with the first
    // before it begins the next.
    Shown = MakeShared<OutlookViewModel>(share, std::make_shared<MailService>(Resolve<IMicrosoftAccountsService>(),
                                                                              Resolve<Platform::INetworkStatus>()));
    return Shown->ShowAsync();
  }
  /// Until the draft's page is shown, or an error.
  Task<bool> Start(const std::shared_ptr<FakeExport>& share) {
    const Task<bool> showing = Begin(share);
    // A failure shows no page, so without the second condition the wait would never be met.
    WaitUntil([&] { return !share->Pages.empty() || showing.IsDone(); });
    return showing;
  }

  Tenant Org;
  // Built on Org, so it must be declared after it.
  Mailbox Mail{Org};
  std::shared_ptr<FakeUI> User;
  std::optional<ServedProject> Project;
  Testing::Exports Exports;
  std::shared_ptr<OutlookViewModel> Shown;
};

TEST_F(Drafts, OnlyAMeetingThatIsAloneGivesRecipientsAndSubject) {
  Mail.AddMeeting("Focus", {"ada@example.org"});  // Nobody else is there.
  // The user's own address in capitals and the empty one don't count as guests; the other one
  // does.
  Mail.AddMeeting("Review", {"ADA@example.org", "", "bo@example.org"});
  std::ignore = Start(Export());
  EXPECT_EQ(Mail.Drafts.first()["subject"].ToText(), "Review");
  // Now two meetings have guests and either could be meant, so the draft gets no subject and no
  // recipients at all.
  Mail.AddMeeting("Lunch", {"chloe@example.org"});
  std::ignore = Start(Export());
  EXPECT_FALSE(Mail.Drafts.last()["subject"].AsString());
  EXPECT_FALSE(Mail.Drafts.last()["toRecipients"].AsArray());
}

TEST_F(Drafts, NobodyGetsWhatIsForAnotherCustomer) {
  Mail.AddMeeting("Review", {"ada@example.org", "bo@example.org"});
  for (const auto& [customer, isInvited] : {std::pair("BO@example.org", true), {"chloe@example.org", false}}) {
    // The customer is invited if the address is among the guests, whatever its case. Otherwise the
    // meeting's subject and guests are both left out.
    Project->Get()->Data().SetValue("email", customer);
    std::ignore = Start(Export());
    // Taken out of the mailbox, so that the first draft of the next round is its own.
    const Json draft = Mail.Drafts.take(Mail.Drafts.firstKey());
    EXPECT_EQ(draft["subject"].ToText(), isInvited ? "Review" : "") << customer;
    EXPECT_EQ(draft["toRecipients"].AsArray() != nullptr, isInvited) << customer;
  }
}

TEST_F(Drafts, TheBoardIsSmallWhereTheTextShowsIt) {
  // The board shrinks only where an HTML text refers to it; the same reference in plain text
  // changes nothing. Tags in capitals and blanks after the end still count as HTML, and so does an
  // empty text.
  const struct {
    const char* Body;
    const char* Type;
    int Width;
  } cases[] = {
      {"", "html", 700},
      {"Hello", "text", 700},
      {"Hello cid:thumbnail", "text", 700},
      {"<html><img src='CID:thumbnail'></HTML> \n", "html", 350},
  };
  for (const auto& c : cases) {
    std::ignore = Start(Export(c.Body));
    const Json draft = Mail.Drafts.take(Mail.Drafts.firstKey());
    EXPECT_EQ(draft["body"]["contentType"].ToText(), c.Type) << c.Body;
    EXPECT_EQ(draft["body"]["content"].ToText(), c.Body);
    EXPECT_EQ(QImage::fromData(Mailbox::FilesOf(draft).at(0).Bytes).width(), c.Width) << c.Body;
  }
}

TEST_F(Drafts, TheSenderHearsWhatCannotLeave) {
  const auto share = ExportFilm(10);
  // Something is left out, but the rest can go: the sender is told and the draft is made all the
  // same.
  share->Helper->LeavesOut = true;
  std::ignore = Start(share);

  EXPECT_EQ(User->Messages().last(), "Less of Film");
  EXPECT_EQ(Mail.Drafts.size(), 1);

  share->Helper->Broken = share->Info()->ItemInstances.front();
  EXPECT_FALSE(WaitFor(Start(share)));
  EXPECT_TRUE(Framework::Is<Sdk::InstanceExportException>(share->LastFailure));
  // Still the draft from above; the item that broke made no second one.
  EXPECT_EQ(Mail.Drafts.size(), 1);
}

TEST_F(Drafts, ADraftGoesWhenTheExportIsCancelledUnlessItWasSaved) {
  const auto cancelled = Export();
  const Task<bool> first = Start(cancelled);
  EXPECT_EQ(Mail.Drafts.size(), 1);
  cancelled->UserCancel();
  EXPECT_FALSE(WaitFor(first));
  // The draft is deleted after the dialog has closed, so it has to be awaited.
  WaitUntil([&] { return Mail.Drafts.isEmpty(); });

  const auto saved = Export();
  const Task<bool> second = Start(saved);
  const QUrl elsewhere("https://elsewhere.example/mail/deeplink/compose/1");
  EXPECT_FALSE(Shown->IsOtherDraft(elsewhere));
  // A message from a page that isn't this draft's must not end the dialog, though that page isn't
  // taken for another draft either.
  Shown->OnMessage(elsewhere, "saved");
  Settle();
  EXPECT_FALSE(second.IsDone());
  QUrl moved = Shown->WebLink();
  // Only the host differs from the draft's own link, so "saved" from there counts.
  moved.setHost("mail.example");
  EXPECT_FALSE(Shown->IsOtherDraft(moved));
  Shown->OnMessage(moved, "saved");
  EXPECT_TRUE(WaitFor(second));
  // Comes after the end and must not delete a draft that was saved.
  saved->UserCancel();
  Settle();
  EXPECT_EQ(Mail.Drafts.size(), 1);
}

TEST_F(Drafts, LargeFilesArriveWholeThoughARequestTakesLittle) {
  const struct {
    const char* Why;
    qsizetype Size;
    qsizetype Requests;
  } cases[] = {
      {"all in one", 2'900'000, 1},
      {"too much beside the text", 3'100'000, 2},
      {"in slices, to another server", 7'800'000, 2},
  };
  for (const auto& c : cases) {
    const auto share = ExportFilm(c.Size);
    // Empties the log, so that only this export's requests are counted.
    Org.Cloud.TakeLog();
    std::ignore = Start(share);
    // Holds in each round because the draft is taken out just below.
    ASSERT_EQ(Mail.Drafts.size(), 1) << c.Why;
    const std::vector<Mailbox::File> files = Mailbox::FilesOf(Mail.Drafts.take(Mail.Drafts.firstKey()));
    ASSERT_EQ(files.size(), 1) << c.Why;
    EXPECT_EQ(files[0].Name, "Film");
    // Compared outside the macro, which would otherwise print megabytes when they differ.
    EXPECT_TRUE(files[0].Bytes == share->Helper->File) << c.Why;
    // The largest film also takes two: one makes the draft and one opens the upload, while the
    // slices aren't sent with POST.
    EXPECT_EQ(Org.Cloud.TakeLog().filter("POST").size(), c.Requests) << c.Why;
  }
}

TEST_F(Drafts, NoDraftStaysWithoutItsFiles) {
  // Below the film's 7'800'000 bytes, so the upload is refused on the way, when the draft already
  // exists.
  Mail.UploadsEndAt = 5'000'000;
  const auto refused = ExportFilm(7'800'000);
  EXPECT_FALSE(WaitFor(Start(refused)));
  ASSERT_EQ(refused->Errors.size(), 1);
  // Stops after the first digit: the size is 7.8 million bytes or 7.4 times 1024 squared, and both
  // begin with 7.
  EXPECT_THAT(refused->Errors[0].toStdString(), HasSubstr("too large for one email: 7"));
  WaitUntil([&] { return Mail.Drafts.isEmpty(); });

  // The request gets no answer, so the export hangs between the draft and its file until it is
  // cancelled.
  Org.Cloud.Fail("createUploadSession", {{.IsSilent = true}});
  const auto cancelled = ExportFilm(7'800'000);
  // Begin instead of Start, since neither a page nor an end comes before the cancel.
  const Task<bool> showing = Begin(cancelled);
  WaitUntil([&] { return Mail.Drafts.size() == 1; });
  Settle();
  cancelled->UserCancel();
  EXPECT_FALSE(WaitFor(showing));
  EXPECT_EQ(cancelled->Errors, QStringList());
  WaitUntil([&] { return Mail.Drafts.isEmpty(); });
}

TEST_F(Drafts, EveryFailureIsToldAndEndsTheExport) {
  // The cases build on each other: the second undoes the first one's loss of the network, and
  // Stored counts all drafts so far. The third still sees 1, the draft of the second, whose
  // request arrived though its answer didn't.
  const struct {
    const char* Reason;
    std::function<void()> Breaks;
    qsizetype Stored;
  } cases[] = {
      {"ExportTarget.Outlook.Offline", [&] { Org.Network->SetOnline(false); }, 0},
      {"ExportTarget.Outlook.Offline",
       [&] {
         Org.Network->SetOnline(true);
         Org.Cloud.Fail("POST /v1.0/me/mailFolders", {{.SendOnly = 0}});
       },
       1},
      {"ExportTarget.Outlook.TooLarge", [&] { Mail.LargestRequest = 100; }, 1},
  };
  // Signs in while all is well, so that the failures below hit the making of the draft.
  ASSERT_FALSE(Start(Export()).IsDone());  // Signed in.
  Mail.Drafts.clear();
  for (const auto& c : cases) {
    c.Breaks();
    const auto share = Export();
    EXPECT_FALSE(WaitFor(Start(share)));
    ASSERT_EQ(share->Errors.size(), 1);
    // Compares only what stands before the placeholder, as the rest is filled in.
    EXPECT_TRUE(share->Errors[0].contains(Res::Get(c.Reason).section("{0}", 0, 0))) << share->Errors[0].toStdString();
    EXPECT_EQ(Mail.Drafts.size(), c.Stored) << "an answer that was lost must not make a second draft";
  }
}

TEST_F(Drafts, ThePageStaysWithItsDraft) {
  const auto share = Export();
  const Task<bool> showing = Start(share);
  const QUrl link = Shown->WebLink();
  // The id must stay encoded in both places where the link carries it; a bare slash would split
  // the path.
  EXPECT_EQ(link.toString(QUrl::FullyEncoded).count("AA%2Fk%2F1%3D"), 2);
  EXPECT_FALSE(Shown->IsOtherDraft(link));
  // Another draft on the same host is turned away, but a page on another host, as for signing in,
  // isn't.
  EXPECT_TRUE(Shown->IsOtherDraft(link.resolved(QUrl("/mail/deeplink/compose/another"))));
  EXPECT_FALSE(Shown->IsOtherDraft(QUrl("https://login.example/")));
  Shown->OnNavigationFailed("gone");
  EXPECT_FALSE(WaitFor(showing));
  EXPECT_EQ(share->Errors, QStringList(Res::Get("ExportTarget.Outlook.NotSent")));
  EXPECT_EQ(Mail.Drafts.size(), 1) << "the message says that it lies in the mailbox";
}

TEST_F(Drafts, AUniverseDecidesBeforeTheSettings) {
  const OutlookO365ExportTarget target;
  EXPECT_TRUE(target.IsActive(nullptr));
  EXPECT_TRUE(target.IsActive(Project->Get()));
  // The universe is opened again after this, so that the new file is read.
  Project->Write("_meta.json", R"({"outlook": {"disabled": true}})");
  EXPECT_FALSE(target.IsActive(Project->Open()));
}

}  // namespace
}  // namespace Ivra::OutlookO365Plugin
