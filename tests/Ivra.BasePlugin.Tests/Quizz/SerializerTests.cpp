#include <gtest/gtest.h>

#include "Ivra.BasePlugin/Quizz/Model/QuizzSerializer.h"

namespace Ivra::Testing {
namespace {

using namespace BasePlugin;
using QuizzSerializer::Deserialize, QuizzSerializer::Serialize;

template <class Page>
const Page& PageOf(const Quizz& quizz, size_t index) {
  return std::get<Page>(quizz.Pages.at(index));
}

TEST(QuizzSerializer, ReadsWhatEachElementHas) {
  const Quizz quizz = Deserialize(R"(<?xml version="1.0" encoding="ISO-8859-1"?><!-- a note -->
    <quizz label="Trip" color="#0A64D8" unknown="1">
      <sections><section id="a">Old<!-- no longer -->New</section></sections>
      <pages ignored="1">
        <questionPage id="q" label="first" text="last" allowMultiple=" 1 ">
          <answer score=" 3 " label="A">Paris</answer><unknown><answer/></unknown>
          <imageAnswer visual="b.jpg" visualChecked="ignored"/><visualAnswer visualChecked="c.jpg"/>
          <answer xsi:type="imageAnswer" visual="d.jpg"/>
        </questionPage>
        <questionPage text="last" label="first"><unknown/></questionPage>
        <videoPage endAction="FadeToNextPage"/><videoPage endAction="fadetonextpage"/><videoPage endAction=" 1 "/>
        <scoresResultPage><scoreResult scoreMax="-5">)"
                                  "\tone\ttwo\n</scoreResult></scoresResultPage>"
                                  R"(</pages><pages><page label=""/></pages></quizz>)");
  EXPECT_EQ(quizz.Label, "Trip");
  EXPECT_TRUE(quizz.TextColor.isNull());
  EXPECT_EQ(quizz.Sections, (std::vector<QuizzSection>{{"a", "New"}}));
  ASSERT_EQ(quizz.Pages.size(), 7) << "of both lists";

  const auto& question = PageOf<QuizzQuestionPage>(quizz, 0);
  EXPECT_EQ(question.Label, "last");
  EXPECT_EQ(PageOf<QuizzQuestionPage>(quizz, 1).Label, "first");
  EXPECT_TRUE(question.AllowMultiple);
  ASSERT_EQ(question.Answers.size(), 4);
  EXPECT_EQ(question.Answers[0].Score, 3);
  EXPECT_EQ(question.Answers[0].Label(), "Paris");
  EXPECT_TRUE(question.Answers[1].VisualChecked.isNull());
  EXPECT_EQ(question.Answers[2].VisualChecked, "c.jpg");
  EXPECT_EQ(question.Answers[3].Type, AnswerTypeChoices::imageAnswer);
  EXPECT_EQ(question.Answers[3].Element, AnswerTypeChoices::answer);

  EXPECT_EQ(PageOf<QuizzVideoPage>(quizz, 2).EndAction, VideoEndAction::FadeToNextPage);
  EXPECT_EQ(PageOf<QuizzVideoPage>(quizz, 3).EndAction, VideoEndAction::Nothing);
  EXPECT_EQ(PageOf<QuizzVideoPage>(quizz, 4).EndAction, VideoEndAction::GoToNextPage);
  EXPECT_EQ(PageOf<QuizzScoresResultPage>(quizz, 5).Results[0].Content, "onetwo\n");
  EXPECT_FALSE(PageOf<QuizzPage>(quizz, 6).Label.isNull());

  EXPECT_EQ(Deserialize(Serialize(quizz)).Pages, quizz.Pages);
}

TEST(QuizzSerializer, WritesAllThatItReads) {
  const QByteArray answer = R"(<answer id="a" nextPageId="@close" label="l" score="-1">t</answer>)";
  const QByteArray common =
      R"( id="i" nextPageId="n" sectionId="s" label="l" visual="v" link="k" linkVisual="lv" sideVisual="sv"
          loopSideVisual="true" valueKey="key" )";
  const Quizz quizz = Deserialize(
      "<quizz label='' color='c' textColor='t'><sections><section id='x'/></sections><pages>"
      "<infoPage" +
      common +
      "><info id='a' label='b' valueKey='c'/></infoPage>"
      "<orderPage answerNumber='2'>" +
      answer +
      "</orderPage>"
      "<labelSliderPage default='1' format='N0' stepName='s'>" +
      answer +
      "</labelSliderPage>"
      "<imageSliderPage leftVisual='a' leftLabel='b' rightVisual='c' rightLabel='d' stepQuantity='7' default='e' "
      "hideImageDecorations='1'/>"
      "<numericSliderPage min='1' max='2' minLabel='a' maxLabel='b' default='1' format='N1' stepSize='2' stepName='s'/>"
      "<documentPage document='d'/><summaryPage/><openSummaryPage/>"
      "<videoPage content='c' disableSkip='true' endAction='GoToNextPage'/>"
      "<scoresResultPage><scoreResult scoreMax='5' title='t' sideVisual='s' document='d'>text</scoreResult>"
      "</scoresResultPage></pages></quizz>");
  const Quizz again = Deserialize(Serialize(quizz));
  EXPECT_EQ(again.Pages, quizz.Pages);
  EXPECT_EQ(again.Sections, quizz.Sections);
  EXPECT_EQ(PageOf<QuizzInfoPage>(again, 0).LinkVisual, "lv");
  EXPECT_EQ(PageOf<QuizzNumericSliderPage>(again, 4).StepSize, "2");

