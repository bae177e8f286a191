#include <gtest/gtest.h>

#include <QClipboard>
#include <QGuiApplication>

#include "Ivra.Framework/UI/Controls/Buttons/PressArea.h"
#include "Ivra.Framework/UI/PointerExtensions.h"
#include "Ivra.Framework/UI/VisualTreeExtensions.h"
#include "Support/ManualClock.h"
#include "Support/UI/WindowDriver.h"

namespace Ivra::Testing {
namespace {

class Input : public testing::Test {
 protected:
  /// The controls lie in a column, over something that counts the presses which reach it. They report by `note`.
  void Show(const QString& controls) {
    _root = Window.ShowQml(R"(
      Item { id: root; width: 800; height: 600
        property string notes; property var given
        function note(text) { notes += text + ";" }
        PressArea { anchors.fill: parent; onPressedChanged: if (pressed) root.note("below") }
        Column { )" + controls +
                           "}}");
  }
  QString TakeNotes() {
    const QString notes = _root->property("notes").toString();
    _root->setProperty("notes", "");
    return notes;
  }
  void Give(const QVariant& value) { _root->setProperty("given", value); }
  BoardInteractiveElement& Element(const QString& name) {
    return dynamic_cast<BoardInteractiveElement&>(*Window.Find(name));
  }

  WindowDriver Window{{800, 600}};

 private:
  QQuickItem* _root = nullptr;
};

TEST_F(Input, AButtonAnswersFingerPenMouseAndKeyboard) {
  Show(R"(TextButton { text: "Save"; onClicked: root.note("save") })");
  Window.Tap("Save");
  EXPECT_EQ(TakeNotes(), "save;");
  Window.PenTap(Window.CentreOf("Save"));
  EXPECT_EQ(TakeNotes(), "save;");
  Window.Click("Save");
  Window.Click("Save");
  EXPECT_EQ(TakeNotes(), "save;save;") << "a double click is two clicks";
  Window.Key(Qt::Key_Tab);
  Window.Key(Qt::Key_Space);
  EXPECT_EQ(TakeNotes(), "save;");
  Window.Drag(Window.CentreOf("Save"), {500, 400});
  EXPECT_EQ(TakeNotes(), "") << "sliding off is a change of mind";
}

TEST_F(Input, SeveralPeopleUseControlsAtOnce) {
  Show(R"(TextButton { text: "A"; onClicked: root.note("a") }
          Toggle { text: "B"; onToggled: on => root.note(on) }
          SliderEx { objectName: "slider"; maximum: 10; step: 1; onMoved: next => value = next }
          TextField { objectName: "field" })");
  Window.Press(0, {700, 500});
  Window.Press(1, Window.CentreOf("A"));
  Window.Press(2, Window.CentreOf("slider"));
  Window.Tap("B");
  Window.Tap("field");
  Window.Slide({{2, {600, 300}}});
  Window.Lift(1);
  Window.Type("hi");
  EXPECT_EQ(TakeNotes(), "below;true;a;");
  EXPECT_EQ(Window.Property("slider", "value"), 10);
  EXPECT_EQ(Window.Property("field", "text"), "hi");
}

TEST_F(Input, AFieldFeelsATapBesideAnotherFingerAlsoAfterOneHasSlidIn) {
  Window.ShowQml(R"(TextField { objectName: "field"; text: "Harbour"; selectsAllOnEntry: true })");
  const QPointF beside(700, 500);
  Window.Press(2, beside);
  Window.Slide({{2, Window.CentreOf("field")}});
  Window.Lift(2);
  Window.Press(0, beside);
  Window.Tap("field");
  EXPECT_EQ(Window.Window().activeFocusItem()->property("selectedText").toString(), "Harbour");
}

TEST_F(Input, WhatIsTypedReplacesTheOldTextHoweverItsFieldWasEntered) {
  Show(R"(TextField { objectName: "other" }
          TextField { objectName: "amount"; text: "1250"; selectsAllOnEntry: true })");
  const QPointF amount = Window.CentreOf("amount"), digits(Window.Find("1250")->mapToScene({}).x() + 20, amount.y());
  const auto selected = [&] {
    Settle();
    return Window.Window().activeFocusItem()->property("selectedText").toString();
  };
  const struct {
    const char* Why;
    std::function<void()> Enter;
  } cases[] = {
      {"by Tab", [&] { Window.Key(Qt::Key_Tab); }},
      {"by mouse", [&] { Window.Click(digits); }},
      {"by finger", [&] { Window.Tap(digits); }},
  };
  for (const auto& c : cases) {
    Window.Click("other");
    c.Enter();
    EXPECT_EQ(selected(), "1250") << c.Why;
    Window.Pause(1s);
    Window.Click(digits);
    EXPECT_EQ(selected(), "") << c.Why << ": the next click places the caret";
    EXPECT_LT(Window.Window().activeFocusItem()->property("cursorPosition").toInt(), 4);
  }
  Window.Click("other");
  Window.Pause(1s);
  Window.MousePress(digits);
  for (int x = 0; x < 200; x += 10) Window.MouseMove(digits + QPointF(x, 0));
  Window.MouseRelease();
  EXPECT_TRUE(QString("1250").endsWith(selected()) && selected().size() < 4) << "who drags wants a part";
}

TEST_F(Input, AButtonFollowsItsCommand) {
  int allowed = 0;
  QVariantList runs;
  RelayCommand command(
      [&](QVariant parameter) {
        runs << parameter;
        return CompletedTask();
      },
      [&](const QVariant& parameter) { return parameter == allowed; });
  Show(R"(TextButton { text: "Go"; command: root.given ?? null; commandParameter: 7 })");
  Give(QVariant::fromValue(&command));
  EXPECT_FALSE(Window.Find("Go")->isEnabled());

  allowed = 7;
  command.RaiseCanExecuteChanged();
  Window.Tap("Go");
  EXPECT_EQ(runs, QVariantList{7});

  allowed = 0;
  command.RaiseCanExecuteChanged();
  Give({});
  EXPECT_TRUE(Window.Find("Go")->isEnabled());
}

TEST_F(Input, TwoThumbsOnButtonsOfOneCommandBothCount) {
  QVariantList runs;
  RelayCommand command([&](QVariant key) {
    runs << key;
    command.Execute(9);  // A second start within it does nothing.
    return CompletedTask();
  });
  Show(
      R"(Repeater { model: 2; TextButton { text: "Key " + index; command: root.given ?? null; commandParameter: index } })");
  Give(QVariant::fromValue(&command));
  Window.Press(0, Window.CentreOf("Key 0"));
  Window.Press(1, Window.CentreOf("Key 1"));
  Window.Lift(0);
  Window.Lift(1);
  EXPECT_EQ(runs, (QVariantList{0, 1}));
}

TEST_F(Input, AHeldPressEndsWhereATapEnds) {
  Show(R"(BoardButton { objectName: "wide"; width: 300; onClicked: root.note("click") }
          BoardButton { objectName: "tiny"; width: 100; height: 100; scale: 0.1; rotation: 90; onClicked: root.note("click") }
          SliderEx { objectName: "slider"; onClicked: root.note("settled") })");
  const struct {
    const char* Why;
    const char* Control;
    QPointF Way;
    const char* Notes;
  } cases[] = {
      {"a trembling finger", "tiny", {15, 0}, "click;"},
      {"a drag off it", "tiny", {0, 25}, ""},
      {"a drag within it", "wide", {60, 0}, ""},
      {"what is itself dragged", "slider", {300, 200}, "settled;"},
  };
  for (const auto& c : cases) {
    const QPointF centre = Window.CentreOf(c.Control);
    Window.Drag(centre, centre + c.Way);
    EXPECT_EQ(TakeNotes(), c.Notes) << c.Why;
  }
}

TEST_F(Input, ABoardButtonLeavesPensAloneAndTakesNoPressWhileCancelled) {
  Show(R"(ChromeButton { objectName: "button"; onClicked: root.note("click") })");
  const QPointF centre = Window.CentreOf("button");
  Window.PenTap(centre);
  EXPECT_EQ(TakeNotes(), "below;");

  Window.Press(0, centre);
  Element("button").Cancel();
  Window.Lift(0);
  Window.Tap(centre);
  EXPECT_EQ(TakeNotes(), "below;");
  Element("button").Restore();
  Window.Tap(centre);
  EXPECT_EQ(TakeNotes(), "click;");
}

TEST_F(Input, ALongPressRepeatsUntilReleaseLeavingOrCancel) {
  ManualClock clock;
  Show(R"(BoardButton { objectName: "button"; isLongPressEnabled: true; longPressDurationMs: 1000
                        onLongPress: root.note("long"); onClicked: root.note("click") })");
  const struct {
    const char* Why;
    std::function<void()> End;
    const char* Notes;
  } cases[] = {
      {"held", [] {}, "long;long;long;click;"},
      {"left", [&] { Window.Move(0, {500, 400}); }, "long;"},
      {"cancelled", [&] { Element("button").Cancel(); }, "long;"},
  };
  for (const auto& c : cases) {
    Window.Press(0, Window.CentreOf("button"));
    clock.Advance(1500ms);
    c.End();
    clock.Advance(2s);
    Window.Lift(0);
    clock.Advance(2s);
    EXPECT_EQ(TakeNotes(), c.Notes) << c.Why;
  }
}

TEST_F(Input, ADropDownStaysOpenWhileSomebodyElseTouches) {
  Show(R"(DropDown { objectName: "list"; model: ["One", { name: "Two" }]; onChosen: index => currentIndex = index })");
  Window.Tap("list");
  Window.Tap({700, 500});
  Window.Tap("Two");
  EXPECT_EQ(Window.Property("list", "currentText"), "Two");
  EXPECT_EQ(Window.TryFind("One"), nullptr);
}

TEST_F(Input, ADropDownWorksByKeyboard) {
  Show(R"(DropDown { model: ["One", "Two"]; onChosen: index => root.note(index) })");
  Window.Key(Qt::Key_Tab);
  Window.Key(Qt::Key_Space);
  for (const Qt::Key key : {Qt::Key_Down, Qt::Key_Down, Qt::Key_Return}) Window.Key(key);
  EXPECT_EQ(TakeNotes(), "1;");
}

TEST_F(Input, ADialogKeepsEveryPointerFromThePage) {
  Show(
      R"(DialogFrame { width: 800; height: 600; title: "Sure?"; buttons: TextButton { text: "Yes"; onClicked: root.note("yes") } })");
  Window.Press(0, {5, 5});
  Window.Tap({5, 590});
  Window.PenTap({790, 5});
  Window.Click({790, 590});
  Window.Tap("Yes");
  EXPECT_EQ(TakeNotes(), "yes;");
}

TEST_F(Input, ABoardTextBoxIsEditedInPlaceAndKeepsItsBinding) {
  Show(
      R"(BoardTextBox { objectName: "box"; width: 300; text: root.given ?? ""; maxLength: 6; onEdited: text => root.note(text) })");
  Window.Tap("box");
  EXPECT_EQ(TakeNotes(), "below;") << "an empty box lets touches through";

  Give("Idea");
  Window.Tap("box");
  Window.Type("s!!\n");
  EXPECT_EQ(TakeNotes(), "Ideas;Ideas!;");
  EXPECT_EQ(Window.Property("box", "isFocused"), false);

  Give("From a peer");
  EXPECT_EQ(Window.Property("box", "text"), "From a peer");
  Element("box").Cancel();
  Window.Tap("box");
  EXPECT_EQ(TakeNotes(), "below;");
}

TEST_F(Input, EachLineOfABoardTextBoxStandsOnTheSideOfItsScript) {
  Show(R"(BoardTextBox { width: 300; textAlignment: Text.AlignLeft; text: "שלום.\nHello." })");
  EXPECT_EQ(Window.Property("שלום.", "effectiveHorizontalAlignment").toInt(), Qt::AlignRight);
  EXPECT_EQ(Window.Property("Hello.", "effectiveHorizontalAlignment").toInt(), Qt::AlignLeft);
}

TEST_F(Input, EachLineStandsOnTheSideOfItsScriptAlsoWhileItIsTyped) {
  Show(R"(BoardTextBox { width: 300; acceptsReturn: true; isFocused: true; textAlignment: Text.AlignLeft })");
  const std::pair<QString, bool> lines[] = {{"שלום", true}, {"\nHello", false}, {"\nשלום", true}};
  for (const auto& [line, isRight] : lines) {
    Window.Type(line);
    const QRectF caret = Window.Window().activeFocusItem()->property("cursorRectangle").toRectF();
    EXPECT_EQ(caret.x() > 150, isRight) << line.toStdString();
  }
}

TEST_F(Input, AnAutoScaleTextBoxTakesTouchesOnlyOnceAskedAndShrinksLongText) {
  Show(R"(AutoScaleTextBox { objectName: "box"; width: 380; height: 200; text: "Hi" })");
  EXPECT_EQ(Window.Property("box", "factor"), 2);
  Window.Tap({20, 20});
  EXPECT_EQ(TakeNotes(), "below;");

  QMetaObject::invokeMethod(Window.Find("box"), "getFocus");
  Window.Type(QString("\nmore").repeated(12));
  EXPECT_LT(Window.Property("box", "factor").toDouble(), 0.7);
  QMetaObject::invokeMethod(Window.Find("box"), "releaseFocus");
  Window.Tap({20, 20});
  EXPECT_EQ(Window.Property("box", "isFocused"), true);
}

TEST_F(Input, AnAutoScaleTextBoxHasAListOnTheSideOfItsScript) {
  const std::pair<const char*, bool> words[] = {{"שלום", true}, {"سلام", true}, {"Peace", false}};
  for (const auto& [word, isRight] : words) {
    const QString list = (QString(word) + '\n').repeated(12).trimmed();
    Window.ShowQml("AutoScaleTextBox { width: 400; height: 200; property string list; text: list }", {{"list", list}});
    const QQuickItem& line = *Window.Find(isRight ? word : list);
    const QRectF place = line.mapRectToScene(line.boundingRect());
    EXPECT_NEAR(isRight ? place.right() : place.left(), isRight ? 400 : 0, 1) << word;
    EXPECT_LT(place.width(), 200) << word;
  }
}

TEST_F(Input, AFingerScrollsAPageFromAFieldAndTypesOnlyAfterATap) {
  Window.ShowQml(R"(ScrollArea { objectName: "page"; width: 400; height: 200; contentHeight: 900
                      TextField { objectName: "field"; width: 400; text: "Harbour" } })");
  const QPointF place = Window.CentreOf("field");
  Window.Drag(place, place - QPointF(0, 40));
  EXPECT_GT(Window.Property("page", "contentY").toDouble(), 10);
  EXPECT_FALSE(Window.Property("field", "editing").toBool());

