#include <gmock/gmock.h>

#include "Ivra.Core/Metadata/ProjectDataKeys.h"
#include "Ivra.DynamicsCrmPlugin/ContactForm/CrmContactFormPlugin.h"
#include "Ivra.DynamicsCrmPlugin/ContactForm/CrmContactFormViewModel.h"
#include "Ivra.DynamicsCrmPlugin/CrmSearch/CrmSearchPlugin.h"
#include "Ivra.DynamicsCrmPlugin/CrmSearch/CrmSearchViewModel.h"
#include "Ivra.Framework/Services/Res.h"
#include "Ivra.Sdk/Settings/Settings.h"
#include "Support/Board/ServedBoard.h"
#include "Support/Cloud/CrmServer.h"
#include "Support/LogRecorder.h"
#include "Support/Matchers.h"
#include "Support/UI/HeldText.h"

namespace Ivra::DynamicsCrmPlugin {
namespace {

using namespace Testing;
using testing::ElementsAre, testing::IsEmpty;
namespace Keys = Core::ProjectDataKeys;

/// Ada has two CRMs, and in one of them two leads.
struct CrmItems : testing::Test {
  CrmItems() {
    Org.WriteSettings(Directory.Settings());
    Org.Install();
    Ioc::Instance().Register<DynamicsCrmHelper>();
    Contoso.Add("lead", {{"fullname", "Grace Hopper"},
                         {"firstname", "Grace"},
                         {"lastname", "Hopper"},
                         {"emailaddress1", "grace@example.org"},
                         {"mobilephone", "555 0100"}});
    Contoso.Add("lead", {{"fullname", "Grant Wood"}, {"firstname", "Grant"}, {"lastname", "Wood"}});
    Open();
  }
  void Open() {
    Board.emplace();
    Board->Project.Register<CrmSearchPlugin>();
    Board->Project.Register<CrmContactFormPlugin>();
    Board->Project.Write("Customer.crmsearch/_meta.json", "{}");
    Board->Project.Write("Visitor.dynamicscrm/_meta.json", "{}");
  }
  static void SignIn() {
    WaitFor(Resolve<IMicrosoftAccountsService>()->RequestAccessTokenAsync(
        {.Scope = "User.Read", .Resource = "http://127.0.0.1"}));
  }

  CrmSearchViewModel& ShowSearch(double angle = 0) {
    const UI::BoardItem& item = Board->Show("Customer.crmsearch", {{640, 400}, {900, 600}, angle});
    return dynamic_cast<CrmSearchViewModel&>(*item.Instance().ExtensionView());
  }
  CrmSearchViewModel& ShowSearchIn(const char* crm) {
    SignIn();
    CrmSearchViewModel& search = ShowSearch();
    WaitUntil([&] { return search.MustSelectInstance(); });
    Board->Hands.Tap(Res::Get("CrmSearch.SelectInstance"));
    Board->Hands.Tap(crm);
    Board->Hands.SavePicture("crm-instances");
    Board->Hands.Tap(Res::Get("CrmSearch.ValidateInstance"));
    WaitUntil([&] { return search.HasInstance(); });
    return search;
  }
  void Find(CrmSearchViewModel& search, const QString& text) {
    Board->Hands.Type(text);
    Board->Clock.Advance(CrmSearchViewModel::SearchDelay);
    WaitUntil([&] { return !search.LoadingLead(); });
    Board->Rest();  // The results have their places only then, and a tap would miss them.
  }
  /// After a new start, nobody remembers what isn't stored.
  CrmSearchViewModel& Reopen() {
    Board->Project.SaveAndReopen();
    Board->ShowAnew();
    auto& shown = dynamic_cast<CrmSearchViewModel&>(*(*Board)->AllItems().at(0)->Instance().ExtensionView());
    WaitUntil([&] { return shown.LeadSectionEnabled() && !shown.LoadingLead(); });
    return shown;
  }
  QString Value(const char* key) { return Board->Project->Data().GetValue(key, ""); }

