#include "Cards.h"
#include "Ivra.Core.UI/Model/WorkspaceOrderHelper.h"
#include "Ivra.Framework/Core/Ioc.h"
#include "Ivra.UI/Controls/Board/Chrome/ItemChrome.h"
#include "Ivra.UI/Controls/Board/TiledBackground.h"
#include "Support/FakeUI.h"
#include "Support/LogRecorder.h"

namespace Ivra::UI {
namespace {

using testing::ElementsAre;
using Testing::Settle;
using BoardLife = Cards;

const ItemInstanceShowSource session{InitialStateSource::Session};

TEST_F(BoardLife, AnOpenedItemGrowsOutOfItsPlaceAndKeepsClearOfTheBars) {
  _board->setProperty("bottomPadding", 100);
  const auto shown =
      _board.Project->CreateWorkspaceInstance(card(), ItemInstanceShowSource{.RelativePosition = {0.5, 1}});
  Settle();
  BoardItem& item = _board.ItemOf(*shown);
  EXPECT_THAT(item.Interaction().Shown(), LiesAt({640, 800}, {150, 150}));
  _board.Rest();
  EXPECT_THAT(recordOf(item), LiesAt({640, 590}, {400, 200}));
  EXPECT_EQ(partOf(item, "card")->size(), QSizeF(400, 200));

  shown->Show(ItemInstanceShowSource{.RelativePosition = {0, 0}});
  _board.Rest();
  EXPECT_THAT(recordOf(item), LiesAt({210, 110}, {400, 200}));
}

TEST_F(BoardLife, WhatOpensWhereAnotherLiesLeavesThatInSight) {
  const auto open = [this] {
    const auto shown =
        _board.Project->CreateWorkspaceInstance(card(), ItemInstanceShowSource{.RelativePosition = {0.5, 1}});
    _board.Rest();
    return recordOf(_board.ItemOf(*shown));
  };
  EXPECT_THAT(open(), LiesAt({640, 690}, {400, 200}));
  EXPECT_THAT(open(), LiesAt({680, 650}, {400, 200}));
  _board->setVisible(false);
  EXPECT_THAT(open(), LiesAt({720, 610}, {400, 200})) << "also on a board that isn't seen yet";
}

TEST_F(BoardLife, WhatOpensAtOnceIsReadInItsOrder) {
  _board.Get();
  for (const size_t count : {24, 90}) {  // The second time, others lie there already.
    ItemInstances opened;
    for (size_t i = 0; i < count; ++i) {
      const auto item = card(i % 3 == 1 ? R"({"orientation": 90, "slow": true})" : "{}");
      const auto shown = _board.Project->CreateWorkspaceInstance(item, ItemInstanceShowSource::InFan(i, count));
      opened.push_back(shown->Instance());
    }
    _board.Rest();
    if (!_preparation.GetTask().IsDone()) _preparation.SetResult();
    _board.Rest();
    EXPECT_EQ(Core::UI::WorkspaceOrderHelper::OrderByNaturalReadingOrder(opened, 1280.0 / 800), opened) << count;
  }
}

TEST_F(BoardLife, WhatOpensAtOnceHidesNothingThatOpenedBefore) {
  _board.Get();
  for (const char* const upright : {R"({"orientation": 90})", R"({"orientation": 90, "slow": true})"}) {
    for (size_t i = 0; i < 8; ++i)
      _board.Project->CreateWorkspaceInstance(card(upright), ItemInstanceShowSource::InFan(i, 8));
    _board.Rest(), _board.Rest();
  }
  _preparation.SetResult();
  _board.Rest();
  const std::vector<BoardItem*> all = _board->AllItems();
  ASSERT_EQ(all.size(), 16u);
  for (const BoardItem* one : all)
    for (const BoardItem* other : all)
      if (one != other) EXPECT_GT(Length(one->Geometry().Center - other->Geometry().Center), 9);
}

TEST_F(BoardLife, ANewBoardShowsAllAsItWasLeftAndChangesNothing) {
  const auto opened = _board.Project->CreateWorkspaceInstance(card(), ItemInstanceShowSource());
  const auto other = instanceOf(show({{300, 300}, {400, 200}, 30}));
  _board.Rest();
  drag({800, 400}, {900, 600});
  _board.Project->MarkUnmodified();

  _board.ShowAnew();
  _board.Rest();
  EXPECT_THAT(_board->AllItems(), ElementsAre(&_board.ItemOf(*other), &_board.ItemOf(*opened)));
  EXPECT_THAT(_board.ItemOf(*opened).Geometry(), LiesAt({740, 600}, {400, 200}));
  EXPECT_THAT(_board.ItemOf(*other).Geometry(), LiesAt({300, 300}, {400, 200}, 30));
  EXPECT_FALSE(_board.Project->ModifiedSinceLastSave());
}

TEST_F(BoardLife, AnUnreadableRecordCountsAsNoneAndAHugeStackingNumberIsClamped) {
  const Testing::LogRecorder log;
  MetadataContainer broken, huge;
  broken.SetValue("board.position", "0.2x0.3:0x50:0.1:0");
  huge.SetValue("board.position", "0.2x0.3:100x50:0.1:0");
  huge.SetValue("board.zindex", 1e30);
  _board.Get();
  const auto lost = _board.Project->CreateWorkspaceInstance(card(), session, {.Data = broken.GetInternalStore()});
  _board.Rest();
  const auto high = _board.Project->CreateWorkspaceInstance(card(), session, {.Data = huge.GetInternalStore()});
  _board.Rest();
  EXPECT_THAT(recordOf(_board.ItemOf(*lost)), LiesAt({640, 400}, {400, 200}));
  EXPECT_TRUE(log.Contains("no position"));
  EXPECT_EQ(_board.ItemOf(*high).ZIndex(), INT_MAX);
}

TEST_F(BoardLife, ASlowItemShowsAPlaceholderAndGetsItsViewAndSizeAlsoDuringItsEntrance) {
  _board.Get();
  const auto slow = _board.Project->CreateWorkspaceInstance(card(R"({"slow": true})"));
  _board.Clock.Advance(299ms);
  EXPECT_FALSE(_board->ItemOf(*slow));
  _board.Clock.Advance(1ms);
  BoardItem& item = _board.ItemOf(*slow);
  EXPECT_TRUE(partOf(item, "preparingView"));

  _preparation.SetResult();
  Settle();
  EXPECT_TRUE(partOf(item, "card"));
  _board.Rest();
  EXPECT_THAT(recordOf(item), LiesAt({640, 400}, {400, 200}));
}

TEST_F(BoardLife, ASlowItemOpensNoLargerThanAQuickOneOnASmallBoard) {
  _board->setSize({390, 800});
  const auto quick = _board.Project->CreateWorkspaceInstance(card());
  const auto slow = _board.Project->CreateWorkspaceInstance(card(R"({"slow": true})"));
  _board.Rest(), _board.Rest();
  _preparation.SetResult();
  _board.Rest();
  for (const auto& item : {quick, slow}) EXPECT_EQ(_board.ItemOf(*item).Geometry().Size, QSizeF(370, 185));
}

TEST_F(BoardLife, ASlowItemShowsNoPlaceholderWhileOthersGetReady) {
  _board.Get();
  const auto slow = _board.Project->CreateWorkspaceInstance(card(R"({"slow": true})"));
  _board.Clock.Advance(200ms);
  _board.Project->CreateWorkspaceInstance(card());
  Settle();
  _board.Clock.Advance(399ms);
  EXPECT_FALSE(_board->ItemOf(*slow));
  _board.Clock.Advance(1ms);
  EXPECT_TRUE(partOf(_board.ItemOf(*slow), "preparingView"));
}

TEST_F(BoardLife, ASlowItemKeepsItsPlaceholderWhileAFingerMovesIt) {
  _board.Get();
  const auto slow = _board.Project->CreateWorkspaceInstance(card(R"({"slow": true})"));
  _board.Rest(), _board.Rest();
  BoardItem& item = _board.ItemOf(*slow);
  _hands.Press(0, {640, 400});
  _hands.Slide({{0, {740, 400}}});

  _preparation.SetResult();
  Settle();
  EXPECT_TRUE(partOf(item, "preparingView"));
  _hands.Pause(1s);
  _hands.Lift(0);
  EXPECT_TRUE(partOf(item, "card"));
}

TEST_F(BoardLife, OneOfManyThatIsEnlargedBeforeItIsThereStaysInTheMiddle) {
  _board.Get();
  const auto slow = _board.Project->CreateWorkspaceInstance(card(R"({"orientation": 90, "slow": true})"),
                                                            ItemInstanceShowSource::InFan(0, 8));
  _board.Rest(), _board.Rest();
  BoardItem& item = _board.ItemOf(*slow);
  item.ZoomToFit();
  _board.Rest();
  _preparation.SetResult();
  _board.Rest();
  EXPECT_THAT(recordOf(item), LiesAt({640, 400}, {384, 768}));
}

TEST_F(BoardLife, ARestoredItemKeepsItsSizeHoweverLateItIsPrepared) {
  _board.Get();
  MetadataContainer data;
  data.SetValue("board.position", "0.5x0.5:600x300:0.46875:0");
  const auto slow =
      _board.Project->CreateWorkspaceInstance(card(R"({"slow": true})"), session, {.Data = data.GetInternalStore()});
  _board.Rest();
  _preparation.SetResult();
  _board.Rest();
  EXPECT_THAT(recordOf(_board.ItemOf(*slow)), LiesAt({640, 400}, {600, 300}));
}

TEST_F(BoardLife, AnItemTakesItsContentsNewShapeWithoutAChangeOfTheProject) {
  BoardItem& picture = show({{500, 400}, {400, 200}}, R"({"sheet": true})");
  showNote({{100, 100}, {100, 50}});
  drag({100, 100}, {500, 400});
  ASSERT_EQ(picture.StickedItems().size(), 1u);
  _board.Project->MarkUnmodified();
  picture.Instance().SetAspectRatio(1);
  _board.Rest();
  EXPECT_EQ(recordOf(picture).Size.width(), recordOf(picture).Size.height());
  EXPECT_FALSE(_board.Project->ModifiedSinceLastSave());
  drag({500, 460}, {600, 460});
  EXPECT_TRUE(_board.Project->ModifiedSinceLastSave());
}

TEST_F(BoardLife, WhatIsRemovedOrAddedAgainDuringTheWaitLeavesNoGhostAndNoTwin) {
  const auto gone = _board.Project->CreateWorkspaceInstance(card(R"({"slow": true})"));
  const auto twice = _board.Project->CreateWorkspaceInstance(card(R"({"slow": true})"));
  const auto source = std::make_shared<BoardSource::Collection>();
  _board->SetItemsSource({source});
  source->AddRange({gone, twice, twice});
  source->Remove(gone);
  _board.Rest();
  EXPECT_THAT(_board->AllItems(), ElementsAre(_board->ItemOf(*twice)));
  source->Clear();
  EXPECT_TRUE(_board->AllItems().empty());
}

TEST_F(BoardLife, AFailedItemOrViewShowsWhyAndLeavesTheOthersAlone) {
  const Testing::LogRecorder log;
  BoardItem& broken = show({{300, 300}, {400, 200}}, "{}", "NoSuchType {}");
  BoardItem& sound = show({{900, 300}, {400, 200}});
  EXPECT_TRUE(partOf(broken, "errorView"));
  sound.Instance().ReportError("The file is gone.");
  EXPECT_TRUE(_hands.TryFind("The file is gone."));
}

TEST_F(BoardLife, ItemsKeepTheirShareOfAResizedBoardAlsoThroughASizeOfZero) {
  BoardItem& item = show({{960, 200}, {400, 200}});
  _board.Project->MarkUnmodified();
  _board->setSize({0, 0});
  _board->setSize({640, 1600});
  _board.Rest();
  EXPECT_THAT(item.Geometry(), LiesAt({480, 400}, {200, 100}));
  EXPECT_THAT(recordOf(item), IsAt(item.Geometry()));
  EXPECT_FALSE(_board.Project->ModifiedSinceLastSave());
}

TEST_F(BoardLife, EveryScreenShowsTheSamePictureAndChangesNothing) {
  _board->setSize({1280, 720});
  const auto sheet = instanceOf(show({{400, 360}, {400, 200}}));
  const auto note = instanceOf(showNote({{100, 100}, {300, 150}}));
  drag({100, 100}, {400, 360});
  _board.Project->MarkUnmodified();
  const struct {
    const char* Why;
    QSize Board;
    double Scale;
  } screens[] = {
      {"a wall", {2560, 1440}, 2},       {"a small window", {320, 180}, 0.25}, {"turned upright", {720, 1280}, 0.5625},
      {"twice as wide", {2560, 720}, 1}, {"half as high", {1280, 360}, 0.5},   {"the first again", {1280, 720}, 1},
  };
  for (const bool isOpenedThere : {false, true})
    for (const auto& screen : screens) {
      if (isOpenedThere) {
        _hands.Window().resize(screen.Board);
        _board.ShowAnew();
      } else {
        _board->setSize(screen.Board);
      }
      _board.Rest();
      const QPointF centre = PointIn(screen.Board, {400 / 1280.0, 0.5});
      EXPECT_THAT(_board.ItemOf(*sheet).Geometry(), LiesAt(centre, QSizeF(400, 200) * screen.Scale)) << screen.Why;
      EXPECT_THAT(_board.ItemOf(*note).Geometry(),
                  LiesAt(QPointF(200, 100) * screen.Scale, QSizeF(300, 150) * screen.Scale))
          << screen.Why;
      EXPECT_FALSE(_board.Project->ModifiedSinceLastSave()) << screen.Why;
    }
}

TEST_F(BoardLife, WhatWasMovedOnALaptopIsAsLargeAsTheRestElsewhere) {
  const struct {
    const char* Why;
    QSize First, Other;
    double Scale;
  } cases[] = {
      {"a laptop's board fits on a wall", {1280, 800}, {2560, 1440}, 1.8},
      {"a wide screen's board keeps its sizes there", {1280, 720}, {1280, 720}, 1},
  };
  for (const auto& c : cases) {
    _board->SetItemsSource({});
    _hands.Window().resize(c.First);
    _board.ShowAnew();
    const auto sheet = _board.Project->CreateWorkspaceInstance(card());
    _board.Rest();
    _hands.Window().resize(1280, 800);
    _board.ShowAnew();
    _board.Rest();
    const Placement before = _board.ItemOf(*sheet).Geometry();
    drag(before.Center, before.Center - QPointF(100, 0));
    _hands.Window().resize(c.Other);
    _board.ShowAnew();
    _board.Rest();
    EXPECT_EQ(_board.ItemOf(*sheet).Geometry().Size, before.Size * c.Scale) << c.Why;
    sheet->Close();
  }
}

TEST_F(BoardLife, WhatIsNewOrAsksForItsSizeGoesWithTheOthersOnAnotherScreen) {
  show({{400, 400}, {400, 200}});
  _board->setSize({640, 400});
  BoardItem& item = _board.ItemOf(*_board.Project->CreateWorkspaceInstance(card()));
  _board.Rest();
  EXPECT_THAT(item.Geometry(), LiesAt({320, 200}, {200, 100}));
  item.Instance().SetDesiredSize(QSizeF(300, 150));
  _board.Rest();
  EXPECT_THAT(item.Geometry(), LiesAt({320, 200}, {150, 75}));
}

TEST_F(BoardLife, AnOldBoardIsTheSameForTwoScreensAndTwoVersionsOfTheProgram) {
  WorkspaceItemInstances shown;
  for (const char* place : {"0.3x0.3:300x150:0.15625:0", "0.7x0.3:300x150:0.15625:0", "0.5x0.7:300x150:0.234375:0"}) {
    MetadataContainer data;
    data.SetValue("board.position", place);
    shown.push_back(_board.Project->CreateWorkspaceInstance(card(), session, {.Data = data.GetInternalStore()}));
  }
  for (const double width : {1280, 1920, 1280, 1920}) {
    _hands.Window().resize(QSizeF(width, width * 9 / 16).toSize());
    _board.ShowAnew();
    _board.Rest();
    for (const auto& item : shown) EXPECT_EQ(_board.ItemOf(*item).Geometry().Size, QSizeF(300, 150) * width / 1920);
    const QPointF center = _board.ItemOf(*shown[0]).Geometry().Center;
    drag(center, center + QPointF(10, 0));
    // The version before shows every item with these pixels, and knows no home.
    auto record = Sdk::BoardTransform::Deserialize(shown[0]->Data().GetValue("board.position", "")).value();
    EXPECT_NEAR(record.Width, 300, 0.01);
    record.RelativeWidthToParent = record.Width / width;
    record.Home = {};
    shown[0]->Data().SetValue("board.position", record.Serialize());
  }
}

TEST_F(BoardLife, APressRaisesAnItemWithinItsGroupAndNumbersAll) {
  BoardItem& back = show({{200, 200}, {200, 100}}, R"({"table": {"alwaysBehind": true}})");
  BoardItem& first = show({{450, 200}, {200, 100}});
  BoardItem& second = show({{700, 200}, {200, 100}});
  BoardItem& front = show({{950, 200}, {200, 100}}, R"({"table": {"alwaysOnTop": true}})");
  for (const double x : {950, 450, 200}) _hands.Tap({x, 200});
  EXPECT_THAT(_board->AllItems(), ElementsAre(&back, &second, &first, &front));
  EXPECT_LT(second.z(), first.z());
  EXPECT_EQ(second.Instance().Data().GetValue("board.zindex", 0), 2);
  EXPECT_EQ(first.Instance().Data().GetValue("board.zindex", 0), 3);
}

TEST_F(BoardLife, TheBottomOfACrowdIsAsAliveAsItsTopAndKeepsTheKeyboard) {
  BoardItem& lowest = show({{300, 300}, {400, 200}}, "{}", "TextInput { objectName: 'text' }");
  const auto showCrowd = [&] {
    for (int i = 0; i < 22; ++i) show({{900, 600}, {100, 50}}, "{}", "color: 'blue'");
  };
  showCrowd();
  EXPECT_EQ(_hands.Picture().pixelColor(101, 300), Qt::white);
  partOf(lowest, "card")->setProperty("color", QColor(Qt::red));
  EXPECT_EQ(_hands.Picture().pixelColor(101, 300), Qt::red);

  QQuickItem* text = partOf(lowest, "text");
  text->forceActiveFocus();
  QObject::connect(text, &QQuickItem::activeFocusChanged, text, [] { ADD_FAILURE() << "It lost the keyboard."; });
  drag({300, 300}, {900, 600});
  EXPECT_EQ(_hands.Picture().pixelColor(900, 600), Qt::red);
  showCrowd();
  EXPECT_EQ(_hands.Picture().pixelColor(900, 600), Qt::blue);
  text->disconnect(text);
}

TEST_F(BoardLife, InACrowdButtonsExistOnlyWhereTheyCanBeSeen) {
  BoardItem& seen = show({{900, 200}, {400, 200}});
  BoardItem& covered = show({{300, 300}, {300, 200}});
  show({{300, 300}, {400, 300}});
  for (int i = 0; i < 22; ++i) show({{900, 600}, {100, 50}});
  Testing::WaitUntil([&] {
    _hands.Window().update();
    _board.Rest();
    return !covered.Chrome().Buttons();
  });
  EXPECT_TRUE(seen.Chrome().Buttons());

  drag({300, 300}, {300, 650});
  Settle();
  EXPECT_TRUE(covered.Chrome().Buttons());
}

TEST_F(BoardLife, TheContentAsksForAnotherShape) {
  BoardItem& item = show({{600, 300}, {400, 300}, 90});
  item.Instance().SetAspectRatio(0.75);
  _board.Rest();
  EXPECT_THAT(recordOf(item), LiesAt({600, 300}, {300, 400}, 90));

  item.Instance().RequestSizeChange({.RelativeCenter = {0, 0.5}, .ScaleX = 2});
  EXPECT_THAT(recordOf(item), LiesAt({600, 450}, {600, 400}, 90)) << "its own left edge stays";

  item.Instance().SetDesiredSize(QSizeF(300, 200));
  _board.Rest();
  EXPECT_THAT(recordOf(item), LiesAt({600, 450}, {300, 200}, 90));

  item.Instance().RequestSizeChange({.RelativeCenter = {0, 0.5}, .ScaleX = 2});
  EXPECT_THAT(recordOf(item), LiesAt({600, 490}, {600, 200}, 90)) << "it doesn't grow out of sight";
}

TEST_F(BoardLife, TurnedContentFillsItsItem) {
  BoardItem& item = show({{600, 400}, {200, 400}}, R"({"orientation": 90})");
  const QQuickItem* view = partOf(item, "card");
  EXPECT_EQ(view->size(), QSizeF(400, 200));
  EXPECT_EQ(view->mapToScene({0, 0}), QPointF(700, 200));
}

TEST_F(BoardLife, SettingsReachItemsThatAreShown) {
  BoardItem& item = show({{600, 400}, {400, 200}, 30});
  _board.Services->Values = {.EnableItemRotation = false, .PresenterPosition = Core::ItemMenuPosition::Left};
  _board.Services->SettingsChanged.Raise();
  EXPECT_THAT(recordOf(item), LiesAt({600, 400}, {400, 200}));
  EXPECT_EQ(partOf(item, "menuButtons")->position(), QPointF(27, 173));
}

TEST_F(BoardLife, ButtonsFadeHideAndSlideIntoSight) {
  BoardItem& item = show({{600, 400}, {400, 200}}, "{}", R"(
      BoardButton { objectName: "own"; x: 100; y: 100; onClicked: card.clicks++ })");
  QQuickItem* own = partOf(item, "own");
  item.Instance().SetVisualBehavior(own, VisualBehavior::HideWhenInactive);
  _hands.Press(0, {600, 400});
  _hands.Slide({{0, {1200, 400}}});
  EXPECT_FALSE(partOf(item, "closeButton"));
  _hands.Pause(1s);
  _hands.Lift(0);
  EXPECT_EQ(partOf(item, "chromeButtonsPanel")->mapToScene({}), QPointF(1256, 327));

  _board.Clock.Advance(5s);
  EXPECT_EQ(partOf(item, "chromeButtonsPanel")->parentItem()->opacity(), 0.4);
  _hands.Tap({1120, 420});
  EXPECT_EQ(partOf(item, "card")->property("clicks"), 0) << "hidden, it takes no press";
  _hands.Tap({1120, 420});
  EXPECT_EQ(partOf(item, "card")->property("clicks"), 1);
}

TEST_F(BoardLife, ButtonsThatAreToBeHiddenComeWithATouch) {
  BoardItem& item = show({{600, 400}, {400, 200}}, R"({"table": {"hideCommands": true}})");
  _board.Clock.Advance(5s);
  EXPECT_FALSE(partOf(item, "closeButton"));
  _hands.Tap({600, 400});
  EXPECT_TRUE(partOf(item, "closeButton"));
  _board.Clock.Advance(5s);
  EXPECT_FALSE(partOf(item, "closeButton"));
}

TEST_F(BoardLife, TheZoomButtonFillsTheBoardAndThenGoes) {
  BoardItem& item = show({{400, 400}, {400, 200}, -20});
  tap(item, "zoomButton");
  _board.Rest();
  EXPECT_THAT(recordOf(item), LiesAt({640, 400}, {1228.8, 614.4}));
  EXPECT_FALSE(partOf(item, "zoomButton"));
}

TEST_F(BoardLife, WhatFillsTheBoardDoesSoOnAnotherScreenAndOnPagesOfAnotherShape) {
  BoardItem& item = show({{400, 400}, {400, 200}});
  item.ZoomToFit();
  _board.Rest();
  _board.Project->MarkUnmodified();
  const auto showsPage = [&](double ratio, Placement place) {
    item.Instance().SetAspectRatio(ratio);
    _board.Rest();
    EXPECT_THAT(item.Geometry(), LiesAt(place.Center, place.Size)) << ratio;
  };
  _board->setSize({1000, 800});
  EXPECT_THAT(recordOf(item), LiesAt({500, 400}, {960, 480}));
  EXPECT_FALSE(_board.Project->ModifiedSinceLastSave());
  showsPage(1, {{500, 400}, {768, 768}});
  showsPage(2, {{500, 400}, {960, 480}});
}

TEST_F(BoardLife, AHighPageThatWasMovedAsideStaysThereOnAnotherScreen) {
  BoardItem& item = show({{400, 400}, {400, 200}});
  item.Instance().SetAspectRatio(0.5);
  _board.Rest();
  item.ZoomToFit();
  _board.Rest();
  item.SetPosition({320, 400});
  _board->setSize({1000, 800});
  EXPECT_THAT(item.Geometry(), LiesAt({250, 400}, {300, 600}));
}

TEST_F(BoardLife, APageThatIsTooHighShrinksAndLeavesTheNextItsSize) {
  BoardItem& item = show({{600, 400}, {1100, 550}});
  for (const auto& [ratio, size] : {std::pair(1.0, QSizeF(768, 768)), {0.5, {384, 768}}, {2.0, {1100, 550}}}) {
    item.Instance().SetAspectRatio(ratio);
    _board.Rest();
    EXPECT_THAT(item.Geometry(), LiesAt({600, 400}, size)) << ratio;
  }
}

TEST_F(BoardLife, WhatIsCutOffCanBeFitted) {
  BoardItem& item = show({{640, 400}, {1100, 550}});
  EXPECT_FALSE(partOf(item, "zoomButton"));
  drag({640, 400}, {840, 400});
  EXPECT_TRUE(partOf(item, "zoomButton"));
}

TEST_F(BoardLife, AClosedItemLeavesNoRecordAndNothingBehind) {
  BoardItem& item = show({{600, 400}, {400, 200}});
  const auto instance = item.Instance().Instance();
  const QPointer<QQuickItem> shown = &item, view = partOf(item, "card");
  const std::weak_ptr<IWorkspaceItemInstance> onBoard = instanceOf(item);
  tap(item, "closeButton");
  Testing::WaitUntil([&] { return !shown && !view && onBoard.expired(); });
  EXPECT_FALSE(instance->Data().HasValue("board.position"));
  EXPECT_FALSE(instance->Data().HasValue("board.zindex"));
}

TEST_F(BoardLife, AnItemThatFailsToCloseComesBackOnItsHostAndTheUserIsTold) {
  const Testing::LogRecorder log;
  BoardItem& host = show({{600, 400}, {600, 300}});
  BoardItem& note = showNote({{200, 200}, {300, 150}});
  drag({200, 200}, {600, 400});
  const Framework::TaskSource<> closing;
  _board.Services->BeforeClosing = [&] { return closing.GetTask(); };
  tap(note, "closeButton");
  EXPECT_FALSE(note.isVisible());
  EXPECT_EQ(_board->AllItems().size(), 2) << "no twin on the board";

  closing.SetException(std::make_exception_ptr(Exception("The disk is full.")));
  _board.Rest();
  EXPECT_THAT(std::static_pointer_cast<Testing::FakeUI>(Resolve<IUIService>())->Messages(),
              ElementsAre(testing::Truly([](const QString& text) { return text.contains("The disk is full."); })));
  EXPECT_EQ(note.Instance().Parent(), instanceOf(host));
  EXPECT_THAT(recordOf(note), LiesAt({300, 150}, {300, 150}));
  drag({600, 400}, {650, 400});
  EXPECT_THAT(recordOf(note), LiesAt({350, 150}, {300, 150}));
}

TEST_F(BoardLife, ATileRepeatsFromTheCornerAndStaysWhenItsSuccessorFails) {
  const Testing::LogRecorder log;
  QImage tile(100, 50, QImage::Format_RGB32);
  tile.fill(Qt::red);
  tile.setPixelColor(0, 0, Qt::blue);
  auto* tiles =
      static_cast<TiledBackground*>(_hands.ShowQml("import Ivra.UI; TiledBackground { width: 250; height: 120 }"));
  tiles->SetBackgroundFile(PictureSource(tile));
  Settle();
  tiles->SetBackgroundFile(PictureSource(QByteArray("no picture")));
  const QImage picture = _hands.Picture();
  EXPECT_EQ(picture.pixelColor(200, 100), Qt::blue);
  EXPECT_EQ(picture.pixelColor(249, 119), Qt::red);
  EXPECT_TRUE(log.Contains("updateRender"));
}

}  // namespace
}  // namespace Ivra::UI
