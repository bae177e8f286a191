#include "Ivra.Core.UI/Services/Sources/UniverseService.h"
#include "Ivra.Office365Plugin/OneDriveForBusinessPlugin.h"
#include "SharingPresenter.h"
#include "Support/Cloud/Tenant.h"

namespace Ivra::WebVisualizerPlugin {
namespace {

/// The project's universe lies in the presenter's drive.
struct CloudShare : testing::Test {
  CloudShare() {
    const QString fair = Org.Cloud.AddFolder("Fair", Org.Cloud.AddFolder("Kovalis"));
    Org.Cloud.AddFile("note.txt", "x", fair);
    Org.Cloud.AddFile("private.txt", "x", fair);
    Org.Cloud.AddFile("private_meta.json", R"({"disableExport": true})", fair);
  }

  void Open(bool disableAuthenticatedDownload) {
    JsonObject settings = Service.Settings();
    settings.Set("webVisualizer",
                 JsonObject{{"ResultMode", "Link"}, {"DisableAuthenticatedDownload", disableAuthenticatedDownload}});
    Org.WriteSettings(settings);
    Org.Install();
    FakeUI::Install();
    Served.emplace();
    Served->Register<Office365Plugin::OneDriveForBusinessPlugin>();
    Served->Register<SheetPlugin>();
    WaitFor(Resolve<Sdk::IOneDriveTutorialService>()->TutorialUIAsync());
    WaitFor(Resolve<UniverseService>()->EnsureSourcesLoadedAsync());
    const auto plugin = Resolve<UniverseService>()->GetSourceProviders().at(0).Provider;
    const auto source = Resolve<UniverseService>()->GetCloudSources(*plugin).at(0);
    Served->App().OpenNewProject(WaitFor(source->GetUniverseAsync("Fair")));
    WaitFor(Served->App().PrepareProjectAsync());
  }

  Tenant Org;
  ShareService Service;
  std::optional<ServedProject> Served;
};

TEST_F(CloudShare, TheViewerGetsAFileFromItsCloudUnlessThatIsForbidden) {
  for (const bool forbidden : {false, true}) {
    if (forbidden) {
      Served.reset();
      Ioc::Instance().Clear();
    }
    Open(forbidden);
    const auto share = std::make_shared<FakeExport>(
        ExportArgs{.ItemInstances = {Served->Show("note.txt")->Instance(), Served->Show("private.txt")->Instance()}},
        Served->Get());
    const Task<> sharing = SharingPresenter::Start(share, "KeepsakeLinkPage");
    ASSERT_FALSE(sharing.IsDone());
    const ShareService::Share& sent = Service.Shares().back();
    const JsonArray instances = *sent.State()["instances"].AsArray();
    EXPECT_EQ(instances[0]["referenceData"]["webUrl"].IsNull(), forbidden);
    EXPECT_EQ(sent.Entries().contains("instances/note"), forbidden);
    EXPECT_TRUE(instances[1]["referenceData"]["webUrl"].IsNull()) << "it may not be shared";
    EXPECT_TRUE(instances[1]["sourceUrl"].IsNull());
    share->UserCancel();
    WaitFor(sharing);
  }
}

}  // namespace
}  // namespace Ivra::WebVisualizerPlugin
