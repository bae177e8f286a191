/*
 * Runs the plugin in a served project against a pretend tenant and checks which sources the
 * universe service lists. What is known of the sources shows in three places: the running list,
 * read by Names; this computer's container "OneDrive.Sources"; and a JSON file in the user's own
 * drive, read by Roaming. The file is written in the background, so tests wait for its text before
 * they restart or clear anything. Settings and tenant must be in place before the project starts.
 */
#include <gmock/gmock.h>

#include "Ivra.Core.UI/Services/Settings/SettingsService.h"
#include "Ivra.Core.UI/Services/Sources/UniverseService.h"
#include "Ivra.Framework/Core/Async/UserAction.h"
#include "Ivra.Framework/Core/Json/JsonText.h"
#include "Ivra.Framework/Storage/Disk/Disk.h"
#include "Ivra.Office365Plugin/OneDriveForBusinessPlugin.h"
#include "Ivra.Platform/Storage/ApplicationData.h"
#include "Support/Cloud/Tenant.h"
#include "Support/FakeUI.h"
#include "Support/LogRecorder.h"
#include "Support/Project/ServedProject.h"

namespace Ivra::Office365Plugin {
namespace {

using namespace Testing;
using testing::ElementsAre, testing::HasSubstr, testing::IsEmpty, testing::ThrowsMessage;

struct OneDriveSources : testing::Test {
  OneDriveSources() {
    Org.WriteSettings();
    Install();
    Project.emplace();
    Project->Register<OneDriveForBusinessPlugin>();
  }

  void Install() {
    Org.Install();
    User = FakeUI::Install();
  }
  /// Another start of the program.
  void Restart() {
    Project->Crash([this] { Install(); });
    // Has to come before Load, as Plugin() takes the provider at index 0.
    Project->Register<OneDriveForBusinessPlugin>();
    Load();
  }
  /// Another computer of the same user: nothing is there but the sign-in.
  void MoveToAnotherComputer() {
    // Only what this computer keeps is cleared. The file in the user's drive stays on the server,
    // and it alone can bring the sources back.
    for (const char* container : {"OneDrive.Sources", "MSAccounts"}) {
      const ApplicationDataContainer values(container);
      for (const QString& key : values.Values().Names()) values.SetValue(key, {});
    }
    Restart();
  }

  static UniverseService& Universes() { return *Resolve<UniverseService>(); }
  static std::shared_ptr<OneDriveForBusinessPlugin> Plugin() {
    return std::dynamic_pointer_cast<OneDriveForBusinessPlugin>(Universes().GetSourceProviders().at(0).Provider);
  }
  static void Load() {
    WaitFor(Universes().EnsureSourcesLoadedAsync());
    Settle();
  }
  static QStringList Names() {
    QStringList names;
    // A source without a category gives " > Docs", with the separator still there.
    for (const auto& source : Universes().GetCloudSources(*Plugin()))
      names << source->Category() + " > " + source->Name();
    return names;
  }
  /// What the user's own drive says of them.
  QString Roaming() {
    // Empty as long as there is no file, so a test can wait for a text before the first write.
    const auto* file = Org.Cloud.Find("Apps/onedrive_settings.json");
    return file ? QString::fromUtf8(Org.Cloud.ContentOf(*file)) : QString();
  }
  static QStringList UniversesOf(const std::shared_ptr<IUniverseSource>& source) {
    QStringList names;
    for (const auto& universe : WaitFor(source->GetUniversesAsync())) names << universe->Name();
    return names;
  }
  static void Follow(const Sdk::UniverseSourceActivationAttributes& link) { WaitFor(Universes().AddSourceAsync(link)); }
  static QString LinkTo(const QString& id) {
    // Both parts are encoded on their own, so the slash between them is the only bare one:
    // "*|Drive|d9" becomes "%2A%7CDrive%7Cd9". An empty id leaves a link that ends in the slash.
    return QString::fromLatin1(QUrl::toPercentEncoding(OneDriveForBusinessPlugin::Id) + '/' +
                               QUrl::toPercentEncoding(id));
  }

