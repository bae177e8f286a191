#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "Ivra.BasePlugin/Quizz/Pages/QuizzClosingPages.h"
#include "Ivra.BasePlugin/Quizz/Pages/QuizzInfoPageViewModel.h"
#include "Ivra.BasePlugin/Quizz/Pages/QuizzOrderPageViewModel.h"
#include "Ivra.BasePlugin/Quizz/Pages/QuizzQuestionPageViewModel.h"
#include "Ivra.BasePlugin/Quizz/Pages/QuizzSliderPages.h"
#include "Ivra.BasePlugin/Quizz/QuizzExtension.h"
#include "Ivra.BasePlugin/Quizz/QuizzPlugin.h"
#include "Ivra.BasePlugin/Quizz/QuizzRunner.h"
#include "Ivra.BasePlugin/Video/VideoPlugin.h"
#include "Ivra.Core.UI/Model/HoldsWork.h"
#include "Ivra.Core/Items/Item.h"
#include "Ivra.Framework/Core/Async/TaskExtensions.h"
#include "Ivra.Framework/Core/Ioc.h"
#include "Ivra.Framework/Core/Json/JsonText.h"
#include "Ivra.Sdk/Export/IQuizzExporter.h"
#include "Ivra.Sdk/Settings/Settings.h"
#include "Support/Matchers.h"
#include "Support/Project/OneSetting.h"
#include "Support/Project/OpenProject.h"

namespace Ivra::Testing {
namespace {

using namespace BasePlugin;
using testing::ElementsAre;

struct Quizzes : testing::Test {
  Quizzes() { Project.Register<QuizzPlugin>(); }

  /// Before the project is opened.
  void Define(const QByteArray& pages) {
    Project.Write("Trip.quiz/_questions.xml", "<quizz label='Trip'><pages>" + pages + "</pages></quizz>");
  }
  /// Begins, or resumes what the last runner has left.
  QuizzRunner& Run() {
    if (!Instance) Instance = Project.Show("Trip.quiz")->Instance();
    Runner = std::make_unique<QuizzRunner>(Instance->Item()->Extension<QuizzExtension>()->Quizz(), Instance, true);
    return *Runner;
  }
  /// The author has corrected the quiz, and its board is opened again.
  void Reopen(const QByteArray& pages, const QString& history) {
    Instance = nullptr;
    Project.Close();
    Define(pages);
    Instance = Project.Show("Trip.quiz", {{QuizzRunner::HistoryKey, history}})->Instance();
    Instance->Data().Modified = false;
    Run();
  }
  /// Into the field in that row.
  void Type(int row, const char* text) {
    auto* infos = Runner->CurrentPage()->property("infos").value<Framework::UI::ViewModelListModel*>();
    dynamic_cast<QuizzInfoViewModel&>(*infos->Get(row)).Type(text);
  }
  template <class Page>
  Page& Current() {
    return dynamic_cast<Page&>(*Runner->CurrentPage());
  }
  /// Taps the answer in that row.
  void Check(int row) { dynamic_cast<QuizzAnswerViewModel&>(*Answers().Get(row)).Check(); }
  Framework::UI::ViewModelListModel& Answers() {
    return *Current<QuizzAnswersPageViewModelBase>().property("answers").value<Framework::UI::ViewModelListModel*>();
  }
  std::string Shown() {
    QStringList answers;
    for (int row = 0; row < Answers().Count(); ++row) {
      const auto& answer = dynamic_cast<QuizzAnswerViewModel&>(*Answers().Get(row));
      answers.append(answer.Label() + (answer.Order() > 0 ? QString::number(answer.Order()) : QString()));
    }
    return answers.join(" ").toStdString();
  }
  Json Answer(const char* key) { return Project->Data().GetValue<Json>(key); }
  std::vector<int> Route() {
    std::vector<int> route;
    for (const auto& page : Runner->PagesHistory()) route.push_back(page->Index());
    route.push_back(Runner->CurrentPage()->Index());
    return route;
  }

