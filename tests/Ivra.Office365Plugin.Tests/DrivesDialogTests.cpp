/*
 * Takes the view model for picking a site and then a library or channel through its steps, against
 * a service that answers from memory. A test types with Search, Wait moves the manual clock past
 * the typing pause and on until Loading is false, and ChooseSite then fills the places. What the
 * add command adds ends up in the service's Added list. The service is registered in the global
 * Ioc before the view model is made, so that order has to stay.
 */
#include <gmock/gmock.h>

#include "Ivra.Framework/Core/Ioc.h"
#include "Ivra.Office365Plugin/Settings/SettingsDrivesViewModel.h"
#include "Support/FakeUI.h"
#include "Support/LogRecorder.h"
#include "Support/ManualClock.h"
#include "Support/Waiting.h"

namespace Ivra::Office365Plugin {
namespace {

using namespace Testing;
using testing::ElementsAre, testing::IsEmpty;

/// Two sites: one with libraries, and one of a team.
struct FakeSites final : IOneDriveForBusinessService {
  Task<bool> HasAccountConnectedAsync() override { return TaskFromResult(true); }
  Task<> ManageAsync() override { return CompletedTask(); }
  // The query is noted before it can fail, so Searches tells how often and with what text the
  // service was asked. It doesn't filter: each text but "broken" gets the whole of Found.
  Task<std::vector<Site>> GetSitesAsync(QString query) override {
    Searches << query;
    if (query == "broken") throw Exception("No network");
    co_return Found;
  }
  // Needs both entries of Found, so an address must not be searched after a test has cleared the
  // list.
  Task<Site> GetSiteByUriAsync(QUrl uri) override { co_return uri.path().contains("Team") ? Found[1] : Found[0]; }
  Task<std::vector<Drive>> GetSiteDrivesAsync(Site site) override {
    const QString url = site.WebUrl;
    // Docs2 comes first, which is neither the order of names nor that of age. Docs is also the
    // beginning of Docs2, so matching addresses by their bare text would mix up the two.
    co_return std::vector<Drive>{{.Id = "new", .Name = "Docs2", .WebUrl = url + "/Docs2", .CreatedDateTime = date(2)},
                                 {.Id = "old", .Name = "Docs", .WebUrl = url + "/Docs", .CreatedDateTime = date(1)}};
  }
  Task<Folders> GetTeamsChannelFoldersAsync(Drive drive) override {
    // Channels lie in one library of one site only: the older one of Team.
    if (!drive.WebUrl.contains("Team") || drive.Id != "old") co_return {};
    // Given in reverse order of name; the tests expect General before Sales, so the sorting is the
    // view model's work.
    co_return Folders{channel(drive, "Sales"), channel(drive, "General")};
  }
  std::shared_ptr<ICloudUniverseSource> AddDriveSource(const Site& site, const Drive& drive) override {
    Added << site.DisplayName + '/' + drive.Name;
    // The separator tells the tests which way was taken: "Fair/Docs2" is a library, "Team#General"
    // a channel.
    return nullptr;
  }
  std::shared_ptr<ICloudUniverseSource> AddTeamsChannelSource(const Site& site,
                                                              const IvraCloudFolder& folder) override {
    Added << site.DisplayName + '#' + folder.Name();
    return nullptr;
  }

  static QDateTime date(int day) { return {QDate(2024, 1, day), QTime(0, 0), Qt::UTC}; }
  static std::shared_ptr<IvraCloudFolder> channel(const Drive& drive, const QString& name) {
    return IvraCloudFolder::Create(
        {.Id = name, .Name = name, .WebUrl = drive.WebUrl + '/' + name, .Type = CloudStoreItemType::Folder}, nullptr);
  }