  Quizz poorer = quizz;
  std::get<QuizzOrderPage>(poorer.Pages[1]).Answers[0].Element = AnswerTypeChoices::visualAnswer;
  EXPECT_THROW(Serialize(poorer), InvalidOperationException);
}

TEST(QuizzSerializer, SaysWhereAndWhyAFileIsNoQuiz) {
  constexpr auto schema = "xmlns:xsi='http://www.w3.org/2001/XMLSchema-instance'";
  const struct {
    QByteArray Xml;
    const char* Cause;
  } cases[] = {
      {"", "Premature end"},
      {"<quizz>\n<pages>", "(2, 7)"},
      {"<quizz/>rubbish", "(1, "},
      {"<Quizz/>", "<Quizz xmlns=''> was not expected."},
      {"<quizz xmlns='urn:x'/>", "<quizz xmlns='urn:x'> was not expected."},
      {QByteArray("<quizz xsi:nil='true' ") + schema + "/>", "was not expected"},
      {"<quizz><pages><page loopSideVisual='True'/></pages></quizz>", "'True' is not a valid Boolean"},
      {"<quizz><pages><questionPage><answer score='2147483648'/></questionPage></pages></quizz>", "'2147483648'"},
      {QByteArray("<quizz ") + schema + "><pages><infoPage xsi:type='QuizzPage'/></pages></quizz>", "name='QuizzPage'"},
      {"<!DOCTYPE q [<!ENTITY a 'aaaaaaaaaa'><!ENTITY b '&a;&a;&a;&a;&a;&a;&a;&a;&a;&a;'>"
       "<!ENTITY c '&b;&b;&b;&b;&b;&b;&b;&b;&b;&b;'><!ENTITY d '&c;&c;&c;&c;&c;&c;&c;&c;&c;&c;'>]>"
       "<quizz><sections><section>&d;&d;&d;</section></sections></quizz>",
       "entity"},
  };
  for (const auto& c : cases) {
    try {
      Deserialize(c.Xml);
      ADD_FAILURE() << c.Xml.toStdString();
    } catch (const QuizzSerializer::QuizzException&) {
      const QString message = MessageOf(std::current_exception());
      EXPECT_TRUE(message.startsWith("There is an error in XML document (")) << message.toStdString();
      EXPECT_TRUE(message.contains(c.Cause)) << message.toStdString();
    }
  }
}

TEST(QuizzSerializer, DropsNilEntriesAndFetchesNothing) {
  const Quizz quizz = Deserialize(R"(<!DOCTYPE quizz [<!ENTITY e SYSTEM "/etc/passwd">]>
      <quizz xmlns:xsi="http://www.w3.org/2001/XMLSchema-instance">
        <sections><section xsi:nil="true"/><section>a&e;</section></sections>
        <sections xsi:nil="1"><section/></sections>
        <pages><page xsi:nil="true"/><page xsi:nil="false"/></pages></quizz>)");
  ASSERT_EQ(quizz.Sections.size(), 1);
  EXPECT_EQ(quizz.Sections[0].Name, "a");
  EXPECT_EQ(quizz.Pages.size(), 1);
}

TEST(Quizz, IsLinearIfNoPageCanBeMetTwice) {
  const struct {
    const char* Why;
    QByteArray Pages;
    bool IsLinear;
  } cases[] = {
      {"one after the other", "<page/><page/><page/>", true},
      {"two answers lead to one page",
       "<questionPage><answer nextPageId='x'/><answer nextPageId='x'/></questionPage>"
       "<page/><page id='x'/><page/>",
       false},
      {"they lead to the end",
       "<questionPage><answer nextPageId='x'/><answer nextPageId='x'/></questionPage>"
       "<page nextPageId='@end'/><page id='x'/>",
       true},
      {"answers without a target count once",
       "<questionPage><answer/><answer nextPageId='gone'/></questionPage>"
       "<page/><page/>",
       true},
      {"a way back", "<page id='a'/><page nextPageId='a'/><page/>", false},
      {"a page that closes goes on to the next", "<page nextPageId='@close'/><page id='b' nextPageId='b'/><page/>",
       false},
  };
  for (const auto& c : cases) {
    Quizz quizz = Deserialize("<quizz><pages>" + c.Pages + "</pages></quizz>");
    quizz.Connect();
    EXPECT_EQ(quizz.IsLinear, c.IsLinear) << c.Why;
  }

  Quizz long_;
  long_.Pages.resize(50'000);
  long_.Connect();
  EXPECT_TRUE(long_.IsLinear);
  EXPECT_FALSE(BaseOf(long_.Pages[49'998]).IsEndPage);
  EXPECT_TRUE(BaseOf(long_.Pages[49'999]).IsEndPage);
}

}  // namespace
}  // namespace Ivra::Testing
