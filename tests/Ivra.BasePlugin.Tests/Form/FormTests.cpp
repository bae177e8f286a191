#include <gtest/gtest.h>

#include <QClipboard>
#include <QGuiApplication>

#include "Ivra.BasePlugin/Form/FormPlugin.h"
#include "Ivra.BasePlugin/Form/FormViewModel.h"
#include "Ivra.Core/Items/Item.h"
#include "Ivra.Framework/Core/Ioc.h"
#include "Ivra.Framework/Core/Text/Glyphs.h"
#include "Ivra.Framework/Services/Res.h"
#include "Ivra.Sdk/Settings/Settings.h"
#include "Ivra.UI/Controls/Board/ContentHost.h"
#include "Support/Board/OpenBoard.h"
#include "Support/Project/OneSetting.h"

namespace Ivra::Testing {
namespace {

using namespace BasePlugin;

struct Forms : testing::Test {
  Forms() { Board.Project.Register<FormPlugin>(); }

  /// Before the project is opened.
  QString Define(const QByteArray& elements, const QByteArray& attributes = {}) {
    const QString name = QString("Form %1.form").arg(++_count);
    Board.Project.Write(name + "/_questions.xml", "<form " + attributes + ">" + elements + "</form>");
    return name;
  }
  /// 600 pixels wide, so that one of its pixels is one of the board's.
  UI::BoardItem& Show(const QString& form, double left = 10) {
    UI::BoardItem& item = Board.Show(form, {{left + 300, 390}, {600, 600}});
    Board.Rest();
    return item;
  }
  FormViewModel& Model(UI::BoardItem& item) { return dynamic_cast<FormViewModel&>(*item.Instance().ExtensionView()); }
  MetadataContainer& Answers() { return Board.Project->Data(); }
  QString Answer(const char* key) { return Answers().GetValue(key, ""); }
  void Tap(const QString& name) {
    Board.Hands.Tap(name);
    Board.Rest();
  }

  OpenBoard Board{{1280, 1030}};