  Window.Find("page")->setProperty("contentY", 0);
  Window.Press(0, place);
  Window.Move(0, place + QPointF(15, 0));
  Window.Pause(2s);
  Window.Lift(0);
  EXPECT_TRUE(Window.Property("field", "editing").toBool()) << "a slow and shaky finger";
}

TEST_F(Input, APageFollowsATextThatGrowsBeyondItsEdge) {
  Window.ShowQml(R"(ScrollArea { objectName: "page"; width: 400; height: 300; contentHeight: box.y + box.height + 100
                      TextBoxEx { id: box; objectName: "box"; y: 100; width: 400; acceptsReturn: true } })");
  Window.Click("box");
  for (int line = 0; line < 20; ++line) {
    Window.Type("Dear Ada\n");
    const QQuickItem& editor = *Window.Window().activeFocusItem();
    const QRectF caret = editor.mapRectToScene(editor.property("cursorRectangle").toRectF());
    EXPECT_TRUE(QRectF(0, 0, 400, 300).contains(caret)) << line;
  }
}

TEST_F(Input, ATextBoxKeepsOnlyTheMousesDragsOverText) {
  using enum QInputDevice::DeviceType;
  Show(R"(TextBoxEx { objectName: "box" })");
  EXPECT_FALSE(Element("box").OnManipulationStarted(Mouse, 1));
  Window.Click("box");
  Window.Type("text");
  EXPECT_TRUE(Element("box").OnManipulationStarted(Mouse, 1));
  EXPECT_FALSE(Element("box").OnManipulationStarted(Mouse, 1.1));
  EXPECT_FALSE(Element("box").OnManipulationStarted(TouchScreen, 1));

  Element("box").Cancel();
  Window.Tap("box");
  EXPECT_EQ(TakeNotes(), "below;");
}

