#include <gmock/gmock.h>

#include <QDir>

#include "Ivra.BasePlugin/Guestbook/GuestbookPlugin.h"
#include "Ivra.BasePlugin/Guestbook/GuestbookViewModel.h"
#include "Ivra.Core/Items/Item.h"
#include "Ivra.Framework/Imaging/Imaging.h"
#include "Ivra.Ink/Format/InkFormat.h"
#include "Ivra.Ink/InkAnnotation.h"
#include "Ivra.Ink/Strokes/InkStrokeContainer.h"
#include "Ivra.UI/Services/Render/RenderService.h"
#include "Support/Board/ServedBoard.h"

namespace Ivra::Testing {
namespace {

using namespace BasePlugin;
using testing::ElementsAre;

QImage pictureOf(QSize size) {
  QImage picture(size, QImage::Format_RGB32);
  picture.fill(Qt::white);
  return picture;
}

/// The middle of what is black.
QPointF inkOn(const QImage& picture) {
  QRect ink;
  for (int y = 0; y < picture.height(); ++y)
    for (int x = 0; x < picture.width(); ++x)
      if (qGray(picture.pixel(x, y)) < 100 && qAlpha(picture.pixel(x, y)) > 200) ink |= QRect(x, y, 1, 1);
  return QRectF(ink).center();
}

QString dotAt(float x, float y) {
  const Ink::InkStroke dot({{x, y}, {x + 0.1f, y}}, {.Size = {20, 20}, .IgnorePressure = true});
  return Ink::WriteInkText({{dot}});
}

TEST(GuestbookPages, KeepsBlankPagesInTheirPlaces) {
  const struct {
    const char* Stored;
    QStringList Pages;
    int Removed;
    const char* Rest;
  } cases[] = {{"A", {"A"}, 0, ""},
               {"A;B;C", {"A", "B", "C"}, 1, "A;C"},
               {"A;B;C", {"A", "B", "C"}, 2, "A;B"},
               {"A;B;C", {"A", "B", "C"}, 0, "B;C"},
               {";B", {"", "B"}, 0, "B"},
               {";;", {"", "", ""}, 1, ";"}};
  for (const auto& c : cases) {
    const GuestbookPages pages(c.Stored);
    EXPECT_EQ(pages.All(), c.Pages);
    EXPECT_EQ(pages.Count(), c.Pages.size());
    EXPECT_EQ(pages[c.Removed], c.Pages[c.Removed]);
    EXPECT_EQ(pages.Without(c.Removed), c.Rest) << c.Stored;
    EXPECT_EQ(GuestbookPages(pages.With("Z")).All(), c.Pages + QStringList("Z"));
  }
  EXPECT_EQ(GuestbookPages("B;C;A;D").Find("A", 0), 2);
  EXPECT_EQ(GuestbookPages("B;C").Find("A", 1), 1);
  EXPECT_EQ(GuestbookPages("").Count(), 0);
  EXPECT_EQ(GuestbookPages("").With("A"), "A");
}

TEST(GuestbookSpreads, PlaceInkByTheHeightOfTheBook) {
  const struct {
    QSize Book;
    QPointF Left, Right;
  } cases[] = {{{2000, 1000}, {114, 500}, {1100, 500}}, {{600, 1200}, {124.2, 600}, {420, 600}}};
  for (const auto& c : cases) {
    const QString dot = dotAt(100, 500);
    const auto draw = [&](const QString& left, const QString& right) {
      return inkOn(GuestbookService::AddGuestbookNotesToImage(pictureOf(c.Book), left, right).Picture);
    };
    EXPECT_LT((draw(dot, "") - c.Left).manhattanLength(), 2) << c.Book.width();
    EXPECT_LT((draw("", dot) - c.Right).manhattanLength(), 2) << c.Book.width();
  }
  EXPECT_TRUE(GuestbookService::AddGuestbookNotesToImage(pictureOf({20, 10}), "no ink", "").IsDamaged);
}

struct Guestbooks : testing::Test {
  static constexpr auto Name = "guests.guestbook";  // Its id too, which is the key of its pages.

