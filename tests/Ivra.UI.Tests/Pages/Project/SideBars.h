#pragma once
#include <gtest/gtest.h>

#include "Ivra.Core.UI/Services/Settings/SettingsService.h"
#include "Ivra.CorePlugin/PluginRegistar.h"
#include "Ivra.Framework/Core/Text/Format.h"
#include "Ivra.Framework/UI/VisualTreeExtensions.h"
#include "Ivra.UI/Items/PluginRegistar.h"
#include "Support/App/PresentedProject.h"
#include "Support/FakePickers.h"

namespace Ivra::UI {

/// The project page on a wall, with the built-in items.
class SideBars : public testing::Test {
 protected:
  SideBars() {
    Resolve<PluginService>()->RegisterPlugins<CorePlugin::PluginRegistar>("Core");
    Resolve<PluginService>()->RegisterPlugins<Items::PluginRegistar>("Items");
  }

  SideBarViewModel& left() const { return *_app.Page().LeftBar(); }
  SideBarViewModel& right() const { return *_app.Page().RightBar(); }

  /// The settings below "kova.workspace", for the open project.
  static void configure(const QString& workspace) {
    MetadataContainer settings;
    settings.SetJsonObject(R"({"kova": {"workspace": )" + workspace + "}}");
    Resolve<SettingsService>()->SetCurrentSource(&settings);
  }

  /// By its menu button; ends when it has slid in.
  void open(SideBarViewModel& bar) {
    if (!bar.IsOpen()) _app.Tap(bar.IsRight() ? "rightMenu" : "leftMenu");
    Testing::WaitUntil([&] { return viewOf(bar)->property("shown") == 1; });
  }
  template <class ViewModel>
  ViewModel& panel(SideBarViewModel& bar, SideBarViewModel::Panel which) {
    open(bar);
    bar.ShowPanel(which);
    return dynamic_cast<ViewModel&>(*bar.Toolbox()->Current().ViewModel);
  }
  /// The middle of that bar's button.
  QPointF in(const SideBarViewModel& bar, const QString& name) const {
    _app.Picture();  // Lays it out.
    for (const QQuickItem* item : FindChildrenImplementing<QQuickItem>(viewOf(bar)))
      if (item->isVisible() && item->property("accessibleName") == name)
        return item->mapToScene(item->boundingRect().center());
    throw ArgumentException("The side bar has no " + name);
  }
  void pressTogether(QPointF first, QPointF second) {
    _app.Press(1, first);
    _app.Press(2, second);
    _app.Lift(1);
    _app.Lift(2);
    Testing::Settle();
  }

  std::shared_ptr<Testing::FakePickers> _pickers = Testing::FakePickers::Install();
  Testing::PresentedProject _app{{.Size = {1920, 1080}}};

 private:
  QQuickItem* viewOf(const SideBarViewModel& bar) const { return _app.Find(bar.IsRight() ? "rightBar" : "leftBar"); }
};

}  // namespace Ivra::UI
