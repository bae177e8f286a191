#include "Ivra.Core.UI/Model/HoldsWork.h"
#include "Ivra.Framework/Storage/Disk/FreeSpace.h"
#include "Ivra.Ink/InkAnnotation.h"
#include "Ivra.Slides/Paging/PagedImage.h"
#include "Ivra.UI/Controls/Board/ContentHost.h"
#include "Slideshows.h"
#include "Support/Board/OpenBoard.h"
#include "Support/FakeUI.h"

namespace Ivra::Testing {
namespace {

constexpr Qt::GlobalColor colors[] = {Qt::red, Qt::green, Qt::blue, Qt::yellow};

struct Player : testing::Test {
  Player() {
    RegisterImporter();
    RegisterKinds(Board.Project);
    Board.Project.Write(
        "a.pdf", SamplePdf({{colors[0], LinkEntry("/Dest [9 0 R /Fit]")}, {colors[1]}, {colors[2]}, {colors[3]}}));
  }

  UI::BoardItem& Show(const QString& path, JsonObject data = {}, QPointF centre = {500, 400}) {
    UI::BoardItem& item = Board.Show(path, {centre, {600, 300}}, std::move(data));
    WaitUntil([&] { return item.Content().View()->property("isInitialized").toBool(); });
    return item;
  }
  static SlideshowViewModel& PlayerOf(UI::BoardItem& item) {
    return static_cast<SlideshowViewModel&>(*item.Instance().ExtensionView());
  }
  static QPointF At(UI::BoardItem& item, double x, double y) {
    return item.mapToScene({item.width() * x, item.height() * y});
  }
  QImage PictureOf(UI::BoardItem& item) {
    return Board.Hands.Picture().copy(item.mapRectToScene(item.boundingRect()).toRect());
  }
  static Slides::PagedImage& PagesOf(UI::BoardItem& item) {
    return *item.Content().View()->findChild<Slides::PagedImage*>();
  }
  /// By the colour on the screen, once the page is drawn.
  int PageSeen(UI::BoardItem& item) {
    const SlideshowViewModel& player = PlayerOf(item);
    WaitUntil([&] { return !player.ShowLoadingProgress() && PagesOf(item).Shown() == player.Picture(); });
    const QColor seen = Board.Hands.Picture().pixelColor(At(item, 0.8, 0.7).toPoint());
    return static_cast<int>(std::ranges::find_if(colors, [&](QColor color) { return Resembles(seen, color); }) -
                            colors);
  }