  Guestbooks() {
    Board.Project.Register<GuestbookPlugin>();
    Board.Project.Write("Guests.guestbook/_meta.json", "{}");
  }
  UI::BoardItem& Open(QSizeF size = {900, 600}) {
    UI::BoardItem& item = Board.Show(Name, {{640, 400}, size});
    AwaitPage(item);
    return item;
  }
  static GuestbookViewModel& Model(const UI::BoardItem& item) {
    return dynamic_cast<GuestbookViewModel&>(*item.Instance().ExtensionView());
  }
  static void AwaitPage(const UI::BoardItem& item) {
    Settle();
    WaitUntil([&] { return !Model(item).IsLoadingPage(); });
  }
  void Write(std::initializer_list<QPointF> points) {
    for (const QPointF point : points) Board.Hands.PenTo(point);
    Board.Hands.LiftPen();
    Settle();
  }
  /// The corners of the ink on the left page, in units of its site.
  static QRectF Shown(const UI::BoardItem& item) {
    const auto ink = Model(item).CurrentPage().value<std::shared_ptr<Ink::InkStrokeContainer>>();
    return ink ? Ink::BoundsOf(ink->GetStrokes()) : QRectF();
  }
  QStringList Stored() { return GuestbookPages(Board.Project->Data().GetValue(Name, "")).All(); }

  ServedBoard Board;
};

/// Notes what it is given.
struct FakeBookExporter final : IGuestbookExporter {
  QStringList Pages;

