#include <gmock/gmock.h>
#include <QAccessible>

#include "Ivra.Framework/Services/IDialogService.h"
#include "Ivra.Framework/Services/Res.h"
#include "Ivra.UI/Items/Blanksheet/BlanksheetPlugin.h"
#include "ProjectPageTest.h"

namespace Ivra::UI {
namespace {

using testing::Contains;

class ScreenReader : public ProjectPageTest {
 protected:
  ScreenReader() { QAccessible::setActive(true); }
  ~ScreenReader() override { QAccessible::setActive(false); }

  /// Of all that is to be seen, at any depth.
  static QStringList namesIn(QAccessibleInterface* place) {
    if (!place || place->state().invisible) return {};
    QStringList names{place->text(QAccessible::Name)};
    for (int i = 0; i < place->childCount(); ++i) names << namesIn(place->child(i));
    return names;
  }
  QStringList names() {
    Testing::WaitFor(_app.Shell().NextFrameAsync());
    return namesIn(QAccessible::queryAccessibleInterface(&_app.Window()));
  }
};

TEST_F(ScreenReader, LearnsWhatLiesOnTheBoardAndWhatADialogSaysOnce) {
  openAndChange();
  EXPECT_THAT(names(), Contains("Harbour"));
  _app.Page().Project()->Workspace()[0]->Item()->Metadata().SetValue("name", "Port");
  EXPECT_THAT(names(), Contains("Port"));

  const auto asking = Resolve<IDialogService>()->AskAsync({.Title = "Sure?", .Text = "All is lost.", .Primary = "Yes"});
  Testing::WaitUntil([&] { return names().contains("All is lost."); });
  for (const char* text : {"Sure?", "All is lost.", "Yes"}) EXPECT_EQ(names().count(text), 1) << text;
  _app.Tap("Yes");
  Testing::WaitFor(asking);
}

TEST_F(ScreenReader, LearnsWhatAnItemIsThatIsNoFile) {
  _app.Project.Register<Items::BlanksheetPlugin>();
  service().OpenNewProject();
  const auto project = _app.OpenCurrent().Project();
  EXPECT_THAT(names(), Contains(Res::Get("ItemName.Blanksheet")));
  project->Workspace()[0]->Instance()->SetName("Plan");
  EXPECT_THAT(names(), Contains("Plan"));
}

TEST_F(ScreenReader, HearsNoMarkup) {
  _app.Open();
  _app.Key(Qt::Key_F5);
  _app.Find("kioskSwitch");
  const QStringList texts = names().filter(Res::Get("DataPrivacy.ProcessedData.Title"));
  ASSERT_EQ(texts.size(), 1);
  EXPECT_FALSE(texts[0].contains('<')) << texts[0];
}

}  // namespace
}  // namespace Ivra::UI