  OpenProject Project;
  std::shared_ptr<IItemInstance> Instance;
  std::unique_ptr<QuizzRunner> Runner;
};

TEST_F(Quizzes, AnAnswerIsStoredAndDecidesTheWay) {
  Define(R"(<questionPage valueKey="where"><answer id="a" nextPageId="far">Lyon</answer><answer>Rome</answer>
              <answer nextPageId="@close">Home</answer></questionPage>
            <page/><questionPage id="far" valueKey="what" allowMultiple="1"><answer>A, B</answer><answer>C</answer></questionPage>)");
  QuizzRunner& runner = Run();
  EXPECT_FALSE(runner.CanGoNext());
  Check(0);
  EXPECT_EQ(Answer("where"), Json("a"));
  EXPECT_EQ(BaseOf(*runner.NextPage()).Index, 2);
  Check(2);
  EXPECT_TRUE(runner.CurrentPage()->HasCloseMarker());
  EXPECT_FALSE(runner.CanGoNext());
  Check(2);
  EXPECT_EQ(Answer("where"), Json("Home")) << "the answer that was tapped last stays";
  Check(0);

  runner.GoNext();
  Check(1);
  Check(0);
  EXPECT_EQ(Answer("what"), Json(JsonObject{{"value", JsonArray{"A, B", "C"}}, {"valueString", "A, B, C"}}));
  runner.GoPrevious();
  EXPECT_EQ(Answer("what")["valueString"], Json("A, B, C"));
  EXPECT_TRUE(runner.CanGoNext()) << "the page comes back with its answers";
}

TEST_F(Quizzes, HoldWorkOnceAnAnswerLiesNowhereElse) {
  Define(R"(<page/><questionPage valueKey="a"><answer>x</answer></questionPage>
            <questionPage><answer>x</answer></questionPage>)");
  QuizzRunner& runner = Run();
  runner.GoNext();
  Check(0);
  runner.GoNext();
  EXPECT_FALSE(HoldsWork(*Instance)) << "The project keeps that answer.";
  Check(0);
  EXPECT_TRUE(HoldsWork(*Instance));
}

TEST_F(Quizzes, LookingBackKeepsTheAnswersUnlessAnotherLeadsElsewhere) {
  Define(R"(<questionPage valueKey="a"><answer>x</answer><answer nextPageId="c">y</answer></questionPage>
            <infoPage><info valueKey="b"/></infoPage>
            <questionPage id="c" valueKey="c"><answer>x</answer></questionPage><page/>)");
  Run();
  const auto type = [&](const char* text) {
    auto* infos = Runner->CurrentPage()->property("infos").value<Framework::UI::ViewModelListModel*>();
    dynamic_cast<QuizzInfoViewModel&>(*infos->Get(0)).Type(text);
  };
  Check(0);
  Runner->GoNext();
  type("Ann");
  Runner->GoNext();
  Check(0);
  Runner->GoNext();
  for (const bool isReopened : {false, true}) {
    for (int page = 0; page < 3; ++page) Runner->GoPrevious();
    if (isReopened) Run();
    for (const char* answer : {"x", "Ann", "x"}) {
      EXPECT_THAT(Runner->CurrentPage()->GetExportValues(), ElementsAre(answer)) << isReopened;
      Runner->GoNext();
    }
    EXPECT_EQ(Answer("b"), Json("Ann"));
    EXPECT_EQ(Answer("c"), Json("x"));
  }

  for (int page = 0; page < 3; ++page) Runner->GoPrevious();
  Check(1);
  Runner->GoNext();
  EXPECT_EQ(Route(), (std::vector{0, 2}));
  EXPECT_FALSE(Runner->CanGoNext()) << "what lay beyond begins anew";
}

TEST_F(Quizzes, LookingBackKeepsTheAnswersAlsoWhereTheAuthorHasChangedTheWay) {
  const auto question = [](const char* id) {
    return QByteArray("<questionPage id='") + id + "'><answer>" + id +
           "</answer><answer nextPageId='d'/></questionPage>";
  };
  const QByteArray a = question("a"), b = question("b"), c = question("c"), d = question("d"),
                   end = "<page nextPageId='@end'/>";
  Define(a + b + c + d + end);
  Run();
  for (int page = 0; page < 4; ++page) {
    Check(0);
    Runner->GoNext();
  }
  while (Runner->CanGoPrevious()) Runner->GoPrevious();
  const QString record = Instance->Data().GetValue<QString>(QuizzRunner::HistoryKey);

  const struct {
    const char* Why;
    QByteArray Pages;
    const char* Answers;
  } cases[] = {
      {"two come in between", a + question("new") + question("too") + b + c + d + end, "a,,,b,c,d"},
      {"one is taken out", a + c + d + end, "a,c,d"},
      {"the first is, which was shown", b + c + d + end, "b,c,d"},
      {"two are swapped", a + c + b + d + end, "a,c,b,d"},
      {"one comes before the one that was shown", b + a + c + d + end, "b,a,c,d"},
      {"one comes in that stands elsewhere",
       QByteArray(a).replace("'a'", "'a' nextPageId='new'") + b + c + d + end + "<page id='new' nextPageId='b'/>",
       "a,b,c,d"},
  };
  for (const auto& each : cases) {
    Reopen(each.Pages, record);
    while (Runner->CanGoPrevious()) Runner->GoPrevious();
    QStringList answers;
    for (; Runner->NextPage(); Runner->GoNext()) {
      answers.append(Runner->CurrentPage()->GetExportValues());
      if (!Runner->CanGoNext()) Check(0);
    }
    EXPECT_EQ(answers.join(','), each.Answers) << each.Why;
  }
}

TEST_F(Quizzes, EachRoundOfALoopKeepsItsAnswersWhereTheAuthorRewordsOne) {
  const auto pagesWith = [](const QByteArray& no) {
    return "<questionPage id='more'><answer nextPageId='what'>Yes</answer><answer nextPageId='bye'>" + no +
           "</answer></questionPage><questionPage id='what' nextPageId='more'><answer>A</answer><answer>B</answer>"
           "</questionPage><page id='bye'/>";
  };
  Define(pagesWith("No"));
  Run();
  for (const int answer : {0, 0, 0, 1, 1}) {
    Check(answer);
    Runner->GoNext();
  }
  for (int page = 0; page < 4; ++page) Runner->GoPrevious();
  for (int start = 0; start < 2; ++start) {
    Reopen(pagesWith("Never"), Instance->Data().GetValue<QString>(QuizzRunner::HistoryKey));
    Runner->GoPrevious();  // It stores them anew.
    Runner->GoNext();
  }
  QStringList answers;
  for (; Runner->CanGoNext(); Runner->GoNext()) answers.append(Runner->CurrentPage()->GetExportValues());
  EXPECT_EQ(answers.join(','), "A,Yes,B,Never");
}

TEST_F(Quizzes, ResumesTheRouteThatWasTaken) {
  Define(R"(<page/><questionPage label="Where?"><answer nextPageId="d">x</answer></questionPage>
            <page id="c" nextPageId="@end"/><page id="d" nextPageId="c"/>)");
  QuizzRunner& runner = Run();
  runner.GoNext();
  Check(0);
  runner.GoNext();
  runner.GoNext();
  EXPECT_EQ(Route(), (std::vector{0, 1, 3, 2}));
  EXPECT_EQ(
      Instance->Data().GetValue<QString>("PagesHistory"),
      R"({"PagesData":[{"PageIndex":2,"PageName":"c","Data":[]},{"PageIndex":0,"Data":[]},)"
      R"({"PageIndex":1,"PageName":"Where?","Names":["x"],"Data":[true]},{"PageIndex":3,"PageName":"d","Data":[]}]})");
  Run();
  EXPECT_EQ(Route(), (std::vector{0, 1, 3, 2}));
}

TEST_F(Quizzes, ReadsOlderRecordsAndSurvivesDamagedOnes) {
  Define("<page/><page/><page/>");
  Run();
  const struct {
    const char* Why;
    const char* Record;
    std::vector<int> Route;
  } cases[] = {
      {"in no order", R"({"PagesData":[{"PageIndex":2},{"PageIndex":0},{"PageIndex":1}]})", {0, 1, 2}},
      {"backwards", R"({"PagesData":[{"PageIndex":0},{"PageIndex":2},{"PageIndex":1,"Data":null}]})", {2, 1, 0}},
      {"a page too many", R"({"PagesData":[{"PageIndex":3}]})", {0}},
      {"a negative one", R"({"PagesData":[{"PageIndex":1},{"PageIndex":-1}]})", {1}},
      {"no pages", R"({"PagesData":[]})", {0}},
      {"other kinds", R"({"PagesData":[{"PageIndex":"x","Data":3}]})", {0}},
      {"no JSON", "{", {0}},
  };
  for (const auto& c : cases) {
    Instance->Data().SetValue("PagesHistory", c.Record);
    Run();
    EXPECT_EQ(Route(), c.Route) << c.Why;
  }
}

TEST_F(Quizzes, AnswersComeBackOnceTheAuthorHasTakenAWrongEditionAway) {
  const QByteArray right = "<questionPage id='a'><answer>Yes</answer></questionPage><page id='b'/>";
  Define(right);
  Run();
  Check(0);
  Runner->GoNext();
  for (const QByteArray& pages : {QByteArray("<page id='other'/>"), right})
    Reopen(pages, Instance->Data().GetValue<QString>(QuizzRunner::HistoryKey));
  EXPECT_EQ(Route(), (std::vector{0, 1}));
}

TEST_F(Quizzes, WhatWasRemovedForTheNextPupilStaysAway) {
  Define("<infoPage><info valueKey='name'/></infoPage>");
  Run();
  Type(0, "Ann");
  ASSERT_EQ(Answer("name"), Json("Ann"));
  Project->Data().Remove("name");
  EXPECT_THAT(Run().CurrentPage()->GetExportValues(), ElementsAre("Ann"));
  EXPECT_TRUE(Answer("name").IsNull());
}

TEST_F(Quizzes, ResumingInAKioskChangesOnlyWhatTheProjectLacks) {
  Ioc::Instance().RegisterInstance<ISettings>(std::make_shared<OneSetting>(Settings::Kiosk, true));
  Define(R"(<infoPage id="who"><info valueKey="name"/><info valueKey="town"/></infoPage>
            <questionPage id="what" valueKey="what" allowMultiple="1"><answer>A</answer><answer>B</answer></questionPage>
            <labelSliderPage id="last" valueKey="label"><answer>x</answer><answer>y</answer><answer>z</answer></labelSliderPage>)");
  QuizzRunner& runner = Run();
  Type(0, "Ann");
  Type(1, "Bonn");
  runner.GoNext();
  Check(0);
  Check(1);
  runner.GoNext();

  Project->Data().SetValue("name", "Bob");
  Project->Data().Remove("town");
  Project->Data().Remove("what");
  Run();
  EXPECT_EQ(Answer("name"), Json("Bob"));
  EXPECT_EQ(Answer("town"), Json("Bonn"));
  EXPECT_EQ(Answer("what")["value"], Json(JsonArray{"A", "B"}));
  EXPECT_TRUE(Answer("label").IsNull()) << "nobody has touched it";

  Project->Data().Modified = Instance->Data().Modified = false;
  Run();
  EXPECT_FALSE(Project->Data().Modified || Instance->Data().Modified);

  Project->Data().Remove("town");
  const QuizzRunner drawn(Instance->Item()->Extension<QuizzExtension>()->Quizz(), Instance, /*storesAnswers=*/false);
  EXPECT_TRUE(Answer("town").IsNull());
  EXPECT_EQ(drawn.CurrentPage()->Index(), 2);
}

TEST_F(Quizzes, OpeningAProjectTakesNothingFromWhatOthersHaveAnswered) {
  const struct {
    const char* Why;
    const char* Page;
    const char* Record;
    Json Before, After;
  } cases[] = {
      {"nothing was checked",
       "<questionPage valueKey='k' allowMultiple='1'><answer/></questionPage>",
       R"({"PagesData":[{"PageIndex":0,"Data":[false]}]})",
       {},
       {}},
      {"the quiz is shorter now", "<questionPage valueKey='k'><answer/></questionPage>",
       R"({"PagesData":[{"PageIndex":9}]})", "kept", "kept"},
      {"a damaged record", "<numericSliderPage valueKey='k' default='3'/>", "{", 7, 7},
      {"a slider without its value",
       "<numericSliderPage id='n' valueKey='k' default='3'/>",
       R"({"PagesData":[{"PageIndex":0,"PageName":"n","Data":null}]})",
       {},
       {}},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.Why);
    Instance = nullptr;
    Project.Close();
    Define(c.Page);
    if (!c.Before.IsNull()) Project->Data().SetValue("k", c.Before);
    Instance = Project.Show("Trip.quiz", {{"PagesHistory", c.Record}})->Instance();
    Run();
    EXPECT_EQ(Answer("k"), c.After);
  }