  LogRecorder Log;
  OpenBoard Board;
};

TEST_F(Player, IsPagedByItsButtonsAndStopsAtBothEnds) {
  UI::BoardItem& deck = Show("a.pdf");
  Board.Hands.Tap(At(deck, 0.2, 0.7));
  Board.Hands.SavePicture("slideshow");
  Board.Hands.Tap("Previous");
  EXPECT_EQ(PageSeen(deck), 0);
  for (const int page : {1, 2, 3, 3}) {
    Board.Hands.Tap("Next");
    EXPECT_EQ(PageSeen(deck), page);
  }
  EXPECT_EQ(deck.Instance().CurrentPageId(), "3");
  EXPECT_EQ(deck.Instance().Data().GetValue("pageCount", 0), 4);
  EXPECT_THAT(Log.Troubles(), testing::IsEmpty());
}

TEST_F(Player, APreparedNeighbourIsShownWithoutWaiting) {
  UI::BoardItem& deck = Show("a.pdf");
  SlideshowViewModel& player = PlayerOf(deck);
  const auto isPrepared = [&](int index) {
    const Slides::SlideViewModel* slide = player.SlideAt(index);
    return !slide || (!slide->Picture().IsEmpty() && PagesOf(deck).Holds(slide->Picture()));
  };
  for (const char* page : {"1", "2", "1"}) {
    WaitUntil([&] { return isPrepared(player.Index() - 1) && isPrepared(player.Index() + 1); });
    deck.Instance().ChangeCurrentPage(page);
    EXPECT_EQ(PagesOf(deck).Shown(), player.CurrentSlide()->Picture()) << page;
  }
}

TEST_F(Player, KeysTurnOnlyTheOneTouchedLast) {
  UI::BoardItem &left = Show("a.pdf", {}, {320, 400}), &right = Show("a.pdf", {}, {960, 400});
  Board.Hands.Tap(At(left, 0.2, 0.7));
  for (const Qt::Key key : {Qt::Key_Right, Qt::Key_PageDown, Qt::Key_F20, Qt::Key_Left}) Board.Hands.Key(key);

  EXPECT_EQ(PageSeen(left), 2);
  EXPECT_EQ(PageSeen(right), 0);

  std::dynamic_pointer_cast<FakeUI>(Resolve<IUIService>())->PopupIsOpen = true;
  Board.Hands.Key(Qt::Key_PageDown);
  EXPECT_EQ(PageSeen(left), 2) << "behind a dialog";
}

TEST_F(Player, KeysStayWithTheLatestDocumentWhileWhatHasNoPagesIsTouched) {
  Board.Project.Write("photo.jpg", Jpeg(Qt::white));
  Board.Project.Write("sheet.pdf", SamplePdf({{Qt::white}}));
  UI::BoardItem &talk = Show("a.pdf", {}, {320, 200}), &annex = Show("a.pdf", {}, {960, 200});
  UI::BoardItem &photo = Board.Show("photo.jpg", {{320, 600}, {400, 200}}), &sheet = Show("sheet.pdf", {}, {960, 600});
  const auto touch = [&](UI::BoardItem& item) { Board.Hands.Tap(At(item, 0.2, 0.7)); };
  const auto turn = [&] { Board.Hands.Key(Qt::Key_PageDown); };
  turn();
  EXPECT_EQ(PlayerOf(annex).Index(), 1) << "the foremost one of a project that was just opened";

  touch(talk);
  for (UI::BoardItem* other : {&photo, &sheet}) {
    touch(*other);
    turn();
  }
  EXPECT_EQ(PlayerOf(talk).Index(), 2);
  EXPECT_EQ(PlayerOf(annex).Index(), 1);

  touch(annex);
  turn();
  EXPECT_EQ(PlayerOf(annex).Index(), 2);
  Board.Project->RemoveFromWorkspace(WorkspaceItemInstance::From(annex.Instance().shared_from_this()));
  Settle();
  turn();
  EXPECT_EQ(PlayerOf(talk).Index(), 3) << "the other is closed";
}

TEST_F(Player, KeysTurnTheForemostDocumentHoweverLateAnotherComesBelowIt) {
  UI::BoardItem &piece = Show("a.pdf", {}, {320, 400}), &score = Show("a.pdf", {}, {960, 400});
  piece.BringToFront();  // As a saved board has it, whose long documents take their time.
  Board.Hands.Key(Qt::Key_PageDown);
  EXPECT_EQ(PlayerOf(piece).Index(), 1);
  EXPECT_EQ(PlayerOf(score).Index(), 0);
}

TEST_F(Player, KeysTurnPagesAgainOnceSomebodyHasTypedOnAnotherItem) {
  Board.Project.Write("photo.jpg", Jpeg(Qt::white));
  UI::BoardItem& talk = Show("a.pdf", {}, {320, 400});
  UI::BoardItem& form = Board.Show("photo.jpg", {{960, 400}, {400, 200}});
  Board.Hands.Tap(At(form, 0.2, 0.7));
  QQuickItem left(form.Content().View());  // What has held a field that is gone with its page.
  left.setFlag(QQuickItem::ItemIsFocusScope);
  left.forceActiveFocus();
  Board.Hands.Key(Qt::Key_PageDown);
  EXPECT_EQ(PlayerOf(talk).Index(), 1);

  left.setFlag(QQuickItem::ItemAcceptsInputMethod);
  Board.Hands.Tap(At(talk, 0.2, 0.7));
  Board.Hands.Key(Qt::Key_PageDown);
  EXPECT_EQ(PlayerOf(talk).Index(), 2) << "somebody still types there";
}

TEST_F(Player, KeysStayWithTheLatestDocumentThatSticksOnSomethingElse) {
  Board.Project.Write("photo.jpg", Jpeg(Qt::white));
  UI::BoardItem& wall = Board.Show("photo.jpg", {{320, 400}, {600, 700}});
  const auto talk = WorkspaceItemInstance::From(Show("a.pdf").Instance().shared_from_this());
  talk->AttachTo(WorkspaceItemInstance::From(wall.Instance().shared_from_this()));
  UI::BoardItem& photo = Board.Show("photo.jpg", {{960, 600}, {400, 200}});
  for (const char* other : {"photo.jpg", "photo.jpg", "a.pdf"}) Board.Show(other, {{960, 200}, {400, 200}});

  for (UI::BoardItem* item : {&Board.ItemOf(*talk), &photo}) Board.Hands.Tap(At(*item, 0.2, 0.7));
  Board.Hands.Key(Qt::Key_PageDown);
  EXPECT_EQ(talk->CurrentPageId(), "1");
}

TEST_F(Player, HotspotsBelongToTheirPageWhoeverTurnsIt) {
  UI::BoardItem& deck = Show("a.pdf");
  deck.Instance().ChangeCurrentPage("1");
  Board.Hands.Tap(At(deck, 0.7, 0.3));
  EXPECT_EQ(PageSeen(deck), 1);

  deck.Instance().ChangeCurrentPage("99");
  EXPECT_EQ(PageSeen(deck), 0);
  Board.Hands.Tap(At(deck, 0.7, 0.3));
  EXPECT_EQ(PageSeen(deck), 2);
}

TEST_F(Player, InkStaysOnItsPage) {
  UI::BoardItem& deck = Show("a.pdf");
  for (const double x : {0.6, 0.7, 0.8}) Board.Hands.PenTo(At(deck, x, 0.3));  // Over a hotspot.
  Board.Hands.LiftPen();
  Board.Rest();
  const QImage inked = PictureOf(deck);
  deck.Instance().ChangeCurrentPage("1");
  EXPECT_EQ(PageSeen(deck), 1);

  EXPECT_FALSE(deck.Instance().Instance()->FindPage("0")->Annotation()->IsEmpty());
  EXPECT_FALSE(Resembles(inked.pixelColor(420, 90), colors[0]));
  EXPECT_TRUE(Resembles(PictureOf(deck).pixelColor(420, 90), colors[1]));
}

TEST_F(Player, ThumbnailsLeadToTheirPageAndTheMenuLeadsBack) {
  UI::BoardItem& deck = Show("a.pdf");
  const auto selector = ActionOf(deck.Instance(), "slides"), capture = ActionOf(deck.Instance(), "slideCapture");
  EXPECT_FALSE(capture->IsVisible());
  selector->Invoke();
  EXPECT_TRUE(capture->IsVisible());
  Board.Hands.SavePicture("slide-selector");
  Board.Hands.Tap("Page 3");
  EXPECT_EQ(PageSeen(deck), 2);

  selector->Invoke();
  EXPECT_EQ(deck.Instance().CurrentPageId(), "slideSelector:2");
  selector->Invoke();
  EXPECT_EQ(deck.Instance().CurrentPageId(), "2");
  deck.Instance().Data().SetValue("remote.controlledBy", "Ann");
  EXPECT_FALSE(selector->IsVisible());
}

TEST_F(Player, ThumbnailsOfANarrowItemLieSideBySide) {
  UI::BoardItem& deck = Board.Show("a.pdf", {{500, 400}, {240, 500}});
  ActionOf(deck.Instance(), "slides")->Invoke();
  Board.Hands.SavePicture("slide-selector-narrow");
  const QPointF first = Board.Hands.CentreOf("Page 1"), second = Board.Hands.CentreOf("Page 2");
  EXPECT_EQ(first.y(), second.y());
  EXPECT_TRUE(Board.Hands.TryFind("Page 4"));
}

TEST_F(Player, ADragAlongItsBarLeadsToAFarPageByTheDocumentsOwnLabels) {
  Board.Project.Write("bundle.pdf", SamplePdf({{.Times = 200}}, "/PageLabels << /Nums [0 << /S /D /P (K ) >>] >>"));
  UI::BoardItem& bundle = Show("bundle.pdf");
  ActionOf(bundle.Instance(), "slides")->Invoke();
  const QPointF middle = Board.Hands.CentreOf("pageBar");
  Board.Hands.Press(0, middle);
  Board.Hands.SavePicture("slide-selector-long");
  EXPECT_TRUE(Board.Hands.TryFind("Page K 101"));
  Board.Hands.Slide({{0, middle + QPointF(0, 200)}});
  Board.Hands.Lift(0);
  Board.Hands.Tap("Page K 200");
  EXPECT_EQ(bundle.Instance().CurrentPageId(), "199");
}

TEST_F(Player, ATurnBelongsToItsProjectAlone) {
  UI::BoardItem& deck = Show("a.pdf");
  ActionOf(deck.Instance(), "rotate")->Invoke();
  Board.Rest();
  EXPECT_EQ(deck.size().toSize(), QSize(300, 600));
  EXPECT_EQ(MarkOf(PictureOf(deck)), "top right");
  Board.Project.Close();
  Settle();
  Board.ShowAnew();
  EXPECT_EQ(PlayerOf(Show("a.pdf")).Rotation(), 0);
}

TEST_F(Player, ADocumentTurnsOnlyWhileNothingLiesOnAnyOfItsPages) {
  Board.Project.Write("photo.jpg", Jpeg(Qt::white));
  const auto writeOn = [&](UI::BoardItem& deck) {
    for (const double x : {0.3, 0.4, 0.5}) Board.Hands.PenTo(At(deck, x, 0.7));
    Board.Hands.LiftPen();
  };
  const auto stickOn = [&](UI::BoardItem& deck) {
    UI::BoardItem& photo = Board.Show("photo.jpg", {At(deck, 0.5, 0.5), {100, 50}});
    WorkspaceItemInstance::From(photo.Instance().shared_from_this())
        ->AttachTo(WorkspaceItemInstance::From(deck.Instance().shared_from_this()));
  };
  for (const auto& [cover, reason] :
       {std::pair<std::function<void(UI::BoardItem&)>, const char*>(writeOn, "ink"), {stickOn, "notes"}}) {
    UI::BoardItem& deck = Show("a.pdf");
    const auto rotate = ActionOf(deck.Instance(), "rotate");
    EXPECT_TRUE(rotate->IsEnabled());
    cover(deck);
    for (const char* page : {"0", "1", "slideSelector:1"}) {
      deck.Instance().ChangeCurrentPage(page);
      EXPECT_FALSE(rotate->IsEnabled()) << page;
      EXPECT_THAT(rotate->Label(), Says(reason)) << page;
    }
  }
}

TEST_F(Player, ButtonsStandWhereTheItemSaysOrAreAbsent) {
  const struct {
    const char* Metadata;
    std::optional<QPointF> Next;
  } cases[] = {
      {"{}", QPointF(0.55, 0.9)},
      {R"({"menu": {"position": "Left"}})", QPointF(0.05, 0.4)},
      {R"({"menu": {"position": "Left"}, "slideshow": {"controls": {"position": "LeftAndRight"}}})",
       QPointF(0.95, 0.5)},
      {R"({"table": {"hideCommands": true}})", {}},
  };
  for (int i = 0; const auto& c : cases) {
    Board.Project.Write(QString("%1.slideshow/_meta.json").arg(i), c.Metadata);
    Board.Project.Write(QString("%1.slideshow/a.pdf").arg(i++), SamplePdf({{}, {}}));
  }
  for (int i = 0; const auto& c : cases) {
    UI::BoardItem& item = Show(QString("%1.slideshow").arg(i++));
    Board.Hands.Tap(At(item, 0.3, 0.7));
    if (c.Next)
      EXPECT_LT(QLineF(Board.Hands.CentreOf("Next"), At(item, c.Next->x(), c.Next->y())).length(), 15) << c.Metadata;
    EXPECT_EQ(PlayerOf(item).Commands() != nullptr, c.Next.has_value());
  }
}

TEST_F(Player, WhatCannotBeShownSaysSoAndWaitsForNothing) {
  Board.Project.Write("empty.slideshow/notes.txt");
  Board.Project.Write("bad.slideshow/1.jpg", "no picture");
  Board.Project.Write("bad.slideshow/2.jpg", Jpeg(colors[1]));
  Show("empty.slideshow", {}, {900, 200});
  Board.Hands.Find("There are no pages to show.");
  UI::BoardItem& bad = Show("bad.slideshow", {}, {400, 550});
  Board.Hands.Find("Page 1 cannot be shown.");
  Board.Hands.SavePicture("slideshow-failures");
  EXPECT_FALSE(Board.Hands.TryFind("progressPanel"));

  PlayerOf(bad).NextCommand()->Execute();
  EXPECT_EQ(PageSeen(bad), 1);
  EXPECT_FALSE(Board.Hands.TryFind("Page 1 cannot be shown."));
}

TEST_F(Player, ADeckThatFailedIsConvertedOnceMoreWheneverSomebodyAsksForIt) {
  // Stands in for LibreOffice, which fails until there is something to copy.
  const TempFolder files;
  const FilePath program =
      files.Write("bin/soffice", "#!/bin/sh\necho >> \"$MADE.starts\"\ncp \"$MADE\" \"$7/deck.pdf\"\n");
  QFile::setPermissions(program.ToString(), QFile::ReadOwner | QFile::ExeOwner);
  const auto restore = qScopeGuard([path = qgetenv("PATH")] { qputenv("PATH", path); });
  qputenv("PATH", program.Parent().ToString().toLocal8Bit() + ':' + qgetenv("PATH"));
  qputenv("MADE", (files / "made.pdf").ToString().toLocal8Bit());
  Board.Project.Write("deck.pptx", SampleDeck({{}, {}, {}}));
  const auto show = [&]() -> UI::BoardItem& {
    UI::BoardItem& deck = Show("deck.pptx");
    WaitFor(deck.Instance().Item()->EnsureExtensionFullyPreparedAsync());
    WaitUntil([&] { return !PlayerOf(deck).ShowLoadingProgress(); });
    return deck;
  };

  WaitFor(Board.Project.Find("deck.pptx")->EnsurePreparedAsync());  // As for its tile.
  EXPECT_TRUE(PlayerOf(show()).CacheError());
  EXPECT_EQ(files.Read("made.pdf.starts").size(), 2);
  UI::BoardItem& deck = show();
  EXPECT_TRUE(PlayerOf(deck).CacheError());
  EXPECT_EQ(files.Read("made.pdf.starts").size(), 3);
  files.Write("made.pdf", SamplePdf({{colors[0]}, {colors[1]}, {colors[2]}}));
  deck.Instance().Show({});
  WaitUntil([&] { return PlayerOf(deck).Picture() != PictureSource(); });
  WaitFor(deck.Instance().Item()->EnsureExtensionFullyPreparedAsync());
  EXPECT_EQ(PageSeen(deck), 0);
  for (const Slides::Slide& slide : deck.Instance().Item()->Extension<SlideshowExtensionBase>()->Slides())
    EXPECT_EQ(slide.Image->State(), Slides::SlideImageState::Ready);
  EXPECT_EQ(files.Read("made.pdf.starts").size(), 4);
}

TEST_F(Player, DrawsNoPagesAheadWherePeopleNeedTheRoom) {
  const QScopeGuard truth([] { Framework::Disk::PretendFreeSpace({}); });
  Framework::Disk::PretendFreeSpace(500'000'000);
  const auto pages = Show("a.pdf").Instance().Item()->Extension<SlideshowExtensionBase>();
  WaitFor(pages->DrawAheadAsync({}));
  EXPECT_NE(pages->Slides()[3].Image->State(), Slides::SlideImageState::Ready);
  Framework::Disk::PretendFreeSpace(1'000'000'000'000);
  WaitFor(pages->DrawAheadAsync({}));
  EXPECT_EQ(pages->Slides()[3].Image->State(), Slides::SlideImageState::Ready);
}

TEST_F(Player, TextsAreTypedIntoBoxesAndPolygonsAnswerOnlyInside) {
  Board.Project.Write("form.slideshow/1.jpg", Jpeg(Qt::white));
  Board.Project.Write("form.slideshow/2.jpg", Jpeg(Qt::white));
  Board.Project.Write("form.slideshow/_pois.json", R"({"Slides": [{"Width": 400, "Height": 200,
      "Pois": [{"X": 40, "Y": 110, "Width": 100, "Height": 40, "Title": "Prices", "Type": "JumpFirstSlide"}],
      "TextBoxes": [{"X": 40, "Y": 40, "Width": 150, "Height": 30, "FontSize": 16, "OriginalText": "@name", "Id": "Name_1"}],
      "PolygonalPois": [{"Type": "JumpNextSlide", "Title": "North", "Color": "#800A64D8",
                         "Points": [{"X": 220, "Y": 20}, {"X": 380, "Y": 20}, {"X": 380, "Y": 180}]}]}]})");
  UI::BoardItem& form = Show("form.slideshow");
  Board.Hands.Tap("name");
  Board.Hands.Type("Ann");
  Board.Hands.Key(Qt::Key_Right);
  Board.Hands.SavePicture("slideshow-form");
  Board.Hands.Tap(At(form, 0.6, 0.7));
  Settle();
  EXPECT_EQ(form.Instance().Data().GetValue<QString>("textboxName_1"), "Ann");
  EXPECT_TRUE(HoldsWork(*form.Instance().Instance()));
  EXPECT_EQ(PlayerOf(form).Index(), 0);

  Board.Hands.Tap(At(form, 0.85, 0.3));
  Settle();
  EXPECT_EQ(PlayerOf(form).Index(), 1);
}

}  // namespace
}  // namespace Ivra::Testing