  std::vector<Site> Found{{.Id = "1", .DisplayName = "Fair", .WebUrl = "https://x.example/sites/Fair"},
                          {.Id = "2", .DisplayName = "Team", .WebUrl = "https://x.example/sites/Team"}};
  QStringList Searches, Added;
};

struct DrivesDialog : testing::Test {
  DrivesDialog() {
    Ioc::Instance().RegisterInstance<IOneDriveForBusinessService>(Service);
    FakeUI::Install();
    View = MakeShared<SettingsDrivesViewModel>();
  }
  void Wait() {
    Time.Advance(1s);
    WaitUntil([this] { return !View->Loading(); });
  }
  template <class List>
  static QStringList Names(const List& list) {
    // Names are read as Qt properties, so the same helper serves sites and places.
    QStringList names;
    for (int i = 0; i < list.Count(); ++i) names << list.Get(i)->property("name").toString();
    return names;
  }
  const Framework::UI::ViewModelListModel& List(const char* name) const {
    // The name must be that of a property holding a list model; for another one value() gives
    // null, which is dereferenced here.
    return *View->property(name).value<Framework::UI::ViewModelListModel*>();
  }
  QString Chosen() const { return View->Place() ? View->Place()->Name() : QString(); }

  ManualClock Time;
  LogRecorder Log;
  std::shared_ptr<FakeSites> Service = std::make_shared<FakeSites>();
  std::shared_ptr<SettingsDrivesViewModel> View;
};

TEST_F(DrivesDialog, SearchesOnceTypingRestsAndKeepsWhatALongerTextMayMean) {
  // The clock stands still between the two texts, so only the last may reach the service.
  for (const char* typed : {"f", "fa"}) View->Search(typed);
  Wait();
  EXPECT_THAT(Service->Searches, ElementsAre("fa"));
  EXPECT_THAT(Names(List("sites")), ElementsAre("Fair", "Team"));
  // There is no Wait here on purpose: "fair" goes on from "fa", so the sites found so far stay
  // until a new answer comes, even Team.
  View->Search("fair");
  EXPECT_EQ(List("sites").Count(), 2);
  // "x" doesn't continue the text before it, so the old sites go at once, before the service is
  // asked.
  View->Search("x");
  EXPECT_EQ(List("sites").Count(), 0);
  // Emptied while the search for "x" still waits for the clock, so that search is the one that
  // finds nothing.
  Service->Found.clear();
  Wait();
  EXPECT_TRUE(View->HasFoundNothing());
  View->Search("broken");
  Wait();
  EXPECT_NE(View->Failure(), "") << "which is not the same as nothing";
}

TEST_F(DrivesDialog, OffersTheLibrariesOfASiteAndTheChannelsOfATeam) {
  View->Search("a");
  Wait();
  View->ChooseSite(qobject_cast<SiteViewModel*>(List("sites").Get(0)));
  Wait();
  EXPECT_THAT(Names(List("places")), ElementsAre("Docs2", "Docs"));
  // The first place is chosen without the user doing anything.
  EXPECT_EQ(Chosen(), "Docs2");
  View->AddCommand()->Execute();
  View->Search("a");
  Wait();
  View->ChooseSite(qobject_cast<SiteViewModel*>(List("sites").Get(1)));
  Wait();
  // Only the channels are offered here, not the two libraries that the service gives for this site
  // as well.
  EXPECT_THAT(Names(List("places")), ElementsAre("General", "Sales"));
  View->AddCommand()->Execute();
  // Nothing is handed back by Execute here to wait for, so the count of additions tells when both
  // are through.
  WaitUntil([&] { return Service->Added.size() == 2; });
  EXPECT_THAT(Service->Added, ElementsAre("Fair/Docs2", "Team#General"));
}

TEST_F(DrivesDialog, AnAddressChoosesWhatLiesThere) {
  // A file deep inside picks its library, Docs2 isn't taken for Docs, and "docs" in small letters
  // still finds the channel below Docs. A bare site or an unknown folder of a team chooses
  // nothing.
  const struct {
    const char* Address;
    const char* Chosen;
  } cases[] = {{"https://x.example/sites/Fair/Docs/a/b.png", "Docs"},
               {"https://x.example/sites/Fair/Docs2", "Docs2"},
               {"https://x.example/sites/Fair", ""},
               {"https://x.example/sites/Team/docs/Sales/x", "Sales"},
               {"https://x.example/sites/Team/Docs/Other", ""}};
  for (const auto& [address, chosen] : cases) {
    // One view model serves all the cases, so a new address must also drop the last choice: after
    // Docs2 the bare site has to give an empty one.
    View->Search(address);
    Wait();
    EXPECT_EQ(Chosen(), chosen) << address;
  }
}

}  // namespace
}  // namespace Ivra::Office365Plugin
