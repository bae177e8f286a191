#include "Ivra.UI/Pages/Common/ProjectDetailsViewModel.h"
#include "Ivra.UI/Pages/Common/RenameProjectDialog.h"
#include "Ivra.UI/Pages/Start/Projects/ProjectInfoViewModel.h"
#include "ProjectPageTest.h"

namespace Ivra::UI {
namespace {

using namespace Testing;

using ProjectDetails = ProjectPageTest;
using RenamingAProject = ProjectPageTest;

TEST_F(ProjectDetails, FollowTheProjectFromNewToSaved) {
  const auto details = MakeShared<ProjectDetailsViewModel>(_app.Project.Get());
  EXPECT_EQ(details->Description(), "New project\nUniverse : Universe\nStored in Local");

  const ProjectInfo stored = _app.Project.Save("Review");
  const QStringList lines = details->Description().split('\n');
  ASSERT_EQ(lines.size(), 5);
  EXPECT_EQ(lines.first(3),
            QStringList({"Review", "Universe : Universe", "Stored in " + stored.Universe->Source()->Name()}));
  EXPECT_THAT(lines[4].toStdString(), testing::HasSubstr(std::to_string(QDate::currentDate().year() % 100)));

  const ProjectSaveOptions forNow{.Name = "Kept here", .Store = ProjectStore::Local};
  WaitFor(Resolve<AppService>()->SaveCurrentProjectAsync({}, forNow));
  EXPECT_EQ(details->Description().split('\n')[2], "Only on this computer");
  const auto tile = MakeShared<ProjectInfoViewModel>(std::weak_ptr<ProjectListViewModel>(), details->File(), Theme());
  EXPECT_TRUE(tile->LastWriteText().startsWith("Only on this computer\n"));
}

TEST_F(ProjectDetails, PreferAnAccountsNameToTheComputers) {
  const std::pair<UserInfos, QString> cases[] = {
      {{{"windows", {"1", "Desk"}}, {"account", {"2", "Ada"}}}, "Ada"},
      {{{"windows", {"1", "Desk"}}}, "Desk"},
      {{{"elsewhere", {"3", "Nobody"}}}, "Unknown author"},
  };
  for (const auto& [users, author] : cases)
    EXPECT_EQ(ProjectDetailsViewModel(nullptr, ProjectInfo{.CreatedBy = users}).CreatedBy(), author);
}

TEST_F(RenamingAProject, TakesOnlyANameThatIsNew) {
  const std::pair<QString, std::optional<QString>> cases[] = {
      {" Review ", std::nullopt}, {" ", std::nullopt}, {"review", "review"}, {" Launch ", "Launch"}};
  for (const auto& [typed, expected] : cases) {
    const auto asking = AskNewProjectNameAsync("Review");
    EXPECT_FALSE(_app.Find("Rename")->isEnabled());
    _app.Type(typed);
    EXPECT_EQ(_app.Find("Rename")->isEnabled(), expected.has_value()) << typed.toStdString();
    _app.Key(Qt::Key_Return);
    if (!expected) tap("Cancel");
    EXPECT_EQ(WaitFor(asking), expected) << typed.toStdString();
  }
}

TEST(HideableElement, ClosesAfterMoreThanTwentyPixelsTowardsItsEdge) {
  WindowDriver hands;
  const QQuickItem* panel = hands.ShowQml(R"(import Ivra.UI
      AHideableElement { property int closings; property int uses; closeOnPositiveDelta: false; width: 300; height: 300
                         onCloseRequested: ++closings; onUserInteraction: ++uses
                         Pressable { anchors.fill: parent } })");
  hands.Drag({150, 100}, {130, 100});
  hands.Drag({150, 100}, {250, 100});
  EXPECT_EQ(panel->property("closings"), 0);
  EXPECT_GT(panel->property("uses").toInt(), 0);
  hands.Drag({150, 100}, {129, 100});
  EXPECT_GT(panel->property("closings").toInt(), 0);
}

}  // namespace
}  // namespace Ivra::UI
