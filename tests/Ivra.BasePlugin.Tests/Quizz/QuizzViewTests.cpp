#include <gtest/gtest.h>
#include <QCoreApplication>
#include <map>

#include "Ivra.BasePlugin/Image/ImagePlugin.h"
#include "Ivra.BasePlugin/Quizz/Pages/QuizzAnswersPageViewModelBase.h"
#include "Ivra.BasePlugin/Quizz/Pages/QuizzClosingPages.h"
#include "Ivra.BasePlugin/Quizz/QuizzPlugin.h"
#include "Ivra.BasePlugin/Quizz/QuizzViewModel.h"
#include "Ivra.BasePlugin/Video/VideoPlugin.h"
#include "Ivra.Core/Items/Item.h"
#include "Ivra.Framework/Core/Ioc.h"
#include "Ivra.Framework/Imaging/Imaging.h"
#include "Ivra.Framework/Services/Res.h"
#include "Ivra.Framework/Storage/Disk/Disk.h"
#include "Ivra.Sdk/Settings/Settings.h"
#include "Support/Board/OpenBoard.h"
#include "Support/Board/ServedBoard.h"
#include "Support/Clips.h"
#include "Support/Project/OneSetting.h"
#include "Support/UI/HeldText.h"

namespace Ivra::Testing {
namespace {

using namespace BasePlugin;

struct QuizzOnBoard : testing::Test {
  QuizzOnBoard() {
    Board.Project.Register<QuizzPlugin>();
    Board.Project.Register<ImagePlugin>();
    Board.Project.Register<VideoPlugin>();
  }
  void Define(const QString& name, const QByteArray& pages) {
    Board.Project.Write(name + ".quiz/_questions.xml", "<quizz label='Trip'><pages>" + pages + "</pages></quizz>");
  }
  QuizzViewModel& Show(const QString& name, const UI::Placement& place = {{640, 400}, {1200, 675}}) {
    UI::BoardItem& item = Board.Show(name + ".quiz", place);
    Board.Rest();
    return dynamic_cast<QuizzViewModel&>(*item.Instance().ExtensionView());
  }
  void Tap(const QString& name) {
    Board.Hands.Tap(name);
    Board.Rest();
  }