TEST_F(Input, ALabelledFieldFiltersDigitsAndKeepsItsBinding) {
  Show(R"(LabelledTextField { objectName: "field"; header: "Guests"; digitsOnly: true; text: root.given ?? ""
            onEdited: text => root.note(text); onRefused: root.note("refused"); onAccepted: root.note("return") })");
  Window.Tap("Guests");
  Window.Type("1a2");
  EXPECT_EQ(TakeNotes(), "1;refused;12;");
  Window.Key(Qt::Key_Left);
  Window.Type("x3");
  Window.Key(Qt::Key_Return);
  EXPECT_EQ(TakeNotes(), "refused;132;return;") << "the caret stays behind the digits before it";
  QInputMethodEvent composed("４５", {}), chosen;  // As Japanese input methods write digits.
  chosen.setCommitString("４５");
  for (QInputMethodEvent* event : {&composed, &chosen})
    QCoreApplication::sendEvent(QGuiApplication::focusObject(), event);
  EXPECT_EQ(TakeNotes(), "13452;");

  Give("40");
  EXPECT_EQ(Window.Property("field", "text"), "40");
  Window.Key(Qt::Key_End);
  Window.Type("5");
  EXPECT_EQ(TakeNotes(), "405;");
  Give("6");
  EXPECT_EQ(Window.Property("field", "text"), "6") << "typing must not end the binding";
}

