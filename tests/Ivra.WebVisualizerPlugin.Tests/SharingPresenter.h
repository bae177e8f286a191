#pragma once
#include <gmock/gmock.h>
#include <QMimeData>

#include "Ivra.Core/Items/Item.h"
#include "Ivra.Framework/Core/Json/JsonText.h"
#include "Ivra.Framework/Services/Res.h"
#include "Ivra.Framework/Storage/Disk/Disk.h"
#include "Ivra.Platform/Clipboard.h"
#include "Ivra.WebVisualizerPlugin/Link/KeepsakeLinkViewModel.h"
#include "Ivra.WebVisualizerPlugin/Mail/MailFormViewModel.h"
#include "Ivra.WebVisualizerPlugin/Service/WebVisualizerExceptions.h"
#include "Ivra.WebVisualizerPlugin/WebVisualizerExportTarget.h"
#include "Ivra.WebVisualizerPlugin/WebVisualizerViewModel.h"
#include "Support/FakeNetwork.h"
#include "Support/FakeUI.h"
#include "Support/LogRecorder.h"
#include "Support/Project/Exports.h"
#include "Support/Project/ServedProject.h"
#include "Support/ShareService.h"

namespace Ivra::WebVisualizerPlugin {

using namespace Testing;

/// A kind whose items can be shared and written on. One with "notShared" in its metadata cannot.
struct SheetPlugin final : Sdk::IItemExtensionPlugin {
  struct Sheet final : Sdk::IItemExtension {
    void Setup(Core::Item& item) override {
      item.CanAnnotate = true;
      item.CanExportAsFile = true;
    }
  };
  static constexpr auto Id = "Test.SheetPlugin";
  void Initialize(Info& kind) override {
    kind.SetExtension<Sheet>();
    kind.AddIdentifier(ResourceStoreType::File, {"txt"});
  }
};

struct FakeClipboard final : Platform::Clipboard {
  std::unique_ptr<QMimeData> Copied;
  const QMimeData* Content() const override { return Copied.get(); }
  void SetContent(std::unique_ptr<QMimeData> content) override { Copied = std::move(content); }
};

/// Somebody with a project, and the service.
struct SharingPresenter : testing::Test {
  SharingPresenter() {
    writeSettings({{"ResultMode", "Link"}}, Service.Settings());
    install();
    Project.emplace();
    fillUniverse();
  }

  /// Starts the program's services anew, with these settings of the web share.
  void Configure(JsonObject share) { Configure(std::move(share), Service.Settings()); }
  void Configure(JsonObject share, JsonObject others) {
    writeSettings(std::move(share), std::move(others));
    Project->Close();
    Project->Crash([this] { install(); });
    fillUniverse();
  }

  std::shared_ptr<IItemInstance> Show(const QString& path) const { return Project->Show(path)->Instance(); }

  std::shared_ptr<FakeExport> Export(ItemInstances instances) {
    QImage board(1200, 600, QImage::Format_RGB32);
    board.fill(Qt::blue);
    return Exports.Make(
        ExportArgs{.ItemInstances = std::move(instances), .WorkspaceCapture = board, .IncludeWorkspaceCapture = true},
        Project->Get());
  }

  /// Until it shows that page, or has ended.
  static Task<> Start(const std::shared_ptr<FakeExport>& share, const QString& page) {
    const Task<> sharing = WebVisualizerExportTarget().ShowExportUIAsync(share);
    Await(share, sharing, page);
    return sharing;
  }
  static void Await(const std::shared_ptr<FakeExport>& share, const Task<>& sharing, const QString& page) {
    WaitUntil([&] { return sharing.IsDone() || (!share->Pages.empty() && share->Pages.back().Name() == page); });
  }
  template <class ViewModel>
  static std::shared_ptr<ViewModel> Shown(const FakeExport& share) {
    return std::dynamic_pointer_cast<ViewModel>(share.Pages.back().CreateViewModel());
  }
  /// What is left of packages on the disk.
  static std::vector<Disk::Entry> Leftovers() {
    Settle();
    const FilePath folder = ApplicationData::TemporaryFolder() / "webExport";
    return Disk::Exists(folder) ? Disk::ListDeep(folder) : std::vector<Disk::Entry>();
  }

  ShareService Service;
  LogRecorder Log;
  std::shared_ptr<FakeClipboard> Copying = std::make_shared<FakeClipboard>();
  std::optional<ServedProject> Project;
  Testing::Exports Exports;

 private:
  static void writeSettings(JsonObject share, JsonObject others) {
    others.Set("webVisualizer", std::move(share));
    Disk::CreateFolder(ApplicationData::LocalCacheFolder());
    Disk::WriteSafely(ApplicationData::LocalCacheFolder() / "settings.json", PrintJson(others));
  }
  void install() const {
    FakeUI::Install();
    Ioc::Instance().RegisterInstance<Platform::INetworkStatus>(std::make_shared<FakeNetwork>());
    Ioc::Instance().RegisterInstance<Platform::Clipboard>(Copying);
  }
  void fillUniverse() const {
    Project->Register<SheetPlugin>();
    Project->Write("a.txt", "a");
    Project->Write("b.txt", "b");
  }
};

}  // namespace Ivra::WebVisualizerPlugin
