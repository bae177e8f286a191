#include <gmock/gmock.h>

#include <QSGNode>

#include "Rendering.h"

namespace Ivra::UI {
namespace {

using Testing::WaitFor;

class Render : public Rendering {
 protected:
  QImage render(const std::shared_ptr<IItemInstance>& instance, Sdk::PageRendering how = {}) {
    return WaitFor(_renderer->RenderPageAsync(InstancePage::CurrentOf(instance), how));
  }
  static QString at(const QImage& picture, int x, int y) { return picture.pixelColor(x, y).name(); }
};

TEST_F(Render, DrawsAPageThatNobodyVisitedWithoutChangingTheProject) {
  const auto instance = offBoard(colored("red", "Rectangle { width: 100; height: 50; color: 'blue' }"));
  drawLine(*instance->CurrentPage());
  WaitFor(ItemInstance::From(instance)->EnsureDataIsUpToDateAsync());
  ItemInstance::From(instance)->ResetModified();

  const QImage other = WaitFor(_renderer->RenderPageAsync(InstancePage{instance, "7"}, {}));

  ASSERT_EQ(other.size(), QSize(800, 400));
  EXPECT_EQ(at(other, 190, 90), "#0000ff") << "laid out at its size on the board, and upright";
  EXPECT_EQ(at(other, 400, 80), "#ff0000") << "the ink belongs to the first page";
  EXPECT_EQ(at(render(instance), 400, 80), "#000000");
  EXPECT_EQ(instance->CurrentPageId(), "0");
  EXPECT_FALSE(ItemInstance::From(instance)->Modified());
}

TEST_F(Render, TakesWhatTheBoardShowsWithItsInkAndWithoutItsControls) {
  BoardItem& item = _board.Show(colored("red", "Rectangle { objectName: 'control'; width: 100; height: 200 }"),
                                {{500, 400}, {400, 200}, 30});
  item.Content().View()->setProperty("color", "lime");  // A second view would be red.
  item.Instance().SetVisualBehavior(_hands.Find("control"), VisualBehavior::HideOnRender);
  drawLine(*item.Instance().CurrentPage());

  for (const std::optional<int> size : {std::optional<int>(), {200}, {1600}}) {
    const QImage picture = render(item.Instance().Instance(), {.MaxSize = size});
    const int width = size.value_or(400);
    ASSERT_EQ(picture.size(), QSize(width, width / 2));
    EXPECT_EQ(at(picture, width / 8, width / 4), "#00ff00") << width;
    EXPECT_EQ(at(picture, width / 2, width / 10), "#000000") << width;
    EXPECT_EQ(at(picture, 0, 0), "#00ff00") << "paper has no round corners";
  }

  const QPoint control = _hands.CentreOf("control").toPoint();
  EXPECT_EQ(_hands.Picture().pixelColor(control).name(), "#ffffff");
  EXPECT_EQ(item.Content().scale(), 1);
}

TEST_F(Render, LettersAreAsSharpInALargePictureAsOnTheBoard) {
  const BoardItem& item =
      _board.Show(colored("white", "Text { text: 'I'; font.pixelSize: 100 }"), {{500, 400}, {400, 200}});
  const QImage picture = render(item.Instance().Instance(), {.MaxSize = 1600});
  int black = 0, grey = 0;
  for (int x = 0; x < picture.width(); ++x) {
    const int lightness = picture.pixelColor(x, 240).lightness();
    black += lightness < 20;
    grey += lightness >= 20 && lightness < 235;
  }
  EXPECT_GT(black, 20);
  EXPECT_LE(grey, 4);
}

/// Calls `WhileGrabbed` once, and gives the home thread time, while the window's own thread draws it for a picture.
class SlowItem : public QQuickItem {
 public:
  explicit SlowItem(QQuickItem& parent) : QQuickItem(&parent) {
    setFlag(ItemHasContents);
    // Pictures are drawn between the two.
    connect(window(), &QQuickWindow::afterRendering, this, [this] { _isGrabbed = true; }, Qt::DirectConnection);
    connect(window(), &QQuickWindow::afterFrameEnd, this, [this] { _isGrabbed = false; }, Qt::DirectConnection);
  }
  std::function<void()> WhileGrabbed;