  OpenBoard Board{{1280, 800}};
};

TEST_F(QuizzOnBoard, EveryKindOfPageCanBePlayed) {
  const FilePath showroom = FilePath(QCoreApplication::applicationDirPath()).Parent().Parent() /
                            "samples/Showroom/Plan/Which journey suits you.quiz";
  for (const auto& file : Framework::Disk::List(showroom))
    Board.Project.Write("Journey.quiz/" + file.Path.Name(), Framework::Disk::ReadAll(file.Path));
  QuizzViewModel& quiz = Show("Journey");
  const std::map<int, QStringList> answers{
      {3, {"Desert"}}, {6, {"A hike before sunrise", "A night under the stars"}}, {7, {"Silence", "Adventure"}}};
  for (const int page : {0, 1, 2, 3, 5, 6, 7, 8, 9, 10, 11, 12}) {  // The desert has a page of its own.
    ASSERT_EQ(quiz.CurrentPage()->Index(), page);
    Board.Hands.SavePicture(QString("quiz-%1").arg(page, 2, 10, QChar('0')));
    if (answers.contains(page)) {
      EXPECT_FALSE(quiz.NextCommandEnabled());
      for (const QString& answer : answers.at(page)) Tap(answer);
      Board.Hands.SavePicture(QString("quiz-%1-answered").arg(page, 2, 10, QChar('0')));
    }
    if (page == 11) EXPECT_TRUE(Board.Hands.TryFind("Across the dunes"));
    if (page < 12) Tap("next");
  }
  EXPECT_FALSE(quiz.NextCommandEnabled());
  Tap("validate");
  WaitUntil([&] { return Board.Project->Workspace().IsEmpty(); });
}

TEST_F(QuizzOnBoard, NextKeepsClearOfTheItemsMenuAtTheEdgeOfTheBoard) {
  Board.Services->PluginActions = [] { return MenuAction::List{MakeShared<MenuAction>("roll")}; };
  Define("Trip", "<page text='Hello'/><page text='Bye'/>");
  Board->setProperty("rightPadding", 60);  // For a side bar.
  for (const auto& [x, width] : {std::pair(1000.0, 480.0), {1090, 480}, {1180, 480}, {1150, 260}}) {
    QuizzViewModel& quiz = Show("Trip", {{x, 400}, {width, width * 9 / 16}});
    const auto* next = Board.Hands.Find("next");
    EXPECT_FALSE(next->contains(next->mapFromScene(Board.Hands.CentreOf("menuButtons")))) << x;
    Tap("next");
    EXPECT_EQ(quiz.CurrentPage()->Index(), 1) << x;
    Board.Project->RemoveFromWorkspace(Board.Project->Workspace()[0]);
    Board.Rest();
  }
}

TEST_F(QuizzOnBoard, AKiosksNextVisitorReadsNothingThatTheLastHasTyped) {
  Ioc::Instance().RegisterInstance<ISettings>(std::make_shared<OneSetting>(Settings::Kiosk, true));
  Define("Trip", R"(<questionPage text='Where to?' valueKey='where'><answer>Lyon</answer></questionPage>
      <infoPage text='You'><info label='Name' valueKey='name'/></infoPage><page text='Bye' nextPageId='@close'/>)");
  Show("Trip");
  Tap("Lyon");
  const auto name = [&] { return Board.Project->Data().GetValue("name", ""); };
  ProjectValue(Board.Project.Get(), "name").Set("Eve");  // In a form that is closed.
  EXPECT_EQ(name(), "") << "the quiz has yet to ask for it";
  Tap("next");
  Tap("Name");
  Board.Hands.Type("Ada");
  Tap("previous");
  EXPECT_EQ(name(), "Ada");
  Tap("next");
  Tap("next");
  Tap("validate");
  WaitUntil([&] { return Board.Project->Workspace().IsEmpty(); });
  Board.Rest();
  EXPECT_EQ(Board.Project->Data().Keys(), QStringList{"where"}) << "a report may follow it";
}

TEST_F(QuizzOnBoard, NothingIsEverCutOff) {
  const QByteArray question = QByteArray("Which of these many words does this question need? ").repeated(12);
  QByteArray answers, tiles, infos;
  for (int i = 0; i < 25; ++i) {
    const QByteArray text = "Answer " + QByteArray::number(i) + QByteArray(" with some more words").repeated(i % 4);
    answers += "<answer>" + text + "</answer>";
    tiles += "<imageAnswer>" + text + "</imageAnswer>";
    infos += "<info label='Info " + QByteArray::number(i) + "'/>";
  }
  const QByteArray text = " text='" + question + "'";
  Define("Long", "<questionPage allowMultiple='1'" + text + ">" + answers +
                     "</questionPage><questionPage allowMultiple='1'" + text + ">" + tiles +
                     "</questionPage><infoPage" + text + ">" + infos + "</infoPage><summaryPage" + text + "/>");
  QuizzViewModel& quiz = Show("Long");
  const QRectF page(40, 62.5, 1200, 675);
  for (const char* last : {"Answer 24", "Answer 24", "Info 24", "label"}) {
    SCOPED_TRACE(quiz.CurrentPage()->Index());
    Board.Hands.SavePicture(QString("quiz-long-%1").arg(quiz.CurrentPage()->Index()));
    for (const QString& name : {QString("label"), QString(last)}) {
      QRectF place;
      WaitUntil([&] {  // The page comes in from the side.
        const QQuickItem* item = Board.Hands.TryFind(name);
        if (item) place = item->mapRectToScene(item->boundingRect());
        return item && page.contains(place);
      });
      EXPECT_GT(place.height(), 3);
    }
    if (!quiz.ValidateCommandEnabled()) Tap("Answer 24");
    if (quiz.NextCommandEnabled()) Tap("next");
  }
}

TEST_F(QuizzOnBoard, AnAnswerThatLeadsNowhereSaysWhichPageIsMissing) {
  Define("Trip", R"(<questionPage text='Where to?'><answer nextPageId='peeks'>Mountains</answer><answer>Sea</answer>
      <answer nextPageId='@end'>Home</answer></questionPage><page/><page/>)");
  QuizzViewModel& quiz = Show("Trip");
  const QString next = Res::Get("Quiz.Next"), missing = Res::Format("Quiz.NoPage", "peeks");
  for (const auto& [answer, text] : {std::pair("Mountains", missing), {"Home", next}, {"Sea", next}}) {
    Tap(answer);
    Board.Hands.SavePicture(QString("quiz-to-") + answer);
    EXPECT_EQ(Board.Hands.Property("next", "text"), text) << answer;
  }
  Tap("next");
  EXPECT_EQ(quiz.CurrentPage()->Index(), 1);
}

TEST_F(QuizzOnBoard, AMissingPagesLongNameLeavesTheWayBackFree) {
  Define("Trip", "<page/><page nextPageId='" + QByteArray("W").repeated(30) + "'/><page/>");
  Show("Trip");
  Tap("next");
  const auto placeOf = [&](const char* button) {
    const QQuickItem* item = Board.Hands.TryFind(button);
    return item ? item->mapRectToScene(item->boundingRect()) : QRectF();
  };
  EXPECT_GT(placeOf("next").left(), placeOf("previous").right());
}

TEST_F(QuizzOnBoard, QuickTapsTurnAPageEachAndLeavingPagesTakeNoAnswers) {
  Define("Quick",
         "<questionPage allowMultiple='1'><answer>A</answer><answer>B</answer></questionPage>"
         "<page text='two'/><page text='three'/><page text='four'/><page text='five'/>");
  QuizzViewModel& quiz = Show("Quick");
  Tap("A");
  const auto* answers = quiz.CurrentPage()->property("answers").value<Framework::UI::ViewModelListModel*>();
  auto& other = dynamic_cast<QuizzAnswerViewModel&>(*answers->Get(1));
  const QPointF next = Board.Hands.CentreOf("next");
  for (int tap = 0; tap < 3; ++tap) Board.Hands.Tap(next);
  EXPECT_EQ(quiz.CurrentPage()->Index(), 3);
  other.Check();
  EXPECT_FALSE(other.IsChecked());
  WaitUntil([&] { return Board.Hands.TryFind("four") && !Board.Hands.TryFind("two"); });
  Board.Hands.Tap("previous");
  Board.Hands.Tap("previous");
  WaitUntil([&] { return Board.Hands.TryFind("two") && !Board.Hands.TryFind("four"); });
}

TEST_F(QuizzOnBoard, ASyllableThatIsStillBeingConvertedIsPartOfTheAnswer) {
  Define("Name", "<infoPage><info label='Name'/></infoPage><summaryPage/>");
  QuizzViewModel& quiz = Show("Name");
  Board.Hands.Tap("Name");
  Board.Hands.Type("Min");
  const auto syllable = HoldBack("su");
  Tap("next");
  const auto& summary = dynamic_cast<QuizzSummaryPageViewModel&>(*quiz.CurrentPage());
  EXPECT_EQ(summary.Answers().value(0).value<QuizzSummaryLine>().Answer, "Minsu");
}

TEST_F(QuizzOnBoard, AFilmKeepsPeopleOnlyWhileItPlays) {
  Define("Films",
         R"(<videoPage content="Clip.mp4" endAction="GoToNextPage" disableSkip="1" loopSideVisual="1" link="a"/>
                     <videoPage content="broken" disableSkip="1"/><videoPage content="missing.mp4" disableSkip="1"/><page/>)");
  Board.Project.Write("Films.quiz/clip.mp4", PhoneClip());
  Board.Project.Write("Films.quiz/broken.mp4", "rubbish");
  QuizzViewModel& quiz = Show("Films");
  EXPECT_FALSE(Board.Hands.TryFind("next"));
  EXPECT_TRUE(Board.Hands.TryFind("link"));
  WaitUntil([&] { return Board.Hands.Property("film", "hasPicture").toBool(); });
  WaitUntil([&] { return quiz.CurrentPage()->Index() == 1; });
  Board.Hands.Tap("next");
  EXPECT_EQ(quiz.CurrentPage()->Index(), 2);
  Board.Hands.Tap("next");
  EXPECT_EQ(quiz.CurrentPage()->Index(), 3);
}

TEST_F(QuizzOnBoard, OneThatCannotBeReadSaysWhyAndKeepsItsRun) {
  Board.Project.Write("Broken.quiz/_questions.xml", "<quizz>\n  <pages><pag");
  const QString stored = R"({"PagesData":[{"PageIndex":3,"Data":[]}]})";
  UI::BoardItem& item = Board.Show("Broken.quiz", {{640, 400}, {960, 540}}, {{"PagesHistory", stored}});
  Board.Hands.SavePicture("quiz-broken");
  EXPECT_TRUE(item.Instance().ErrorDescription().contains("(2, "));
  EXPECT_TRUE(Board.Hands.TryFind(item.Instance().ErrorDescription()));
  EXPECT_EQ(item.Instance().Data().GetValue<QString>("PagesHistory"), stored);
}

TEST(QuizzLink, OpensAnItemOfItsFolder) {
  ServedBoard board;
  board.Project.Register<QuizzPlugin>();
  board.Project.Register<ImagePlugin>();
  board.Project.Write("Trip.quiz/_questions.xml", "<quizz><pages><page/><page link='Alps%20now.png'/></pages></quizz>");
  QImage pixels(40, 30, QImage::Format_RGB32);
  pixels.fill(Qt::darkCyan);
  board.Project.Write("Trip.quiz/Alps now.png", EncodePng(pixels));
  board.Show("Trip.quiz", {{640, 400}, {960, 540}});
  EXPECT_FALSE(board.Hands.TryFind("link")) << "the first page has none";
  board.Hands.Tap("next");
  board.Hands.Tap("link");
  WaitUntil([&] { return board.Project->Workspace().Count() == 2; });
  EXPECT_EQ(board.Project->Workspace().Snapshot().back()->Item()->Name(), "Alps now");
}

}  // namespace
}  // namespace Ivra::Testing
