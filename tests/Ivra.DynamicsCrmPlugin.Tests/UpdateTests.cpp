#include <gmock/gmock.h>

#include "Ivra.Core/Metadata/ProjectDataKeys.h"
#include "Ivra.DynamicsCrmPlugin/ContactForm/CrmContactFormPlugin.h"
#include "Ivra.DynamicsCrmPlugin/ContactForm/CrmContactFormViewModel.h"
#include "Ivra.DynamicsCrmPlugin/Export/DynamicsCrmExportViewModel.h"
#include "Ivra.DynamicsCrmPlugin/Service/DynamicsCrmHelper.h"
#include "Ivra.DynamicsCrmPlugin/Service/ProjectAttributes.h"
#include "Ivra.Framework/Core/Json/JsonText.h"
#include "Ivra.Framework/Services/Res.h"
#include "Ivra.Framework/Storage/Disk/Disk.h"
#include "Support/Cloud/CrmServer.h"
#include "Support/FakeUI.h"
#include "Support/LogRecorder.h"
#include "Support/Matchers.h"
#include "Support/Project/FakeExport.h"
#include "Support/Project/ServedProject.h"

namespace Ivra::DynamicsCrmPlugin {
namespace {

using namespace Testing;
using enum DynamicsCrmServiceResultsType;
using testing::Contains, testing::ElementsAre, testing::IsEmpty;
namespace Keys = Core::ProjectDataKeys;

/// A project whose universe names the CRM "Contoso", with a contact and a budget.
struct Update : testing::Test {
  Update() {
    Org.WriteSettings(Directory.Settings());
    Org.Install();
    Project.emplace();
    Name(Contoso.Address(), Contoso.ApiAddress());
    Helper = NewHelper();
    MutableData().SetValue(Keys::FirstName, "Ada");
    MutableData().SetValue(Keys::LastName, "Byron");
    MutableData().SetValue(Keys::Email, "ada@example.org");
    MutableData().SetValue(Keys::Budget, "1250.50");
  }

  void Name(const QString& server, const QString& organization) const {
    Project->Write("_meta.json", PrintJson(JsonObject{{"dynamicsCrm", JsonObject{{"serverAddress", server},
                                                                                 {"organizationUri", organization}}}}));
    Project->Open();
  }
  Core::MetadataContainer& MutableData() const { return Project->Get()->Data(); }
  static std::shared_ptr<DynamicsCrmHelper> NewHelper() {
    return std::make_shared<DynamicsCrmHelper>(Resolve<IMicrosoftAccountsService>(),
                                               Resolve<Platform::INetworkStatus>());
  }
  ContactUpdateResult Export(std::vector<FilePath> files = {}) const {
    return WaitFor(Helper->UpdateContactAsync(Project->Get(), std::move(files), {}, {}));
  }

