#include <gtest/gtest.h>
#include <QGuiApplication>
#include <QInputMethod>

#include "Ivra.Framework/Services/IDialogService.h"
#include "Ivra.Framework/Services/Res.h"
#include "Ivra.UI/Services/TouchKeyboard/KeyboardPlace.h"
#include "Support/App/RunningApp.h"

namespace Ivra::UI {
namespace {

using Testing::WaitFor, Testing::WaitUntil;

TEST(KeyboardPlace, IsNearTheFieldAndNeverOverIt) {
  const QSizeF keyboard(900, 340), window(1920, 1080);
  const QRectF everywhere(0, 0, 1920, 1080), caret(900, 900, 2, 30);
  const struct {
    const char* Why;
    std::vector<QRectF> Fields;
    QPointF Place;
  } cases[] = {
      {"below", {{800, 200, 400, 300}}, {550, 516}},
      {"above, where the window ends", {{800, 700, 400, 300}}, {550, 344}},
      {"within the window", {{0, 200, 200, 300}}, {16, 516}},
      {"beside a tall one", {{100, 20, 500, 1040}}, {616, 370}},
      {"clear of the line with the caret at least", {everywhere, caret}, {451, 544}},
      {"and of those that follow it", {everywhere, {900, 300, 2, 30}}, {451, 724}},
      {"at the bottom, where a dialog makes room", {}, {510, 724}},
  };
  for (const auto& c : cases) EXPECT_EQ(PlaceKeyboard(c.Fields, keyboard, window), c.Place) << c.Why;
  const QPointF current(40, 600);
  EXPECT_EQ(PlaceKeyboard({{{800, 200, 400, 300}}}, keyboard, window, current), current) << "it does not wander";
  EXPECT_EQ(PlaceKeyboard({{{1500, 200, 300, 100}}}, keyboard, window, current), QPointF(1004, 316))
      << "but comes to whoever types at the other end of the wall";
}

TEST(TouchKeyboard, TypesForFingersOnlyAndGivesWayToARealOne) {
  qputenv("QT_IM_MODULE", "ibus");  // Which is for real keys.
  Testing::RunningApp app;
  const auto isShown = [&] { return app.TryFind("closeKeyboard") != nullptr; };
  const auto ask = [] { return Resolve<IDialogService>()->AskTextAsync({.Title = "Name", .Value = "draft"}); };

  app.Click(QPointF(640, 5));
  const auto byMouse = ask();
  app.Find("Name");
  app.Key(Qt::Key_Escape);
  EXPECT_FALSE(WaitFor(byMouse));
  EXPECT_FALSE(isShown());

  app.Tap(QPointF(640, 5));
  const auto byHand = ask();
  WaitUntil(isShown);
  app.SavePicture("keyboard");
  const QRectF keyboard = QGuiApplication::inputMethod()->keyboardRectangle();
  EXPECT_LT(app.CentreOf(Res::Get("Ok")).y(), keyboard.top()) << "the dialog stays clear of it";
  for (const char* key : {"K", "o"}) app.Tap(key);
  EXPECT_FALSE(app.TryFind("⚙")) << "a held comma would hide the keyboard";
  app.Type("v");
  WaitUntil([&] { return !isShown(); });
  app.Tap(Res::Get("Ok"));
  EXPECT_EQ(WaitFor(byHand), "Kov");
  EXPECT_EQ(qgetenv("QT_IM_MODULE"), "ibus") << "for the programs that this one starts";
  qunsetenv("QT_IM_MODULE");
}

TEST(TouchKeyboard, StaysAwayFromAMouseAlsoAfterAFinger) {
  Testing::RunningApp app;
  const auto ask = [] { return Resolve<IDialogService>()->AskTextAsync({.Title = "Name"}); };
  app.Tap(QPointF(640, 5));
  const auto byHand = ask();
  app.Find("closeKeyboard");
  app.Tap(Res::Get("Cancel"));
  WaitFor(byHand);

  app.Click(QPointF(640, 5));
  const auto byMouse = ask();
  WaitUntil([&] { return app.Window().activeFocusItem()->inherits("QQuickTextInput"); });
  EXPECT_FALSE(QGuiApplication::inputMethod()->isVisible());
  app.Key(Qt::Key_Escape);
  WaitFor(byMouse);
}

TEST(TouchKeyboard, StaysClosedWhenADialogGivesTheFieldBack) {
  Testing::RunningApp app;
  app.Tap(Res::Get("StartPage.Open"));
  app.Tap(Res::Get("StartPage.SearchProjects.Open"));
  app.Tap("closeKeyboard");
  WaitUntil([&] { return !app.TryFind("closeKeyboard"); });
  const auto saved = Resolve<IDialogService>()->AskAsync({.Text = "Saved", .Close = "Fine"});
  app.Tap("Fine");
  WaitFor(saved);
  Testing::Settle();
  EXPECT_FALSE(QGuiApplication::inputMethod()->isVisible());
  app.Tap(Res::Get("StartPage.SearchProjects.Placeholder"));
  app.Find("closeKeyboard");
}

TEST(TouchKeyboard, StaysWithWhoeverTypesWhenAPageElsewhereAsksItToGo) {
  Testing::RunningApp app;
  app.Tap(Res::Get("StartPage.Open"));
  app.Tap(Res::Get("StartPage.SearchProjects.Open"));
  app.Find("closeKeyboard");
  QQuickItem* const field = app.Window().activeFocusItem();
  QGuiApplication::inputMethod()->hide();
  app.Tap("K");
  EXPECT_EQ(field->property("text"), "K");
}

TEST(TouchKeyboard, FacesWhoeverTypesAtAnySideOfATable) {
  Testing::RunningApp app;
  app.Tap(Res::Get("StartPage.Open"));
  app.Tap(Res::Get("StartPage.SearchProjects.Open"));
  app.Find("closeKeyboard");
  QQuickItem* const field = app.Window().activeFocusItem();
  const auto lineOf = [](const QQuickItem& item) { return item.mapToScene({1, 0}) - item.mapToScene({0, 0}); };
  for (const auto& [side, key] : {std::pair(90, "K"), std::pair(180, "o"), std::pair(270, "v")}) {
    field->setRotation(side);
    WaitUntil([&] { return QPointF::dotProduct(lineOf(*field), lineOf(*app.Find("closeKeyboard"))) > 0.99; });
    app.SavePicture(QString("keyboard-%1").arg(side));
    EXPECT_TRUE(QRectF({}, app.Window().size()).contains(QGuiApplication::inputMethod()->keyboardRectangle())) << side;
    app.Tap(key);
  }
  EXPECT_EQ(field->property("text"), "Kov");
}

TEST(TouchKeyboard, LetsFingersAndAPenTypeInTurn) {
  Testing::RunningApp app;
  app.Tap(QPointF(640, 5));
  const auto asking = Resolve<IDialogService>()->AskTextAsync({.Title = "Name"});
  const QPointF k = app.CentreOf("K"), o = app.CentreOf("o");
  app.PenTo({}, k);
  app.Press(0, o);
  app.Press(1, o);
  app.Lift(0);
  app.LiftPen();
  app.Lift(1);
  app.Tap(o);
  app.PenTap(app.CentreOf("v"));
  app.Tap(Res::Get("Ok"));
  EXPECT_EQ(WaitFor(asking), "Kov");
}

TEST(TouchKeyboard, TypesForAllHandsAgainAfterItWentUnderOne) {
  Testing::RunningApp app;
  const auto ask = [] { return Resolve<IDialogService>()->AskTextAsync({.Title = "Name"}); };
  app.Tap(QPointF(640, 5));
  for (const bool isPen : {true, false}) {
    const auto closed = ask();
    const QPointF k = app.CentreOf("K");
    isPen ? app.PenTo(k) : app.Press(0, k);
    app.Tap(Res::Get("Cancel"));
    WaitUntil([&] { return !app.TryFind("closeKeyboard"); });
    isPen ? app.LiftPen() : app.Lift(0);

    const auto asking = ask();
    const QPointF o = app.CentreOf("O");
    isPen ? app.Tap(o) : app.PenTap(o);
    app.Tap(Res::Get("Ok"));
    EXPECT_EQ(WaitFor(asking), "O") << (isPen ? "by a finger" : "by a pen");
  }
}

TEST(TouchKeyboard, LetsNoTapThroughAsItGoes) {
  Testing::RunningApp app;
  app.Tap(QPointF(640, 5));
  const auto closed = Resolve<IDialogService>()->AskTextAsync({.Title = "Name"});
  const QPointF k = app.CentreOf("K");
  const QQuickItem* below =
      app.ShowQml("PressArea { property int clicks; width: 1; height: 1; z: 1; onClicked: clicks++ }",
                  {{"x", k.x()}, {"y", k.y()}});
  app.Tap(Res::Get("Cancel"));
  WaitUntil([] { return QGuiApplication::inputMethod()->keyboardRectangle().isEmpty(); });
  app.Tap(k);
  EXPECT_EQ(below->property("clicks"), 0) << "somebody was still typing";
  WaitUntil([&] { return !app.TryFind("closeKeyboard"); });
  app.Tap(k);
  EXPECT_EQ(below->property("clicks"), 1);
}

TEST(TouchKeyboard, SpeaksTheProgramsLanguageAndGivesDigitsToAFieldForThem) {
  QLocale::setDefault(QLocale("fr"));
  {
    Testing::RunningApp app;
    app.Tap(QPointF(640, 5));
    const auto asking = Resolve<IDialogService>()->AskTextAsync({.Title = "Nom"});
    app.Find("closeKeyboard");
    EXPECT_LT(app.CentreOf("A").y(), app.CentreOf("Q").y());
    app.SavePicture("azerty");
    app.Press(0, app.CentreOf("E"));
    app.Find("Ê");
    app.SavePicture("accents");
    app.Lift(0);

    app.Window().activeFocusItem()->setProperty("inputMethodHints", int(Qt::ImhDigitsOnly));
    WaitUntil([&] { return !app.TryFind("A"); });
    EXPECT_FALSE(app.Find(",")->isEnabled()) << "which no whole number has";
    app.Tap("7");
    app.SavePicture("digits");
    app.Tap("closeKeyboard");
    WaitUntil([&] { return !app.TryFind("closeKeyboard"); });
    app.Tap(Res::Get("Ok"));
    EXPECT_EQ(WaitFor(asking), "É7");

    Res::SetCurrentCulture("ko-KR");
    const auto next = Resolve<IDialogService>()->AskTextAsync({.Title = "이름"});
    app.Tap("ㅁ");
    app.SavePicture("hangul");
    app.Tap(Res::Get("Ok"));
    EXPECT_EQ(WaitFor(next), "ㅁ") << "the next universe may have other letters";
    Res::ResetCurrentCulture();
  }
  QLocale::setDefault(QLocale::system());
}

}  // namespace
}  // namespace Ivra::UI
