/*
 * Plays a customer meeting from the first connection to a CRM through to the export, and then
 * sends the same meeting again. The fixture fills the tenant and its CRM servers before any
 * application runs; StartAnew then starts one against them, and Put, Choose and SeeThatItArrives
 * drive it through its interface. Success is judged twice: by the message on the screen and by the
 * records that the Contoso server holds afterwards.
 */
#include "Ivra.DynamicsCrmPlugin/ContactForm/CrmContactFormViewModel.h"
#include "Ivra.Framework/Storage/Disk/Disk.h"
#include "Presenter.h"
#include "Support/Cloud/CrmServer.h"
#include "Support/Project/SourceFolder.h"

namespace Ivra::Testing {
namespace {

/// Ada has two CRMs, and meets a lead of one of them.
class CrmMeeting : public Presenter {
 protected:
  CrmMeeting() {
    Contoso.Add("lead", {{"fullname", "Grace Hopper"},
                         {"firstname", "Grace"},
                         {"lastname", "Hopper"},
                         {"emailaddress1", "grace@example.org"},
                         {"companyname", "Harbour Tours"}});
    Directory.Add("Fabrikam");
    Org.Cloud.AddFile("onedrive_settings.json", "{}", Org.Cloud.AddFolder("Apps"));
    Org.WriteSettings(Directory.Settings());
  }
  // App is inherited, so without this reset it would outlive Contoso, Directory and Org, which are
  // destroyed before the base class is.
  ~CrmMeeting() override { App.reset(); }  // Before its server.

  void StartAnew(QStringList arguments = {}) {
    App.reset();
    Org.Install();
    Start({1920, 1080}, std::move(arguments));
  }
  /// And drags the item there by its upper left corner.
  void Put(const QString& name, QPointF place) {
    // Counted before the tap, so that the wait for one more shows that the new item has come. It
    // is then taken from the end of the list.
    const qsizetype before = std::ssize(Board().AllItems());
    Tap(name);
    AwaitItems(before + 1);
    const UI::BoardItem& item = *Board().AllItems().back();
    App->Drag(item.mapToScene({8, 8}), place);
    AwaitItems(before + 1);
  }
  /// Once the export is under way.
  void SeeThatItArrives(const char* leave) {
    WaitUntil([&] { return App->TryFind("feedbackIcon") != nullptr; });
    Look(QString("crm-exported-") + leave);
    EXPECT_TRUE(App->TryFind(Res::Get("ExportTarget.ResultMessage.OperationSucceeded")));
    Choose(leave);
    // The tap that follows is meant for the board, so no popup may be left to catch it.
    WaitUntil([&] { return !App->Shell().HasOpenPopups(); });
    App->Tap(QPointF(1200, 800));  // Onto the board, which ends the typing.
  }

  // The order of these three matters: Directory is built on Org, and Contoso refers to a server
  // inside Directory. Adding Fabrikam later must therefore leave that reference valid.
  Tenant Org;
  CrmDirectory Directory{Org};
  CrmServer& Contoso = Directory.Add("Contoso");
};

TEST_F(CrmMeeting, ALeadABudgetAndADocumentArriveOnceHoweverOftenTheMeetingIsSent) {
  const FilePath shows = SourceFolder().Path, universe = shows / "Meeting";
  // The recursive copy creates the folder "Meeting" itself but not its parent.
  std::filesystem::create_directories(shows.ToString().toStdString());
  std::filesystem::copy((Samples() / "Showroom/Meet").ToString().toStdString(), universe.ToString().toStdString(),
                        std::filesystem::copy_options::recursive);
  StartAnew();
  Tap("Meeting");
  App->WaitForPage<UI::ProjectPageViewModel>();
  // Opening the universe alone must neither ask the directory or the CRM for anything nor redeem a
  // login.
  EXPECT_EQ(Directory.Requests, 0);
  EXPECT_THAT(Contoso.Calls, testing::IsEmpty());
  EXPECT_THAT(Org.Login.Redemptions, testing::IsEmpty());
  Put("Customer", {600, 60});
  Choose("CrmSearch.Connect");
  Choose("Accounts.SignIn");
  Choose("CrmSearch.SelectInstance");
  Look("crm-instances");
  Tap("Contoso");
  Choose("CrmSearch.ValidateInstance");
  Choose("CrmSearch.SearchLead");
  App->Type("gra");
  App->Find("Grace Hopper");
  Look("crm-suggestions");
  Tap("Grace Hopper");

  Put("Contact", {60, 60});
  Look("crm-form");
  EXPECT_EQ(App->Property(Res::Get("CrmForm.LastName"), "text"), "Hopper");
  Tap(DynamicsCrmPlugin::CrmContactFormViewModel::BudgetCurrency());
  App->Type("1250");
  Put("Packing list", {1540, 60});
  Choose("Menu.Label");
  Choose("Menu.Selection.Add");
  WaitUntil([] { return !Project()->Favorites().IsEmpty(); });

  Choose("CrmSearch.CreateOpportunity");
  SeeThatItArrives("Ok");
  ASSERT_EQ(Contoso.RecordsOf("contact").size(), 1);
  EXPECT_EQ(Contoso.RecordsOf("contact")[0]["emailaddress1"], "grace@example.org");
  ASSERT_EQ(Contoso.RecordsOf("opportunity").size(), 1);
  EXPECT_EQ(Contoso.RecordsOf("opportunity")[0]["budgetamount"], "1250");
  ASSERT_EQ(Contoso.RecordsOf("annotation").size(), 1);
  EXPECT_EQ(QByteArray::fromBase64(Contoso.RecordsOf("annotation")[0]["documentbody"].toLatin1()),
            Disk::ReadAll(Samples() / "Showroom/Meet/Packing list.pdf"));

  SaveAs("Hopper");
  StartAnew({(universe / "_projects/Hopper/Hopper.kova").ToString()});
  // The three are Customer, Contact and Packing list.
  AwaitItems(3);
  App->Find("leadTitle");
  OpenSideBar();
  Choose("ProjectPage.SideBar.Action.Share");
  Choose("ExportTarget.Dynamics.Name");
  SeeThatItArrives("Close");
  // The second export must find the records of the first one again instead of adding others.
  EXPECT_EQ(Contoso.RecordsOf("contact").size(), 1);
  EXPECT_EQ(Contoso.RecordsOf("opportunity").size(), 1);
}

}  // namespace
}  // namespace Ivra::Testing
