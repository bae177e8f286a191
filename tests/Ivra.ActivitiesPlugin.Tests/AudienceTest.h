#pragma once
#include <gmock/gmock.h>

#include "Ivra.ActivitiesPlugin/PluginRegistar.h"
#include "Ivra.Core.Activities/ActivitiesService.h"
#include "Ivra.Core/Actions/MenuAction.h"
#include "Ivra.Framework/Services/Res.h"
#include "Ivra.Framework/Storage/Disk/Disk.h"
#include "Ivra.Platform/Storage/ApplicationData.h"
#include "Ivra.Sdk/Services/IRenderService.h"
#include "Ivra.UI/Items/Blanksheet/BlanksheetPlugin.h"
#include "Ivra.UI/Items/PluginRegistar.h"
#include "Support/Audience/Phone.h"
#include "Support/Board/ServedBoard.h"
#include "Support/LogRecorder.h"

namespace Ivra::Testing {

/// Draws a page at once, or says that it cannot.
struct Painter final : IRenderService {
  Task<QImage> RenderPageAsync(std::shared_ptr<IItemInstancePage> page, Sdk::PageRendering) override {
    if (!page || IsBroken) throw Exception("The paint is dry.");
    QImage picture(64, 48, QImage::Format_ARGB32);
    picture.fill(Colors[page->Parent()->Id()]);
    co_return picture;
  }
  Task<QImage> RenderCurrentWorkspaceViewAsync(WorkspaceItemInstances, std::optional<int>, bool) override {
    co_return QImage();
  }

  QHash<QString, QColor> Colors;
  bool IsBroken = false;
};

/// An open project on a board, and an audience that can join. Time passes only when a test says so.
class AudienceTest : public testing::Test {
 protected:
  AudienceTest() {
    const auto activities =
        std::make_shared<Core::Activities::ActivitiesService>(Resolve<Framework::HttpClientService>());
    Ioc::Instance().RegisterInstance<Sdk::IActivitiesService>(activities);
    Ioc::Instance().RegisterInstance<Sdk::ICoreActivitiesService>(activities);
    Ioc::Instance().RegisterInstance<IRenderService>(Paint);
    Resolve<PluginService>()->RegisterPlugins<UI::Items::PluginRegistar>("Built-in items");
    Resolve<PluginService>()->RegisterPlugins<ActivitiesPlugin::PluginRegistar>("Activities");
    Board.Get();
  }
  ~AudienceTest() override { Board.Project.Close(); }

  std::shared_ptr<Sdk::IActivitySession> Session() const { return Resolve<Sdk::IActivitiesService>()->Session(); }
  void StartSession() {
    WaitFor(Session()->Start());
    ASSERT_EQ(Session()->State(), Sdk::SessionState::Created);
  }
  std::unique_ptr<Phone> Join(const QString& name, const QString& id = {}) {
    auto phone = std::make_unique<Phone>(Service, name, id);
    WaitFor(phone->JoinAsync());
    WaitUntil([&] { return phone->CountHeard("SessionInfo") > 0; });
    return phone;
  }
  /// Lets what was sent arrive and be shown.
  void Pass(Milliseconds time = 100ms) {
    Settle();
    Board.Clock.Advance(time);
  }

  template <class Extension>
  IWorkspaceItemInstance& Show(const QString& id, const UI::Placement& place) {
    return Board.Show(Board.Project->GetOrCreatePluginItem<Extension>(id), place).Instance();
  }
  /// An ordinary item.
  IWorkspaceItemInstance& ShowSheet(QPointF centre) {
    return Show<UI::Items::BlanksheetExtension>(UI::Items::BlanksheetPlugin::Horizontal.ExtensionId,
                                                {centre, {180, 120}});
  }
  static std::shared_ptr<MenuAction> ActionOf(const IWorkspaceItemInstance& instance, const QString& key) {
    for (const auto& action : instance.MenuActions())
      if (action->Key() == key) return action;
    throw ArgumentException("There is no action " + key);
  }

  AudienceService Service;

 private:
  /// Before the services read them.
  struct Settings {
    explicit Settings(const QUrl& service) {
      Disk::CreateFolder(ApplicationData::LocalCacheFolder());
      Disk::WriteSafely(ApplicationData::LocalCacheFolder() / "settings.json",
                        R"({"activities": {"serviceUrl": ")" + service.toEncoded() + "\"}}");
    }
  } _settings{Service.Address()};

 protected:
  ServedBoard Board;
  WindowDriver& Hands = Board.Hands;
  std::shared_ptr<Painter> Paint = std::make_shared<Painter>();
};

}  // namespace Ivra::Testing
