#include <QClipboard>
#include <QGuiApplication>

#include "BuiltIns.h"
#include "Ivra.Common/UI/ItemTextViewModel.h"
#include "Ivra.UI/Items/Blanksheet/TxtBlanksheetPlugin.h"
#include "Support/ManualClock.h"

namespace Ivra::UI::Items {
namespace {

using Notes = BuiltIns;

TEST_F(Notes, AreTypedOnAndRecolouredAndComeBackSo) {
  BoardItem& note = showNote(R"({"noteColor": "#FFA21E"})");
  EXPECT_EQ(ringOf(note), "Share, Duplicate, Type text, Convert to text, Colour, More");
  choose(note, {"Type text"});
  _hands.Type("Open by Jne?");
  for (int i = 0; i < 3; ++i) _hands.Key(Qt::Key_Left);
  _hands.Type("u");
  choose(note, {"Colour"});
  _hands.SavePicture("note-colours");
  _hands.Tap("Green");
  EXPECT_EQ(note.Instance().Data().GetValue("noteColor", ""), "#93E024");
  EXPECT_EQ(note.Instance().EnsureAction("noteColor", {})->FillColor(), QColor(0x93E024));
  _hands.SavePicture("note-ring");

  reopen();
  EXPECT_EQ(_hands.Property("note", "color"), QColor(0x93E024));
  EXPECT_TRUE(_hands.TryFind("Open by June?"));
}

TEST_F(Notes, TextThatArrivesWhileOneTypesIsNotTypedOver) {
  BoardItem& note = showNote();
  _hands.Tap(QPointF(400, 300));
  _hands.Key(Qt::Key_T, Qt::ControlModifier);
  note.Instance().Data().SetValue("text", QString("Handwriting"));
  _hands.Type("!");
  EXPECT_EQ(note.Instance().Data().GetValue("text", ""), "Handwriting!");

  for (int i = 0; i < 2; ++i) _hands.Key(Qt::Key_Left);
  note.Instance().Data().SetValue("text", QString("Handwriting!\nMore"));
  _hands.Type("?");
  EXPECT_EQ(note.Instance().Data().GetValue("text", ""), "Handwritin?g!\nMore") << "the caret stays where one types";

  _hands.Key(Qt::Key_Escape);
  EXPECT_FALSE(note.Instance().InteractionState().IsTextInput) << "or the page would never paste again";
}

TEST_F(Notes, TakeTypingOverAsTheyAreAddedAndEndItAsTheyAreTouched) {
  const auto textOf = [](const IWorkspaceItemInstance& note) { return note.Data().GetValue("text", ""); };
  const auto place = [](QPointF centre) { return Placement{centre, {240, 160}}; };
  show<BlanksheetExtension>(BlanksheetPlugin::Horizontal.ExtensionId, place({150, 600}));
  const IWorkspaceItemInstance& first = showNote().Instance();
  _hands.Tap(QPointF(400, 300));
  _hands.Key(Qt::Key_T, Qt::ControlModifier);
  _hands.Type("One");
  _hands.Tap("New note");
  const auto second = newest();
  Testing::WaitUntil([&] { return second->InteractionState().IsTextInput; });
  _hands.Type("Two");
  EXPECT_EQ(textOf(first) + ' ' + textOf(*second), "One Two");

  _hands.Drag({150, 600}, {200, 600});
  _hands.Type("!");
  EXPECT_EQ(textOf(*second), "Two!") << "somebody else moves a sheet";
  _hands.Tap(QPointF(480, 350));
  _hands.Type("?");
  EXPECT_EQ(textOf(first) + ' ' + textOf(*second), "One Two!") << "a touch on the first note ends it";
  EXPECT_FALSE(second->InteractionState().IsTextInput);
}

TEST_F(Notes, AreTypedOnAlsoAsTheySettleOnWhatLiesBelow) {
  BoardItem& sheet = showSheet();
  BoardItem& note = showNote("{}", {500, 300});
  _hands.Tap(QPointF(500, 300));
  _hands.Key(Qt::Key_T, Qt::ControlModifier);
  _board.Rest();
  note.Fastening().TryStick();
  ASSERT_EQ(note.Host(), &sheet);
  _hands.Type("x");
  EXPECT_EQ(note.Instance().Data().GetValue("text", ""), "x");
}

TEST_F(Notes, LeaveTheKeyboardToWhoeverTypesOnAnother) {
  const BoardItem& typed = showNote();
  _hands.Tap(QPointF(400, 300));
  _hands.Key(Qt::Key_T, Qt::ControlModifier);
  const BoardItem& other = showNote("{}", {900, 300});
  const std::pair<const char*, std::function<void()>> deeds[] = {
      {"a drag", [&] { _hands.Drag({900, 300}, {940, 300}); }},
      {"a nudge", [&] { _hands.Drag({940, 300}, {946, 300}); }},
      {"a pen",
       [&] {
         _hands.Press(0, {960, 380});  // The hand that holds it.
         for (const double x : {900, 950}) _hands.PenTo({x, 300});
         _hands.LiftPen();
         _hands.Lift(0);
       }},
      {"the next of another pad", [&] { _hands.Tap("New note"); }},
      {"a copy", [&] { choose(other, {"Duplicate"}); }},
  };
  QString text;
  for (const auto& [what, deed] : deeds) {
    deed();
    Testing::Settle();
    _hands.Type("x");
    EXPECT_EQ(typed.Instance().Data().GetValue("text", ""), text += 'x') << what;
  }
}

TEST_F(Notes, FromASideBarAreTypedOnUnlessSomebodyElseIsTyping) {
  const IWorkspaceItemInstance& first = showNote().Instance();
  _hands.Tap(QPointF(400, 300));
  _hands.Key(Qt::Key_T, Qt::ControlModifier);
  Testing::ManualClock clock;
  for (const Milliseconds pause : {300ms, 1000ms}) {
    _hands.Type("x");
    clock.Advance(pause);
    const auto next = Resolve<ISessionService>()->ShowNewItemInstance(first.Item());
    Common::ItemTextViewModel::GoOnWith(next);
    Testing::Settle();
    EXPECT_EQ(next->InteractionState().IsTextInput, pause == 1000ms);
    EXPECT_EQ(first.InteractionState().IsTextInput, pause == 300ms);
  }
}

TEST_F(Notes, AreTypedOnAlsoWhileSomebodyWritesOnThem) {
  const BoardItem& note = showNote();
  showNote("{}", {900, 300});
  _hands.Tap(QPointF(400, 300));
  _hands.Key(Qt::Key_T, Qt::ControlModifier);
  _hands.Press(0, {440, 380});  // The hand that holds the pen.
  _hands.Slide({{0, {446, 380}}});
  for (const double x : {380, 430}) _hands.PenTo({x, 340});
  _hands.LiftPen();
  _hands.Lift(0);
  _hands.Type("x");
  _hands.Tap(QPointF(900, 300));
  _hands.Type("?");
  EXPECT_EQ(note.Instance().Data().GetValue("text", ""), "x") << "a tap on another note ends it";
}

TEST_F(Notes, AreDrawnOnByFingersAlsoWhereSomebodyTypes) {
  const IWorkspaceItemInstance& note = showNote().Instance();
  _hands.Tap(QPointF(400, 300));
  _hands.Key(Qt::Key_T, Qt::ControlModifier);
  _hands.Type("Open by June");
  _board.Project->SetDefaultInk({.Input = Ink::InkInput::Touch});
  for (int i = 0; i < 2; ++i) {
    _hands.Drag({340, 240}, {440, 245});
    _hands.Type("!");
  }
  EXPECT_EQ(note.Data().GetValue("text", ""), "Open by June!!");
  Testing::WaitUntil([&] { return note.Instance()->HasAnnotation(); });
  _hands.Tap(QPointF(340, 240));
  _hands.Type("?");
  EXPECT_THAT(note.Data().GetValue("text", "").toStdString(), testing::EndsWith("June!!")) << "a tap places the caret";
}

TEST_F(Notes, KeepTheirTextWhenSomebodyWantsAStrokeBack) {
  const BoardItem& note = showNote();
  _hands.Tap(QPointF(400, 300));
  _hands.Key(Qt::Key_T, Qt::ControlModifier);
  Testing::ManualClock clock;
  const std::tuple<const char*, Milliseconds, QString> writers[] = {
      {"who typed", 1s, "x"}, {"a neighbour", 300ms, ""}, {"the neighbour, during a pause", 1s, ""}};
  for (const auto& [writer, pause, text] : writers) {
    _hands.Type("x");
    clock.Advance(pause);
    for (const double x : {380, 430}) _hands.PenTo({x, 340});
    _hands.LiftPen();
    for (int i = 0; i < 2; ++i) _hands.Key(Qt::Key_Z, Qt::ControlModifier);
    EXPECT_EQ(note.Instance().Data().GetValue("text", ""), text) << writer;
  }
}

TEST_F(Notes, NeverGetWhatIsTypedOnAPage) {
  struct Page : Sdk::ITextInput {
    void GetFocus() override {}
    void ReleaseFocus() override {}
  };
  const auto page = std::make_shared<Page>();
  const BoardItem& item = showCork();
  const BoardItem& note = showNote("{}", {1100, 200});
  item.Interaction().StartTextInput(page);
  _hands.Tap("New note");
  Common::ItemTextViewModel::GoOnWith(Resolve<ISessionService>()->ShowNewItemInstance(note.Instance().Item()));
  Testing::Settle();
  EXPECT_EQ(_board->AllItems().size(), 4);
  EXPECT_TRUE(item.Instance().InteractionState().IsTextInput);
  for (const BoardItem* each : _board->AllItems())
    EXPECT_EQ(each->Instance().InteractionState().IsTextInput, each == &item);
}

TEST_F(Notes, CtrlTTypesOnWhatWasTouchedLastThoughOneSticksToTheOther) {
  BoardItem& sheet = showSheet();
  BoardItem& note = showNote("{}", {1000, 300});
  _hands.Drag({1000, 300}, {500, 300});
  _board.Rest();
  const std::pair<BoardItem*, QPointF> touched[] = {{&note, {500, 300}}, {&sheet, {300, 400}}, {&note, {500, 300}}};
  for (const auto& [item, place] : touched) {
    const QString before = item->Instance().Data().GetValue("text", "");
    _hands.Tap(place);
    _hands.Key(Qt::Key_T, Qt::ControlModifier);
    _hands.Type("x");
    EXPECT_EQ(item->Instance().Data().GetValue("text", ""), before + "x");
    _hands.Key(Qt::Key_Escape);
  }
}

TEST_F(Notes, ThePlusGivesAnEmptyOneOfThatColourAndDuplicateACopy) {
  BoardItem& note = showNote(R"({"noteColor": "#FD90A4", "text": "Idea"})");
  _hands.Tap("New note");
  EXPECT_EQ(newest()->Data().GetValue("noteColor", ""), "#FD90A4");
  EXPECT_EQ(newest()->Data().GetValue("text", ""), "");
  newest()->RequestClose();

  choose(note, {"Duplicate"});
  Testing::WaitUntil([&] { return newest().get() != &note.Instance(); });
  EXPECT_EQ(newest()->Data().GetValue("text", ""), "Idea");
  EXPECT_FALSE(note.ViewModel().Menu()->IsMenuOpen());
}

TEST_F(Notes, ShowThatTheyStickAndMakeDoWithoutAColour) {
  showSheet();
  showNote(R"({"noteColor": "mauve"})", {1000, 300});
  EXPECT_EQ(_hands.Property("note", "color"), QColor(0xF0F8FF));
  EXPECT_FALSE(_hands.TryFind("stuckTab"));
  _hands.Drag({1000, 300}, {500, 300});
  _board.Rest();
  EXPECT_TRUE(_hands.TryFind("stuckTab"));
}

using Sheets = BuiltIns;

TEST_F(Sheets, TakeTheirFormatFromTheirId) {
  const struct {
    const char* Id;
    double TextWidth;
  } cases[] = {{BlanksheetPlugin::Horizontal.ExtensionId, 900},
               {BlanksheetPlugin::Vertical.ExtensionId, 600},
               {"Ivra.BasePlugin.Blanksheet.VerticalBlanksheetPlugin", 900}};
  for (const auto& c : cases) {
    show<BlanksheetExtension>(c.Id, {{500, 300}, {300, 300}});
    reopen();
    EXPECT_EQ(newest()->ExtensionView()->property("maxTextWidth").toDouble(), c.TextWidth) << c.Id;
    newest()->RequestClose();
    Testing::Settle();
  }
}

TEST_F(Sheets, ShowTheBeginningOfATextFile) {
  const QString plain(3000, 'a'), accents = 'a' + QString(20000, u'é'), faces = 'a' + QString("😀").repeated(9000);
  const struct {
    const char* Why;
    QByteArray Bytes;
    QString Shown;
  } cases[] = {
      {"nothing", "", ""},
      {"one line", plain.toUtf8(), plain.left(1500) + "…"},
      {"some lines", QByteArray("\r\n").repeated(30) + plain.toUtf8(), QString(30, '\n') + plain.left(1170) + "…"},
      {"all but the end of its last line", plain.left(1500).toUtf8() + "\n", plain.left(1500)},
      {"many lines", QByteArray(140, '\n') + plain.toUtf8(), QString(140, '\n') + plain.left(60) + "…"},
      {"reading ends in a character", accents.toUtf8(), accents.left(1500) + "…"},
      {"the sheet ends in a character", faces.toUtf8(), faces.left(1499) + "…"},
      {"an old character set", "caf\xE9", "café"},
  };
  for (const auto& c : cases) _board.Project.Write(QString(c.Why) + ".txt", c.Bytes);
  for (const auto& c : cases) {
    const auto item = _board.Project.Show(QString(c.Why) + ".txt")->Item();
    EXPECT_EQ(item->Extension<TxtBlanksheetExtension>()->Text(), c.Shown) << c.Why;
    EXPECT_EQ(item->Name(), c.Why);
  }
}

TEST_F(Sheets, KeepWhatIsTypedOnATextFileInTheProject) {
  const FilePath file = _board.Project.Write("Agenda.txt", "Welcome");
  BoardItem& sheet = _board.Show("Agenda.txt", {{500, 300}, {300, 450}});
  EXPECT_TRUE(_hands.TryFind("Welcome"));
  choose(sheet, {"Type text"});
  _hands.Type(" all");
  reopen();
  EXPECT_TRUE(_hands.Find("Welcome all"));
  EXPECT_EQ(QFileInfo(file.ToString()).size(), 7);
}

TEST_F(Sheets, KeepTheirLinesOnceSomebodyHasWrittenOnThem) {
  showSheet();
  const auto widthOfLines = [&] { return _hands.Property("sheetText", "innerMaxWidth").toDouble(); };
  const auto paste = [&](int sentences) {
    QGuiApplication::clipboard()->setText(QString("Ask the harbour master about the cranes. ").repeated(sentences));
    _hands.Tap(QPointF(300, 400));
    _hands.Key(Qt::Key_T, Qt::ControlModifier);
    _hands.Key(Qt::Key_V, Qt::ControlModifier);
  };
  paste(150);
  const double width = widthOfLines();
  _hands.PenTo({400, 300});
  _hands.PenTo({500, 300});
  _hands.LiftPen();
  paste(30);
  EXPECT_EQ(widthOfLines(), width);
  paste(150);
  _hands.Key(Qt::Key_Z, Qt::ControlModifier);
  EXPECT_EQ(widthOfLines(), width) << "A wrong paste was taken back.";
  reopen();
  EXPECT_EQ(widthOfLines(), width);
  paste(300);
  EXPECT_GT(widthOfLines(), 1.5 * width) << "Of a text that has doubled, nothing stays where it was.";
}

using CorkBoards = BuiltIns;

TEST_F(CorkBoards, WearTheLookThatTheirDataNames) {
  const std::pair<const char*, bool> cases[] = {
      {"{}", false},
      {R"({"Corkboard": {"Style": "Modern"}})", true},
      {R"({"Corkboard": {"Style": "Marble"}})", false},
      {R"({"Corkboard": {"Style": "Old", "IsModernStyle": "1"}})", true},
  };
  for (const auto& [data, isModern] : cases) {
    EXPECT_EQ(showCork(data).ViewModel().LightButtonChrome(), isModern) << data;
    Testing::WaitUntil([&] { return _hands.Property("corkBoard", "hasPicture").toBool(); });
    EXPECT_EQ(_hands.Picture().pixelColor(500, 350).lightness() < 110, isModern) << data;
  }
}

TEST_F(CorkBoards, HoldWhatIsPinnedToThem) {
  const BoardItem& cork = showCork();
  const BoardItem& sheet = showSheet(R"({"text": "Harbour Quarter\nOpen the promenade by June?"})");
  _hands.Drag({500, 400}, {540, 400});
  _board.Rest();
  _hands.Tap("Pin");
  EXPECT_EQ(sheet.Host(), &cork);
  showNote(R"({"noteColor": "#FDD924", "text": "Open the promenade by June?"})", {1050, 300});
  _hands.SavePicture("cork");
}

}  // namespace
}  // namespace Ivra::UI::Items