  LogRecorder Log;
  Tenant Org;
  std::shared_ptr<FakeUI> User;
  // Declared last and therefore destroyed first, while the tenant and the user interface it works
  // with still exist.
  std::optional<ServedProject> Project;
};

TEST_F(OneDriveSources, TheUsersDriveFollowsThemToTheirOtherComputers) {
  // The universe is the inner folder; the outer one only marks where universes lie, and doesn't
  // show up in the list.
  Org.Cloud.AddFolder("Fair", Org.Cloud.AddFolder("Kovalis"));
  Load();
  EXPECT_THAT(Org.Cloud.TakeLog(), IsEmpty()) << "nobody has signed in";
  EXPECT_FALSE(Disk::Exists(ApplicationData::LocalCacheFolder() / "Cloud")) << "no database is opened";
  WaitFor(Plugin()->TutorialUIAsync());
  EXPECT_THAT(Names(), ElementsAre("OneDrive > Contoso"));
  EXPECT_THAT(UniversesOf(Universes().GetCloudSources(*Plugin())[0]), ElementsAre("Fair"));
  // The entry must be in the drive before the local values are cleared below, or nothing would be
  // left to restore the source from.
  WaitUntil([&] { return Roaming().contains("*|Me|d1"); });

  Restart();
  EXPECT_THAT(Names(), ElementsAre("OneDrive > Contoso"));
  MoveToAnotherComputer();
  EXPECT_THAT(Names(), IsEmpty());
  // A request for a token, not made through the plugin, signs the user in; the source must then
  // appear by itself.
  WaitFor(Resolve<IMicrosoftAccountsService>()->RequestAccessTokenAsync({.Scope = "user.read", .Resource = "x"}));
  WaitUntil([&] { return !Names().isEmpty(); });

  Universes().RemoveSource(Universes().GetCloudSources(*Plugin())[0]);
  // The removal has to reach the drive too, before the restart, or the list there could bring the
  // source back.
  WaitUntil([&] { return !Roaming().contains("*|Me|d1"); });
  Restart();
  EXPECT_THAT(Names(), IsEmpty());
}

TEST_F(OneDriveSources, ASharedComputerForgetsThemWithTheirUser) {
  const FilePath shared = ApplicationData::SharedLocalFolder() / "shared-pc";
  Disk::CreateFolder(shared.Parent());
  // An empty file is enough: its presence marks the computer as shared.
  Disk::WriteSafely(shared, QByteArrayView());
  // Takes the marker away when the test ends, so that later tests don't run as on a shared
  // computer.
  const Subscription afterwards([shared] { Disk::Delete(shared); });
  Org.Cloud.AddFolder("Fair", Org.Cloud.AddFolder("Kovalis"));
  // The fixture has started the project before the marker existed, so it takes another start to
  // notice it.
  Restart();
  WaitFor(Plugin()->TutorialUIAsync());
  EXPECT_THAT(Names(), ElementsAre("OneDrive > Contoso"));
  EXPECT_THAT(UniversesOf(Universes().GetCloudSources(*Plugin())[0]), ElementsAre("Fair"));
  const QDir copies((ApplicationData::LocalCacheFolder() / "Cloud").ToString());
  // Checked first, so that the empty folder at the end proves a deletion.
  EXPECT_FALSE(copies.isEmpty());
  Restart();
  EXPECT_THAT(Names(), IsEmpty());
  WaitUntil([&] { return copies.isEmpty(); });
}

TEST_F(OneDriveSources, ALinkAddsAChannelThatOpens) {
  GraphServer::Site& team = Org.Cloud.AddSite("Sales", "g1");
  const QString channel = Org.Cloud.AddFolder("General", team.Libraries[0].RootId);
  Org.Cloud.At(channel).IsCreatedByTeams = true;
  Org.Cloud.AddFolder("Fair", Org.Cloud.AddFolder("Kovalis", channel));
  // The channel is named by its path on the server, and category and name are left out, so they
  // come from the site and the folder.
  Follow({.Path = LinkTo(""), .ChannelRelativeUrl = "/sites/Sales/Documents/General", .GroupId = "g1"});
  EXPECT_THAT(Names(), ElementsAre("Sales > General")) << "a link that names neither keeps theirs";
  EXPECT_THAT(UniversesOf(Universes().GetCloudSources(*Plugin())[0]), ElementsAre("Fair"));
  WaitUntil([&] { return Roaming().contains("TeamsChannel"); });

  const QString younger = Org.Cloud.AddFolder("Fairs", team.Libraries[0].RootId);
  Org.Cloud.At(younger).IsCreatedByTeams = true;
  Org.Cloud.AddFolder("Spring", Org.Cloud.AddFolder("Kovalis", younger));
  // Here the bare folder name does for the channel, and the name given in the link is used with
  // it.
  Follow({.Path = LinkTo(""), .ChannelRelativeUrl = "Fairs", .GroupId = "g1", .Name = "Younger"});
  EXPECT_THAT(UniversesOf(Universes().GetCloudSources(*Plugin())[1]), ElementsAre("Spring"));
  // Leaves one source, so index 0 after the restart is the first channel.
  Universes().RemoveSource(Universes().GetCloudSources(*Plugin())[1]);

  // Offline before the restart, so the channel must open from what was stored.
  Org.Network->SetOnline(false);
  Restart();
  EXPECT_THAT(UniversesOf(Universes().GetCloudSources(*Plugin())[0]), ElementsAre("Fair")) << "without a network";
  // With the network back, the failure below can only come from the missing channel.
  Org.Network->SetOnline(true);
  EXPECT_THAT([&] { Follow({.Path = LinkTo(""), .ChannelRelativeUrl = "Gone", .GroupId = "g1"}); },
              ThrowsMessage<Exception>(HasSubstr("can’t be found")));
}

TEST_F(OneDriveSources, ALinkAddsADriveWhoeverWroteIt) {
  GraphServer::Site& site = Org.Cloud.AddSite("Fair");
  Org.Cloud.AddFolder("Shop", Org.Cloud.AddFolder("Kovalis", site.Libraries[0].RootId));
  Follow({.Path = LinkTo("bob@example.org|Drive|" + site.Libraries[0].DriveId), .Category = "Fair", .Name = "Docs"});
  // Differs from the link before only in the user part. Both mean the same drive, so no second
  // source is made, and the lookup below finds it under a third user as well.
  Follow({.Path = LinkTo("*|Drive|" + site.Libraries[0].DriveId), .Category = "Fair", .Name = "Docs"});
  EXPECT_THAT(Names(), ElementsAre("Fair > Docs"));
  EXPECT_THAT(UniversesOf(Universes().GetSourceByPath(LinkTo("eve@x.org|Drive|" + site.Libraries[0].DriveId))),
              ElementsAre("Shop"));
  // An empty id, one without a drive, a kind in small letters and a channel with a single id after
  // its kind are all refused. The empty id is only good together with a channel's address, as in
  // the test before.
  for (const char* broken : {"", "*|Drive", "*|drive|d1", "*|TeamsChannel|d1"})
    EXPECT_THROW(Follow({.Path = LinkTo(broken)}), Exception) << broken;
}

TEST_F(OneDriveSources, WhatCannotBeReadIsLeftAsItIs) {
  const QString apps = Org.Cloud.AddFolder("Apps");
  // The text breaks off in the middle, so it can't be parsed. Adding a source must not write over
  // it, as whatever else it held would be lost.
  const QString list = Org.Cloud.AddFile("onedrive_settings.json", "{\"Sources\": [", apps);
  WaitFor(Plugin()->TutorialUIAsync());
  Settle();
  EXPECT_EQ(Roaming(), "{\"Sources\": [");

  // Readable now, but with a top-level value, a kind and a numeric id that the plugin doesn't
  // know. Writing the list again must carry them along.
  Org.Cloud.At(list).Content =
      R"({"New": 1, "Sources": [{"RelativeId": 7, "Kind": "later"}, {"RelativeId": "*|Drive|d1", "Name": "Old"}]})";
  ApplicationDataContainer("OneDrive.Sources").SetValue("*|Drive|d9", {});
  // A local value that can't be read must neither stop the loading nor be deleted.
  ApplicationDataContainer("OneDrive.Sources").SetValue("broken", "x");
  Restart();
  WaitUntil([&] { return Names().size() == 2; });
  // Adds the drive once more, now that the list can be read, so that it is written to the file.
  WaitFor(Plugin()->TutorialUIAsync());
  WaitUntil([&] { return Roaming().contains("*|Me|d1"); });
  EXPECT_TRUE(Roaming().contains("\"New\"") && Roaming().contains("later") && Roaming().contains("Old"));
  EXPECT_EQ(ApplicationDataContainer("OneDrive.Sources").Value("broken").ToText(), "x");
}

TEST_F(OneDriveSources, SigningOutForgetsThemAndLeavesTheirCopies) {
  WaitFor(Plugin()->TutorialUIAsync());
  Load();
  WaitUntil([&] { return Roaming().contains("*|Me|d1"); });
  // Answers the question that ManageAsync puts to the user.
  User->Answers = {DialogResult::Primary};
  WaitFor(Plugin()->ManageAsync());
  EXPECT_THAT(Names(), IsEmpty());
  // Unlike RemoveSource, signing out leaves the entry in the drive; only this computer forgets it.
  EXPECT_TRUE(Roaming().contains("*|Me|d1"));
  EXPECT_TRUE(ApplicationDataContainer("OneDrive.Sources").Values().IsEmpty());
}

TEST_F(OneDriveSources, SigningOutEndsAllAccessWhereTheUsersDriveIsForbiddenToo) {
  Org.WriteSettings({{"o365", JsonObject{{"myDrive", JsonObject{{"disabled", true}}}}}});
  // The project has started with the old settings, so the new ones need another start.
  Restart();
  const GraphServer::Site& site = Org.Cloud.AddSite("Fair");
  // Signs in by way of a token, as the tutorial adds no drive while the user's own is forbidden.
  WaitFor(Resolve<IMicrosoftAccountsService>()->RequestAccessTokenAsync({.Scope = "user.read", .Resource = "x"}));
  Follow({.Path = LinkTo("*|Drive|" + site.Libraries[0].DriveId), .Category = "Fair", .Name = "Docs"});
  ASSERT_EQ(Names().size(), 1);
  User->Answers = {DialogResult::Primary};
  WaitFor(Plugin()->ManageAsync());
  EXPECT_THAT(Names(), IsEmpty());
}

TEST_F(OneDriveSources, AnEndedSignInIsAskedForOnceWhereTheUserActsAndNeverInTheBackground) {
  Org.Cloud.AddFolder("Fair", Org.Cloud.AddFolder("Kovalis"));
  WaitFor(Plugin()->TutorialUIAsync());
  Load();
  Org.Login.HonoursRefreshTokens = false;
  Org.Login.Behaviour = Authority::User::Declines;
  Restart();
  // Counted after the restart, so that visits made while starting don't matter.
  const size_t visits = Org.Login.Visits.size();
  const auto source = Universes().GetCloudSources(*Plugin()).at(0);
  const auto list = [&] {
    // Makes each listing ask the server again; the failure is caught, since most of these listings
    // can't succeed.
    source->Invalidate();
    WaitFor(FailureOf(source->GetUniversesAsync()));
  };
  // Nobody is acting yet, so the sign-in page must stay away and the plugin only notes that it is
  // needed.
  list();
  EXPECT_EQ(Org.Login.Visits.size(), visits);
  EXPECT_TRUE(Plugin()->NeedsSignIn());

  // Lasts until it is replaced below, so both listings belong to one action and share one
  // question.
  Subscription acting = UserAction::Begin();
  list();
  list();
  EXPECT_EQ(Org.Login.Visits.size(), visits + 1) << "a no holds until the user acts again";

  Org.Login.Behaviour = Authority::User::SignsIn;
  // The new action begins before the old one is let go, as the right side is evaluated first. It
  // permits one more question, which makes two visits in all.
  acting = UserAction::Begin();
  list();
  EXPECT_EQ(Org.Login.Visits.size(), visits + 2);
  EXPECT_FALSE(Plugin()->NeedsSignIn());
  EXPECT_THAT(UniversesOf(source), ElementsAre("Fair"));
}

TEST_F(OneDriveSources, FailuresAreTold) {
  Org.Login.Behaviour = Authority::User::Declines;
  WaitFor(Plugin()->TutorialUIAsync());
  EXPECT_THAT(User->Messages(), IsEmpty()) << "a change of mind is none";
  Org.Login.Behaviour = Authority::User::SignsIn;
  // The sign-in succeeds and the request after it is refused, so this is a true failure: one
  // message and no source.
  Org.Cloud.Fail("/me/drive?", {{.Status = 403}});
  WaitFor(Plugin()->TutorialUIAsync());
  EXPECT_EQ(User->Messages().size(), 1);
  EXPECT_THAT(Names(), IsEmpty());
}

TEST_F(OneDriveSources, AnAdministratorMayForbidTheUsersDrive) {
  WaitFor(Plugin()->TutorialUIAsync());
  ASSERT_EQ(Names().size(), 1);
  WaitUntil([&] { return Roaming().contains("*|Me|d1"); });
  const auto forbid = [this](bool isForbidden) {
    Org.WriteSettings({{"o365", JsonObject{{"myDrive", JsonObject{{"disabled", isForbidden}}}}}});
    // Applies the settings to the running project, without a restart.
    WaitFor(Resolve<SettingsService>()->InitializeAsync());
  };
  forbid(true);
  EXPECT_THAT(Names(), IsEmpty());
  EXPECT_FALSE(Plugin()->AddSourceCommands()[0].CanExecute);
  WaitFor(Plugin()->TutorialUIAsync());
  EXPECT_THAT(Names(), IsEmpty());
  forbid(false);
  // The source returns without the user, so forbidding it had only hidden it.
  WaitUntil([&] { return Names().size() == 1; });

  // An id in another form, with a user and a number. It is read as "*|Drive|d1", so the ban on the
  // user's own drive doesn't touch it.
  const JsonObject docs{{"RelativeId", "ada@x.org|1|d1"}, {"Name", "Docs"}};
  Org.WriteSettings({{"o365", JsonObject{{"myDrive", JsonObject{{"disabled", true}}}, {"sources", JsonArray{docs}}}}});
  Restart();
  EXPECT_THAT(Names(), ElementsAre(" > Docs")) << "other drives are not concerned";
  EXPECT_EQ(Universes().GetCloudSources(*Plugin())[0]->RelativeId(), "*|Drive|d1");
}

}  // namespace
}  // namespace Ivra::Office365Plugin