  Instance = nullptr;
  Project.Close();
  Define("<infoPage><info valueKey='name'/><info valueKey='new'/></infoPage>");
  Project->Data().SetValue("name", "Ann");
  Instance =
      Project.Show("Trip.quiz", {{"PagesHistory", R"({"PagesData":[{"PageIndex":0,"Data":["Bob"]}]})"}})->Instance();
  EXPECT_THAT(Run().CurrentPage()->GetExportValues(), ElementsAre("Ann", "")) << "the author has added a field";
}

TEST_F(Quizzes, AnAnswerStaysWithItsQuestionWhereverTheAuthorMovesThat) {
  Ioc::Instance().RegisterInstance<ISettings>(std::make_shared<OneSetting>(Settings::Kiosk, true));  // It writes all.
  const QByteArray consent =
      "<questionPage label='May we store it?' "
      "valueKey='consent'><answer>Yes</answer><answer>No</answer></questionPage>";
  const QByteArray like =
      "<questionPage label='Like it?' valueKey='like'><answer>Yes</answer><answer>No</answer>"
      "</questionPage>";
  Define(like + "<questionPage label='Gone?' valueKey='gone'><answer>Yes</answer></questionPage>");
  Run();
  Check(0);
  Runner->GoNext();
  Check(0);
  const QString record = Instance->Data().GetValue<QString>(QuizzRunner::HistoryKey);

  Reopen(consent + like, record);
  EXPECT_EQ(Route(), std::vector{1});
  EXPECT_EQ(Answer("like"), Json("Yes"));
  EXPECT_TRUE(Answer("consent").IsNull());

  Reopen(like, R"({"PagesData":[{"PageIndex":5},{"PageIndex":0,"PageName":"Like it?","Data":[true,false]}]})");
  EXPECT_EQ(Runner->CurrentPage()->GetExportValues(), QStringList("Yes"))
      << "the author has removed a page without text";

  Reopen(consent + like, R"({"PagesData":[{"PageIndex":0,"Data":[true,false]}]})");
  for (const char* start : {"of an older record", "of what that start has stored"}) {
    EXPECT_EQ(Runner->CurrentPage()->GetExportValues(), QStringList("Yes")) << start;
    EXPECT_TRUE(Answer("consent").IsNull()) << start;
    Run();
  }
  Check(1);
  Project->Data().Remove("consent");
  Run();
  EXPECT_EQ(Answer("consent"), Json("No")) << "somebody has answered now";
}

TEST_F(Quizzes, QuestionsWithoutTextOrWithTheSameKeepTheirAnswers) {
  const auto question = [](const char* attribute, const char* right) {
    return QByteArray("<questionPage ") + attribute + "><answer>" + right +
           "</answer><answer>None</answer></questionPage>";
  };
  const char* same = "text='Which is right?'";
  const QByteArray first = question(same, "Rhythm"), second = question(same, "Weird"), added = question(same, "Queue"),
                   others = question("visual='Cat.jpg'", "Yes") + question("visual='Cow.jpg'", "Yes") +
                            question("text='Tame?' sideVisual='Dog.jpg'", "Yes") +
                            question("text='Tame?' sideVisual='Fox.jpg'", "Yes") +
                            question("text='Fast?' sideVisual='Fox.jpg'", "Yes") + question("text='How?'", "So") +
                            "<page text='Bye'/>";
  Define(first + second + others);
  Run();
  for (const int answer : {0, 1, 0, 1, 0, 1, 0, 0}) {
    Check(answer);
    Runner->GoNext();
  }
  EXPECT_FALSE(Instance->Data().GetValue<QString>(QuizzRunner::HistoryKey).contains(R"("PageName":"Cat.jpg")"))
      << "an earlier version would drop the answer";
  const struct {
    const char* Why;
    QByteArray Pages;
    const char* Answers;
  } cases[] = {
      {"one comes in front", added + first + second + others, "Rhythm,None,Yes,None,Yes,None,Yes,So"},
      {"and another", added + added + first + second + others, "Rhythm,None,Yes,None,Yes,None,Yes,So"},
      {"and one is taken out", added + added + second + others, "None,Yes,None,Yes,None,Yes,So"},
      {"and one whose text another has, too",
       added + added + second + QByteArray(others).replace(question("text='Tame?' sideVisual='Dog.jpg'", "Yes"), ""),
       "None,Yes,None,None,Yes,So"},
  };
  for (const auto& c : cases) {
    Reopen(c.Pages, Instance->Data().GetValue<QString>(QuizzRunner::HistoryKey));
    QStringList answers;
    for (const auto& page : Runner->PagesHistory()) answers.append(page->GetExportValues());
    EXPECT_EQ(answers.join(','), c.Answers) << c.Why;
    Runner->GoPrevious();  // It stores them anew.
    Runner->GoNext();
  }
}

TEST_F(Quizzes, NoAnswerGoesToAQuestionWithAnotherPicture) {
  const auto question = [](const QByteArray& text, const QByteArray& picture, const QByteArray& answer = "No") {
    return "<questionPage text='" + text + "' sideVisual='" + picture + "'><answer>Yes</answer><answer>" + answer +
           "</answer></questionPage>";
  };
  const QByteArray others = question("Tame?", "Cat.jpg") + question("Tame?", "Cow.jpg");
  Define(question("Tame?", "Dog.jpg") + others);
  Run();
  Check(1);
  Runner->GoNext();
  const QString record = Instance->Data().GetValue<QString>(QuizzRunner::HistoryKey);
  for (const auto& [dog, cow] : {std::pair(question("Is it tame?", "Dog.jpg"), 2),
                                 {question("Tame?", "Puppy.jpg", "Not at all"), 2},
                                 {QByteArray(), 1}}) {
    Reopen(dog + others, record);
    while (Runner->CurrentPage()->Index() < cow) {
      if (!Runner->CanGoNext()) Check(0);
      Runner->GoNext();
    }
    EXPECT_EQ(Runner->CurrentPage()->GetExportValues(), QStringList("")) << dog.constData();
  }
}

TEST_F(Quizzes, AnswersStayWhereAllPicturesAreReplacedAndAQuestionComesInFront) {
  const auto question = [](const QByteArray& picture, const QByteArray& answer) {
    return "<questionPage text='What does it do?' sideVisual='" + picture + "'><answer>" + answer +
           "</answer></questionPage>";
  };
  Define(question("Dog.jpg", "Bark") + question("Cat.jpg", "Mew"));
  Run();
  Check(0);
  Runner->GoNext();
  Check(0);
  Reopen(question("Cow.png", "Moo") + question("Dog.png", "Bark") + question("Cat.png", "Mew"),
         Instance->Data().GetValue<QString>(QuizzRunner::HistoryKey));
  EXPECT_EQ(Route(), (std::vector{1, 2}));
}

TEST_F(Quizzes, ACorrectionSendsNobodyAhead) {
  Ioc::Instance().RegisterInstance<ISettings>(std::make_shared<OneSetting>(Settings::Kiosk, true));  // It writes all.
  const auto question = [](const QByteArray& text) {
    return "<questionPage text='" + text + "' valueKey='" + text.chopped(1) +
           "'><answer>Yes</answer><answer>No</answer></questionPage>";
  };
  const QByteArray first = question("Tame?"), second = question("Wild?"), rest = question("Fast?") + question("Tall?");
  Define(first + second + rest);
  Run();
  for (const int answer : {0, 1}) {
    Check(answer);
    Runner->GoNext();
  }
  Reopen(second + rest + first, Instance->Data().GetValue<QString>(QuizzRunner::HistoryKey));
  EXPECT_EQ(Route(), (std::vector{0, 1}));
  EXPECT_EQ(Answer("Tame"), Json("Yes"));
  for (int page = 0; page < 2; ++page) {
    Check(0);
    Runner->GoNext();
  }
  EXPECT_EQ(Runner->CurrentPage()->GetExportValues(), QStringList("Yes")) << "It has waited there.";
}

TEST_F(Quizzes, ACorrectionTakesNobodyPastAnEmptyFormOrFromWhereTheyLookBack) {
  const QByteArray question = "<questionPage id='a'><answer>Yes</answer></questionPage>",
                   form = "<infoPage id='b'><info/></infoPage>", end = "<page id='c'/>";
  Define(question + form + end);
  Run();
  Check(0);
  Runner->GoNext();
  const QString empty = Instance->Data().GetValue<QString>(QuizzRunner::HistoryKey);
  Type(0, "Ann");
  Runner->GoNext();
  Runner->GoPrevious();
  for (const QString& record : {empty, Instance->Data().GetValue<QString>(QuizzRunner::HistoryKey)}) {
    Reopen(form + question + end, record);
    EXPECT_EQ(Route(), std::vector{0}) << record.toStdString();
  }
}

TEST_F(Quizzes, ACorrectionTakesNoAnswerOutOfARun) {
  const auto question = [](const QByteArray& id, const QByteArray& next = "") {
    return "<questionPage id='" + id + "'><answer nextPageId='" + next + "'>Yes</answer></questionPage>";
  };
  const QByteArray a = question("a"), b = question("b"), c = question("c"), again = question("b", "a"),
                   toB = question("a", "b"), toC = question("b", "c");
  const struct {
    const char* Why;
    QByteArray Before, After;
    std::vector<int> Route;
  } cases[] = {
      {"the last question has moved up", a + b + c, a + c + b, {0, 1, 2}},
      {"one has come into a loop", a + again, a + c + again, {0, 2, 0}},
      {"only the file's order is another", toB + toC + c, toB + c + toC, {0, 2, 1}},
  };
  for (const auto& each : cases) {
    Reopen(each.Before, {});
    for (int page = 0; page < 3; ++page) {
      Runner->GoNext();
      Check(0);
    }
    Reopen(each.After, Instance->Data().GetValue<QString>(QuizzRunner::HistoryKey));
    EXPECT_EQ(Route(), each.Route) << each.Why;
  }
}

TEST_F(Quizzes, OfTwoEqualQuestionsOneMayGetOtherAnswers) {
  const QByteArray question =
                       "<questionPage text='Do you agree?'><answer>Yes</answer><answer>No</answer></questionPage>",
                   changed = QByteArray(question).replace("<answer>No", "<answer>Perhaps</answer><answer>No"),
                   end = "<page text='Bye'/>";
  Define(question + question + end);
  Run();
  for (const int answer : {0, 1}) {
    Check(answer);
    Runner->GoNext();
  }
  const QString record = Instance->Data().GetValue<QString>(QuizzRunner::HistoryKey);
  for (const QByteArray& pages : {changed + question, question + changed}) {
    Reopen(pages + end, record);
    EXPECT_EQ(Route(), (std::vector{0, 1, 2})) << pages.constData();
    QStringList answers;
    for (const auto& page : Runner->PagesHistory()) answers.append(page->GetExportValues());
    EXPECT_EQ(answers.join(','), "Yes,No") << pages.constData();
  }
}

TEST_F(Quizzes, AQuestionThatGetsAnotherAnswerIsStillTheOneInItsPlace) {
  const QByteArray question = "<questionPage text='Right?'><answer>Yes</answer><answer>No</answer></questionPage>";
  Define(question + question + question);
  Run();
  Check(1);
  Runner->GoNext();
  Reopen(
      QByteArray(question).replace("</questionPage>", "<answer>Perhaps</answer></questionPage>") + question + question,
      Instance->Data().GetValue<QString>(QuizzRunner::HistoryKey));
  EXPECT_EQ(Route(), (std::vector{0, 1}));
  EXPECT_EQ(Runner->PagesHistory().front()->GetExportValues(), QStringList("No"));
}

TEST_F(Quizzes, OfQuestionsWithOneTextTheRightOneIsFoundThoughAnAnswerWasReworded) {
  const auto question = [](const QList<QByteArray>& answers) {
    return "<questionPage text='Fill in'><answer>" + answers.join("</answer><answer>") + "</answer></questionPage>";
  };
  const QByteArray first = question({"suis", "es"}), second = question({"ai", "as", "a"}),
                   reworded = question({"ai", "as", "il a"}), added = question({"sont", "est"}),
                   end = "<page text='Bye'/>";
  Define(first + second + end);
  Run();
  Check(0);
  Runner->GoNext();
  Check(1);
  Runner->GoNext();
  const QString record = Instance->Data().GetValue<QString>(QuizzRunner::HistoryKey);
  const struct {
    QByteArray Pages;
    QStringList Answers;
  } cases[] = {{first + added + reworded, {"suis", "as"}}, {reworded, {"as"}}};
  for (const auto& c : cases) {
    Reopen(c.Pages + end, record);
    QStringList answers;
    for (const auto& page : Runner->PagesHistory()) answers.append(page->GetExportValues());
    EXPECT_EQ(answers, c.Answers) << c.Pages.constData();
  }
}

TEST_F(Quizzes, OfQuestionsThatShareMostAnswersEachKeepsItsOwn) {
  const auto question = [](const QByteArray& answer) {
    return "<questionPage text='Where to?'><answer>Paris</answer><answer>Rome</answer><answer>" + answer +
           "</answer></questionPage>";
  };
  const QByteArray oslo = question("Oslo"), bern = question("Bern");
  Define(oslo + bern);
  Run();
  Check(0);
  Runner->GoNext();
  Check(1);
  Reopen(question("Wien") + oslo + bern, Instance->Data().GetValue<QString>(QuizzRunner::HistoryKey));
  EXPECT_EQ(Route(), (std::vector{1, 2}));
  EXPECT_EQ(Runner->CurrentPage()->GetExportValues(), QStringList("Rome"));
}

TEST_F(Quizzes, AnAnswerToOneOfTwoEqualQuestionsNeverGoesToAnotherText) {
  const QByteArray question =
                       "<questionPage text='Do you agree?'><answer>Yes</answer><answer>No</answer></questionPage>",
                   added = QByteArray(question).replace("agree", "smoke");
  Define(question + question);
  Run();
  Check(0);
  Reopen(added + question + question, Instance->Data().GetValue<QString>(QuizzRunner::HistoryKey));
  EXPECT_EQ(Route(), std::vector{1});
}

TEST_F(Quizzes, AnAnswerStaysTheOneThatWasGivenWhereverTheAuthorMovesIt) {
  const auto pagesWith = [](const QList<QByteArray>& names) {
    QByteArray answers, infos;
    for (const QByteArray& name : names) {
      answers += "<answer>" + name + "</answer>";
      infos += "<info label='" + name + "'/>";
    }
    return "<questionPage id='a'>" + answers + "</questionPage><orderPage id='b'>" + answers +
           "</orderPage><infoPage id='c'>" + infos + "</infoPage><labelSliderPage id='d'>" + answers +
           "</labelSliderPage><page/>";
  };
  Define(pagesWith({"A", "B", "C"}));
  Run();
  Check(1);
  Runner->GoNext();
  Check(2);
  Check(1);
  EXPECT_EQ(Shown(), "C1 A2 B");
  Runner->GoNext();
  for (int row = 0; const char* text : {"a", "b", "c"}) Type(row++, text);
  Runner->GoNext();
  Current<QuizzSliderPageViewModelBase>().MoveTo(2);
  Runner->GoNext();
  const QString record = Instance->Data().GetValue<QString>(QuizzRunner::HistoryKey);

  const struct {
    const char* Why;
    QList<QByteArray> Names;
    const char* Answers;
  } cases[] = {
      {"two are swapped", {"C", "B", "A"}, "B; C,A; c,b,a; C"},
      {"one is taken out", {"B", "C"}, "B; C; b,c; C"},
      {"it was the answer", {"A", "C"}, "; C,A; a,c; C"},
      {"one comes in front", {"X", "A", "B", "C"}, "B; C,A; ,a,b,c; C"},
      {"and another goes", {"X", "A", "B"}, "B; A; ,a,b; "},
      {"one is reworded", {"A", "Bee", "C"}, "Bee; C,A; a,b,c; C"},
  };
  for (const auto& c : cases) {
    Reopen(pagesWith(c.Names), record);
    EXPECT_FALSE(Instance->Data().Modified) << "nobody has answered since";
    QStringList answers;
    for (const auto& page : Runner->PagesHistory()) answers.append(page->GetExportValues().join(','));
    EXPECT_EQ(answers.join("; "), c.Answers) << c.Why;
  }
}

TEST_F(Quizzes, AnswersThatAreCalledTheSameKeepTheirPlaces) {
  const QByteArray star = "<visualAnswer visual='star.png'/>";
  Define("<questionPage id='a'>" + star + star + star + "</questionPage>");
  Run();
  Check(0);
  const QString record = Instance->Data().GetValue<QString>(QuizzRunner::HistoryKey);
  Reopen("<questionPage id='a'>" + star + star + "<visualAnswer visual='star.png'>Great</visualAnswer></questionPage>",
         record);
  EXPECT_EQ(Runner->CurrentPage()->GetStateData(), (JsonArray{true, false, false}));
}

TEST_F(Quizzes, AnOrderClosesItsGapsAndIsKept) {
  for (const bool isPicture : {false, true}) {
    SCOPED_TRACE(isPicture ? "pictures" : "texts");
    Instance = nullptr;
    Project.Close();
    const QByteArray last = isPicture ? "<answer xmlns:x='http://www.w3.org/2001/XMLSchema-instance' "
                                        "x:type='imageAnswer'>D</answer>"
                                      : "<answer>D</answer>";
    Define("<orderPage answerNumber='2'><answer>A</answer><answer>B</answer><answer>C</answer>" + last +
           "</orderPage><page/>");
    QuizzRunner& runner = Run();
    Check(3);
    Check(2);
    EXPECT_EQ(Shown(), "D1 B2 A C");
    EXPECT_TRUE(runner.CanGoNext());
    Check(0);
    EXPECT_EQ(Shown(), "B1 A C D");
    EXPECT_FALSE(runner.CanGoNext());
    Check(3);
    Run();
    EXPECT_EQ(Shown(), "B1 D2 A C");
    EXPECT_THAT(Runner->CurrentPage()->GetExportValues(), ElementsAre("B", "D"));
  }
}

TEST_F(Quizzes, SlidersStayWithinTheirBounds) {
  const struct {
    const char* Attributes;
    int Minimum, Maximum, Value;
  } cases[] = {
      {"", 0, 10, 5},
      {"min='10' max='20' stepSize='3'", 10, 20, 13},
      {"min='5' max='5' stepSize='-2'", 4, 5, 4},
      {"max='x' default='50'", 0, 10, 10},
      {"min='-2147483648' max='2147483647' stepSize='2147483647'", INT_MIN, INT_MAX, -1},
      {"min='-2147483648' max='-2147483648'", INT_MIN, INT_MIN + 1, INT_MIN},
  };
  QByteArray pages;
  for (const auto& c : cases)
    pages += QByteArray("<numericSliderPage valueKey='n") + QByteArray::number(&c - cases) + "' " + c.Attributes + "/>";
  Define(pages +
         "<labelSliderPage/><labelSliderPage valueKey='l'><answer>only</answer></labelSliderPage>"
         "<imageSliderPage stepQuantity='20' valueKey='i' leftLabel='Sea'/><page/>");
  QuizzRunner& runner = Run();
  for (const auto& c : cases) {
    SCOPED_TRACE(c.Attributes);
    auto& slider = Current<QuizzSliderPageViewModelBase>();
    EXPECT_EQ(slider.Minimum(), c.Minimum);
    EXPECT_EQ(slider.Maximum(), c.Maximum);
    EXPECT_EQ(slider.CurrentValue(), c.Value);
    slider.MoveTo(double(c.Maximum) + 1);
    EXPECT_EQ(slider.CurrentValue(), c.Value);
    runner.GoNext();
  }
  EXPECT_EQ(Answer("n0"), Json(JsonObject{{"value", 5}, {"valueString", "5"}})) << "a default counts as an answer";

  Current<QuizzSliderPageViewModelBase>().MoveTo(0);  // A slider without places.
  runner.GoNext();
  EXPECT_TRUE(Answer("l").IsNull()) << "but not on these sliders";
  Current<QuizzSliderPageViewModelBase>().MoveTo(0);
  EXPECT_EQ(Answer("l")["valueString"], Json("only"));
  runner.GoNext();
  auto& pictures = Current<QuizzImageSliderPageViewModel>();
  EXPECT_EQ(pictures.CurrentValue(), 2);
  for (int i = 0; i < 3; ++i) pictures.StepRight();
  EXPECT_EQ(Answer("i")["valueString"], Json("80%"));
}

TEST_F(Quizzes, ASliderShowsWhatAnotherItemHasStoredBeyondItsEnds) {
  Define("<numericSliderPage valueKey='budget' max='250000' format='N0'/><page/>");
  Project->Data().SetValue("budget", 310'000.0);
  QuizzRunner& runner = Run();
  EXPECT_EQ(Current<QuizzSliderPageViewModelBase>().CurrentValueLabel(), "310,000");
  runner.GoNext();
  EXPECT_EQ(Answer("budget"), Json(310'000.0));
}

TEST_F(Quizzes, ASlidersAnswerNeverBecomesAnotherOnceItsEndsHaveMoved) {
  const QString record = R"({"PagesData":[{"PageIndex":0,"PageName":"s","Names":%1,"Data":[%2]}]})";
  const struct {
    const char* Pages;
    QString Record;
    const char* Answer;
  } cases[] = {
      {"<numericSliderPage id='s' max='50' default='20'/>", record.arg("[]", "80"), "80"},
      {"<labelSliderPage id='s'><answer>A</answer><answer>B</answer></labelSliderPage>", record.arg("[]", "2"), ""},
      {"<labelSliderPage id='s'><answer>A</answer><answer>B</answer></labelSliderPage>", record.arg(R"(["A"])", "-1"),
       ""},
  };
  for (const auto& c : cases) {
    Reopen(c.Pages, c.Record);
    EXPECT_THAT(Runner->CurrentPage()->GetExportValues(), ElementsAre(c.Answer)) << c.Record.toStdString();
  }
}

TEST_F(Quizzes, TheScoreChoosesItsBand) {
  Define(R"(<questionPage allowMultiple="1"><answer score="2147483647">a</answer><answer score="2147483647">b</answer>
              <answer score="-7">c</answer><answer score="5">d</answer></questionPage>
            <scoresResultPage><scoreResult scoreMax="10" title="high"/><scoreResult scoreMax="4" title="low"/>
              <scoreResult scoreMax="4" title="later"/></scoresResultPage>)");
  QuizzRunner& runner = Run();
  const auto bandFor = [&](std::vector<int> answers) {
    for (const int answer : answers) Check(answer);
    runner.GoNext();
    const QString title = runner.CurrentPage()->Label();
    runner.GoPrevious();
    for (const int answer : answers) Check(answer);
    return title;
  };
  EXPECT_EQ(bandFor({2}), "low");
  EXPECT_EQ(bandFor({3}), "high");
  EXPECT_EQ(bandFor({0, 1}), "") << "no band reaches so far";
}

TEST_F(Quizzes, AFilmTurnsThePageButNeverForEver) {
  Define(R"(<videoPage id="a" content="a.mp4" endAction="GoToNextPage" disableSkip="1"/>
            <videoPage content="b.mp4" endAction="GoToNextPage" nextPageId="a" disableSkip="1"/><page/>)");
  Project.Register<VideoPlugin>();
  Project.Write("Trip.quiz/a.mp4", "rubbish");
  Project.Write("Trip.quiz/b.mp4", "rubbish");
  QuizzRunner& runner = Run();
  EXPECT_FALSE(runner.CanSkip());
  runner.OnFilmOver(false);
  EXPECT_EQ(runner.CurrentPage()->Index(), 1);
  runner.OnFilmOver(true);
  EXPECT_EQ(runner.CurrentPage()->Index(), 0);
  EXPECT_FALSE(runner.CanSkip());
  runner.OnFilmOver(true);
  EXPECT_EQ(runner.CurrentPage()->Index(), 0) << "both films have failed";
  EXPECT_TRUE(runner.CanSkip());
}

TEST_F(Quizzes, KeysThatTheProjectRefusesStoreNothing) {
  Define(R"(<infoPage><info valueKey="$"/><info valueKey="/x[:y"/><info valueKey="a.json"/></infoPage>)");
  Project->Data().SetValue("other", 1);
  Run();
  auto* infos = Runner->CurrentPage()->property("infos").value<Framework::UI::ViewModelListModel*>();
  for (int field = 0; field < 3; ++field) dynamic_cast<QuizzInfoViewModel&>(*infos->Get(field)).Type("{");
  EXPECT_EQ(Answer("other"), Json(1));
  EXPECT_THAT(Runner->CurrentPage()->GetExportValues(), ElementsAre("{", "{", "{"));
}

struct RecordingExporter final : IQuizzExporter {
  QString Title;
  std::vector<QuizzQuestionAnswerModel> Entries;

  Task<> ExportQuizzAsync(QString title, std::vector<QuizzQuestionAnswerModel> entries, ExportData) override {
    Title = title;
    Entries = entries;
    return CompletedTask();
  }
};

TEST_F(Quizzes, LeavesWithTheAnswersOfItsRoute) {
  const auto exporter = std::make_shared<RecordingExporter>();
  Ioc::Instance().Register<IQuizzExporter>([exporter] { return exporter; });
  Define(
      R"(<page label="  Welcome"/><questionPage id="q" label="Where?" allowMultiple="1"><answer>Paris, France</answer>
              <answer> Rome</answer><imageAnswer/></questionPage><infoPage><info label="Name"/></infoPage><page/>
            <imageSliderPage/><scoresResultPage><scoreResult title="Off to the beach!"/></scoresResultPage>)");
  Project.Write("Broken.quiz/_questions.xml", "<quizz><pages>");
  QuizzRunner& runner = Run();
  runner.GoNext();
  for (int answer = 0; answer < 3; ++answer) Check(answer);
  runner.GoNext();
  WaitFor(QuizzPlugin().ExportInstanceAsync({}, Instance, {}));
  EXPECT_EQ(exporter->Title, "Trip");
  ASSERT_EQ(exporter->Entries.size(), 3);
  EXPECT_EQ(exporter->Entries[0].Question, "Welcome");
  EXPECT_EQ(exporter->Entries[0].Type, QuestionType::UNKNOWN);
  EXPECT_THAT(exporter->Entries[1].Answers, ElementsAre("Paris, France", "Rome", "Item 3"));
  EXPECT_THAT(exporter->Entries[1].AnswersHeaders, ElementsAre("q"));
  EXPECT_THAT(exporter->Entries[2].AnswersHeaders, ElementsAre("Name"));
  runner.GoNext();
  WaitFor(QuizzPlugin().ExportInstanceAsync({}, Instance, {}));
  EXPECT_EQ(exporter->Entries.size(), 3) << "the last page asks nothing";
  runner.GoNext();
  for (int step = 0; step < 2; ++step) Current<QuizzImageSliderPageViewModel>().StepRight();
  runner.GoNext();
  WaitFor(QuizzPlugin().ExportInstanceAsync({}, Instance, {}));
  ASSERT_EQ(exporter->Entries.size(), 6);
  EXPECT_THAT(exporter->Entries[4].Answers, ElementsAre("5/5"));
  EXPECT_EQ(exporter->Entries[5].Question, "Off to the beach!");

  const Task<> failing = QuizzPlugin().ExportInstanceAsync({}, Project.Show("Broken.quiz")->Instance(), {});
  EXPECT_THAT(MessageOf(WaitFor(FailureOf(failing))), Says("error in XML document"));
}

TEST_F(Quizzes, SayWhyTheyCannotBePlayed) {
  const struct {
    const char* File;
    const char* Message;
  } cases[] = {{nullptr, "questions.xml"},
               {"<quizz/>", "no pages"},
               {"<quizz><pages><page/><questionPage/></pages></quizz>", "Page 2"},
               {"<quizz>\n<pages", "(2, "}};
  for (const auto& c : cases) {
    const QString name = QString("%1.quizz").arg(&c - cases);
    Project.Write(name + "/note.txt");
    if (c.File) Project.Write(name + "/questions.xml", c.File);
  }
  for (const auto& c : cases) {
    const auto item = Project.Find(QString("%1.quizz").arg(&c - cases));
    WaitFor(item->EnsurePreparedAsync());
    EXPECT_EQ(item->State(), ItemState::Error);
    EXPECT_THAT(item->ErrorDescription(), Says(c.Message));
  }
}

}  // namespace
}  // namespace Ivra::Testing