TEST_F(Input, WhatIsPastedIntoAFieldIsNotPastedAroundItToo) {
  Show(R"(Column { Keys.onReleased: root.note("around"); TextField { objectName: "line" }
                   LabelledTextField { objectName: "lines"; multiline: true; placeholder: "Lines" } })");
  for (const char* field : {"line", "Lines"}) {
    Window.Tap(field);
    Window.Key(Qt::Key_V, Qt::ControlModifier);
    EXPECT_EQ(TakeNotes(), "") << field;
  }
}

TEST_F(Input, PastedLinesKeepAGapWhereThereIsRoomForOne) {
  Show(R"(TextField { objectName: "field"; text: root.given ?? "Berne" })");
  QGuiApplication::clipboard()->setText("Main Street 5\r\n8001 Zurich\n");
  Window.Tap("field");
  Window.Key(Qt::Key_Home);
  Window.Key(Qt::Key_V, Qt::ControlModifier);
  Window.Type("/");
  EXPECT_EQ(Window.Property("field", "text"), "Main Street 5 8001 Zurich /Berne");
  Give("Basel");
  EXPECT_EQ(Window.Property("field", "text"), "Basel") << "typing must not end the binding";
}

TEST_F(Input, ALabelledFieldOfSeveralLinesGrowsAndTellsWhatIsWrong) {
  Show(R"(LabelledTextField { objectName: "field"; placeholder: "Wishes"; multiline: true; error: root.given ?? ""
            onEditingFinished: root.note("done") }
          TextField { objectName: "other" })");
  const double empty = Window.Find("field")->height();
  Window.Tap("Wishes");
  Window.Type("a\n<b>b\nc\nd");
  EXPECT_EQ(Window.Property("field", "text"), "a\n<b>b\nc\nd");
  EXPECT_GT(Window.Find("field")->height(), empty + 20);
  Give("Too long.");
  EXPECT_TRUE(Window.Find("Too long.")->isVisible());
  Window.Tap("other");
  EXPECT_EQ(TakeNotes(), "done;");
}

