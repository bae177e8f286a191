#include "../Cards.h"
#include "Support/LogRecorder.h"

namespace Ivra::UI {
namespace {

class ItemMenu : public Cards {
 protected:
  static std::shared_ptr<MenuAction> action(const QString& key, MenuAction::List children = {}) {
    const auto made = MakeShared<MenuAction>(key);
    made->Children = std::move(children);
    return made;
  }

  ItemMenuViewModel& menuOf(const QString& metadata) {
    _board.Services->PluginActions = [] {
      return MenuAction::List{action("share", {action("mail"), action("web")}), action("copy")};
    };
    return *show({{600, 400}, {400, 200}}, metadata).ViewModel().Menu();
  }

  /// The root, which has no key, is "…".
  static QString keysOf(const ViewModelList<MenuAction>& actions) {
    QStringList keys;
    for (const auto& each : actions.Snapshot()) keys << (each->Key().isEmpty() ? "…" : each->Key());
    return keys.join(' ');
  }
};

TEST_F(ItemMenu, MetadataSaysWhichActionsStandWhere) {
  const struct {
    const char *Metadata, *Shortcuts, *Ring;
  } cases[] = {
      {"{}", "…", "share copy"},
      {R"({"actions": {"copy": {"location": "Shortcut"}, "web": {"location": "Shortcut"}}})", "… web copy", "share"},
      {R"({"actions": {"share": {"disabled": true}}})", "…", "copy"},
      {R"({"actions": {"disabled": true}})", "", ""},
      {R"({"noChromeButtons": true})", "", "share copy"},
      {R"({"isSticker": true})", "", ""},
  };
  for (const auto& c : cases) {
    const ItemMenuViewModel& menu = menuOf(c.Metadata);
    EXPECT_EQ(keysOf(menu.ShortcutActions()), c.Shortcuts) << c.Metadata;
    EXPECT_EQ(keysOf(menu.CurrentMenuActions()), c.Ring) << c.Metadata;
  }
}

TEST_F(ItemMenu, GoesIntoSubMenusAndAlwaysClosesAtItsRoot) {
  ItemMenuViewModel& menu = menuOf("{}");
  menu.ShortcutActions()[0]->Invoke();
  menu.CurrentMenuActions()[0]->Invoke();
  EXPECT_EQ(keysOf(menu.CurrentMenuActions()), "mail web");
  menu.GoBackOrCloseMenu();
  EXPECT_TRUE(menu.IsMenuOpen());
  menu.CurrentMenuActions()[0]->Invoke();
  menu.CurrentMenuActions()[1]->CloseMenu();
  EXPECT_FALSE(menu.IsMenuOpen());
  EXPECT_EQ(keysOf(menu.CurrentMenuActions()), "share copy");
}

TEST_F(ItemMenu, AShortcutThatWasHiddenComesBackLast) {
  ItemMenuViewModel& menu = menuOf("{}");
  const auto asShortcut = [](MenuAction& made) { made.DefaultLocation = ActionLocation::Shortcut; };
  const auto play = menu.Instance()->EnsureAction("play", asShortcut);
  menu.Instance()->EnsureAction("mute", asShortcut);
  play->SetIsVisible(false);
  EXPECT_EQ(keysOf(menu.ShortcutActions()), "… mute");
  play->SetIsVisible(true);
  EXPECT_EQ(keysOf(menu.ShortcutActions()), "… mute play");
}

TEST_F(ItemMenu, AnInstanceThatIsShownAgainHasEachActionOnceAndTheyWork) {
  const Testing::LogRecorder log;
  const auto instance = menuOf("{}").Instance();
  _board.ShowAnew();
  const ItemMenuViewModel& menu = *_board.ItemOf(*instance).ViewModel().Menu();
  EXPECT_EQ(keysOf(menu.CurrentMenuActions()), "share copy");
  menu.CurrentMenuActions()[0]->Invoke();
  EXPECT_EQ(keysOf(menu.CurrentMenuActions()), "mail web");
  EXPECT_THAT(log.Troubles(), testing::IsEmpty());
}

}  // namespace
}  // namespace Ivra::UI