  Tenant Org;
  CrmDirectory Directory{Org};
  CrmServer& Contoso = Directory.Add("Contoso");
  std::shared_ptr<FakeUI> User = FakeUI::Install();
  LogRecorder Log;
  std::optional<ServedProject> Project;
  std::shared_ptr<DynamicsCrmHelper> Helper;
};

TEST_F(Update, ANewContactGetsEverythingAndASecondExportChangesBoth) {
  const FilePath plan = Project->Write("../_plan.txt", "Plan \xC3\xA9");
  const ContactUpdateResult first = Export({plan});
  EXPECT_EQ(first.Result, OperationSucceeded) << first.Details.toStdString();
  const CrmRecord contact = Contoso.RecordsOf("contact").at(0), opportunity = Contoso.RecordsOf("opportunity").at(0);
  EXPECT_EQ(contact["emailaddress1"], "ada@example.org");
  EXPECT_EQ(opportunity["budgetamount"], "1250.50");
  EXPECT_EQ(opportunity["parentcontactid"], contact.Id);
  EXPECT_EQ(opportunity["name"], Res::Format("CrmHelper.MeetingName", QString("Ada Byron")));
  EXPECT_EQ(first.OpportunityUri,
            QUrl(Contoso.Address() + "/main.aspx?etn=opportunity&id=" + opportunity.Id + "&pagetype=entityrecord"));
  const CrmRecord note = Contoso.RecordsOf("annotation").at(0);
  EXPECT_EQ(QByteArray::fromBase64(note["documentbody"].toLatin1()), "Plan \xC3\xA9");
  EXPECT_EQ(note["subject"] + '|' + note["filename"] + '|' + note["mimetype"], "plan|_plan.txt|text/plain");
  EXPECT_EQ(note["objectid"], opportunity.Id);

  MutableData().SetValue(Keys::Email, "countess@example.org");
  EXPECT_EQ(Export().Result, OperationSucceeded);
  ASSERT_EQ(Contoso.RecordsOf("contact").size(), 1);
  EXPECT_EQ(Contoso.RecordsOf("contact")[0]["emailaddress1"], "countess@example.org");
  EXPECT_EQ(Contoso.RecordsOf("opportunity").size(), 1);
  EXPECT_FALSE(Log.Contains("Byron") || Log.Contains("countess") || Log.Contains("access-"));
}

TEST_F(Update, AnAttributeThatTheCrmDoesNotKnowStopsNoMeeting) {
  const QByteArray mapping = R"({"Mapping": [{"CrmAttributeKey": "emailaddress1", "ValueKey": "email"},
                                             {"CrmAttributeKey": "company", "ValueKey": "organization"},
                                             {"CrmAttributeKey": "colour", "ValueKey": "email"}]})";
  const Json mapped = Framework::ParseJson(mapping)["Mapping"];
  const JsonObject universe{
      {"dynamicsCrm", JsonObject{{"serverAddress", Contoso.Address()}, {"organizationUri", Contoso.ApiAddress()}}},
      {"crmExportConfig", JsonObject{{"ContactMapping", mapped}, {"OpportunityMapping", mapped}}}};
  Project->Write("_meta.json", PrintJson(universe));
  Project->Open();
  MutableData().SetValue(Keys::FirstName, "Ada");
  MutableData().SetValue(Keys::LastName, "Byron");
  MutableData().SetValue(Keys::Email, "ada@example.org");
  MutableData().SetValue(Keys::Organization, "Engines");

  const FilePath plan = Project->Write("../plan.txt", "Plan");
  Contoso.Add("contact", {{"firstname", "Ada"},
                          {"lastname", "Byron"},
                          {"fullname", "Ada Byron"},
                          {"emailaddress1", "Ada@Example.org"},
                          {"company", "Looms"}});
  const ContactUpdateResult result = Export({plan});
  EXPECT_EQ(result.Result, OperationSucceeded) << result.Details.toStdString();
  EXPECT_EQ(Contoso.RecordsOf("contact").at(0)["emailaddress1"], "ada@example.org");
  EXPECT_EQ(Contoso.RecordsOf("contact").at(0)["company"], "Engines");
  EXPECT_EQ(Contoso.RecordsOf("opportunity").size(), 1);
  EXPECT_EQ(Contoso.RecordsOf("annotation").size(), 1);
  EXPECT_THAT(result.Details, Says(Res::Format("CrmHelper.NotSent", QString("colour, emailaddress1"))));

  MutableData().SetValue(Keys::FirstName, "Anne");
  EXPECT_EQ(Export().Result, OperationSucceeded);
  ASSERT_EQ(Contoso.RecordsOf("contact").size(), 2);
  EXPECT_EQ(Contoso.RecordsOf("contact")[1]["emailaddress1"], "ada@example.org") << "it alone is no trouble";

  MutableData().SetValue(Keys::FirstName, "Lord");
  Contoso.Calls.clear();
  Contoso.Spoil("Update contact", {.Status = 0});
  const ContactUpdateResult cut = Export();
  EXPECT_EQ(cut.Details, Res::Get("Crm.NoAnswer"));
  EXPECT_EQ(Contoso.Calls.count("Update contact"), 1) << "a silent CRM would keep its user waiting for each value";
}