  Tenant Org;
  CrmDirectory Directory{Org};
  CrmServer& Contoso = Directory.Add("Contoso");
  CrmServer& Fabrikam = Directory.Add("Fabrikam");
  LogRecorder Log;
  std::optional<ServedBoard> Board;
};

TEST_F(CrmItems, ALeadIsFoundWhileTypingAndReplacedWithAllThatItBrought) {
  CrmSearchViewModel& search = ShowSearchIn("Contoso");
  Board->Hands.Tap(search.SearchLabel());
  Contoso.Calls.clear();
  for (const char letter : std::string("gra")) {
    Board->Hands.Type(QChar(letter));
    Board->Clock.Advance(100ms);
  }
  Find(search, "c");
  EXPECT_THAT(Contoso.Calls, ElementsAre("RetrieveMultiple lead")) << "only the last key asks";
  Board->Hands.SavePicture("crm-suggestions");
  Board->Hands.Tap("Grace Hopper");
  EXPECT_EQ(search.Lead()->Title, "Grace Hopper");
  EXPECT_EQ(search.Lead()->Initials(), "GH");
  EXPECT_EQ(Value(Keys::Email), "grace@example.org");
  EXPECT_EQ(Value(Keys::PhoneNumber), "555 0100");
  Board->Rest();
  Board->Hands.SavePicture("crm-lead");

  Board->Hands.Tap(Res::Get("CrmSearch.ChangeLead"));
  EXPECT_EQ(Value(Keys::Email), "");
  Find(search, "grant, xyz");
  Board->Hands.Tap("Grant Wood");
  EXPECT_EQ(Value(Keys::FirstName), "Grant");
  EXPECT_EQ(Value(Keys::Email), "");
}

TEST_F(CrmItems, ATapOnALeadCountsAlsoWhileAWordIsBeingConverted) {
  CrmSearchViewModel& search = ShowSearchIn("Contoso");
  Board->Hands.Tap(search.SearchLabel());
  Find(search, "gr");
  const auto rest = HoldBack("a");
  Board->Hands.Tap("Grant Wood");
  ASSERT_TRUE(search.Lead());
  EXPECT_EQ(search.Lead()->Title, "Grant Wood");
}

TEST_F(CrmItems, AfterANewStartTheLeadComesBackAlsoOfflineAndItsValuesCanStillGo) {
  CrmSearchViewModel& search = ShowSearchIn("Contoso");
  Board->Hands.Tap(search.SearchLabel());
  Find(search, "grace");
  Board->Hands.Tap("Grace Hopper");
  EXPECT_EQ(Reopen().Lead()->Title, "Grace Hopper");
  EXPECT_FALSE(Board->Project->ModifiedSinceLastSave());

  Contoso.Spoil("Retrieve lead", {.Status = 503});
  CrmSearchViewModel& offline = Reopen();
  ASSERT_TRUE(offline.Lead());
  EXPECT_EQ(offline.Lead()->Title, "Grace Hopper");
  EXPECT_EQ(offline.InformationText(), Res::Get("Crm.Busy"));
  EXPECT_EQ(Value(Keys::Email), "grace@example.org");
  Board->Hands.SavePicture("crm-offline");
  Board->Hands.Tap(Res::Get("CrmSearch.ChangeLead"));
  EXPECT_EQ(Value(Keys::Email), "");
  EXPECT_EQ(Value(Keys::FirstName), "");
}

TEST_F(CrmItems, WhatIsTypedOutlivesTheCustomersRecordAndNeverMeetsAnotherCustomer) {
  CrmSearchViewModel& search = ShowSearchIn("Contoso");
  Board->Hands.Tap(search.SearchLabel());
  Find(search, "grace");
  Board->Hands.Tap("Grace Hopper");
  Board->Project->Data().SetValue(Keys::Email, "new@example.org");
  Board->Project->Data().SetValue(Keys::Organization, "Harbour Tours");  // Her record has none.

  CrmSearchViewModel& shown = Reopen();
  EXPECT_EQ(Value(Keys::Email), "new@example.org");
  const auto choose = [&](const char* word, const char* name) {
    Board->Hands.Tap(Res::Get("CrmSearch.ChangeLead"));
    EXPECT_EQ(Value(Keys::PhoneNumber), "") << "nobody has typed it";
    Find(shown, word);
    Board->Hands.Tap(name);
  };
  choose("grace", "Grace Hopper");
  EXPECT_EQ(Value(Keys::Email), "new@example.org");
  EXPECT_EQ(Value(Keys::Organization), "Harbour Tours");
  EXPECT_EQ(Value(Keys::PhoneNumber), "555 0100");
  choose("grant", "Grant Wood");
  EXPECT_EQ(Value(Keys::FirstName), "Grant");
  for (const char* hers : {Keys::Email, Keys::Organization, Keys::PhoneNumber}) EXPECT_EQ(Value(hers), "") << hers;
}

TEST_F(CrmItems, APictureOfAnItemAsksNobodyAndWritesNothing) {
  CrmSearchViewModel& search = ShowSearchIn("Contoso");
  Board->Hands.Tap(search.SearchLabel());
  Find(search, "grace");
  Board->Hands.Tap("Grace Hopper");
  Board->Project.Save();
  const auto shown = (*Board)->AllItems().at(0)->Instance().Instance();
  const auto picture =
      Core::UI::WorkspaceItemInstance::Create(Core::UI::ItemInstance::From(shown), {}, /*renderOnly=*/true);
  WaitFor(picture->PrepareAsync());
  Contoso.Calls.clear();
  const auto drawn = MakeShared<CrmSearchViewModel>();
  drawn->Initialize(picture);
  Board->Rest();
  EXPECT_EQ(drawn->Lead()->Title, "Grace Hopper");
  EXPECT_THAT(Contoso.Calls, IsEmpty());
  EXPECT_FALSE(Board->Project->ModifiedSinceLastSave());
  drawn->Cleanup();
}

TEST_F(CrmItems, OneChoiceOfTheCrmBringsAllLeadsBack) {
  const JsonObject data{{"CrmSearch", JsonObject{{"LeadId", Contoso.RecordsOf("lead")[1].Id}}}};
  const UI::BoardItem& other = Board->Show("Customer.crmsearch", {{200, 700}, {300, 200}}, data);
  ShowSearchIn("Contoso");
  const auto& follower = dynamic_cast<CrmSearchViewModel&>(*other.Instance().ExtensionView());
  WaitUntil([&] { return follower.Lead() != nullptr; });
  EXPECT_EQ(follower.Lead()->Title, "Grant Wood");
}

TEST_F(CrmItems, SaysWhyNothingWasFound) {
  CrmSearchViewModel& search = ShowSearchIn("Contoso");
  Board->Hands.Tap(search.SearchLabel());
  Find(search, "g");
  EXPECT_EQ(search.InformationText(), "");
  Find(search, "nobody");
  EXPECT_EQ(search.InformationText(), Res::Get("CrmSearch.NoResults"));
  Contoso.Spoil("RetrieveMultiple lead", {.Status = 429});
  Find(search, "x");
  EXPECT_THAT(search.InformationText(), Says(Res::Get("Crm.Busy")));
  Board->Hands.SavePicture("crm-busy");
}

TEST_F(CrmItems, TheFormIsTheProjectsContact) {
  const UI::BoardItem& first = Board->Show("Visitor.dynamicscrm", {{300, 400}, {450, 600}});
  Board->Show("Visitor.dynamicscrm", {{900, 400}, {450, 600}, 90});
  auto& form = dynamic_cast<CrmContactFormViewModel&>(*first.Instance().ExtensionView());
  Board->Hands.Tap(Res::Get("CrmForm.LastName"));
  Board->Hands.Type("Lovelace");
  EXPECT_EQ(Value(Keys::LastName), "Lovelace");
  Board->Hands.SavePicture("crm-form");

  const struct {
    const char* Why;
    const char* Typed;
    double Stored;
  } cases[] = {
      {"digits", "1250", 1250},     {"a letter", "9x9", 99},
      {"cents", "12.50", 12.5},     {"cents of another language", "12,50", 12},
      {"thousands", "1,250", 1250}, {"too much", "20000000", 10000000},
      {"nothing", "", 10000000},    {"no number", "1,2", 1},
  };
  for (const auto& c : cases) {
    Board->Hands.Tap(Res::Get("CrmForm.LastName"));
    Board->Hands.Tap(form.BudgetCurrency());
    Board->Hands.Key(Qt::Key_Backspace);
    Board->Hands.Type(c.Typed);
    EXPECT_EQ(Board->Project->Data().GetValue(Keys::Budget, 0.0), c.Stored) << c.Why;
  }
  Board->Hands.Tap(Res::Get("CrmForm.LastName"));
  WaitUntil([&] { return !Board->Hands.TryFind(Res::Get("CrmForm.OnlyDigits")); });  // The last number is back.
  Board->Project->Data().SetValue(Keys::Budget, 1250.5);
  EXPECT_EQ(form.Budget()->Text(), "1250.5");
}

TEST_F(CrmItems, AKiosksNextVisitorReadsNothingOfTheLast) {
  Resolve<ISettings>()->Set(Settings::Kiosk, true);
  const UI::BoardItem& form = Board->Show("Visitor.dynamicscrm", {{300, 400}, {450, 600}});
  Board->Hands.Tap(Res::Get("CrmForm.LastName"));
  Board->Hands.Type("Lovelace");
  EXPECT_EQ(Value(Keys::LastName), "Lovelace");
  Board->Project->RemoveFromWorkspace(form.Instance().shared_from_this());
  Board->Rest();
  EXPECT_EQ(Value(Keys::LastName), "");
}

TEST_F(CrmItems, NobodyIsAskedBeforeAnyoneSignsIn) {
  CrmSearchViewModel& search = ShowSearch(90);
  Board->Rest();
  EXPECT_FALSE(search.IsConnected());
  EXPECT_THAT(Org.Login.Redemptions, IsEmpty());
  EXPECT_EQ(Directory.Requests, 0);
  Board->Hands.SavePicture("crm-sign-in");
}

}  // namespace
}  // namespace Ivra::DynamicsCrmPlugin