  Task<> ExportGuestbookToPdfAsync(QStringList pages, std::shared_ptr<IIvraFile>, ExportData, Compose) override {
    Pages = pages;
    return CompletedTask();
  }
};

TEST_F(Guestbooks, LeaveWithThePageThatNobodyHasSaved) {
  const auto exporter = std::make_shared<FakeBookExporter>();
  Ioc::Instance().Register<IGuestbookExporter>([exporter] { return exporter; });
  const auto instance = Open().Instance().Instance();
  WaitFor(GuestbookPlugin().ExportInstanceAsync({}, instance, nullptr));
  EXPECT_TRUE(instance->Pages().empty()) << "or the board would have to be saved";
  for (const char* page : {"first", "second"}) {
    Write({{700, 300}, {760, 340}});
    WaitFor(GuestbookPlugin().ExportInstanceAsync({}, instance, nullptr));
    const QString unsaved = exporter->Pages.last();
    Board.Hands.Tap("Save this page");
    Settle();
    WaitUntil([&] { return Stored() == exporter->Pages; });
    EXPECT_EQ(Stored().last(), unsaved) << page;
  }
}

TEST_F(Guestbooks, TakesPageAfterPageAndLeafsBack) {
  UI::BoardItem& item = Open();
  GuestbookViewModel& book = Model(item);
  EXPECT_EQ(book.Index(), -1);
  EXPECT_FALSE(Board.Hands.TryFind("Save this page"));
  EXPECT_FALSE(Board.Project->Data().Modified);

  Write({{300, 300}, {360, 340}});  // The left page takes no ink.
  EXPECT_FALSE(book.HasAnnotation());
  for (const double x : {700.0, 800.0}) {
    Write({{x, 300}, {x + 60, 340}, {x + 90, 300}});
    Board.Hands.Tap("Save this page");
    AwaitPage(item);
    EXPECT_FALSE(book.HasAnnotation());
    EXPECT_TRUE(item.Instance().Annotation()->IsEmpty());
  }
  EXPECT_EQ(book.PageCount(), 2);
  EXPECT_EQ(book.Index(), 1);
  const QRectF second = Shown(item);
  Board.Hands.SavePicture("guestbook");

  Board.Hands.Tap("Previous page");
  AwaitPage(item);
  EXPECT_EQ(book.Index(), 0);
  EXPECT_FALSE(book.PreviousAnnotationCommand()->Enabled());
  // What was written 100 pixels further left on the board lies as much further left on the page.
  EXPECT_NEAR(second.x() - Shown(item).x(), 100 * 1000 / 600.0, 1);
  EXPECT_NEAR(second.width(), Shown(item).width(), 1);

  Board.Project.SaveAndReopen();
  Board.ShowAnew();
  WaitUntil([&] { return Board.Hands.TryFind("1 of 2") != nullptr; });
}

TEST_F(Guestbooks, KeepsWritingWhereItIsOnABookOfAnyShape) {
  const QSize shapes[] = {{1200, 200}, {300, 600}};
  for (const QSize shape : shapes) {
    Board.Project.Write("Guests.guestbook/_background.png", EncodePng(pictureOf(shape)));
    Board.Project.Open();
    Board.ShowAnew();
    UI::BoardItem& item = Open(shape);
    const QPointF corner = QPointF(640, 400) - QPointF(shape.width(), shape.height()) / 2;
    const QPointF onPage(shape.width() * 0.2, shape.height() * 0.6);
    const QPointF written = corner + QPointF(shape.width() * 0.5, 0) + onPage;
    Write({written, written + QPointF(1, 0), written + QPointF(2, 0)});
    Board.Hands.Tap("Save this page");
    AwaitPage(item);

    const double pixels = std::max(shape.width() * 0.493, 1.0 * shape.height()) / 1000;
    EXPECT_LT((Shown(item).center() * pixels - onPage).manhattanLength(), 3) << shape.width();
    const QImage exported = GuestbookService::AddGuestbookNotesToImage(pictureOf(shape), Stored()[0], "").Picture;
    const QPointF expected = onPage + QPointF(shape.width() * 0.007, 0);
    EXPECT_LT((inkOn(exported) - expected).manhattanLength(), 4) << shape.width();
  }
}

TEST_F(Guestbooks, IsOneBookInAllItsViewsAndEndsWithItsProject) {
  UI::BoardItem& first = Open({600, 400});
  UI::BoardItem& second = Board.Show(Name, {{640, 400}, {900, 600}});
  Write({{700, 300}, {760, 340}});
  GuestbookViewModel& book = Model(second);
  book.SaveAnnotationCommand()->Execute();
  book.SaveAnnotationCommand()->Execute();  // A second tap, while the page is being stored.
  Write({{720, 400}, {760, 440}});          // And somebody goes on.
  AwaitPage(second);
  EXPECT_EQ(Stored().size(), 1);
  EXPECT_EQ(Model(first).PageCount(), 1);
  EXPECT_FALSE(Shown(first).isEmpty());
  EXPECT_TRUE(book.HasAnnotation());

  Board.Project.Open();
  Board.ShowAnew();
  EXPECT_EQ(Model(Open()).PageCount(), 0);
}

TEST_F(Guestbooks, KeepsItsPagesWhateverNumberItHas) {
  Board.Project->Data().SetValue(Name, QString("A"));
  QString now = "Guests.guestbook";
  const auto load = [&] {
    return WaitFor(Board.Project.Find(now)->Extension<GuestbookExtension>()->LoadPagesAsync(Board.Project.Get())).All();
  };
  QStringList pages{"A"};
  Board.Project->Data().SetValue("3 - guests.guestbook", QString());  // It had none when it was called so.
  for (const QString& next : {"1 - Guests.guestbook", "3 - Guests.guestbook", "Guests.guestbook", "05 Guests.guestbook",
                              "06 Guests.guestbook"}) {
    const ProjectInfo stored = Board.Project.Save();
    ASSERT_TRUE(QFile::rename((Board.Project.Folder() / now).ToString(), (Board.Project.Folder() / next).ToString()));
    now = next;
    Board.Project.Open(stored);
    EXPECT_EQ(load(), pages) << next;
    EXPECT_FALSE(Board.Project->Data().Modified) << next;

    WaitFor(Board.Project.Find(now)->Extension<GuestbookExtension>()->SavePageAsync(Board.Project.Get(), {}));
    pages.append("");
    EXPECT_EQ(GuestbookPages(Board.Project->Data().GetValue(now.toLower(), "")).All(), pages);
    EXPECT_EQ(Board.Project->Data().Keys().filter("guestbook"), QStringList(now.toLower()));
  }
}

TEST_F(Guestbooks, LeavesThePagesOfANamesakeThatIsGone) {
  const auto book = [&] { return Board.Project.Find("2 - Wall.guestbook")->Extension<GuestbookExtension>(); };
  const auto load = [&] { return WaitFor(book()->LoadPagesAsync(Board.Project.Get())).All(); };
  for (const bool areOnBoard : {true, false}) {
    for (const char* path : {"1 - Wall.guestbook", "2 - Wall.guestbook"}) {
      Board.Project.Write(QString(path) + "/_meta.json", "{}");
      Board.Project.Open();
    }
    Board.Project->Data().SetValue("1 - wall.guestbook", QString("A"));
    if (areOnBoard)
      for (const char* path : {"1 - Wall.guestbook", "2 - Wall.guestbook"}) Board.Project.Show(path);
    else
      Board.Project->Data().SetValue("2 - wall.guestbook", QString("B"));
    const ProjectInfo stored = Board.Project.Save(areOnBoard ? "On the board" : "Closed");
    QDir((Board.Project.Folder() / "1 - Wall.guestbook").ToString()).removeRecursively();
    Board.Project.Open(stored);
    EXPECT_EQ(load(), areOnBoard ? QStringList() : QStringList("B"));

    WaitFor(book()->DeletePageAsync(Board.Project.Get(), 0, "B"));
    EXPECT_EQ(load(), QStringList());
    EXPECT_EQ(Board.Project->Data().GetValue("1 - wall.guestbook", ""), "A");
  }
}

TEST_F(Guestbooks, RemovesOnePageForEachLongPress) {
  Board.Project->Data().SetValue(Name, dotAt(100, 100) + ";;" + dotAt(300, 300));
  UI::BoardItem& item = Open();
  GuestbookViewModel& book = Model(item);
  Board.Hands.Tap("Next page");
  AwaitPage(item);
  EXPECT_EQ(book.Index(), 1);
  EXPECT_TRUE(Shown(item).isEmpty());
  Board.Hands.Tap("Next page");
  AwaitPage(item);

  for (const int rest : {2, 1, 0}) {
    Board.Hands.Press(1, Board.Hands.CentreOf("Delete this page"));
    Board.Clock.Advance(9s);
    AwaitPage(item);
    EXPECT_EQ(book.PageCount(), rest);
    EXPECT_EQ(book.Index(), rest - 1);
    Board.Hands.Lift(1);
    Settle();
  }
  EXPECT_TRUE(Stored().isEmpty());
  EXPECT_TRUE(Shown(item).isEmpty());
}

TEST_F(Guestbooks, ShowsWhatIsLeftOfADamagedPageAndKeepsItsText) {
  const QString whole = dotAt(100, 100), damaged = "bm8gaW5r";
  Board.Project->Data().SetValue(Name, damaged + ';' + whole);
  UI::BoardItem& item = Open();
  EXPECT_TRUE(Board.Hands.TryFind("This page is damaged."));
  Board.Hands.SavePicture("guestbook-damaged");
  Write({{700, 300}, {760, 340}});
  Board.Hands.Tap("Save this page");
  AwaitPage(item);
  EXPECT_FALSE(Model(item).IsDamaged());
  EXPECT_EQ(Stored().size(), 3);
  EXPECT_EQ(Stored()[0], damaged);
  EXPECT_EQ(Stored()[1], whole);
}

TEST_F(Guestbooks, ShowsUnsavedWritingOnTheRightPageOfThumbnails) {
  Board.Project.Write("Guests.guestbook/_background.png", EncodePng(pictureOf({300, 200})));
  const auto instance = Board.Project->CreateItemInstance(Board.Project.Find(Name));
  const Ink::InkStroke dot({{100, 500}, {101, 500}}, {.Size = {40, 40}, .IgnorePressure = true});
  WaitFor(instance->GetOrCreatePage("0")->Annotation()->AppendAsync(dot));
  const QImage drawn = WaitFor(
      std::make_shared<UI::RenderService>()->RenderPageAsync(InstancePage::CurrentOf(instance), {.MaxSize = 900}));
  ASSERT_EQ(drawn.size(), QSize(900, 600));
  EXPECT_LT((inkOn(drawn) - QPointF(450 + 60, 300)).manhattanLength(), 3);
}

TEST_F(Guestbooks, SaysThatItsBackgroundCannotBeRead) {
  Board.Project.Write("Guests.guestbook/_background.png", "no picture");
  Board.Project->Data().SetValue(Name, QString("A"));
  const auto instance = Board.Project.Show(Name);
  EXPECT_EQ(instance->State(), ItemInstanceState::Error);
  EXPECT_EQ(instance->ErrorDescription(), "The picture behind this guestbook cannot be shown.");
  EXPECT_THAT(Stored(), ElementsAre("A"));
}

}  // namespace
}  // namespace Ivra::Testing