TEST_F(Update, NamesakesKeepWhatIsKnownOfThem) {
  const auto add = [this](const char* email) {
    return Contoso.Add("contact", {{"firstname", "Ada"}, {"lastname", "Byron"}, {"emailaddress1", email}});
  };
  const auto ownerOfLatest = [this] { return Contoso.RecordsOf("opportunity").back()["parentcontactid"]; };
  const QString other = add("byron@example.org");
  EXPECT_EQ(Export().Result, OperationSucceeded);
  EXPECT_EQ(Contoso.RecordsOf("contact").size(), 2);
  EXPECT_EQ(Contoso.RecordsOf("contact")[0]["emailaddress1"], "byron@example.org");

  const QString unknown = add("");
  const struct {
    const char* Why;
    const char* Email;
    QString Owner;
  } cases[] = {
      {"known by the email, in any letter case", "Byron@Example.org", other},
      {"a newcomer may be whoever has no email", "new@example.org", unknown},
      {"without an email, the name decides", "", other},
  };
  for (const auto& c : cases) {
    MutableData().Remove(Keys::DynamicsCrmOpportunity);
    MutableData().SetValue(Keys::Email, c.Email);
    EXPECT_EQ(Export().Result, OperationSucceeded);
    EXPECT_EQ(ownerOfLatest(), c.Owner) << c.Why;
  }
  EXPECT_EQ(Contoso.RecordsOf("contact").size(), 3);
}

