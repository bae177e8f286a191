#include "Ivra.CloudPlugins.Core/CloudStoragePluginBase.h"
#include "Ivra.Framework/Core/Json/JsonText.h"
#include "Ivra.Framework/Storage/Disk/Disk.h"
#include "Ivra.Platform/Storage/ApplicationData.h"
#include "Presenter.h"
#include "Support/Clips.h"
#include "Support/Cloud/TestDrive.h"

namespace Ivra::Testing {
namespace {

using Cloud::Core::CloudSettingSourceDataBase, Cloud::Core::CloudStoragePluginBase;

struct DriveSettings : CloudSettingSourceDataBase {
  bool IsValid() const { return !ConnectionInfo.isEmpty(); }
};

/// Shows drives, of which the settings name the addresses.
class DrivePlugin final : public CloudStoragePluginBase<DriveSettings> {
 public:
  static constexpr auto Id = "Test.Drive";
  inline static bool IsOnline = true;

  DrivePlugin() : CloudStoragePluginBase(Logger("DrivePlugin")) {}

  Task<std::shared_ptr<IIvraFolder>> GetRootFolderAsync(std::shared_ptr<ICloudUniverseSource> source,
                                                        std::shared_ptr<IBackgroundUpdateProgress>) override {
    _user = std::make_shared<DriveUser>(GetSourceSettings(*source)->ConnectionInfo);
    _user->Network->SetOnline(IsOnline);
    co_return co_await _user->Provider->GetRootAsync();
  }
  Task<> AddSourceAsync(QString, Sdk::UniverseSourceActivationAttributes) override { return CompletedTask(); }
  void OnSourceRemoved(const std::shared_ptr<ICloudUniverseSource>&) override {}

 private:
  QString SettingsKey() const override { return "testDrive"; }
  Task<> ClearFileCacheAsync(ItemProgressInfo) override { return _user->Provider->ClearCacheAsync(); }

  std::shared_ptr<DriveUser> _user;
};

struct DriveRegistrar final : Sdk::IPluginRegistar {
  void Register(Sdk::IPluginRegisterizer& plugins) override { plugins.Register<DrivePlugin>(); }
};

/// Ten seconds that are too noisy to be small: red, then blue.
QByteArray longFilm() {
  const QString half = "-f lavfi -i color=%1:s=640x360:d=5,noise=alls=60:allf=t ";
  return MakeClip("mp4", half.arg("red") + half.arg("blue") + "-filter_complex concat=n=2:v=1:a=0 -b:v 6M");
}

class CloudDay : public Presenter {
 protected:
  void Open(const QString& name) {
    const qsizetype before = std::ssize(Board().AllItems());
    Tap(name);
    AwaitItems(before + 1);
  }
};

TEST_F(CloudDay, ADriveIsShownPlayedAndStillThereWithoutItsServer) {
  std::optional<GraphServer> server(std::in_place);
  const QString universe = server->AddFolder("Showroom", server->AddFolder("Kovalis"));
  QFile photo((Samples() / "Showroom/Alps.jpg").ToString());
  ASSERT_TRUE(photo.open(QIODevice::ReadOnly));
  server->AddFile("Alps.jpg", photo.readAll(), universe);
  const QByteArray film = longFilm();
  server->AddFile("Film.mp4", film, universe);

  const JsonObject source{
      {"RelativeId", "fair"}, {"Name", "Fair"}, {"ConnectionInfo", server->Address()}, {"SetDefault", true}};
  Disk::CreateFolder(ApplicationData::LocalCacheFolder());
  Disk::WriteSafely(ApplicationData::LocalCacheFolder() / "settings.json",
                    PrintJson(JsonObject{{"kova.workspace.disableBackgroundItemsPreparation", true},
                                         {"testDrive", JsonObject{{"sources", JsonArray{source}}}}}));
  Plugins.ShellPlugins.push_back(UI::PluginAssembly::Of<DriveRegistrar>("Test drive"));

  Start({1280, 800});
  Tap("Showroom");
  App->WaitForPage<UI::ProjectPageViewModel>();
  Open("Alps");
  server->TakeLog();
  Open("Film");
  const QQuickItem& slider = *App->Find("Position");
  App->Tap(slider.mapToScene({slider.width() * 0.8, slider.height() / 2}));
  const UI::BoardItem& shown = *Board().AllItems().back();
  WaitUntil([&] { return ColorName(App->Picture().pixelColor(shown.mapToScene({40, 40}).toPoint())) == "blue"; });
  Look("cloud");
  QStringList copies;
  for (const Disk::Entry& entry : Disk::ListDeep(ApplicationData::LocalCacheFolder() / "Cloud"))
    copies << entry.Path.Extension();
  EXPECT_EQ(copies.count(".jpg"), 1);
  EXPECT_EQ(copies.count(".mp4"), 0) << server->TakeLog().join('\n').toStdString();

  WaitFor(Resolve<AppService>()->CloseProjectAsync());
  server.reset();
  DrivePlugin::IsOnline = false;
  Start({1280, 800});
  Tap("Showroom");
  App->WaitForPage<UI::ProjectPageViewModel>();
  Open("Alps");
  Look("cloud-offline");
}

}  // namespace
}  // namespace Ivra::Testing