 private:
  int _count = 0;
};

constexpr auto City = R"(<input type="singlechoice" text="Where to?" valuekey="City">
  <choice text="Lyon" value="ly"/><choice text="Paris"/><choice type="othervalue" text="Elsewhere"/>
  <choice type="novalue" text="Nowhere"/></input>)";

TEST_F(Forms, AChoiceIsStoredWithItsTextForReports) {
  Show(Define(City));
  Tap("Lyon");
  EXPECT_EQ(Answer("city"), "ly");
  EXPECT_EQ(Answer("city.valueString"), "Lyon");
  Tap("Paris");
  EXPECT_EQ(Answer("city"), "Paris");
  Tap("Nowhere");
  EXPECT_EQ(Answer("city.valueString"), "-");
  Tap("Elsewhere");
  Tap("customValue");
  Board.Hands.Type("Rome");
  EXPECT_EQ(Answer("city"), "Rome");
  EXPECT_FALSE(Answers().GetValue("city.novalue", false));
  Board.Hands.SavePicture("form-other");
  Tap("other");
  EXPECT_FALSE(Answers().HasValue("city")) << "an unchecked “other” must not come back";
}

TEST_F(Forms, WhatIsBeingTypedCountsBeforeWhateverIsTappedNext) {
  Show(Define(R"(<input type="singlelinetext" text="Name" valuekey="name"/>
      <input type="singlechoice" text="Tea?" valuekey="tea" visiblewhen="name!=aaaaaaz"><choice text="Yes"/></input>)" +
              QByteArray(City) + R"(
      <input type="dropdown" text="Class" valuekey="class"><choice text="First"/></input>
      <input type="datepicker" text="Day" valuekey="day"/>)"));
  QString typed;
  const auto typeAndTap = [&](const char* letter, const char* tapped) {
    Tap("Name");
    Board.Hands.Type(letter);
    typed += letter;
    Tap(tapped);
    EXPECT_EQ(Answer("name"), typed) << tapped;
  };
  for (const char* tapped : {"Lyon", "noValue", "other", "Class", "First", "Day"}) typeAndTap("a", tapped);
  Tap("Day");
  typeAndTap("z", "Yes");
  EXPECT_FALSE(Answers().HasValue("tea")) << "the typed name has hidden that question";
}

TEST_F(Forms, AnAnswerWithoutAKeyOutlivesItsForm) {
  UI::BoardItem& form = Show(Define(R"(
      <input type="singlechoice" text="City"><choice text="Lyon"/><choice text="Paris"/></input>
      <input type="singlelinetext" text="Name"/><input type="singlelinetext" text="Hobby"/>)"));
  Tap("Paris");
  Tap("Name");
  Board.Hands.Type("Ada");
  const auto instance = form.Instance().Instance();
  Board.Project->RemoveFromWorkspace(form.Instance().shared_from_this());
  Board.Rest();
  WaitFor(Board.Project->GetOrCreateWorkspaceInstance(instance, {})->PrepareAsync());
  Board.Rest();
  EXPECT_EQ(Board.Hands.Property("Name", "text"), "Ada");
  EXPECT_EQ(Board.Hands.Property("Hobby", "text"), "");
  EXPECT_TRUE(Board.Hands.Property("Paris", "isSelected").toBool());
  EXPECT_TRUE(Answers().IsEmpty());
}

TEST_F(Forms, AKiosksNextVisitorReadsNothingOfTheLast) {
  Ioc::Instance().RegisterInstance<ISettings>(std::make_shared<OneSetting>(Settings::Kiosk, true));
  UI::BoardItem& form = Show(Define(QByteArray(City) + R"(<input type="singlelinetext" text="Hobby"/>
      <input type="singlelinetext" text="Name" valuekey="name"/>
      <input type="singlelinetext" text="Name again" valuekey="name"/>)"));
  Tap("Lyon");
  Tap("Hobby");
  Board.Hands.Type("Chess");
  Tap("Name");
  Board.Hands.Type("Ada");
  const auto instance = form.Instance().Instance();
  Board.Project->RemoveFromWorkspace(form.Instance().shared_from_this());
  Board.Rest();
  EXPECT_TRUE(Answers().IsEmpty());
  WaitFor(Board.Project->GetOrCreateWorkspaceInstance(instance, {})->PrepareAsync());
  Board.Rest();
  EXPECT_EQ(Board.Hands.Property("Name", "text"), "");
  EXPECT_EQ(Board.Hands.Property("Hobby", "text"), "");
}

TEST_F(Forms, AKiosksFormKeepsWhatWasAnsweredBehindItsLinksUntilItIsClosed) {
  Ioc::Instance().RegisterInstance<ISettings>(std::make_shared<OneSetting>(Settings::Kiosk, true));
  const QString trip = Define(R"(<formlink source="Guests"><label text="With {child}"/></formlink>
      <input type="singlechoice" text="Cot?" valuekey="cot" visiblewhen="child=Tom"><choice text="Yes"/></input>)");
  const QString guests = trip + "/Guests.form";
  Board.Project.Write(guests + "/_questions.xml", R"(<form><formlink source="Child"/></form>)");
  Board.Project.Write(guests + "/Child.form/_questions.xml",
                      R"(<form><input type="singlelinetext" text="Child" valuekey="child"/></form>)");
  const auto close = [&](UI::BoardItem& form) {
    Board.Project->RemoveFromWorkspace(form.Instance().shared_from_this());
    Board.Rest();
  };
  UI::BoardItem& outer = Show(trip);
  UI::BoardItem& middle = Show(guests, 650);
  UI::BoardItem& inner = Show(guests + "/Child.form", 650);
  Tap("Child");
  Board.Hands.Type("Tom");
  close(middle);
  close(inner);
  EXPECT_TRUE(Board.Hands.TryFind("With Tom"));
  Tap("Yes");

  UI::BoardItem& again = Show(guests + "/Child.form", 650);
  EXPECT_EQ(Board.Hands.Property("Child", "text"), "Tom");
  close(outer);
  EXPECT_EQ(Answer("child"), "Tom") << "somebody may be typing there";
  EXPECT_FALSE(Answers().HasValue("cot"));
  close(again);
  EXPECT_TRUE(Answers().IsEmpty());
}

TEST_F(Forms, ALinkThatDisappearsClearsItsValuesAlsoInAKiosk) {
  Ioc::Instance().RegisterInstance<ISettings>(std::make_shared<OneSetting>(Settings::Kiosk, true));
  const QString form = Define(QByteArray(City) + R"(
      <formlink text="Trip" clearvalues="true" visiblewhen="city=ly"><label text="{kind}"/></formlink>)");
  Board.Project->Data().SetValue("kind", "sea");  // As a quiz stores what was chosen.
  Show(form);
  Tap("Lyon");
  EXPECT_EQ(Answer("kind"), "sea");
  Tap("Paris");
  EXPECT_EQ(Answer("kind"), "");
}

TEST_F(Forms, WhatIsBeingTypedIsStoredNowAndThen) {
  Show(Define(R"(<input type="multilinetext" text="Wishes" valuekey="wishes"/>)"));
  Tap("Wishes");
  for (const char* letter : {"1", "2"}) {
    Board.Hands.Type(letter);
    Board.Clock.Advance(3s);
  }
  EXPECT_TRUE(Answers().HasValue("wishes")) << "though nobody pauses";
  Answers().SetValue("wishes", "1");  // As a page that trims what people write.
  Board.Hands.Type("5");
  EXPECT_EQ(Board.Hands.Property("Wishes", "text"), "125") << "the caret stays";
}

TEST_F(Forms, HalfANumberTakesNoAnswerThatHangsOnIt) {
  Show(Define(R"(<input type="number" text="Age" valuekey="age"/>
      <input type="singlelinetext" text="School" valuekey="school" visiblewhen="age>=18"/>)"));
  Answers().SetValue("age", 43);
  Answers().SetValue("school", "Lycée");
  Tap("Age");
  Answers().SetValue("age", 50);  // A page reckons it from the answer before.
  Board.Hands.Type("4");
  Board.Clock.Advance(1min);
  Board.Hands.Type("4");
  Tap("School");
  EXPECT_EQ(Answer("age") + Answer("school"), "44Lycée");
}

TEST_F(Forms, ATextThatIsWrittenAnewTakesNoAnswerThatHangsOnIt) {
  Show(Define(R"(<input type="singlelinetext" text="Firm" valuekey="firm"/>
      <input type="singlelinetext" text="Contact" valuekey="contact" visiblewhen="firm"/>)"));
  Answers().SetValue("firm", "G");
  Answers().SetValue("contact", "Ada");
  Tap("Firm");
  Board.Hands.Key(Qt::Key_End);
  Board.Hands.Key(Qt::Key_Backspace);
  Board.Clock.Advance(1min);
  Board.Hands.Type("T");
  Board.Clock.Advance(1min);
  EXPECT_EQ(Answer("firm") + Answer("contact"), "TAda");
}

TEST_F(Forms, ASliderBeginsOnAStepAndSpeaksTheLanguageOfItsReaders) {
  Res::SetCurrentCulture("fr-FR");
  Show(Define(R"(<input type="slider" text="Seats" valuekey="seats" MaxValue="5"/>
      <input type="slider" text="Share" valuekey="share" MaxValue="1" Frequency="0.4"/>
      <input type="slider" text="Metres" valuekey="metres" MinValue="0.5" MaxValue="4.5"/>)"));
  for (const char* slider : {"Seats", "Share", "Metres"}) {
    Board.Hands.Find(slider)->forceActiveFocus();
    Board.Hands.Key(Qt::Key_Space);
  }
  EXPECT_EQ(Answer("seats"), "2");
  EXPECT_EQ(Answer("share.valueString"), "0,4");
  EXPECT_EQ(Answer("metres.valueString"), "2,5");
}

TEST_F(Forms, ADropDownOffersTheColumnOfATableWhateverItsNames) {
  Board.Project.Write("_data.csv", "Id;Prix T.T.C.\nSt. Mary;90\nMill;70");
  Show(Define(R"(<input type="dropdown" text="Price" valuekey="price" dataSource="data" dataKey="Prix T.T.C."/>)"));
  Tap("Price");
  EXPECT_TRUE(Board.Hands.TryFind("70"));
  Tap("90");
  EXPECT_EQ(Answer("price"), "90");
}

TEST_F(Forms, SayWhyTheirDropDownsWouldBeEmpty) {
  Board.Project.Write("_data.csv", "Id,Place\n1,Bergen");
  const auto item = Board.Project.Find(
      Define(R"(<section><input type="dropdown" text="Place" dataSource="data" dataKey="Place"/></section>)"));
  WaitFor(item->EnsurePreparedAsync());
  EXPECT_TRUE(item->ErrorDescription().startsWith("Commas separate")) << item->ErrorDescription();
}

TEST_F(Forms, AQuestionAppearsWithItsAnswerAndTakesItAlong) {
  UI::BoardItem& form = Show(Define(QByteArray(City) + R"(
      <section visiblewhen="city=ly"><input type="singlelinetext" text="Hotel" valuekey="hotel"/>
        <input type="slider" text="Nights" valuekey="nights" DefaultValue="3"/></section>
      <input type="slider" text="Price" valuekey="price"/>)"));
  const double height = form.height();
  EXPECT_FALSE(Board.Hands.TryFind("Hotel"));
  EXPECT_FALSE(Answers().HasValue("nights")) << "a hidden slider stores no default";

  Tap("Lyon");
  EXPECT_EQ(Answer("nights"), "3");
  Board.Hands.SavePicture("form-grown");
  WaitUntil([&] { return form.height() > height; });
  EXPECT_NEAR(form.width(), 600, 1);

  Answers().SetValue("hotel", "Ritz");
  Tap("Paris");
  EXPECT_FALSE(Answers().HasValue("hotel"));
  EXPECT_FALSE(Answers().HasValue("nights"));
  EXPECT_FALSE(Board.Hands.TryFind("Hotel"));
}

TEST_F(Forms, AQuestionThatAppearsAgainHasItsAnswerAgain) {
  Show(Define(R"(<input type="number" text="Age" valuekey="age"/>
      <section visiblewhen="age>=18">)" +
              QByteArray(City) + R"(
        <input type="singlelinetext" text="School" valuekey="school"/>
        <input type="slider" text="Nights" valuekey="nights" DefaultValue="3"/>
        <input type="singlelinetext" text="Child" valuekey="child" visiblewhen="nights=5"/></section>)"));
  Answers().SetValue("age", 43);
  Tap("Nowhere");
  Answers().SetValue("nights", 5);
  Answers().SetValue("child", "Tom");
  Tap("School");
  Board.Hands.Type("Lycée");
  ProjectValue age(Board.Project.Get(), "age");
  age.Set(4);  // Somebody else has saved the half of 44.
  EXPECT_EQ(Answers().GetInternalStore(), (JsonObject{{"age", 4}}));
  Answers().SetValue("visitors", 7);  // A page counts beside it.
  age.Set(44);
  EXPECT_EQ(Answer("school") + Answer("nights") + Answer("child") + Answer("city.valueString"), "Lycée5Tom-");
}

TEST_F(Forms, TheNextPersonReadsNoHiddenAnswerOfTheLast) {
  constexpr auto family = R"(<input type="singlelinetext" text="Married" valuekey="married"/>
      <input type="singlelinetext" text="Partner" valuekey="partner" visiblewhen="married=yes"/>
      <input type="singlelinetext" text="Child" valuekey="child" visiblewhen="partner"/>)";
  const QString first = Define(family), second = Define(family);
  Show(first);
  Show(second, 650);
  ProjectValue married(Board.Project.Get(), "married");
  for (const bool wasHidden : {false, true}) {
    for (const char* key : {"married", "partner", "child"}) Answers().SetValue(key, "yes");
    if (wasHidden) married.Set("no");
    for (const char* key : {"married", "partner", "child"}) Answers().Remove(key);  // As a CRM search brings another.
    married.Set("yes");
    EXPECT_EQ(Answers().GetInternalStore(), (JsonObject{{"married", "yes"}}));
  }
  Answers().SetValue("partner", "Bob");
  married.Set("no");
  Answers().SetValue("married", "yes");  // A page knows the next one.
  EXPECT_FALSE(Answers().HasValue("partner"));
}

TEST_F(Forms, TheNextPersonReadsNothingThatAnotherFormHasHidden) {
  const QString outer = Define(R"(<input type="singlelinetext" text="Married" valuekey="married"/>
      <input type="singlelinetext" text="Partner" valuekey="partner" visiblewhen="married=yes"/>)");
  const QString inner = Define(R"(<input type="singlelinetext" text="Child" valuekey="child" visiblewhen="partner"/>)");
  Show(outer);
  Show(inner, 650);
  for (const char* key : {"married", "partner", "child"}) Answers().SetValue(key, "yes");
  Answers().SetValue("married", "no");  // The CRM's next customer.
  for (const char* key : {"married", "partner"}) ProjectValue(Board.Project.Get(), key).Set("yes");
  EXPECT_FALSE(Answers().HasValue("child"));

  Answers().SetValue("child", "yes");
  ProjectValue(Board.Project.Get(), "partner").Remove();
  Answers().Remove("married");  // Which only the other form asks for.
  for (const char* key : {"married", "partner"}) ProjectValue(Board.Project.Get(), key).Set("yes");
  EXPECT_FALSE(Answers().HasValue("child"));
}

TEST_F(Forms, AnAnswerStaysAsLongAsSomeFormAsksForIt) {
  const QString home = Define(R"(<input type="singlelinetext" text="Married" valuekey="married"/>
      <input type="singlelinetext" text="Name" valuekey="name" visiblewhen="married=yes"/>)");
  const QString badge = Define(R"(<input type="singlelinetext" text="Guest" valuekey="guest"/>
      <input type="singlelinetext" text="Badge" valuekey="name" visiblewhen="guest=yes"/>)");
  Show(home);
  Show(badge, 650);
  for (const auto& [first, last] : {std::pair("married", "guest"), std::pair("guest", "married")}) {
    for (const char* key : {"married", "guest", "name"}) Answers().SetValue(key, "yes");
    ProjectValue(Board.Project.Get(), first).Set("no");
    EXPECT_EQ(Answer("name"), "yes") << first;
    ProjectValue(Board.Project.Get(), last).Set("no");
    EXPECT_FALSE(Answers().HasValue("name")) << last;
    ProjectValue(Board.Project.Get(), last).Set("yes");
    EXPECT_EQ(Answer("name"), "yes") << last;
  }
}

TEST_F(Forms, AnAnswerStaysForAQuestionWhoseRuleHangsOnTheSameChange) {
  constexpr auto name = R"(<input type="singlelinetext" text="Name" valuekey="name" visiblewhen="%1"/>)";
  const QString home = Define(QString(name).arg("married=yes").toUtf8());
  const QString badge = Define(QString(name).arg("married=yes|no").toUtf8());
  Show(home);
  Show(badge, 650);
  for (const bool isPage : {false, true}) {
    Answers().SetValue("married", "yes");
    Answers().SetValue("name", "Ada");
    if (isPage)
      Answers().SetValue("married", "no");
    else
      ProjectValue(Board.Project.Get(), "married").Set("no");
    EXPECT_EQ(Answer("name"), "Ada") << isPage;
  }
}

TEST_F(Forms, WhatIsTypedAsItsQuestionGoesComesBackWithItAndIsStoredNowhereElse) {
  Show(Define(R"(<input type="singlelinetext" text="Partner" valuekey="partner" visiblewhen="married=yes"/>)"));
  Answers().SetValue("married", "yes");
  Board.Rest();
  Tap("Partner");
  Board.Hands.Type("Bob");
  ProjectValue married(Board.Project.Get(), "married");
  married.Set("no");  // By a neighbour's tap.
  Board.Hands.Type("b");
  Board.Rest();
  EXPECT_FALSE(Answers().HasValue("partner"));
  married.Set("yes");
  EXPECT_EQ(Answer("partner"), "Bob");
}

TEST_F(Forms, AnAnswerComesBackToWhoeverGaveIt) {
  const QString withKey = R"(valuekey="partner")";
  constexpr auto family = R"(<input type="singlelinetext" text="Married" valuekey="married"/>
      <input type="singlelinetext" text="Partner" visiblewhen="married=yes" %1/>)";
  const QString forms[] = {Define(QString(family).arg(withKey).toUtf8()), Define(QString(family).arg("").toUtf8())};
  ProjectValue married(Board.Project.Get(), "married");
  for (const QString& form : forms) {
    const auto shown = Show(form).Instance().shared_from_this();
    for (const auto& [wait, isPage, expected] :
         {std::tuple(1min, false, "Bob"), std::tuple(6min, false, ""), std::tuple(1min, true, "")}) {
      married.Set("yes");
      Board.Rest();
      Tap("Partner");
      Board.Hands.Key(Qt::Key_A, Qt::ControlModifier);
      Board.Hands.Type("Bob");
      married.Set("no");
      Board.Clock.Advance(wait);
      if (isPage) Answers().SetValue("married", "unknown");
      married.Set("yes");
      Board.Rest();
      EXPECT_EQ(Board.Hands.Property("Partner", "text"), expected) << form << wait.count() << isPage;
    }
    Board.Project->RemoveFromWorkspace(shown);
    Board.Rest();
  }
}

TEST_F(Forms, WhoTypesGoesOnWhereTheQuestionWasHiddenForAMoment) {
  Show(Define(R"(<input type="singlelinetext" text="Partner" valuekey="partner" visiblewhen="age>17"/>)"));
  ProjectValue age(Board.Project.Get(), "age");
  age.Set(18);
  Board.Rest();
  Tap("Partner");
  Board.Hands.Type("Bo");
  for (const int passed : {17, 18}) age.Set(passed);  // A neighbour's slider, between two frames.
  Board.Hands.Type("b");
  Board.Hands.Key(Qt::Key_Return);
  EXPECT_EQ(Answer("partner"), "Bob");
}

TEST_F(Forms, AQuestionTakesNoAnswerFromOneThatItReplacesInAnotherForm) {
  const QString home =
      Define(R"(<input type="singlelinetext" text="Wife" valuekey="name" visiblewhen="married=yes"/>)");
  const QString badge =
      Define(R"(<input type="singlelinetext" text="Friend" valuekey="name" visiblewhen="married=no"/>)");
  Show(home);
  Show(badge, 650);
  for (const auto& [before, next] : {std::pair("yes", "no"), std::pair("no", "yes")})
    for (const bool isPage : {false, true}) {
      Answers().SetValue("married", before);
      Answers().SetValue("name", "Ada");
      if (isPage)
        Answers().SetValue("married", next);
      else
        ProjectValue(Board.Project.Get(), "married").Set(next);
      EXPECT_FALSE(Answers().HasValue("name")) << next << isPage;
    }
}

TEST_F(Forms, ASliderComesBackWithItsAnswerWhereACopyOfItsFormIsOpen) {
  const char* const rule = R"(<input type="singlelinetext" text="Married" valuekey="married"/>
      <input type="slider" text="Nights" valuekey="nights" DefaultValue="3" visiblewhen="married=yes"/>)";
  const QString one = Define(rule), copy = Define(rule);
  Show(one);
  Show(copy, 650);
  ProjectValue married(Board.Project.Get(), "married");
  married.Set("yes");
  ProjectValue(Board.Project.Get(), "nights").Set(5);
  for (const char* answer : {"no", "yes"}) married.Set(answer);
  EXPECT_EQ(Answer("nights"), "5");
}

TEST_F(Forms, ASectionHidesWhatIsInItAtAnyDepth) {
  Show(Define(R"(<section visiblewhen="trip">
      <section visiblewhen="city=ly"><input type="singlelinetext" text="Hotel" valuekey="hotel" visiblewhen="rich"/></section>
    </section>)"));
  const auto isShown = [&] { return Board.Hands.TryFind("Hotel") != nullptr; };
  for (const char* key : {"trip", "rich"}) Answers().SetValue(key, "yes");
  Board.Rest();
  EXPECT_FALSE(isShown());
  Answers().SetValue("city", "ly");
  Board.Rest();
  EXPECT_TRUE(isShown());
  Answers().SetValue("hotel", "Ritz");
  Answers().Remove("trip");
  Board.Rest();
  EXPECT_FALSE(isShown());
  EXPECT_FALSE(Answers().HasValue("hotel"));
}

TEST_F(Forms, SharedAnswersFollowOneAnotherButNotUnderSomebodysHands) {
  constexpr auto name = R"(<input type="singlelinetext" text="Name" valuekey="name"/>)";
  const QString first = Define(name), second = Define(name);
  UI::BoardItem& left = Show(first);
  UI::BoardItem& right = Show(second, 650);
  const auto typedIn = [&](UI::BoardItem& form) { return form.mapToScene({300, 130}); };
  Board.Hands.Tap(typedIn(left));
  Board.Hands.Type("Ada");
  EXPECT_FALSE(Answers().HasValue("name")) << "a text is stored when its field is left";
  Board.Hands.Tap(typedIn(right));
  EXPECT_EQ(Answer("name"), "Ada");
  Board.Hands.Key(Qt::Key_End);
  Board.Hands.Type(" L.");
  Answers().SetValue("name", "Bob");
  Model(right).StorePendingInput();
  EXPECT_EQ(Answer("name"), "Ada L.");
}

TEST_F(Forms, ANumberIsKeptWithinItsBoundsAndOnlyIfSomebodyTypedIt) {
  Show(Define(R"(<input type="number" text="Guests" valuekey="guests" minValue="10" maxValue="2000"/>
          <input type="singlelinetext" text="Name" valuekey="name"/>)"));
  const auto visit = [&](const QString& typed) {
    Tap("Guests");
    Board.Hands.Type(typed);
    Tap("Name");
  };
  // Its title and its field have the same name: the field is the topmost.
  visit("");
  Tap("Guests");
  Board.Hands.Type("1");
  Board.Hands.Key(Qt::Key_Backspace);
  Tap("Name");
  EXPECT_FALSE(Answers().HasValue("guests"));
  const struct {
    const char* Typed;
    int Stored;
  } cases[] = {{"5", 10},     {"1x500", 1500}, {"１٢۰0", 1200}, {"1,250", 1250}, {"1 234", 1234},
               {"12,50", 12}, {"12.50", 12},   {"1.300", 1300}, {"0.500", 10},   {"99999999999999999999", 2000}};
  for (const auto& c : cases) {
    visit(c.Typed);
    EXPECT_EQ(Answers().GetValue("guests", 0), c.Stored) << c.Typed;
  }
  EXPECT_EQ(Answer("guests.valueString"), "2,000");
  Board.Clock.Advance(1min);
  EXPECT_TRUE(Board.Hands.TryFind(Res::Format("Form.AtMost", "2,000"))) << "why another number is there";
  Board.Hands.Key(Qt::Key_Backtab, Qt::ShiftModifier);
  Board.Hands.Type("99");
  EXPECT_EQ(Board.Hands.Property("Guests", "text"), "99") << "a corrected amount takes the place of the old one";
  Tap("Name");

  Tap("Guests");
  Board.Hands.Type("5");
  Board.Hands.Key(Qt::Key_Return);
  EXPECT_EQ(Board.Hands.Property("Guests", "text"), "10") << "what is shown is what is stored";
  EXPECT_TRUE(Board.Hands.TryFind(Res::Format("Form.AtLeast", "10")));

  Board.Hands.Type(",5");
  EXPECT_EQ(Board.Hands.Property("Guests", "text"), "10,5");
  Board.Clock.Advance(1min);
  EXPECT_TRUE(Board.Hands.TryFind(Res::Get("Form.OnlyDigits"))) << "as long as it is no number";
  Board.Hands.SavePicture("form-refused");
  Board.Hands.Key(Qt::Key_Return);
  EXPECT_TRUE(Board.Hands.TryFind(Res::Get("Form.OnlyDigits"))) << "why the last number is back";
  Tap("Name");
  Board.Clock.Advance(1min);
  EXPECT_TRUE(Board.Hands.TryFind(Res::Get("Form.OnlyDigits"))) << "also for whoever looks back";
  Answers().SetValue("guests", 20);
  Board.Rest();
  EXPECT_FALSE(Board.Hands.TryFind(Res::Get("Form.OnlyDigits"))) << "that is somebody else's number";
}

TEST_F(Forms, WhoClearsANumberAndLooksItUpKeepsWhatHangsOnIt) {
  Show(Define(R"(<input type="number" text="Guests" valuekey="guests"/>
      <input type="singlelinetext" text="Child" valuekey="child" visiblewhen="guests>2"/>)"));
  Answers().SetValue("guests", 4);
  Answers().SetValue("child", "Tom");
  Tap("Guests");
  Board.Hands.Key(Qt::Key_Backspace);
  EXPECT_EQ(Board.Hands.Property("Guests", "text"), "");
  Tap("Child");
  EXPECT_EQ(Answer("child"), "Tom");
}

TEST_F(Forms, AMinusIsTakenWhereANumberMayBeBelowZero) {
  Show(Define(R"(<input type="number" text="Guests" valuekey="guests"/>
      <input type="number" text="Degrees" valuekey="degrees" minValue="-20000"/>)"));
  Tap("Guests");
  Board.Hands.Type("-5");
  Tap("Degrees");
  Board.Hands.Type("-");
  EXPECT_FALSE(Board.Hands.TryFind(Res::Get("Form.OnlyDigits"))) << "its digits come next";
  Board.Hands.Type("5");
  Tap("Guests");
  EXPECT_EQ(Answer("guests") + Answer("degrees"), "5-5");
  Tap("Degrees");
  Board.Hands.Type("-12.5");
  Tap("Guests");
  EXPECT_TRUE(Board.Hands.TryFind(Res::Get("Form.OnlyDigits"))) << "why it is 12";
  const std::pair<QString, QString> pasted[] = {
      {"−7", "-7"},         {"(8)", "-8"},       {"-CHF 7", "-7"},       {"Result (kr) -8", "-8"}, {"Loss ($7)", "-7"},
      {"Result -€7", "-7"}, {"9 (net)", "9"},    {"Result (kr) 8", "8"}, {"Net-profit 7", "7"},    {"1 250:-", "1250"},
      {"12,00-", "-12"},    {"9,00- EUR", "-9"}, {"8,- EUR", "8"},       {"12.480-", "-12480"},    {"5'000-", "-5000"},
  };
  for (const auto& [text, number] : pasted) {
    QGuiApplication::clipboard()->setText(text);
    Tap("Degrees");
    Board.Hands.Key(Qt::Key_V, Qt::ControlModifier);
    Tap("Guests");
    EXPECT_EQ(Answer("degrees"), number) << text;
  }
}

TEST_F(Forms, WhoLooksAtAnotherWindowGoesOnWithHalfANumber) {
  Show(Define(R"(<input type="number" text="Sum" valuekey="sum" minValue="2000" maxValue="9000"/>
      <input type="singlelinetext" text="Name" valuekey="name"/>)"));
  Tap("Sum");
  for (const char* typed : {"3", "2", "50"}) {
    Board.Hands.Type(typed);
    const WindowDriver other;
    Board.Clock.Advance(1min);
    const WindowDriver back(Board.Hands.Window());
  }
  EXPECT_EQ(Board.Hands.Property("Sum", "text"), "3250");

  {
    const WindowDriver other;
    Board.Hands.Find("Name")->forceActiveFocus();
    const WindowDriver back(Board.Hands.Window());
  }
  EXPECT_EQ(Board.Hands.Property("Sum", "text"), "3,250") << "it was left meanwhile";
}

TEST_F(Forms, ShowWhatASimulatorHasStoredBeyondTheirEnds) {
  Show(Define(R"(<input type="slider" text="Budget" valuekey="budget" MaxValue="250000" Frequency="5000"/>
      <input type="number" text="Again" valuekey="budget" maxValue="250000"/>)"));
  for (const auto& [amount, text] : {std::pair(310'000.0, "310,000"), std::pair(4.5e9, "4,500,000,000")}) {
    Answers().SetValue("budget", amount);
    EXPECT_EQ(Board.Hands.Property("sliderText", "text"), text);
    EXPECT_EQ(Board.Hands.Property("Again", "text"), text);
  }
  Board.Hands.Find("Budget")->forceActiveFocus();
  Board.Hands.Key(Qt::Key_Space);
  EXPECT_EQ(Answer("budget"), "250000") << "the thumb stands at the end";
}

TEST_F(Forms, AListAndACalendarStayWithinTheForm) {
  Show(Define(
      R"(<input type="dropdown" text="Class" valuekey="class"><choice text="First" value="1"/><choice text="Second"/></input>
          <input type="datepicker" text="Day" valuekey="day"/>)"));
  Tap("Class");
  Tap("First");
  EXPECT_EQ(Answer("class"), "1");
  Tap("Day");
  EXPECT_FALSE(Answers().HasValue("day")) << "looking at a calendar answers nothing";
  Board.Hands.SavePicture("form-calendar");
  Tap("Next month");
  Tap("Next year");
  Tap("Sunday, June 15, 2025");
  EXPECT_EQ(Answer("day"), "2025-06-15");
  EXPECT_EQ(Answer("day.valueString"), "6/15/25");
}

TEST_F(Forms, AYearOfBirthIsReachedByHoldingAStepAndTypedNowhereElse) {
  Show(Define(R"(<input type="singlelinetext" text="Name" valuekey="name"/>
      <input type="datepicker" text="Day" valuekey="day"/>)"));
  Tap("Name");
  Board.Hands.Type("Ada");
  Tap("Day");
  Board.Hands.Type("1957");
  EXPECT_EQ(Board.Hands.Property("Name", "text"), "Ada");

  const auto year = [&] { return Board.Hands.Property("month", "text").toString().right(4).toInt(); };
  const int now = year();
  Board.Hands.Press(0, Board.Hands.CentreOf("Previous year"));
  Board.Clock.Advance(5s);
  const int reached = year();
  EXPECT_LT(reached, now - 60);
  Board.Hands.Lift(0);
  EXPECT_EQ(year(), reached);
  Tap("Next year");
  EXPECT_EQ(year(), reached + 1);
}

/// The program's own folders have an icon too.
struct FolderPlugin final : Sdk::IItemExtensionPlugin {
  struct Folder final : Sdk::IItemExtension {
    QString ExtensionIcon() const override { return Glyphs::Form; }
  };
  static constexpr auto Id = Sdk::CoreItemExtensionInfos::Folder;
  void Initialize(Sdk::ItemExtensionInfo& kind) override { kind.SetExtension<Folder>(); }
};

TEST_F(Forms, AFoldersTileTellsHowManyItemsItHolds) {
  Board.Project.Register<FolderPlugin>();
  const QString form = Define(R"(
      <presenter type="documents"><entry source="Tours"/><entry source="Inner"/></presenter>
      <presenter type="documents" size="compact"><entry source="Tours"/><entry source="Inner"/></presenter>
      <input type="multilinetext" text="Wishes" valuekey="wishes"/>)");
  for (const char* item : {"Tours/1.form", "Tours/2.form", "Tours/3.form", "Inner.form"})
    Board.Project.Write(form + '/' + item + "/_questions.xml", "<form/>");
  Show(form);
  EXPECT_TRUE(Board.Hands.TryFind("3"));
  Board.Hands.SavePicture("form-documents");
}

TEST_F(Forms, ALongFormScrollsWithinItsHeightAndMovesByItsTitle) {
  QByteArray many;
  for (int i = 0; i < 200; ++i) many += R"(<input type="singlechoice" text="Question"><choice text="Yes"/></input>)";
  UI::BoardItem& form = Show(Define(many), 300);
  EXPECT_NEAR(form.height() / form.width(), 1.5, 0.01);
  const QPointF place = form.Geometry().Center;
  const QPointF middle = form.mapToScene(form.boundingRect().center());
  Board.Hands.Drag(middle, middle - QPointF(0, 150));
  Board.Rest();
  EXPECT_EQ(form.Geometry().Center, place);
  EXPECT_GT(Board.Hands.Property("sections", "contentY").toDouble(), 50);
  const QPointF title = Board.Hands.CentreOf("title");
  Board.Hands.Drag(title, title + QPointF(150, 0));
  Board.Rest();
  EXPECT_NEAR(form.Geometry().Center.x(), place.x() + 150, 2);

  constexpr double lowScreen = 800;
  Model(form).FitContent(600, 5000, lowScreen);
  EXPECT_NEAR(form.height() / form.width(), 0.9 * lowScreen / 600, 0.01);
}

TEST_F(Forms, ASavedFormKeepsItsHeightOnAScreenWithLessRoomUntilItIsAnswered) {
  QByteArray many;
  for (int i = 0; i < 20; ++i) many += City;
  const QString form = Define(many);
  Board->setProperty("bottomPadding", 400);
  UI::BoardItem& item = Board.Show(form, {{310, 450}, {600, 800}}, {{FormExtension::AspectRatioKey, 0.75}});
  Board.Rest();
  EXPECT_EQ(item.Geometry().Size, QSizeF(600, 800));
  Answers().SetValue("city", "ly");
  Model(item).FitContent(600, 5000, 700);
  EXPECT_NEAR(item.height(), 630, 1);
}

TEST_F(Forms, LetThroughWhoeverComesWithTheTabKey) {
  QByteArray many;
  for (int i = 0; i < 25; ++i) many += QString(R"(<input type="singlelinetext" text="Question %1"/>)").arg(i).toUtf8();
  Show(Define(many));
  const QQuickItem* sections = Board.Hands.Find("sections");
  const auto isInside = [&] { return sections->isAncestorOf(Board.Hands.Window().activeFocusItem()); };
  int before = 0, inside = 0;
  for (; !isInside() && before < 20; ++before) Board.Hands.Key(Qt::Key_Tab);
  for (; isInside() && inside < 50; ++inside) Board.Hands.Key(Qt::Key_Tab);
  EXPECT_LT(before, 20);
  EXPECT_EQ(inside, 25);

  Board.Hands.Tap(Board.Hands.CentreOf("Question 24"));
  for (const Qt::Key key : {Qt::Key_Tab, Qt::Key_Down, Qt::Key_Up}) Board.Hands.Key(key);
  Board.Hands.Type("Ada");
  EXPECT_EQ(Board.Hands.Window().activeFocusItem()->property("text"), "Ada") << "who has touched it stays";
  Board.Hands.Key(Qt::Key_Escape);
  EXPECT_TRUE(isInside()) << "or the next key would press a button beside it";
  for (int i = 0; isInside() && i < 25; ++i) Board.Hands.Key(Qt::Key_Backtab);
  EXPECT_FALSE(isInside());
}

TEST_F(Forms, AnswerToPensAndKeepTheTabKeyInside) {
  const QString first = Define(QByteArray(City) + R"(<input type="singlelinetext" text="Name" valuekey="name"/>)");
  const QString second = Define(R"(<input type="singlelinetext" text="Other form"/>)");
  Show(second, 650);
  Show(first);
  Board.Hands.PenTap(Board.Hands.CentreOf("Lyon"));
  EXPECT_EQ(Answer("city"), "ly");
  Board.Hands.PenTap(Board.Hands.CentreOf("Name"));
  Board.Hands.Type("Ada");
  EXPECT_EQ(Board.Hands.Property("Name", "text"), "Ada");

  const QQuickItem* sections = Board.Hands.Find("Name")->window()->activeFocusItem();
  while (sections && sections->objectName() != "sections") sections = sections->parentItem();
  ASSERT_TRUE(sections);
  for (int i = 0; i < 8; ++i) {
    Board.Hands.Key(Qt::Key_Tab);
    EXPECT_TRUE(sections->isAncestorOf(Board.Hands.Window().activeFocusItem())) << i;
  }
  EXPECT_EQ(Answer("name"), "Ada");
}

TEST_F(Forms, FollowWhoeverGoesOnWithTheTabKey) {
  QByteArray many;
  for (int i = 0; i < 25; ++i) many += QString(R"(<input type="singlelinetext" text="Question %1"/>)").arg(i).toUtf8();
  Board.Show(Define(many), {{310, 450}, {600, 800}}, {{FormExtension::AspectRatioKey, 0.75}});
  Board.Rest();
  Board.Hands.Tap(Board.Hands.CentreOf("Question 0"));
  const auto isSeen = [this] {
    const QQuickItem* field = Board.Hands.Window().activeFocusItem();
    const QQuickItem* list = field;
    while (list && list->objectName() != "sections") list = list->parentItem();
    return list && list->boundingRect().contains(field->mapRectToItem(list, field->boundingRect()));
  };
  for (int i = 0; i < 26; ++i) {  // Once round.
    Board.Hands.Key(Qt::Key_Tab);
    EXPECT_TRUE(isSeen()) << i;
  }

  Board.Hands.Drag({200, 700}, {200, 200});
  Board.Rest();
  EXPECT_FALSE(isSeen());
  QQuickItem* const all = Board.Hands.Window().contentItem();
  for (const bool isBack : {false, true}) all->setFocus(isBack);
  EXPECT_FALSE(isSeen()) << "a dialog that closes must not move the form";
}

TEST_F(Forms, ShowTheLineThatSomebodyTypes) {
  QByteArray many;
  for (int i = 0; i < 5; ++i) many += R"(<input type="singlelinetext" text="Question"/>)";
  Board.Show(Define(many + R"(<input type="multilinetext" text="Remarks"/>)"), {{310, 450}, {600, 800}},
             {{FormExtension::AspectRatioKey, 0.75}});
  Board.Rest();
  Tap("Remarks");
  const QQuickItem* const list = Board.Hands.Find("sections");
  for (int i = 0; i < 20; ++i) {
    Board.Hands.Type("Allergic to nuts");
    Board.Hands.Key(Qt::Key_Return);
    const QQuickItem* const editor = Board.Hands.Window().activeFocusItem();
    const QRectF caret = editor->property("cursorRectangle").toRectF();
    EXPECT_TRUE(list->boundingRect().contains(editor->mapRectToItem(list, caret))) << i;
  }
}

TEST_F(Forms, LeadTheTabKeyToAQuestionThatHasJustCome) {
  Show(Define(R"(<input type="singlechoice" text="Divorced?" valuekey="divorced"><choice text="Yes"/></input>
      <input type="singlelinetext" text="Court" valuekey="court" visiblewhen="divorced"/>
      <input type="singlelinetext" text="Town" valuekey="town"/>)"));
  for (int i = 0; i < 20 && !Board.Hands.TryFind("Court"); ++i) {
    Board.Hands.Key(Qt::Key_Tab);
    Board.Hands.Key(Qt::Key_Space);
    Settle();
  }
  Board.Hands.Key(Qt::Key_Tab);
  for (const char* answer : {"Lyon", "Rome"}) {
    Board.Hands.Type(answer);
    Board.Hands.Key(Qt::Key_Tab);
  }
  EXPECT_EQ(Answer("court"), "Lyon");
  EXPECT_EQ(Answer("town"), "Rome");
}

TEST_F(Forms, LeadTheTabKeyToAQuestionThatATextHasBrought) {
  Show(Define(R"(<input type="singlelinetext" text="Firm" valuekey="firm"/>
      <input type="number" text="Staff" valuekey="staff" visiblewhen="firm"/>
      <input type="singlelinetext" text="Union" valuekey="union" visiblewhen="staff>9"/>
      <input type="singlelinetext" text="Town" valuekey="town"/>)"));
  Tap("Firm");
  for (const char* answer : {"Acme", "12", "IG", "Rome"}) {
    Board.Hands.Type(answer);
    Board.Hands.Key(Qt::Key_Tab);
  }
  EXPECT_EQ(Answer("staff") + Answer("union") + Answer("town"), "12IGRome");
}

TEST_F(Forms, ShowWhatWasStoredAndChangeNothingByThat) {
  const QString form = Define(QByteArray(City) + R"(
      <input type="multichoice" text="Tags" valuekey="tags"><choice text="a"/><choice text="b"/></input>
      <input type="slider" text="Level" valuekey="level"><choice text="low"/><choice text="high"/></input>
      <input type="dateselector" text="Day" valuekey="day"/>)");
  Board.Project.Open();
  Answers().SetValue("city", "Rome");
  Answers().SetValue("tags", JsonArray{"b"});
  Answers().SetValue("level", "high");
  Answers().SetValue("day", "2024-02-29T23:30:00-08:00");
  const JsonObject before = Answers().GetInternalStore();
  Answers().Modified = false;
  Show(form);
  EXPECT_EQ(Board.Hands.Property("customValue", "text"), "Rome");
  EXPECT_TRUE(Board.Hands.TryFind("2/29/24"));
  EXPECT_EQ(Answers().GetInternalStore(), before);
  EXPECT_FALSE(Answers().Modified);
  Board.Hands.SavePicture("form-stored");
}

TEST_F(Forms, BadDefinitionsHarmNobody) {
  const QString broken = Define("<input>");
  const QString odd = Define(R"(
      <input type="slider" text="a" valuekey="$" Frequency="0" MinValue="9" MaxValue="1" DefaultValue="NaN"/>
      <input type="slider" text="b" valuekey="b" Frequency="-1" MinValue="-inf" DefaultValue="7" visiblewhen="b&lt;5"/>
      <input type="multilinetext" text="c" minlines="2000000000" valuekey="$.json"/>
      <input type="combobox" text="d" dataSource="none" dataKey="x" valuekey="/x:y"/>
      <input type="singlechoice" text="e" valuekey="e" visiblewhen="f"><choice text="1"/></input>
      <input type="singlechoice" text="f" valuekey="f" visiblewhen="e"><choice text="2"/></input>)",
                             "aspectRatio='nan'");
  Board.Project.Open();
  Answers().SetValue("kept", "yes");
  EXPECT_EQ(Show(broken).Instance().State(), ItemInstanceState::Error);
  EXPECT_EQ(Show(odd, 650).Instance().State(), ItemInstanceState::Prepared);
  Answers().SetValue("e", "1");
  Answers().SetValue("f", "2");
  Answers().Remove("e");
  Tap("a");
  EXPECT_EQ(Answers().GetInternalStore(), (JsonObject{{"kept", "yes"}}));
}

}  // namespace
}  // namespace Ivra::Testing