TEST_F(Update, ACompanyThatANewContactCannotHaveIsNamedUnlessItGoesElsewhere) {
  MutableData().SetValue(Keys::Organization, "Engines");
  EXPECT_EQ(Export().Details, Res::Format("CrmHelper.NotSent", Res::Get("CrmForm.Organization")));

  Project->Write("_meta.json",
                 PrintJson(JsonObject{{"dynamicsCrm", JsonObject{{"serverAddress", Contoso.Address()},
                                                                 {"organizationUri", Contoso.ApiAddress()}}},
                                      {"crmExportConfig", Framework::ParseJson(R"({"OpportunityMapping": [
                                       {"CrmAttributeKey": "description", "ValueKey": "organization"}]})")}}));
  Project->Open();
  MutableData().SetValue(Keys::FirstName, "Bo");
  MutableData().SetValue(Keys::LastName, "Peep");
  MutableData().SetValue(Keys::Organization, "Sheep");
  EXPECT_EQ(Export().Details, "");
  EXPECT_EQ(Contoso.RecordsOf("opportunity").back()["description"], "Sheep");
}

TEST_F(Update, AnOpportunityThatDoesNotFitGivesANewOne) {
  const QString bo = Contoso.Add("contact", {{"firstname", "Bo"}, {"lastname", "Peep"}, {"fullname", "Bo Peep"}});
  const struct {
    const char* Why;
    QString Stored;
  } cases[] = {
      {"another contact's", Contoso.Add("opportunity", {{"parentcontactid", {"EntityReference", bo, "contact"}}})},
      {"nobody's", Contoso.Add("opportunity", {{"name", "Lost"}})},
      {"gone", QUuid::createUuid().toString(QUuid::WithoutBraces)},
      {"no id", "soon"},
  };
  size_t count = Contoso.RecordsOf("opportunity").size();
  for (const auto& c : cases) {
    MutableData().SetValue(Keys::DynamicsCrmOpportunity, c.Stored);
    EXPECT_EQ(Export().Result, OperationSucceeded) << c.Why;
    const auto all = Contoso.RecordsOf("opportunity");
    EXPECT_EQ(all.size(), ++count) << c.Why;
    EXPECT_EQ(MutableData().GetValue(Keys::DynamicsCrmOpportunity, ""), all.back().Id) << c.Why;
  }
}

TEST_F(Update, NoFailureMakesASecondRecord) {
  const struct {
    const char* Call;
    HttpResponse Answer;
    bool IsDone;
    const char* Says;
  } cases[] = {
      {"RetrieveMultiple contact", {.Status = 429}, false, "Crm.Busy"},
      {"RetrieveMultiple contact", {.Body = "<html>Sign in</html>"}, false, "Crm.NotTheCrm"},
      {"Create contact", {.Status = 503}, false, "Crm.Busy"},
      {"Create contact", {.Body = "<x/>"}, true, "Crm.NotTheCrm"},
      {"Create opportunity", {.Status = 0}, true, "Crm.NoAnswer"},
  };
  for (const auto& c : cases) {
    Contoso.Spoil(c.Call, c.Answer, c.IsDone);
    const ContactUpdateResult failed = Export();
    EXPECT_EQ(failed.Result, OperationFailed);
    EXPECT_EQ(failed.Details, Res::Get(c.Says)) << c.Call;
  }
  EXPECT_EQ(Export().Result, OperationSucceeded);
  EXPECT_EQ(Contoso.RecordsOf("contact").size(), 1);
  EXPECT_EQ(Contoso.RecordsOf("opportunity").size(), 1);
}

TEST_F(Update, AFailedNoteIsNamedAndTheOthersArrive) {
  const FilePath large = Project->Write("../large.bin", QByteArray(5000, 'x')),
                 small = Project->Write("../small.txt", "x");
  Contoso.LargestNote = 3000;
  const ContactUpdateResult result = Export({large, small});
  EXPECT_EQ(result.Result, OperationFailed);
  EXPECT_THAT(result.Details, Says("large.bin"));
  EXPECT_THAT(result.Details, testing::Not(Says("small.txt")));
  EXPECT_EQ(Contoso.RecordsOf("annotation").size(), 1);
  EXPECT_FALSE(MutableData().GetValue(Keys::DynamicsCrmOpportunity, "").isEmpty());
}

TEST_F(Update, TokensAreRenewedAndGoOnlyToTheirCrm) {
  EXPECT_EQ(Export().Result, OperationSucceeded);
  Contoso.ExpireTokens();
  EXPECT_EQ(Export().Result, OperationSucceeded);

  HttpServer thief;
  thief.Route("/*", HttpResponse());
  const QString elsewhere = thief.Address("").toString().replace("127.0.0.1", "localhost");
  Name(Contoso.Address(), elsewhere);
  Helper = NewHelper();
  MutableData().SetValue(Keys::FirstName, "Ada");
  MutableData().SetValue(Keys::LastName, "Byron");
  const ContactUpdateResult refused = Export();
  EXPECT_EQ(refused.Result, OperationFailed);
  EXPECT_THAT(refused.Details, Says(elsewhere));
  EXPECT_THAT(thief.Requests(), IsEmpty());
}

TEST_F(Update, EveryOtherWayEndsInAResult) {
  MutableData().Remove(Keys::FirstName);
  EXPECT_EQ(Export().Result, MissingCrmData);
  MutableData().SetValue(Keys::FirstName, "Ada");

  Org.Login.Behaviour = Authority::User::Declines;
  EXPECT_EQ(Export().Result, AccessTokenMissing);
  Org.Login.Behaviour = Authority::User::SignsIn;
  EXPECT_THAT(Contoso.Calls, IsEmpty());

  const HttpResponse never{.Body = "late", .SendOnly = 0, .Afterwards = HttpResponse::Then::Stall};
  const auto start = [&](std::stop_token token) {
    Contoso.Spoil("RetrieveMultiple contact", never);
    const qsizetype before = Contoso.Calls.size();
    const auto run = Helper->UpdateContactAsync(Project->Get(), {}, {}, std::move(token));
    WaitUntil([&] { return Contoso.Calls.size() > before; });
    return run;
  };
  std::stop_source byUser;
  const auto cancelled = start(byUser.get_token());
  byUser.request_stop();
  EXPECT_EQ(WaitFor(cancelled).Result, OperationCancelled);
  const auto cut = start({});
  Org.Network->SetOnline(false);
  EXPECT_EQ(WaitFor(cut).Result, OperationFailed);
  EXPECT_EQ(Export().Details, Res::Get("Crm.NoNetwork"));
}

TEST_F(Update, AnExportEndsWhenItsUserHasSeenHowItWent) {
  Ioc::Instance().RegisterInstance(Helper);
  const struct {
    const char* Why;
    std::optional<DataPackage> Package;
    DynamicsCrmServiceResultsType Result;
  } cases[] = {
      {"nothing to export", {}, OperationSucceeded},
      {"files that cannot be made",
       DataPackage{.GetStorageItemsAsync =
                       [](const UIProgress&) {
                         return FailedTask<std::vector<FilePath>>(
                             std::make_exception_ptr(Exception("The disk is full.")));
                       }},
       OperationFailed},
  };
  for (const auto& c : cases) {
    const auto share = std::make_shared<FakeExport>(ExportArgs(), Project->Get());
    share->Package = c.Package;
    const auto meeting = MakeShared<DynamicsCrmExportViewModel>(share);
    const Task<> showing = meeting->ShowAsync();
    WaitUntil([&] { return !meeting->IsLoading(); });
    EXPECT_EQ(share->Pages.size(), 1);
    EXPECT_EQ(meeting->Results(), c.Result) << c.Why;
    EXPECT_EQ(meeting->OpportunityUri().isEmpty(), c.Result != OperationSucceeded);
    EXPECT_FALSE(showing.IsDone());
    meeting->Confirm();
    WaitFor(showing);
  }
}

TEST_F(Update, AMeetingGoesOnInTheCrmThatItBeganIn) {
  CrmServer& fabrikam = Directory.Add("Fabrikam");
  Project->Write("_meta.json", "{}");
  Project->Write("../Other/_meta.json", "{}");
  Project->Write("Visitor.dynamicscrm/_meta.json", "{}");
  Project->Register<CrmContactFormPlugin>();
  const auto begin = [&](const char* name) {
    Project->Open();
    Project->Show("Visitor.dynamicscrm");
    MutableData().SetValue(Keys::FirstName, name);
    MutableData().SetValue(Keys::LastName, "Byron");
  };
  begin("Ada");
  EXPECT_EQ(Export().Result, MissingCrmData);
  const auto instances = WaitFor(Helper->DiscoverDynamicsInstancesAsync());
  Helper->SelectInstance(Project->Get(), instances.at(0));
  Helper->SetAddresses(Project->Get(), {"", ""});

  begin("Anne");  // In the same universe, and so in the same CRM.
  EXPECT_EQ(Export().Result, OperationSucceeded);
  const ProjectInfo anne = Project->Save("Anne");
  begin("Bo");
  Helper->SelectInstance(Project->Get(), instances.at(1));
  EXPECT_EQ(Export().Result, OperationSucceeded);
  EXPECT_EQ(fabrikam.RecordsOf("contact").size(), 1);

  Project->Open(anne);
  EXPECT_EQ(Export().Result, OperationSucceeded);
  EXPECT_EQ(Contoso.RecordsOf("opportunity").size(), 1);
  EXPECT_EQ(fabrikam.RecordsOf("contact").size(), 1);

  Project->Close();
  Project->App().OpenNewProject(WaitFor(Project->App().TryFindUniverseInfoAsync("Local//Other")));
  WaitFor(Project->App().PrepareProjectAsync());
  EXPECT_TRUE(Helper->MustSelectInstance(Project->Get()));
}

TEST_F(Update, TheLastFormNamesTheCrmBeforeTheUniverse) {
  Project->Register<CrmContactFormPlugin>();
  Project->Write("A.dynamicscrm/_meta.json", R"({"dynamicsCrm": {"serverAddress": "https://a.example/"}})");
  Project->Write("B.dynamicscrm/_meta.json", R"({"dynamicsCrm": {"serverAddress": "https://b.example/"}})");
  Project->Write("C.dynamicscrm/_meta.json", "{}");
  const CrmAddresses found = Helper->AddressesFor(Project->Open());
  EXPECT_EQ(found.Server, "https://b.example");
  EXPECT_EQ(found.Organization, Contoso.ApiAddress());
}

TEST(Addresses, AreTrustedByTheirNames) {
  const struct {
    const char* Server;
    const char* Organization;
    bool BelongTogether;
  } cases[] = {
      {"https://org.crm4.dynamics.com", "https://org.crm4.dynamics.com", true},
      {"https://org.crm4.dynamics.com", "https://ORG.api.crm4.dynamics.com/x", true},
      {"https://org.crm4.dynamics.com", "https://api.org.crm4.dynamics.com", false},
      {"https://org.crm4.dynamics.com", "https://org.api.crm4.dynamics.com.evil.example", false},
      {"https://org.crm4.dynamics.com", "https://org.crm4.dynamics.com@evil.example", false},
      {"https://contoso.co.uk", "https://contoso.api.co.uk", false},  // Somebody else's domain.
      {"", "", false},
  };
  for (const auto& c : cases)
    EXPECT_EQ(BelongTogether({c.Server, c.Organization}), c.BelongTogether) << c.Server << ' ' << c.Organization;
  EXPECT_TRUE(IsSafeForTokens("http://localhost:80"));
  for (const char* unsafe :
       {"http://crm.example", "ftp://crm.example", "crm.example", "https://a@b.example", "javascript:1"})
    EXPECT_FALSE(IsSafeForTokens(unsafe)) << unsafe;
}

TEST(Amounts, AreReadInTheUsersLanguageAndNeverMultiplied) {
  const struct {
    const char* Language;
    const char* Text;
    const char* Expected;
  } cases[] = {
      {"en_US", "1250.50", "1250.50"},  {"en_US", "1,250.50", "1250.50"},
      {"de_DE", "1250.50", "1250.50"},  {"de_DE", "1250,50", "1250.50"},
      {"de_DE", "1.250,50", "1250.50"}, {"fr_FR", "1 250,50", "1250.50"},
      {"en_US", "1250,50", "1250.50"},  {"en_US", "12,345,67", nullptr},
      {"de_DE", "a lot", nullptr},      {"en_US", "99999999999999.99", "99999999999999.99"},
  };
  for (const auto& c : cases) {
    QLocale::setDefault(QLocale(c.Language));
    const auto amount = ParseAmount(c.Text);
    EXPECT_EQ(amount ? amount->ToString() : QString(), QString(c.Expected)) << c.Language << ' ' << c.Text;
  }
  QLocale::setDefault(QLocale("en_US"));
  Res::SetCurrentCulture("fr-FR");  // The universe's counts, as for all amounts that people see.
  EXPECT_EQ(ParseAmount("1,250")->ToString(), "1.250");
  EXPECT_THAT(CrmContactFormViewModel::BudgetCurrency(), Says(QStringLiteral("\u20AC")));
  Res::ResetCurrentCulture();
  QLocale::setDefault(QLocale::c());
}

TEST(ProjectValues, GoBackAsWhatTheyWere) {
  using namespace DynamicsCrmSdk;
  const auto written = [](const AttributeValue& value) {
    XmlText xml;
    value.ToXml(xml, "v", true);
    return xml.Take();
  };
  const AttributeValue values[] = {
      "text",
      true,
      5,
      Money{*Decimal::Parse(u"1250.50")},
      OptionSetValue{3},
      EntityReference{.Id = QUuid::createUuid(), .LogicalName = "account", .Name = "Contoso"},
      QUuid::createUuid()};
  for (const AttributeValue& value : values) {
    Core::MetadataContainer data;
    data.SetValue("x", ToProjectValue(value));
    EXPECT_EQ(written(FromProjectValue(data.GetValue<Json>("x"), "string")),
              written(value).replace("<a:Name i:nil='true' />", "<a:Name></a:Name>"));
  }
  const auto retyped = [&](const AttributeValue& value, const char* text) {
    JsonObject stored = *ToProjectValue(value).AsObject();
    stored.Set("value", text);
    return written(FromProjectValue(stored, "string"));
  };
  EXPECT_EQ(retyped(values[3], "1300,50"), "<v i:type='a:Money'><a:Value>1300.50</a:Value></v>");
  EXPECT_EQ(retyped(values[4], "none"), "<v i:type='c:string'>none</v>");
  EXPECT_EQ(retyped(values[5], "Fabrikam"), "<v i:type='c:string'>Fabrikam</v>");
  EXPECT_EQ(written(FromProjectValue(Json(33612345678), "string")), "<v i:type='c:string'>33612345678</v>");
  EXPECT_EQ(written(FromProjectValue(Json(2.5), "string")), "<v i:type='c:string'>2.5</v>");
  EXPECT_EQ(written(FromProjectValue(Json(2.5), "Money")), "<v i:type='a:Money'><a:Value>2.5</a:Value></v>");
  EXPECT_EQ(written(FromProjectValue(Json("a lot"), "money")), "<v i:type='c:string'>a lot</v>");
}

}  // namespace
}  // namespace Ivra::DynamicsCrmPlugin
