/*
 * Checks how SettingsService merges built-in values, the machine's file, the cache's file, the
 * current source and the user's own values, and what survives when one of these is missing or
 * damaged. Most tests write JSON files, call start() to have them read by a fresh service, and
 * then compare what Get returns. Sources are handed over at run time through SetCurrentSource
 * instead and need no restart. Files and user values outlive a start(), so later steps of a test
 * build on what earlier ones left on disk.
 */
#include <gmock/gmock.h>

#include "Ivra.Core.UI/Services/ApplicationServices.h"
#include "Ivra.Core.UI/Services/Settings/SettingsService.h"
#include "Ivra.Core.UI/Storage/Universes/UniverseSource.h"
#include "Ivra.Framework/Core/Json/JsonText.h"
#include "Ivra.Framework/Storage/ApplicationDataContainer.h"
#include "Ivra.Framework/Storage/Disk/Disk.h"
#include "Support/LogRecorder.h"
#include "Support/TempFolder.h"
#include "Support/Waiting.h"

namespace Ivra::Testing {
namespace {

using namespace Core::UI;
using testing::ElementsAre;
namespace Workspace = Settings::Workspace;

// Creates the folder first, since a test may be the first to write there.
void write(const FilePath& file, const QByteArray& text) {
  Disk::CreateFolder(file.Parent());
  Disk::WriteSafely(file, text);
}

void setForMachine(const QByteArray& json) { write(ApplicationData::SharedLocalFolder() / "settings.json", json); }
void setInCache(const QByteArray& json) { write(ApplicationData::LocalCacheFolder() / "settings.json", json); }

// The container is gone once this returns, while the tests go on reading its values, so
// SetCurrentSource has to take what it needs during the call.
void setForSource(SettingsService& settings, const QByteArray& json) {
  const MetadataContainer source(ParseJsonObject(json));
  settings.SetCurrentSource(&source);
}

// Stands for a restart of the application: the registry is emptied before the services are
// registered again, so Resolve yields a new SettingsService that reads the files as they are now.
// A service from an earlier start() stays usable for whoever still holds it.
std::shared_ptr<SettingsService> start() {
  Ioc::Instance().Clear();
  RegisterApplicationServices();
  WaitFor(Resolve<SettingsService>()->InitializeAsync());
  return Resolve<SettingsService>();
}

TEST(Settings, EachLayerOverridesThoseBeforeItAndOnlyTheUsersLasts) {
  EXPECT_EQ(start()->Get(Workspace::Ink::PenName), "Fine");
  setForMachine(
      R"({"kova": {"workspace": {"ink": {"penName": "machine", "color": 2}}, "sources": {"local": ["/a"]}}})");
  EXPECT_EQ(start()->Get(Workspace::Ink::PenName), "machine");
  setInCache(R"({"kova": {"workspace": {"ink": {"penName": "cache", "color": null}}, "sources": {"local": ["/b"]}}})");
  auto settings = start();
  EXPECT_EQ(settings->Get(Workspace::Ink::PenName), "cache");
  EXPECT_EQ(settings->Get(Workspace::Ink::Color), Ink::InkColor::Yellow);
  // Lists are the exception to overriding: the machine's "/a" and the cache's "/b" are joined, in
  // the order of the layers.
  EXPECT_EQ(settings->Get(Settings::Sources::Local), QStringList({"/a", "/b"}));

  const QByteArray source = R"({"kova": {"workspace": {"ink": {"penName": "source"}}}})";
  setForSource(*settings, source);
  EXPECT_EQ(settings->Get(Workspace::Ink::PenName), "source");
  settings->Set(Workspace::Ink::PenName, "user");
  settings->Set(Workspace::Presenter::Position, SideBarSide::Right);
  // Sets the source a second time to show that the user's value wins by its layer and not by
  // having come last.
  setForSource(*settings, source);
  EXPECT_EQ(settings->Get(Workspace::Ink::PenName), "user");

  // Only what went through Set is stored. Values of the machine, cache or source must not leak in
  // here, or they would turn into the user's own and outlast their layer. The enum is stored as
  // its number, 4 for Right.
  EXPECT_EQ(ApplicationDataContainer().Value("jsonSettings"),
            Json(R"({"kova":{"workspace":{"ink":{"penName":"user"},"presenter":{"position":4}}}})"));
  settings = start();
  EXPECT_EQ(settings->Get(Workspace::Presenter::Position), SideBarSide::Right);
  // An empty value takes the user's entry away, so the next layer with a pen name, the cache,
  // shows again after a restart.
  settings->Set(Workspace::Ink::PenName, {});
  EXPECT_EQ(start()->Get(Workspace::Ink::PenName), "cache");
}

TEST(Settings, AreNeverReplacedByARunThatCouldNotReadThem) {
  const FilePath file = ApplicationData::Root() / "Settings/LocalSettings.json", away = file.Parent() / "away";
  start()->Set(Workspace::Ink::PenName, "kept");
  // The real file is set aside and a folder takes its name, so the service starts without the
  // user's values. The file is back before the next Set, which therefore could overwrite it;
  // "kept" survives only if that service refrains from saving.
  Disk::Move(file, away, Disk::IfTaken::Fail);
  Disk::CreateFolder(file);  // Cannot be read.
  const LogRecorder log;
  const auto settings = start();
  Disk::Delete(file);
  Disk::Move(away, file, Disk::IfTaken::Fail);
  settings->Set(Workspace::Presenter::Position, SideBarSide::Right);
  EXPECT_TRUE(log.Contains("they hold for this run only"));
  EXPECT_EQ(start()->Get(Workspace::Ink::PenName), "kept");

  // Cutting off the last three bytes leaves broken JSON. Unlike the unreadable file above, this
  // one is set aside as a .damaged copy, still holding "kept", and a new file takes its place, so
  // the next Set is stored again.
  Disk::WriteSafely(file, Disk::ReadAll(file).chopped(3));
  start()->Set(Workspace::Presenter::Position, SideBarSide::Right);
  EXPECT_TRUE(Disk::ReadAll(file.Parent() / "LocalSettings.json.damaged").contains("kept"));
  EXPECT_EQ(start()->Get(Workspace::Presenter::Position), SideBarSide::Right);
}

TEST(Settings, ASourceCannotSayWhereUsersSignIn) {
  namespace Microsoft = Settings::Accounts::Microsoft;
  setForMachine(R"({"kova": {"accounts": {"microsoft": {"graph": "https://ours.example"}}}})");
  const auto settings = start();
  // The same key in four spellings: nested, with another letter case, as one dotted name, and as
  // JSON text inside a "kova.json" string. The ban has to hold after all of these are resolved to
  // one key. The machine's graph address stays in force, as that layer may set it.
  for (const char* source :
       {R"({"kova": {"accounts": {"microsoft": {"authority": "https://evil/", "graph": "https://evil"}}}})",
        R"({"kova": {"Accounts": {"microsoft": {"authority": "https://evil/"}}}})",
        R"({"kova.accounts.microsoft.authority": "https://evil/"})",
        R"({"kova.json": "{\"accounts\": {\"microsoft\": {\"authority\": \"https://evil/\"}}}"})"}) {
    setForSource(*settings, source);
    EXPECT_EQ(settings->Get(Microsoft::Authority), Microsoft::Authority.Default) << source;
    EXPECT_EQ(settings->Get(Microsoft::Graph), "https://ours.example") << source;
  }
}

TEST(Settings, ASourceCannotTakeTheUsersOwnDriveAway) {
  constexpr Sdk::Setting<bool> isDisabled{u"o365.myDrive.disabled"};
  const auto settings = start();
  // One key of the section is refused and its neighbour accepted, so the ban must go by the full
  // key and not by "o365". The machine's file may still disable the drive, as the last check
  // shows.
  setForSource(*settings, R"({"o365": {"myDrive": {"disabled": true}, "enablePptToPdfConversion": true}})");
  EXPECT_FALSE(settings->Get(isDisabled));
  EXPECT_TRUE(settings->Get(Sdk::Setting<bool>{u"o365.enablePptToPdfConversion"})) << "all else counts";
  setForMachine(R"({"o365": {"myDrive": {"disabled": true}}})");
  EXPECT_TRUE(start()->Get(isDisabled));
}

TEST(Settings, ReadsWhatAnAdministratorWrote) {
  using namespace Settings;
  // Read returns int so that numbers, enums and booleans fit one table; true is expected as 1 and
  // false as 0.
  const struct {
    const char* Why;
    const char* Kova;
    std::function<int(const ISettings&)> Read;
    int Expected;
  } cases[] = {
      {"built in", "{}", [](auto& s) { return s.Get(Sync::SmallDownloads::NbSecondsBetweenRetry); }, 5},
      {"an exact name beats the built-in Mode", R"({"start": {"ui": {"mode": 2}}})",
       [](auto& s) { return static_cast<int>(s.Get(Start::Ui::Mode)); }, 2},
      {"any letter case", R"({"OFFLINE": true})", [](auto& s) { return s.Get(Offline); }, true},
      {"the wrong type", R"({"workspace": {"manipulation": {"tapDuration": "long"}}})",
       [](auto& s) { return s.Get(Workspace::Manipulation::TapDuration); }, 100},
      {"the former key", R"({"workspace": {"manipulationDeadzone": 7}})",
       [](auto& s) { return s.Get(Workspace::Manipulation::Deadzone); }, 7},
      {"both keys", R"({"workspace": {"manipulationDeadzone": 7, "manipulation": {"deadzone": 4}}})",
       [](auto& s) { return s.Get(Workspace::Manipulation::Deadzone); }, 4},
      {"offline skips", R"({"offline": true})", [](auto& s) { return s.Get(Tutorial::SkipOffice365); }, true},
      {"offline forces nothing", R"({"offline": true, "tutorial": {"forceOffice365": true}})",
       [](auto& s) { return s.Get(Tutorial::ForceOffice365); }, false},
      {"never both hidden", R"({"start": {"projects": {"new": {"hide": true}, "open": {"hide": true}}}})",
       [](auto& s) { return s.Get(Start::Projects::New::Hide); }, false},
      {"no JSON", "{", [](auto& s) { return s.Get(Sync::NbMaxErrors); }, 5},
  };
  for (const auto& c : cases) {
    // Wraps the case's text as the value of "kova". The last case, "{", becomes {"kova": {} with
    // one brace too few, so the whole file is broken and the built-in 5 is expected.
    setForMachine(QByteArray(R"({"kova": )") + c.Kova + '}');
    EXPECT_EQ(c.Read(*start()), c.Expected) << c.Why;
  }
}

TEST(Settings, TheKioskSwitchExchangesTheBuiltInValuesAndTellsOfIt) {
  const auto settings = start();
  QStringList changes;
  // The subscription is kept in a variable so that it lasts through the changes below.
  const auto listening = settings->ParameterChanged.Subscribe([&](const QString& key) { changes << key; });

  settings->Set(Settings::Kiosk, true);
  // One change of the switch gives two notices: its own key, then "*", because built-in values of
  // other keys change with it.
  EXPECT_THAT(changes, ElementsAre("kova.kiosk", "*"));
  EXPECT_EQ(settings->Get(Workspace::AutoResetInterval), 10);
  settings->Set(Workspace::AutoResetInterval, 3);
  // Forces another merge, which must not put the kiosk's built-in 10 back over the user's 3.
  settings->SetCurrentSource(nullptr);
  EXPECT_EQ(settings->Get(Workspace::AutoResetInterval), 3);

  // Leaving kiosk mode brings back the built-in 0, not the 3 set meanwhile: the user's interval
  // does not outlast the switch.
  settings->Set(Settings::Kiosk, false);
  EXPECT_EQ(settings->Get(Workspace::AutoResetInterval), 0);
  EXPECT_FALSE(settings->Get(Workspace::DisableSaving));
}

TEST(Settings, AKioskSourceActsAtOnceAndForOneMergeMore) {
  const auto settings = start();
  setForSource(*settings, R"({"kova": {"kiosk": true}})");
  EXPECT_TRUE(settings->Get(Workspace::DisableSaving));
  // The first merge without the source drops Kiosk itself, yet the values it brought, such as
  // DisableSaving, stay for that one merge. The second call passes nullptr again and must still
  // merge, or saving would remain disabled.
  settings->SetCurrentSource(nullptr);
  EXPECT_FALSE(settings->Get(Settings::Kiosk));
  EXPECT_TRUE(settings->Get(Workspace::DisableSaving));
  settings->SetCurrentSource(nullptr);
  EXPECT_FALSE(settings->Get(Workspace::DisableSaving));
}

TEST(Settings, ASourceSaysOnlyOfItsOwnProjectsWhereTheirContentGoes) {
  setForMachine(R"({"activities": {"serviceUrl": "ours", "other": 1}, "webVisualizer": {"cc": "ours"}})");
  const auto settings = start();
  const MetadataContainer stick(ParseJsonObject(QByteArray(
      R"({"kova": {"WebShare": {"serviceAddress": "theirs"}, "support": {"address": "theirs"}, "workspace": {"disablePen": true}},
          "activities": {"serviceUrl": "theirs", "other": 2}, "webVisualizer": {"cc": "theirs", "bcc": "theirs"}})")));
  // The second argument lists the locations that count as the source's own; the table below
  // compares open projects with them.
  settings->SetCurrentSource(&stick, {"stick/", "stick/old"});

  constexpr Sdk::Setting<QString> share{u"kova.webShare.serviceAddress"};
  // Collects the five values that say where content goes. On each call it also checks that the
  // source's other values, "other" and DisablePen, hold whichever project is open.
  const auto targets = [&] {
    const auto activities = settings->RequestPluginSettingsSection("activities");
    const auto mails = settings->RequestPluginSettingsSection("webVisualizer");
    EXPECT_EQ(activities->GetValue("other", 0), 2);
    EXPECT_TRUE(settings->Get(Workspace::DisablePen));
    return QStringList{settings->Get(share), settings->Get(Settings::Support::Address),
                       activities->GetValue<QString>("serviceUrl"), mails->GetValue<QString>("cc"),
                       mails->GetValue<QString>("bcc")};
  };
  const struct {
    const char* Why;
    std::optional<QString> Project;
    bool IsOwn;
  } cases[] = {
      {"the start page", std::nullopt, true}, {"a project of another location", "Local/", false},
      {"one of its own", "stick/old", true},  {"a project without a location", "", false},
      {"the start page again", {}, true},
  };
  // The service is kept for all cases, so opening a project must switch the targets both ways. For
  // a foreign project the machine's "ours" returns for serviceUrl and cc, while the three keys the
  // machine left unset become empty.
  for (const auto& c : cases) {
    settings->SetOpenProject(c.Project);
    EXPECT_EQ(targets(), c.IsOwn ? QStringList({"theirs", "theirs", "theirs", "theirs", "theirs"})
                                 : QStringList({"", "", "ours", "ours", ""}))
        << c.Why;
  }
}

// Overwrites each stored copy of the last readable settings with broken JSON, so that a service
// can no longer fall back on them.
void damageWhatWasReadLast() {
  for (const Disk::Entry& copy : Disk::List(ApplicationData::Root() / "Settings/Last read"))
    Disk::WriteSafely(copy.Path, "{");
}

TEST(Settings, ATypoNeverOpensAKioskToEverybody) {
  const auto isKiosk = [] { return start()->Get(Settings::Kiosk); };
  const QByteArray kiosk = "{\n  \"kova\": {\"kiosk\": true, \"sources\": {\"local\": [\"/srv/shows\"]}}}";
  setForMachine(kiosk);
  EXPECT_TRUE(isKiosk());

  setForMachine(kiosk.chopped(1) + ",}");
  const LogRecorder log;
  const auto settings = start();
  EXPECT_TRUE(settings->Get(Settings::Kiosk));
  EXPECT_EQ(settings->Get(Settings::Sources::Local), QStringList("/srv/shows"));
  EXPECT_TRUE(log.Contains("line 2, column 65"));
  ASSERT_EQ(settings->DamagedFiles().size(), 1u);
  EXPECT_TRUE(
      settings->DamagedFiles()[0].Message().endsWith("settings.json” cannot be read: look at line 2, column 65."));

  // Now both the machine's file and its copy are broken, and the kiosk must hold all the same. The
  // second start guards against the first one having stored something that lifts it.
  damageWhatWasReadLast();
  EXPECT_TRUE(isKiosk());
  EXPECT_TRUE(isKiosk()) << "also at the start after that";
  start()->Set(Settings::Kiosk, false);
  EXPECT_FALSE(isKiosk()) << "staff can end it";
  // Removes the user's Kiosk value, which would otherwise decide all checks below.
  ApplicationDataContainer().SetValue("jsonSettings", {});

  Disk::Delete(ApplicationData::SharedLocalFolder() / "settings.json");
  // A deleted file is a decision, not damage: the kiosk ends and no file is reported.
  EXPECT_FALSE(isKiosk());
  EXPECT_TRUE(start()->DamagedFiles().empty());
  // Texts that do not parse, so their wording has to decide. A misspelt true or a lost quote next
  // to kiosk still counts as one; false with a stray comma does not, nor does a typo at another
  // key. The third case follows two kiosks and so also shows that nothing carries over from them.
  const std::pair<const char*, bool> neverRead[] = {
      {R"({"kova": {"kiosk": ture}})", true},
      {R"({"kova": {kiosk": true}})", true},
      {R"({"kova": {"kiosk": false,}})", false},
      {R"({"kova": {"offline": ture}})", false},
  };
  for (const auto& [text, wasMeant] : neverRead) {
    setForMachine(text);
    EXPECT_EQ(isKiosk(), wasMeant) << text;
  }
}

TEST(Settings, AValueOfTheWrongKindIsNamed) {
  setForMachine(R"({"kova": {"sources": {"local": "/srv/shows"}, "workspace": {"disablePen": "yes"}}})");
  const LogRecorder log;
  const auto settings = start();
  // Asks twice although the key may be listed just once in WrongKinds. The "yes" of disablePen is
  // accepted as true and therefore not listed.
  for (int time = 0; time < 2; ++time) EXPECT_FALSE(settings->Get(Settings::Sources::Local));
  EXPECT_TRUE(settings->Get(Workspace::DisablePen));
  EXPECT_THAT(settings->WrongKinds(), ElementsAre("kova.sources.local"));
  EXPECT_TRUE(log.Contains("kova.sources.local"));
}

TEST(Settings, ATypoInALocationsSettingsDoesNotEither) {
  const TempFolder shows;
  const auto location = MakeShared<LocalUniverseSource>(
      nullptr, shows.Folder(), UniverseOrigin::CustomUserLocalLocation, UniverseSourceNames{.Name = "Shows"});
  const auto settings = start();
  // Reads the location again on each call and requires both the switch and a value that follows
  // from it, so a half-applied kiosk counts as none.
  const auto isKiosk = [&] {
    settings->SetCurrentSource(WaitFor(location->ReadSettingsAsync()).get());
    return settings->Get(Settings::Kiosk) && settings->Get(Workspace::DisableSaving);
  };
  shows.Write("_settings.json", R"({"kova": {"kiosk": true}})");
  EXPECT_TRUE(isKiosk());
  const QString place = shows.Path().ToString(), away = place + "-away";
  // Gives the location content besides its settings, so that an empty folder in its place can be
  // told from a location whose settings file was deleted.
  shows.Write("Sales/a.png");
  QDir().rename(place, away);
  EXPECT_TRUE(isKiosk()) << "its drive is away";
  QDir().mkdir(place);
  EXPECT_TRUE(isKiosk()) << "and has left an empty folder";
  QDir().rmdir(place);
  QDir().rename(away, place);
  // A location that was merely away is not reported as damaged; the broken text written next is.
  EXPECT_FALSE(location->DamagedSettings());
  shows.Write("_settings.json", R"({"kova": {)");
  EXPECT_TRUE(isKiosk());
  EXPECT_TRUE(location->DamagedSettings());
  damageWhatWasReadLast();
  EXPECT_TRUE(isKiosk());

  // The folder still holds Sales, so the missing file is taken as deleted and the kiosk ends,
  // unlike with the empty folder above.
  Disk::Delete(shows / "_settings.json");
  EXPECT_FALSE(isKiosk());

  shows.Write("_settings.json", R"({"kova": {"kiosk": ture}})");
  EXPECT_TRUE(isKiosk());
  // The user's value beats the one guessed from the broken text, and DisableSaving has to go with
  // it.
  settings->Set(Settings::Kiosk, false);
  EXPECT_FALSE(isKiosk());
  EXPECT_FALSE(settings->Get(Workspace::DisableSaving)) << "staff can end all of it";
}

TEST(Settings, ADeletedFileHoldsNothingAlsoWhereItWasAllThatTheDocumentsHeld) {
  const TempFolder documents;
  // With the origin Local an empty folder is taken at its word: deleting the only file empties the
  // settings, where the custom location of the previous test kept its last ones.
  const auto location = MakeShared<LocalUniverseSource>(nullptr, documents.Folder(), UniverseOrigin::Local,
                                                        UniverseSourceNames{.Name = "Documents"});
  documents.Write("_settings.json", R"({"kova": {"kiosk": true}})");
  EXPECT_FALSE(WaitFor(location->ReadSettingsAsync())->IsEmpty());
  Disk::Delete(documents / "_settings.json");
  EXPECT_TRUE(WaitFor(location->ReadSettingsAsync())->IsEmpty());
}

TEST(Settings, APluginsSectionFollowsTheLayers) {
  const auto settings = start();
  const auto section = settings->RequestPluginSettingsSection("webview");
  QStringList seen;
  // Notes the value at the time of each notice, so the section must already be up to date when it
  // tells of a change. "none" is the fallback for a key that no layer holds.
  const auto listening = section->ValueChanged.Subscribe([&](auto) { seen << section->GetValue("engine", "none"); });
  setForSource(*settings, R"({"webview": {"engine": "new"}})");
  // Asking again gives the same object, so a section requested before the source was set keeps
  // following the layers.
  EXPECT_EQ(settings->RequestPluginSettingsSection("webview"), section);
  settings->SetCurrentSource(nullptr);
  EXPECT_THAT(seen, ElementsAre("new", "none"));
}

}  // namespace
}  // namespace Ivra::Testing