TEST_F(Input, TheTopmostElementUnderAPointIsFound) {
  Show(R"(Item { objectName: "item"; width: 200; height: 100
            BoardButton { objectName: "raised"; z: 1 }
            Repeater { model: 1; BoardButton { objectName: "wide"; width: 100 } } })");
  QQuickItem* item = Window.Find("item");
  EXPECT_EQ(FindChildrenImplementing<BoardInteractiveElement>(item).size(), 2);
  EXPECT_EQ(FindElementInHostCoordinatesImplementing<BoardInteractiveElement>({10, 10}, item), Window.Find("raised"));
  EXPECT_EQ(FindElementInHostCoordinatesImplementing<BoardInteractiveElement>({80, 10}, item), Window.Find("wide"));
  EXPECT_EQ(FindElementInHostCoordinatesImplementing<BoardInteractiveElement>({150, 10}, item), nullptr);
}

TEST(Pointers, AreToldApart) {
  using Kind = QPointingDevice::PointerType;
  const struct {
    const char* Why;
    Kind Type;
    Qt::MouseButtons Buttons;
    Qt::KeyboardModifiers Keys;
    bool Pen, Eraser, Virtual;
  } cases[] = {
      {"mouse", Kind::Generic, Qt::LeftButton, {}, false, false, false},
      {"middle button", Kind::Generic, Qt::MiddleButton, {}, false, false, true},
      {"with Control", Kind::Generic, Qt::LeftButton, Qt::ControlModifier, false, false, true},
      {"pen", Kind::Pen, Qt::LeftButton, {}, true, false, false},
      {"barrel button", Kind::Pen, Qt::LeftButton | Qt::RightButton, {}, true, true, false},
      {"eraser end", Kind::Eraser, Qt::LeftButton, {}, true, true, false},
      {"eraser in the air", Kind::Eraser, {}, {}, true, false, false},
  };
  for (const auto& c : cases) {
    const QPointingDevice device("device", 1, QInputDevice::DeviceType::Stylus, c.Type, {}, 1, 3);
    const QMouseEvent event(QEvent::MouseMove, {}, {}, Qt::NoButton, c.Buttons, c.Keys, &device);
    EXPECT_EQ(std::tuple(IsPen(event), IsEraser(event), IsVirtualPen(event)), std::tuple(c.Pen, c.Eraser, c.Virtual))
        << c.Why;
  }
}

}  // namespace
}  // namespace Ivra::Testing
