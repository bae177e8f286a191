#include "../../../Items/BuiltIns.h"
#include "Ivra.Core.UI/Services/Settings/SettingsService.h"

namespace Ivra::UI::Items {
namespace {

struct NotedExports final : IExportService {
  /// Each as its target, then "pinned" and "pdf" where they apply.
  QStringList Exports;

  void AddExportTarget(std::shared_ptr<IExportTarget>) override {}
  Targets GetExportTargets(const std::shared_ptr<IProject>&) const override { return {}; }
  Task<> ExportContentAsync(QString target, std::shared_ptr<IProject>, ExportArgs args, std::stop_token,
                            std::shared_ptr<IExportUIContext>) override {
    Exports << target + (args.IsPinnedItems ? " pinned" : "") + (args.ConcatInPdf == true ? " pdf" : "");
    return CompletedTask();
  }
};

using DefaultActions = BuiltIns;

TEST_F(DefaultActions, AreThoseThatTheKindAllows) {
  EXPECT_EQ(ringOf(showSheet()), "Share, Duplicate, Add to selection, Type text, More");
  EXPECT_EQ(ringOf(showCork()), "Share, Duplicate, Add to selection, Capture, More");
}

TEST_F(DefaultActions, SettingsTakeThemAwayOrMoveThem) {
  MetadataContainer settings;
  settings.SetJsonObject(R"({"kova": {"workspace": {"ui": {
      "disableShare": true, "disableDuplicate": true, "disableSaveAs": true, "disableOpenExternal": true,
      "disableFavoriteActionAsMenuAction": true}}}})");
  _board.Get();
  Resolve<SettingsService>()->SetCurrentSource(&settings);
  const BoardItem& cork = showCork();
  EXPECT_EQ(ringOf(cork), "Capture");
  EXPECT_TRUE(_hands.TryFind("Add to selection"));
}

TEST_F(DefaultActions, TheStarFollowsTheSelectionWhoeverChangesIt) {
  const BoardItem& sheet = showSheet();
  choose(sheet, {"Add to selection"});
  _hands.Tap("Remove from selection");
  EXPECT_FALSE(sheet.Instance().IsFavorite());
  Testing::WaitFor(_board.Project.App().AddItemInstanceToFavoritesAsync(sheet.ViewModel().Instance()));
  EXPECT_TRUE(_hands.TryFind("Remove from selection"));
}

TEST_F(DefaultActions, SavingAsksHowOnlyWhereThingsArePinned) {
  const auto service = std::make_shared<NotedExports>();
  Ioc::Instance().RegisterInstance<IExportService>(service);
  BoardItem& cork = showCork();
  choose(cork, {"More", "Open"});
  showSheet().MoveOnto(&cork);
  choose(cork, {"More", "Save as"});
  EXPECT_EQ(ringOf(cork), "As one report, , , Each item separately");
  _hands.Tap("As one report");
  choose(cork, {"More", "Open", "Each item separately"});
  EXPECT_THAT(service->Exports, testing::ElementsAre("WindowsOpenFileTarget", "WindowsFilePickerTarget pinned pdf",
                                                     "WindowsOpenFileTarget pinned"));
  EXPECT_FALSE(cork.ViewModel().Menu()->IsMenuOpen());
}

}  // namespace
}  // namespace Ivra::UI::Items