 private:
  struct Node final : QSGNode {
    explicit Node(SlowItem& owner) : Owner(owner) { setFlag(UsePreprocess); }
    void preprocess() override {
      if (!Owner._isGrabbed || !Owner.WhileGrabbed) return;
      PostHome(std::exchange(Owner.WhileGrabbed, nullptr));
      QThread::msleep(200);
    }
    SlowItem& Owner;
  };
  QSGNode* updatePaintNode(QSGNode* old, UpdatePaintNodeData*) override { return old ? old : new Node(*this); }

  std::atomic<bool> _isGrabbed = false;
};

TEST_F(Render, OutlivesAnItemThatIsTakenAwayWhileItsPictureIsDrawn) {
  BoardItem& item = _board.Show(colored("red"), {{500, 400}, {400, 200}});
  auto* slow = new SlowItem(*item.Content().View());
  bool isTakenAway = false;
  slow->WhileGrabbed = [&] {
    item.Content().setParentItem(nullptr);
    isTakenAway = true;
  };
  EXPECT_EQ(at(render(item.Instance().Instance()), 10, 10), "#ff0000");
  EXPECT_TRUE(isTakenAway);
  _hands.Picture();
}

TEST_F(Render, StacksAttachedItemsByTheirNumberAndEachBeforeWhatLiesOnIt) {
  const auto host = offBoard(colored("white"));
  stick(colored("blue"), *host, {0.6, 0.5}, 0.25, 2.9);
  const auto low = stick(colored("red"), *host, {0.45, 0.5}, 0.25, 1);
  stick(colored("lime"), *low, {0.25, 0.5}, 0.25);
  stick(colored("yellow"), *host, {0.7, 0.5}, 0.1, 2);
  drawLine(*low->CurrentPage());

  const QImage picture = render(host, {.MaxSize = 1000, .IncludeAttachedItems = true});

  ASSERT_EQ(picture.size(), QSize(1000, 500));
  EXPECT_EQ(at(picture, 440, 280), "#ff0000");
  EXPECT_EQ(at(picture, 440, 212), "#000000");
  EXPECT_EQ(at(picture, 387, 250), "#00ff00");
  EXPECT_EQ(at(picture, 520, 250), "#0000ff");
  EXPECT_EQ(at(picture, 700, 250), "#ffff00") << "2.9 counts as 2, and equals keep their order";
  EXPECT_EQ(at(render(host, {.MaxSize = 1000}), 520, 250), "#ffffff");
}

TEST_F(Render, GrowsByWhatSticksOutUnlessItIsClipped) {
  const auto host = offBoard(colored("white"));
  stick(colored("blue"), *host, {0, 0.5}, 0.5, 0, 90);  // Upright, it is a quarter of the host wide.
  drawLine(*host->CurrentPage());

  const QImage grown = render(host, {.MaxSize = 900, .IncludeAttachedItems = true});
  ASSERT_NEAR(grown.width(), 900, 1);
  ASSERT_EQ(grown.height(), 400);
  EXPECT_EQ(at(grown, 3, 200), "#0000ff");
  EXPECT_EQ(at(grown, 210, 200), "#ffffff");
  EXPECT_EQ(at(grown, 500, 80), "#000000");

  EXPECT_EQ(render(host, {.MaxSize = 900, .ClipToPage = true, .IncludeAttachedItems = true}).size(), QSize(900, 450));
}

TEST_F(Render, AnInkedPictureKeepsItsShapeAndGrowsByWhatSticksOut) {
  const auto host = offBoard(colored("white"));
  stick(colored("blue"), *host, {1, 0.5}, 0.5);
  QImage photo(300, 100, QImage::Format_RGB32);
  photo.fill(Qt::yellow);
  const auto draw = [&](const QImage& picture) {
    return WaitFor(
        _renderer->RenderAnnotationAndAttachedItemsToImageAsync(picture, InstancePage::CurrentOf(host), {900, 300}));
  };
  const auto [whole, margins] = draw(photo);

  EXPECT_EQ(margins, QMargins(0, 0, 225, 0));
  ASSERT_EQ(whole.size(), QSize(1125, 300));
  EXPECT_EQ(at(whole, 10, 290), "#ffff00");
  EXPECT_EQ(at(whole, 1115, 150), "#0000ff");
  EXPECT_EQ(whole.pixelColor(1115, 290).alpha(), 0);
  EXPECT_EQ(draw({}).Picture.pixelColor(10, 290).alpha(), 0);
  EXPECT_EQ(draw({}).Margins, margins);
}

TEST_F(Render, LeavesOutWhatIsMarkedSoOnlyFromPicturesThatLeave) {
  const QString marked = R"({"disableExport": true})";
  const auto host = offBoard(colored("white"));
  const auto secret = stick(colored("red", {}, marked), *host, {0.5, 0.5}, 0.5);
  stick(colored("lime"), *secret, {0.5, 0.5}, 0.5);
  _board.Show(colored("red", {}, marked), {{320, 200}, {400, 200}});

  for (const bool leaves : {false, true}) {
    const QImage page = render(host, {.MaxSize = 1000, .IncludeAttachedItems = true, .ForExport = leaves});
    EXPECT_EQ(at(page, 500, 250), leaves ? "#ffffff" : "#00ff00");
    for (const bool isShown : {false, true}) {
      _hands.Window().setVisible(isShown);
      Testing::WaitUntil([&] { return _hands.Window().isExposed() == isShown; });
      const QImage board =
          WaitFor(_renderer->RenderCurrentWorkspaceViewAsync(_board.Project->Workspace().Snapshot(), 320, leaves));
      EXPECT_EQ(at(board, 80, 50) == "#ff0000", !leaves) << isShown;
    }
  }
  EXPECT_EQ(_hands.Picture().pixelColor(320, 200).name(), "#ff0000") << "it is back";
}

TEST_F(Render, GivesUpOnAViewThatNeverLoadsAndServesTheNext) {
  const auto stuck = offBoard(colored("red", "isInitialized: false"));
  const Task<QImage> never = _renderer->RenderPageAsync(InstancePage::CurrentOf(stuck), {});
  const Task<QImage> next = _renderer->RenderPageAsync(InstancePage::CurrentOf(offBoard(colored("blue"))), {});
  Testing::Settle();

  _board.Clock.Advance(14s);
  EXPECT_FALSE(next.IsDone());
  _board.Clock.Advance(1s);

  EXPECT_THROW(WaitFor(never), TimeoutException);
  EXPECT_EQ(at(WaitFor(next), 10, 10), "#0000ff");
}

TEST_F(Render, DrawsTheBoardAlsoWhileItsWindowDrawsNothing) {
  _board.Show(colored("red"), {{320, 200}, {400, 200}});
  for (const bool isShown : {true, false}) {
    _hands.Window().setVisible(isShown);
    Testing::WaitUntil([&] { return _hands.Window().isExposed() == isShown; });

    const QImage board =
        WaitFor(_renderer->RenderCurrentWorkspaceViewAsync(_board.Project->Workspace().Snapshot(), 320));

    ASSERT_EQ(board.size(), QSize(320, 200));
    EXPECT_EQ(at(board, 80, 50), "#ff0000") << isShown;
    EXPECT_EQ(board.pixelColor(250, 150).alpha(), 255) << isShown;
  }
}

TEST_F(Render, FitsAPageIntoTheSquareOfOneSideOfABox) {
  const auto page = InstancePage::CurrentOf(offBoard(colored("red")));
  WaitFor(page.Instance->Item()->EnsurePreparedAsync());

  EXPECT_EQ(RenderService::GetRenderSize(page, {400, 400}), QSizeF(400, 200));
  EXPECT_EQ(RenderService::GetRenderSize(page, {1000, 300}), QSizeF(300, 150));
  EXPECT_EQ(RenderService::GetRenderSize(page, {NAN, 300}), QSizeF(300, 150));
  EXPECT_EQ(RenderService::GetRenderSize(page, {500, NAN}), QSizeF(500, 250));
  EXPECT_THROW(RenderService::GetRenderSize(page, {NAN, NAN}), ArgumentException);
}

}  // namespace
}  // namespace Ivra::UI
