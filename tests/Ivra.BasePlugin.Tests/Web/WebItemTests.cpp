#include <gmock/gmock.h>
#include <QBuffer>
#include <QDir>
#include <QElapsedTimer>
#include <csignal>

#include "Ivra.BasePlugin/Form/FormPlugin.h"
#include "Ivra.BasePlugin/Image/ImagePlugin.h"
#include "Ivra.BasePlugin/Web/CookieService.h"
#include "Ivra.BasePlugin/Web/HtmlPluginBase.h"
#include "Ivra.BasePlugin/Web/WebViewModel.h"
#include "Ivra.Common/Web/LocalSites.h"
#include "Ivra.Core.UI/Model/HoldsWork.h"
#include "Ivra.Core.UI/Model/Import/ItemImportedSource.h"
#include "Ivra.Core/Items/Item.h"
#include "Ivra.Framework/Core/Json/JsonText.h"
#include "Ivra.Framework/Core/Text/Format.h"
#include "Ivra.Framework/Services/Res.h"
#include "Ivra.Framework/Storage/Disk/Disk.h"
#include "Ivra.Framework/Storage/Streams/MemoryStream.h"
#include "Ivra.Framework/Storage/Zip/ZipWriter.h"
#include "Ivra.Framework/UI/VisualTreeExtensions.h"
#include "Ivra.Ink/InkAnnotation.h"
#include "Ivra.Platform/Storage/ApplicationData.h"
#include "Ivra.Sdk/Project/PagesId.h"
#include "Support/Board/ServedBoard.h"
#include "Support/FakePickers.h"
#include "Support/HttpServer.h"
#include "Support/Project/OpenProject.h"
#include "Support/SampleDocuments.h"
#include "Support/TempFolder.h"

namespace {

using namespace Ivra;
using namespace Ivra::Testing;
using BasePlugin::WebViewModel;

/// Real pages in the real engine.
struct WebItem : testing::Test {
  WebItem() {
    Board.Project.Register<BasePlugin::ImagePlugin>();
    Ioc::RegisterDefault<BasePlugin::CookieService>();
    Board.Project.Register<BasePlugin::WebPlugin>();
    Board.Project.Register<BasePlugin::HtmlAppPlugin>();
  }

  UI::BoardItem& Show(const QString& path, const UI::Placement& place = {{500, 400}, {500, 400}}) {
    UI::BoardItem& item = Board.Show(path, place);
    WaitUntil([&] { return !Model(item).IsLoading(); });
    return item;
  }
  /// A link to a page of the test's own server.
  UI::BoardItem& ShowSite(const QByteArray& html, const QByteArray& settings = {}, double angle = 0) {
    Site.Route("/", HttpResponse{.Body = html, .Headers = {{"Content-Type", "text/html"}}});
    Board.Project.Write("site.kvurl", "url=" + Site.Address("/").toEncoded() + '\n' + settings);
    return Show("site.kvurl", {{500, 400}, {500, 400}, angle});
  }
  static WebViewModel& Model(const UI::BoardItem& item) {
    return dynamic_cast<WebViewModel&>(*item.Instance().ExtensionView());
  }
  static QQuickItem& Page(UI::BoardItem& item) {
    for (QQuickItem* part : FindChildrenImplementing<QQuickItem>(&item))
      if (part->inherits("QQuickWebEngineView")) return *part;
    throw Exception("There is no page.");
  }
  /// A page feels its first fingers only some frames after it has loaded: acts again until it does.
  static void Until(const std::function<bool()>& condition, const std::function<void()>& act) {
    QElapsedTimer last;
    WaitUntil([&] {
      if (condition()) return true;
      if (!last.isValid() || last.elapsed() > 1500) {
        act();
        last.start();
      }
      return false;
    });
  }
  void TapUntil(QPointF place, const std::function<bool()>& condition) {
    Until(condition, [&] { Board.Hands.Tap(place); });
  }
  /// What pages here tell in their title.
  static QString Told(UI::BoardItem& item) { return Page(item).property("title").toString(); }
  static Json Value(const UI::BoardItem& item, const char* key) {
    return item.Instance().Data().TryGetValue<Json>(key).value_or(Json());
  }
  /// The result that a page has stored by `KOVA.setJsonInstanceData('result', …)`.
  static Json Result(const UI::BoardItem& item) {
    WaitUntil([&] { return !Value(item, "result").IsNull(); });
    return Value(item, "result");
  }

  std::shared_ptr<FakePickers> Pickers = FakePickers::Install();
  ServedBoard Board;
  HttpServer Site;
};

constexpr auto Touches = R"(<body style="height:3000px"><script>
  let told = ''
  for (const name of ['pointerdown', 'pointermove', 'pointerup', 'pointercancel', 'click', 'wheel'])
    addEventListener(name, event => { if (!told.endsWith(name + ' ')) document.title = told += name + ' ' })
</script>)";

TEST_F(WebItem, ALocalPageReadsItsFilesAndTheProjectButNothingElse) {
  Board.Project.Write("planner.htmlapp/_view.html/index.html", R"(<title>Küste</title><script type=module>
    const result = {};
    try {
      result.text = await (await fetch('Data/trip.txt')).text();
      result.part = await (await fetch('Data/trip.txt', {headers: {Range: 'bytes=1-2'}})).text();
      result.missing = (await fetch('none.txt')).status;
      result.outside = (await fetch('::/::/::/secret.txt')).status;
      result.link = (await fetch('link.txt')).status;
      result.neighbour = await (await fetch('::/::/notes.txt')).text();
      result.page = KOVA.GetCurrentPage();
      result.item = JSON.parse(KOVA.getCurrentItem()).Path;
      result.reply = KOVA.postMessage({name: 'getcurrentpage', Args: {}}).Result;
      try { KOVA.SetJsonInstanceData('x', '{') } catch (error) { result.throws = true }
    } catch (error) { result.failure = String(error) }
    KOVA.setJsonInstanceData('result', JSON.stringify(result));
  </script>)");
  Board.Project.Write("planner.htmlapp/_view.html/data/trip.txt", "Alps");
  Board.Project.Write("notes.txt", "near");
  const FilePath secret = Board.Project.Write("../secret.txt", "secret");
  QFile::link(secret.ToString(), (Board.Project.Folder() / "planner.htmlapp/_view.html/link.txt").ToString());

  const UI::BoardItem& item = Show("planner.htmlapp");
  EXPECT_EQ(Result(item), (JsonObject{{"text", "Alps"},
                                      {"part", "lp"},
                                      {"missing", 404},
                                      {"outside", 404},
                                      {"link", 404},
                                      {"neighbour", "near"},
                                      {"page", "0"},
                                      {"item", "planner.htmlapp"},
                                      {"reply", "0"},
                                      {"throws", true}}));
  EXPECT_EQ(Model(item).Title(), "Küste") << "though it names no encoding";
  EXPECT_TRUE(Value(item, "x").IsNull());
}

TEST_F(WebItem, APageWithoutABackgroundIsWhiteUnlessItIsToBeTransparent) {
  const QByteArray page = "<body style='margin: 0'><div style='height: 200px; background: red'>";
  Board.Project.Write("plain.html", page);
  Board.Project.Write("clear.html", page);
  Board.Project.Write("clear_meta.json", R"({"web": {"background": {"transparent": true}}})");
  const auto colorAt = [&](int x, int y) { return Board.Hands.Picture().pixelColor(x, y); };
  Show("plain.html", {{300, 400}, {300, 300}});
  WaitUntil([&] { return colorAt(300, 280) == QColor(Qt::red); });
  EXPECT_EQ(colorAt(300, 450), QColor(Qt::white));
  const QColor board = colorAt(800, 450);
  Show("clear.html", {{800, 400}, {300, 300}});
  WaitUntil([&] { return colorAt(800, 280) == QColor(Qt::red); });
  EXPECT_EQ(colorAt(800, 450), board) << "without a shadow, too";
}

TEST_F(WebItem, APageAlwaysHasTheWidthOfItsViewport) {
  Board.Project.Write("page.html", R"(<body style="height:2000px"><script>
    const widths = [innerWidth]
    for (const moment of ['DOMContentLoaded', 'load']) addEventListener(moment, () => widths.push(innerWidth))
    addEventListener('click', () => document.title = [...widths, innerWidth].join(' ') + location.search)
  </script>)");
  UI::BoardItem& item = Show("page.html", {{400, 400}, {300, 240}});
  Board.Rest();
  const QPointF centre = item.mapToScene({150, 120});
  Board.Hands.Press(1, centre - QPointF(40, 0));
  Board.Hands.Press(2, centre + QPointF(40, 0));
  Board.Hands.Slide({{1, centre - QPointF(50, 0)}, {2, centre + QPointF(200, 0)}});
  Board.Hands.Lift(1);
  Board.Hands.Lift(2);
  Board.Rest();
  EXPECT_GT(item.width(), 500);
  // A busy engine hands over a new zoom and its size one after the other.
  TapUntil(centre, [&] { return Told(item).endsWith(" 1000"); });
  EXPECT_EQ(Told(item), "1000 1000 1000 1000");

  Q_EMIT Model(item).scriptWanted("location.search = 'next'");
  TapUntil(centre, [&] { return Told(item).endsWith(" 1000?next"); });
  EXPECT_EQ(Told(item), "1000 1000 1000 1000?next");
}

TEST_F(WebItem, APageStandsStillUntilTheNextOneShows) {
  Site.Route("/raw", HttpResponse{.Body = "<body style='background: black'>",
                                  .Headers = {{"Content-Type", "text/html"}, {"Content-Security-Policy", "sandbox"}}});
  for (const double angle : {0, 30}) {
    // It is drawn twice as large as it is laid out, and the next one takes its time for that.
    const char* html = R"(<div style="position:fixed;inset:50% 0 0 50%;background:lime"></div><script>
      if (location.pathname === '/next') onresize = () => {
        onresize = null
        for (const start = Date.now(); Date.now() < start + 3000;);
        document.title = 'Next'
      }</script>)";
    Site.Route("/next", HttpResponse{.Body = html, .Headers = {{"Content-Type", "text/html"}}});
    UI::BoardItem& item = ShowSite(html, "web.viewport.width=250\nweb.viewport.height=200", angle);
    const auto isLime = [&] {
      return Board.Hands.Picture().pixelColor(item.mapToScene({480, 300}).toPoint()) == QColor("lime");
    };
    const auto isDrawn = [&] {
      return Page(item).property("isLaid").toBool() && !Page(item).property("isHeld").toBool();
    };
    WaitUntil([&] { return isDrawn() && isLime(); });
    Q_EMIT Model(item).scriptWanted("location = '//localhost:' + location.port + '/next'");
    WaitUntil([&] {
      EXPECT_TRUE(isLime()) << angle;
      return Told(item) == "Next" && isDrawn();
    });

    Q_EMIT Model(item).scriptWanted("location = '/raw'");
    WaitUntil([&] { return !isLime(); });  // It can't tell when it is drawn.
  }
}

TEST_F(WebItem, APageKeepsItsSizeUntilItsPictureIsTaken) {
  struct BusyWindow : QObject {
    bool eventFilter(QObject*, QEvent* event) override { return event->type() == QEvent::UpdateRequest && IsBusy(); }
    std::function<bool()> IsBusy;
  } busy;
  Site.Route("/", HttpResponse{.Body = "Sales", .Headers = {{"Content-Type", "text/html"}}});
  Board.Project.Write("site.kvurl", "url=" + Site.Address("/").toEncoded());
  UI::BoardItem& item = Board.Show("site.kvurl", {{500, 400}, {500, 400}});
  const auto is = [&](const char* state) { return Page(item).property(state).toBool(); };
  busy.IsBusy = [&] { return is("isHeld"); };
  Board.Hands.Window().installEventFilter(&busy);
  WaitUntil([&] { return is("isHeld"); });
  EXPECT_FALSE(is("isLaid"));
  Board.Hands.Window().removeEventFilter(&busy);
  WaitUntil([&] { return Board.Hands.Picture(), is("isLaid") && !is("isHeld"); });

  Board.Hands.Window().installEventFilter(&busy);
  Q_EMIT Model(item).scriptWanted("location.reload()");
  WaitUntil([&] { return is("isHeld"); });
  EXPECT_TRUE(is("isLaid")) << "nor is it when it leaves";
  Board.Hands.Window().removeEventFilter(&busy);
  WaitUntil([&] { return Board.Hands.Picture(), is("isStill") && is("isLaid") && !is("isHeld"); });
}

TEST_F(WebItem, APageThatRefreshesItselfKeepsItsSize) {
  Site.Route("/back", HttpResponse{.Status = 302, .Headers = {{"Location", "/?redirected"}}});
  UI::BoardItem& item = ShowSite("<title>Votes</title><script>onresize = () => document.title = 'jumps'</script>",
                                 "web.viewport.width=250\nweb.viewport.height=200");
  const auto is = [&](const char* state) { return Page(item).property(state).toBool(); };
  const auto isDrawn = [&] { return Board.Hands.Picture(), is("isStill") && is("isLaid") && !is("isHeld"); };
  WaitUntil(isDrawn);
  const char* refreshes[] = {"location.reload()", "location.search = 'next'", "location = '/back'",
                             "document.head.insertAdjacentHTML('beforeend', '<meta http-equiv=refresh content=0>')"};
  QStringList jumps;
  for (int i = 0; i < 8; ++i) {
    const char* refresh = refreshes[i % 4];
    Q_EMIT Model(item).scriptWanted("document.title = 'former'");
    WaitUntil([&] { return Told(item) == "former"; });
    Q_EMIT Model(item).scriptWanted(refresh);
    WaitUntil([&] { return Told(item) != "former" && isDrawn(); });
    if (Told(item) != "Votes") jumps << refresh;
  }
  // Once in a hundred times, a busy engine still passes on a size late. Otherwise every second page would jump.
  EXPECT_LE(jumps.size(), 1) << jumps.join('\n').toStdString();
}

TEST_F(WebItem, InkStaysOnAPageThatGivesItselfAnotherAddress) {
  UI::BoardItem& item = ShowSite(R"(<style>button { position: fixed; height: 50%; width: 50% }</style>
    <button style="left:0;top:0" onclick="history.replaceState(0, '', '#moved' + Math.random()); document.title = 'moved'"></button>
    <button style="right:0;top:0" onclick="location = '#two'"></button>
    <button style="left:0;bottom:0" onclick="history.back();"></button>
    <script>onhashchange = () => document.title = location.hash === '#two' ? 'two' : 'back'</script>)");
  const QString start = item.Instance().Item()->DefaultPageId, two = Site.Address("/").toString() + "#two";
  Board.Hands.Tap("Use the page");
  Settle();
  const struct {
    QPointF Button;
    QString Title;
    QString Page;
  } steps[] = {{{100, 100}, "moved", start}, {{400, 100}, "two", two}, {{100, 300}, "back", start}};
  for (const auto& [button, title, page] : steps) {
    TapUntil(item.mapToScene(button), [&] { return Model(item).Title() == title; });
    WaitUntil([&] { return item.Instance().CurrentPageId() == page; });
  }
  for (const auto& action : item.Instance().MenuActions())
    if (action->Key() == "home") action->Invoke();
  WaitUntil([&] { return Page(item).property("url").toUrl() == Site.Address("/"); });
}

TEST_F(WebItem, TwoInstancesOfOneItemLoadAtOnce) {
  Board.Project.Write("planner.htmlapp/_view.html/index.html", "<title>Planner</title>");
  const UI::BoardItem& first = Board.Show("planner.htmlapp", {{250, 400}, {300, 300}});
  const UI::BoardItem& second = Board.Show("planner.htmlapp", {{650, 400}, {300, 300}});
  for (const UI::BoardItem* item : {&first, &second}) {
    WaitUntil([&] { return !Model(*item).IsLoading(); });
    EXPECT_EQ(Model(*item).Failure(), "");
  }
}

TEST_F(WebItem, APageOfItsOwnGetsTapsAndADragMovesItsItem) {
  Board.Project.Write("page.html", Touches);
  UI::BoardItem& item = Show("page.html");
  Board.Hands.PenTo(item.mapToScene({100, 100}));
  Board.Hands.PenTo(item.mapToScene({200, 150}));
  Board.Hands.LiftPen();
  Settle();
  EXPECT_FALSE(item.Instance().Annotation()->IsEmpty());

  const QPointF centre = item.mapToScene({250, 200});
  TapUntil(centre, [&] { return Told(item).contains("click"); });
  EXPECT_FALSE(Told(item).contains("pointermove")) << "a pen writes";

  const QPointF before = item.mapToScene({});
  Board.Hands.Drag(centre, centre + QPointF(120, 0));
  Board.Rest();
  EXPECT_GT(item.mapToScene({}).x(), before.x() + 60);
}

TEST_F(WebItem, WhatAPageKeepsIsWorkOnceATouchHasChangedIt) {
  Board.Project.Write("planner.htmlapp/_view.html", R"(<body style="height:3000px"><script>
    const store = place => KOVA.setJsonInstanceData('place', JSON.stringify(place))
    store('')
    onclick = event => {
      store(event.clientX < innerWidth / 2 ? '' : 'Alps')
      KOVA.setProjectData('tapped', 'yes')
    }
  </script>)");
  UI::BoardItem& item = Show("planner.htmlapp");
  const IItemInstance& instance = *item.Instance().Instance();
  WaitUntil([&] { return !Value(item, "place").IsNull(); });
  TapUntil(item.mapToScene({0.2 * item.width(), 200}), [&] { return Board.Project->Data().HasValue("tapped"); });
  EXPECT_FALSE(HoldsWork(instance)) << "Many pages store the same state again and again.";
  TapUntil(item.mapToScene({0.7 * item.width(), 200}), [&] { return Value(item, "place") == Json("Alps"); });
  EXPECT_TRUE(HoldsWork(instance));
}

TEST_F(WebItem, ASiteGetsNothingUntilTheUserTurnsToIt) {
  UI::BoardItem& item = ShowSite(Touches);
  const QPointF centre = item.mapToScene({250, 200});
  Board.Hands.Tap(centre);
  Board.Hands.Wheel(centre, 1);
  Board.Rest();
  Board.Hands.SavePicture("site");

  Board.Hands.Tap("Use the page");
  Settle();
  EXPECT_TRUE(Model(item).IsManipulating());
  const QPointF before = item.mapToScene({});
  EXPECT_EQ(Told(item).count("pointer") + Told(item).count("wheel"), 0);
  Until([&] { return Told(item).contains("pointermove"); },
        [&] { Board.Hands.Drag(centre, centre + QPointF(0, -80)); });
  Until([&] { return Told(item).contains("wheel"); }, [&] { Board.Hands.Wheel(centre, 1); });
  EXPECT_EQ(item.mapToScene({}), before);
}

TEST_F(WebItem, APageFeelsEachOfTwoFingersOnce) {
  UI::BoardItem& item = ShowSite(R"(<script>
    let told = ''
    addEventListener('pointerdown', event => told += event.isPrimary ? 'first ' : 'second ')
    addEventListener('pointerup', event => document.title = told += 'up ')
  </script>)");
  Board.Hands.Tap("Use the page");
  Settle();
  const QPointF first = item.mapToScene({150, 200}), second = first + QPointF(150, 0);
  TapUntil(first, [&] { return Told(item) == "first up"; });
  Board.Hands.Press(1, first);
  Board.Hands.Press(2, second);
  Board.Hands.Lift(2);
  Board.Hands.Lift(1);
  WaitUntil([&] { return Told(item).count("up") == 3; });
  EXPECT_EQ(Told(item), "first up first second up up");
}

TEST_F(WebItem, APageStartsOnlyDragsOfItsOwn) {
  constexpr auto Page = R"(<a href=next onclick="return false" style="position:fixed;inset:0 0 50%">on</a>
    <div draggable=true style="position:fixed;inset:50% 0 0">card</div><script>addEventListener('dragstart', event => {
      document.title = event.defaultPrevented ? 'refused' : 'begun'
      event.preventDefault()
    })</script>)";
  UI::BoardItem& item = ShowSite(Page);
  Board.Hands.Tap("Use the page");
  Settle();
  for (const auto& [y, told] : {std::pair(100, "refused"), std::pair(300, "begun")})
    Until([&] { return Told(item) == told; },
          [&] {
            Board.Hands.MousePress(item.mapToScene({200, 1.0 * y}));
            for (int x = 200; x < 300; x += 10) Board.Hands.MouseMove(item.mapToScene({1.0 * x, 1.0 * y}));
            Board.Hands.MouseRelease();
          });
}

TEST_F(WebItem, APageAsksAndTakesTextInsideItsItem) {
  Board.Project.Write("page.html", R"page(<input style="position:fixed;inset:0 0 50%" oninput="document.title = value">
      <button style="position:fixed;inset:50% 0 0" onclick="document.title = confirm('Really?')"></button>)page");
  UI::BoardItem& item = Show("page.html");
  TapUntil(item.mapToScene({250, 100}), [&] { return item.Instance().InteractionState().IsTextInput; });
  Board.Hands.Type("Ada");
  WaitUntil([&] { return Told(item) == "Ada"; });

  TapUntil(item.mapToScene({250, 300}), [&] { return Board.Hands.TryFind("Really?"); });
  EXPECT_TRUE(Board.Hands.TryFind("page")) << "who asks";
  Board.Hands.SavePicture("dialog");
  const QPointF ok = Board.Hands.CentreOf("OK");
  Board.Hands.Tap(ok);
  WaitUntil([&] { return Told(item) == "true"; });

  TapUntil(item.mapToScene({250, 300}), [&] { return Board.Hands.TryFind("Really?"); });
  Board.Hands.Tap(ok);
  Settle();
  EXPECT_TRUE(Board.Hands.TryFind("Really?")) << "a second tap on what has opened it";
  EXPECT_EQ(Model(item).NameOf(QUrl("data:")), "A page without an address");
}

TEST_F(WebItem, APageIsTypedOnAgainAfterSomebodyHasEndedThat) {
  Board.Project.Write("page.html",
                      R"page(<input style="position:fixed;inset:0" oninput="document.title = value" onkeydown="
      if (event.key != 'Tab') return
      for (const begin = Date.now(); Date.now() < begin + 300;);
      setTimeout(() => document.title = 'left')">)page");
  UI::BoardItem& item = Show("page.html");
  const auto isTypedOn = [&] { return item.Instance().InteractionState().IsTextInput; };
  TapUntil(item.mapToScene({250, 200}), isTypedOn);
  Board.Hands.Type("A");
  Board.Hands.Key(Qt::Key_Tab);                             // The page is busy, and passes it on later.
  Board.Hands.Window().activeFocusItem()->setFocus(false);  // As a tap between the items does.
  WaitUntil([&] { return !isTypedOn() && Told(item) == "left"; });
  Board.Hands.Type("x");
  TapUntil(item.mapToScene({250, 200}), isTypedOn);
  Board.Hands.Type("da");
  WaitUntil([&] { return Told(item) == "Ada"; });
}

TEST_F(WebItem, OnlyATapOnAFieldTakesTheKeyboardFromWhoeverTypesElsewhere) {
  UI::BoardItem& left = ShowSite(
      R"(<body style="height:9000px"><input type=password autofocus style="position:fixed;inset:0 0 50%"><script>
    const field = document.querySelector('input')
    let blurs = 0
    const tell = () => document.title = `${Math.sign(scrollY)} ${blurs} ${field.value}`
    addEventListener('input', tell)
    addEventListener('scroll', tell)
    addEventListener('click', tell)
    addEventListener('blur', event => { if (event.target === window && field.value) ++blurs, tell() })
  </script>)");
  Board.Hands.Tap("Use the page");
  UI::BoardItem& right = Show("site.kvurl", {{1000, 400}, {400, 400}});
  Board.Hands.Tap("Use the page");
  Board.Rest();
  const auto isTypedOn = [](const UI::BoardItem& item) { return item.Instance().InteractionState().IsTextInput; };
  TapUntil(left.mapToScene({250, 100}), [&] { return isTypedOn(left) && Told(left) == "0 0"; });
  const QPointF below = right.mapToScene({150, right.height() - 70});
  QString typed;
  Until([&] { return Told(right) == "1 0"; },
        [&] {
          Board.Hands.Press(1, below);
          Board.Hands.Type("aa");
          Board.Hands.Slide({{1, below - QPointF(0, 100)}});
          Board.Hands.Lift(1);
          Board.Hands.Type("aa");
          typed += "aaaa";
        });
  Board.Hands.Tap(below);
  Settle();
  Board.Hands.Type("a");
  WaitUntil([&] { return Told(left) == "0 0 " + typed + 'a'; });

  TapUntil(right.mapToScene({150, 100}), [&] { return isTypedOn(right); });
  Board.Hands.Type("b");
  WaitUntil([&] { return Told(right) == "1 0 b"; });
}

TEST_F(WebItem, AFingerOnAPageEndsOnlyTheAnswersThatThePageAsksFor) {
  Board.Project.Register<BasePlugin::FormPlugin>();
  Board.Project.Write("Ask.form/_questions.xml", R"(<form><input type="singlelinetext" text="Name" valuekey="name"/>
    <input type="number" text="Guests" valuekey="guests" minValue="10"/>
    <input type="number" text="Budget" valuekey="budget" minValue="10"/></form>)");
  Board.Project.Write("next.html", R"(<script>
    let taps = 0, known = ''
    onclick = () => {
      known += ' ' + KOVA.getProjectData('name') + KOVA.getProjectData('guests')
      for (const key of ['name', 'guests']) KOVA.setProjectData(key, '')
      document.title = ++taps + known
    }</script>)");
  Board.Show("Ask.form", {{310, 400}, {600, 600}});
  UI::BoardItem& page = Show("next.html", {{950, 400}, {400, 400}});
  const auto tapPage = [&] {
    TapUntil(page.mapToScene({200, 200}), [&, before = Told(page)] { return Told(page) != before; });
  };
  for (const char* field : {"Name", "Guests"}) {
    Board.Hands.Tap(field);
    for (const char* typed : {"12", "34"}) {
      Board.Hands.Type(typed);
      tapPage();
      EXPECT_EQ(Board.Hands.Property(field, "text"), "") << "for the next guest, who goes on in the same field";
    }
  }
  Board.Hands.Tap("Budget");
  Board.Hands.Type("5");
  tapPage();
  EXPECT_FALSE(Board.Project->Data().HasValue("budget")) << "a colleague's, who has typed half of it";
  EXPECT_EQ(Told(page).simplified().section(' ', 1), "12 34 12 34");
}

TEST_F(WebItem, APageGetsWhatWasTypedBeforeItsLastTapHoweverLateItAsks) {
  Board.Project.Register<BasePlugin::FormPlugin>();
  Board.Project.Write("Ask.form/_questions.xml",
                      R"(<form><input type="number" text="Weeks" valuekey="weeks"/></form>)");
  Board.Project.Write("thanks.html", R"(<script>
    let taps = 0
    onclick = () => document.title = ++taps
    function take() { document.title = taps + ' has ' + KOVA.getProjectData('weeks') }
    KOVA.registerProjectDataChangedCallback('late', 'take', false)</script>)");
  Board.Show("Ask.form", {{310, 400}, {600, 600}});
  UI::BoardItem& page = Show("thanks.html", {{950, 400}, {400, 400}});
  const auto tapPage = [&](const QString& taps) {
    TapUntil(page.mapToScene({200, 200}), [&] { return Told(page) == taps; });
  };
  const auto takes = [&](const QString& expected) {
    Board.Clock.Advance(10s);
    Board.Project->Data().SetValue("late", expected);
    WaitUntil([&] { return Told(page).contains("has"); });
    EXPECT_EQ(Told(page).simplified(), expected);
  };
  tapPage("1");
  Board.Clock.Advance(1s);
  Board.Hands.Tap("Weeks");
  Board.Hands.Type("1");
  Board.Hands.Drag({950, 400}, {950, 460});  // A colleague moves the page.
  takes("1 has");
  Board.Hands.Type("4");
  tapPage("2");
  takes("2 has 14");
  Board.Hands.Type("5");
  tapPage("3");
  Board.Clock.Advance(50ms);
  Board.Hands.Type("2");  // By whoever types on as somebody taps.
  takes("3 has 1452");
}

TEST_F(WebItem, APageThatRefreshesItselfTakesTheKeysFromNobody) {
  UI::BoardItem& page = ShowSite(R"(<input autofocus style="position:fixed;inset:0 0 50%"><script>
    onclick = () => document.title = 'used'
    requestAnimationFrame(() => setTimeout(() => document.title = performance.timeOrigin))</script>)");
  Board.Hands.Tap("Use the page");
  UI::BoardItem& other = Show("site.kvurl", {{1000, 400}, {400, 400}});
  for (const QPointF place : {QPointF(250, 100), QPointF(250, 300)}) {  // On the field, and beside it.
    TapUntil(page.mapToScene(place), [&] { return Told(page) == "used"; });
    Settle();
    Board.Hands.Tap(other.mapToScene({150, 100}));
    WaitUntil([&] { return other.Instance().IsLastTouched(); });
    for (int refreshes = 0; refreshes < 3; ++refreshes) {
      const QString before = Told(page);
      Q_EMIT Model(page).scriptWanted("location.reload()");
      WaitUntil([&] { return Told(page).toDouble() > before.toDouble(); });
      Settle();
      ASSERT_TRUE(other.Instance().IsLastTouched()) << place.y() << ", refresh " << refreshes;
    }
  }
}

TEST_F(WebItem, AFilmFillsItsItemAndComesBack) {
  Board.Project.Write(
      "page.html", R"page(<div style="width:100px;height:100px"><button id=full style="width:100%;height:100%" onclick="
      (document.fullscreenElement ? document.exitFullscreen() : parentElement.requestFullscreen()).then(() => setTimeout(() =>
        document.title = full.clientWidth > 900 ? 'large' : 'small', 500))"></button></div>)page");
  UI::BoardItem& item = Show("page.html");
  for (const char* size : {"large", "small"}) TapUntil(item.mapToScene({25, 25}), [&] { return Told(item) == size; });
}

TEST_F(WebItem, APageLearnsWhereYouAreOnlyIfYouSaySo) {
  Board.Project.Write("page.html", R"page(<button style="position:fixed;inset:0" onclick="
      navigator.geolocation.getCurrentPosition(() => document.title = 'found', error => document.title = error.code,
                                               {timeout: 200})"></button>)page");
  UI::BoardItem& item = Show("page.html");
  const QString denied = "1";
  for (const bool isAllowed : {false, true}) {
    TapUntil(item.mapToScene({250, 300}), [&] { return Board.Hands.TryFind("Allow"); });
    Board.Hands.SavePicture("permission");
    Board.Hands.Tap(isAllowed ? "Allow" : "Don’t allow");
    WaitUntil([&] { return isAllowed ? Told(item) != denied : Told(item) == denied; });
  }
}

TEST_F(WebItem, APageThatAProjectBringsGrantsItselfNothing) {
  const QUrl server = Site.Route("/answer", HttpResponse{.Headers = {{"X-Kind", "yes"}}});
  const QByteArray page = R"page(<script>
    let codes = []
    function told(answer) { codes.push(answer.Headers?.['x-KIND'] ?? answer.StatusCode); document.title = codes.join(' ') }
    for (const each of [1, 2]) KOVA.sendHTTPRequest('GET', 'URL', '', '', 'told')
  </script>)page";
  const TempFolder mail;
  const auto item = Board.Project->Imported().CreateFileImportItem(
      FileAt(mail.Write("Form.html", QByteArray(page).replace("URL", server.toEncoded()))));
  WaitFor(item->EnsureLoadedAsync());
  item->Metadata().SetValue("web.allowAllPermissionRequests", true);
  item->Metadata().SetValue("web.http.allowedHosts", QStringList{server.toString()});

  const QString host = server.authority();
  for (const bool isAllowed : {false, true}) {
    UI::BoardItem& shown = Board.Show(item, {{500, 400}, {500, 400}});
    const QString question = Res::Format("Web.Permission.Server", host);
    WaitUntil([&] { return Board.Hands.TryFind(question); });
    Board.Hands.SavePicture("server");
    Board.Hands.Tap(isAllowed ? "Allow" : "Don’t allow");
    WaitUntil([&] { return Told(shown) == (isAllowed ? "yes yes" : "403 403"); });
    const QUrl address = Page(shown).property("url").toUrl();
    EXPECT_FALSE(Model(shown).IsPermitted(address));
    const QString id = Board.Project->FindData<QString>(Sdk::PagesId).value_or("none");
    EXPECT_TRUE(address.host().endsWith(id + ".localhost")) << address.host();
    shown.Instance().RequestClose();
    WaitUntil([&] { return Board->AllItems().empty(); });
  }
}

TEST_F(WebItem, APageThatAProjectBringsReadsOnlyWhatCameWithIt) {
  const QByteArray page = R"(<script type=module>
    const tried = ['alps.png', 'alps.png?_preview', 'form.html', 'form.html/part.txt'].map(path => fetch('/' + path))
    document.title = (await Promise.all(tried)).map(answer => answer.status).join(' ')</script>)";
  const TempFolder mail;
  QImage(40, 30, QImage::Format_RGB32).save((mail / "Alps.png").ToString());
  mail.Write("Form.html", page);
  ZipWriter site;
  site.CreateEntryFromFile(mail.Write("site/index.html", page), "Form.html/index.html",
                           CompressionLevel::NoCompression);
  site.CreateEntryFromFile(mail.Write("site/part.txt", "part"), "Form.html/part.txt", CompressionLevel::NoCompression);
  site.Save(mail / "Form.kvhtml");
  const auto import = [&](const char* name) {
    const auto item = Board.Project->Imported().CreateFileImportItem(mail.File(name));
    WaitFor(item->EnsureLoadedAsync());
    return item;
  };
  import("Alps.png");
  UI::BoardItem& folder = Board.Show(import("Form.kvhtml"), {{300, 400}, {300, 300}});
  WaitUntil([&] { return Told(folder) == "404 404 404 200"; });
  UI::BoardItem& file = Board.Show(import("Form.html"), {{700, 400}, {300, 300}});
  WaitUntil([&] { return Told(file) == "404 404 200 404"; });
}

TEST_F(WebItem, ASiteReopensWhereItWasAndThatIsNoChange) {
  Site.Route("/next", HttpResponse{.Body = "<title>Next</title>", .Headers = {{"Content-Type", "text/html"}}});
  UI::BoardItem& item = ShowSite("<title>Start</title><a href=next style='position:fixed;inset:0'>on</a>");
  Board.Hands.Tap("Use the page");
  Settle();
  TapUntil(item.mapToScene({250, 200}), [&] { return Model(item).Title() == "Next"; });
  EXPECT_EQ(item.Instance().CurrentPageId(), Site.Address("/next").toString());

  Board.Project.SaveAndReopen();
  Board.ShowAnew();
  UI::BoardItem& again = *Board->AllItems().front();
  WaitUntil([&] { return !Model(again).IsLoading(); });
  EXPECT_EQ(Model(again).Title(), "Next");
  EXPECT_FALSE(Model(again).IsManipulating());
  EXPECT_FALSE(Board.Project->ModifiedSinceLastSave());

  for (const auto& action : again.Instance().MenuActions())
    if (action->Key() == "home") action->Invoke();
  WaitUntil([&] { return Model(again).Title() == "Start"; });
  EXPECT_EQ(again.Instance().CurrentPageId(), again.Instance().Item()->DefaultPageId);
}

TEST_F(WebItem, AFailureSaysSoAndATapLoadsAgain) {
  Board.Project.Write("none.kvurl", "url=http://127.0.0.1:1/");
  UI::BoardItem& broken = Show("none.kvurl", {{700, 500}, {400, 300}});
  EXPECT_NE(Model(broken).Failure(), "");
  EXPECT_FALSE(Model(broken).CanGoBack());
  Board.Hands.SavePicture("failure");
  Board.Hands.Tap(Model(broken).Failure());
  EXPECT_TRUE(Model(broken).IsLoading());
  WaitUntil([&] { return !Model(broken).IsLoading(); });
  EXPECT_NE(Model(broken).Failure(), "");
}

TEST_F(WebItem, APageWhoseFileWasMovedAsksToRefreshTheUniverse) {
  const FilePath page = Board.Project.Write("Moved.html", "<title>Map</title>");
  Board.Project.Find("Moved.html");  // The universe is open.
  Disk::Delete(page);
  UI::BoardItem& item = Show("Moved.html", {{700, 500}, {400, 300}});
  WaitUntil([&] { return !Model(item).Failure().isEmpty(); });
  EXPECT_TRUE(Model(item).FailureAdvice().startsWith(Res::Get("Item.FileIsGone")));
}

TEST_F(WebItem, AWayLeadsBackFromADeadLink) {
  const auto page = [](const char* title) {
    return HttpResponse{.Body = Format("<title>{0}</title>", title).toUtf8(),
                        .Headers = {{"Content-Type", "text/html"}}};
  };
  Site.Route("/moved", HttpResponse{.Status = 302, .Headers = {{"Location", "/new"}}});
  Site.Route("/new", page("New"));
  HttpServer away;
  const QUrl dead = away.Route("/", page("Awake"));
  away.GoAway();
  UI::BoardItem& item = ShowSite("<title>Start</title>");
  const auto isShown = [&](const char* title) {
    return !Model(item).IsLoading() && Model(item).Failure().isEmpty() && Told(item) == title;
  };
  const auto follow = [&](const QString& link) { Q_EMIT Model(item).scriptWanted("location = '" + link + "'"); };
  const auto followDeadLink = [&] {
    follow(dead.toString());
    WaitUntil([&] { return !Model(item).Failure().isEmpty(); });
  };
  const auto goBackTo = [&](const char* title) {
    ASSERT_TRUE(Model(item).CanGoBack()) << title;
    Model(item).GoBackCommand()->Execute();
    WaitUntil([&] { return isShown(title); });
  };
  followDeadLink();
  goBackTo("Start");
  EXPECT_FALSE(Model(item).CanGoBack());

  follow("/moved");
  WaitUntil([&] { return isShown("New"); });
  followDeadLink();
  Model(item).LoadAgain();
  WaitUntil([&] { return !Model(item).Failure().isEmpty(); });
  goBackTo("New");

  followDeadLink();
  away.ComeBack();
  Model(item).LoadAgain();
  WaitUntil([&] { return isShown("Awake"); });
  goBackTo("New");

  kill(Page(item).property("renderProcessPid").toInt(), SIGKILL);
  WaitUntil([&] { return !Model(item).Failure().isEmpty(); });
  goBackTo("Awake");
}

TEST_F(WebItem, AFormThatCannotBeSentKeepsWhatWasTyped) {
  UI::BoardItem& item = ShowSite(R"(<form method=post action=/send target=_blank onsubmit="lastChild.disabled = true">
      <input name=order style="position:fixed;inset:0 0 50%" oninput="document.title = value">
      <button style="position:fixed;inset:50% 0 0"></button></form>)");
  Model(item).StartManipCommand()->Execute();
  TapUntil(item.mapToScene({250, 130}), [&] { return item.Instance().InteractionState().IsTextInput; });
  Board.Hands.Type("Ada");
  WaitUntil([&] { return Told(item) == "Ada"; });
  const auto isSent = [&] {
    return std::ranges::any_of(Site.Requests(), [](const HttpRequest& each) { return each.Url.path() == "/send"; });
  };
  const QString text = Res::Get("Web.FormNotSent");
  for (const int status : {0, 503}) {
    Site.Route("/send", HttpResponse{.Status = status});
    TapUntil(item.mapToScene({250, 300}), [&] { return Board.Hands.TryFind(text); });
    EXPECT_TRUE(isSent());
    Board.Clock.Advance(1min);  // Another page would be loaded again.
    Settle();
    Board.Hands.Tap(status == 0 ? QString("OK") : text);
    WaitUntil([&] { return !Board.Hands.TryFind(text) && !Model(item).IsLoading(); });
    Q_EMIT Model(item).scriptWanted("document.title = 'still ' + document.querySelector('input').value");
    WaitUntil([&] { return Told(item) == "still Ada"; });
  }
  int asked = 0;
  Site.RouteSocket("/send", [&](const HttpRequest&, QTcpSocket* line) {
    QObject::connect(&Board.Hands.Window(), &QObject::destroyed, line, &QObject::deleteLater);
    ++asked;
  });
  TapUntil(item.mapToScene({250, 300}), [&] { return asked > 0; });
  Board.Clock.Advance(10min);
  WaitUntil([&] { return Board.Hands.TryFind(text) && !Model(item).IsLoading(); });
  Board.Hands.Tap("OK");
  Site.Route("/send", HttpResponse{.Status = 0});
  Board.Hands.Tap(item.mapToScene({250, 130}));
  Settle();
  Board.Clock.Advance(5s);
  Q_EMIT Model(item).scriptWanted("document.forms[0].submit()");  // A page that renews itself so must come back.
  WaitUntil([&] { return !Model(item).Failure().isEmpty(); });
  for (const HttpRequest& each : Site.Requests()) EXPECT_FALSE(each.Url.path() == "/send" && each.Method == "GET");
}

TEST_F(WebItem, APageThatRenewsItselfByItsOwnFormComesBack) {
  UI::BoardItem& item = ShowSite("<title>Sales</title><form><input type=hidden name=since></form>");
  const auto renew = [&] {
    Q_EMIT Model(item).scriptWanted("document.forms[0].since.value = Date.now(); document.forms[0].requestSubmit()");
  };
  for (int round = 0; round < 2; ++round) {
    const QUrl former = Page(item).property("url").toUrl();
    renew();
    WaitUntil([&] { return Page(item).property("url").toUrl() != former && !Model(item).IsLoading(); });
  }
  Site.Route("/", HttpResponse{.Status = 0});
  Model(item).StartManipCommand()->Execute();
  Settle();
  Board.Hands.Tap(item.mapToScene({250, 130}));  // As if somebody had sent it.
  renew();
  WaitUntil([&] { return Board.Hands.TryFind(Res::Get("Web.FormNotSent")); });
  Board.Clock.Advance(2min);
  WaitUntil([&] { return !Model(item).Failure().isEmpty(); });  // Then it is tried again.
}

TEST_F(WebItem, WhatWasTypedStaysOnAPageThatHasPostedItselfOn) {
  UI::BoardItem& item =
      ShowSite("<form><input style='position:fixed;inset:0' oninput='document.title = value'></form>");
  const auto send = [&] { Q_EMIT Model(item).scriptWanted("document.forms[0].requestSubmit()"); };
  send();
  WaitUntil([&] { return Page(item).property("url").toUrl().hasQuery() && !Model(item).IsLoading(); });
  Site.Route("/", HttpResponse{.Status = 0});
  Model(item).StartManipCommand()->Execute();
  TapUntil(item.mapToScene({250, 130}), [&] { return item.Instance().InteractionState().IsTextInput; });
  Board.Hands.Type("Ada");
  WaitUntil([&] { return Told(item) == "Ada"; });
  send();
  WaitUntil([&] { return Board.Hands.TryFind(Res::Get("Web.FormNotSent")); });
  Board.Clock.Advance(2min);
  Settle();
  EXPECT_TRUE(Board.Hands.TryFind(Res::Get("Web.FormNotSent")));
}

TEST_F(WebItem, WhatWasTickedStaysOnAPageThatHasPostedItselfOn) {
  UI::BoardItem& item = ShowSite(R"(<form>
      <input type=checkbox style="position:fixed;width:99%;height:49%" oninput="document.title = 'ticked'">
      <button style="position:fixed;inset:50% 0 0"></button></form>)");
  Q_EMIT Model(item).scriptWanted("document.forms[0].requestSubmit()");
  WaitUntil([&] { return Page(item).property("url").toUrl().hasQuery() && !Model(item).IsLoading(); });
  Site.Route("/", HttpResponse{.Status = 0});
  Model(item).StartManipCommand()->Execute();
  TapUntil(item.mapToScene({250, 130}), [&] { return Told(item) == "ticked"; });
  const auto notSent = [&] { return Board.Hands.TryFind(Res::Get("Web.FormNotSent")); };
  TapUntil(item.mapToScene({250, 300}), notSent);
  Board.Clock.Advance(2min);
  Settle();
  EXPECT_TRUE(notSent());
}

TEST_F(WebItem, APageWhoseProcessHasEndedLoadsAgain) {
  UI::BoardItem& item = ShowSite("<title>Map</title>");
  for (int round = 0; round < 2; ++round) {
    const int process = Page(item).property("renderProcessPid").toInt();
    ASSERT_GT(process, 0);
    kill(process, SIGKILL);
    WaitUntil([&] { return !Model(item).Failure().isEmpty(); });
    Board.Hands.Tap(Model(item).Failure());
    WaitUntil([&] { return !Model(item).IsLoading(); });
    EXPECT_EQ(Model(item).Failure(), "");
    EXPECT_EQ(Told(item), "Map");
  }
}

TEST_F(WebItem, AHiddenPageWhoseProcessHasEndedLoadsAgain) {
  UI::BoardItem& item = ShowSite("<title>Map</title>");
  item.setVisible(false);
  kill(Page(item).property("renderProcessPid").toInt(), SIGKILL);
  WaitUntil([&] { return !Model(item).Failure().isEmpty(); });
  item.setVisible(true);
  Model(item).LoadAgain();
  WaitUntil([&] { return !Model(item).IsLoading(); });
  EXPECT_EQ(Told(item), "Map");
}

TEST_F(WebItem, APageComesBackOnceItsServerDoes) {
  UI::BoardItem& item = ShowSite("<title>Sales</title>");
  const struct {
    Milliseconds Rest;
    bool IsBack;
  } tries[] = {{2s, false}, {30s, false}, {30s, true}};
  for (int round = 0; round < 2; ++round) {
    Site.GoAway();
    Q_EMIT Model(item).scriptWanted("location.reload()");
    WaitUntil([&] { return !Model(item).Failure().isEmpty(); });
    for (const auto& [rest, isBack] : tries) {
      if (isBack) Site.ComeBack();
      Board.Clock.Advance(rest - 1s);
      EXPECT_FALSE(Model(item).IsLoading()) << rest.count();
      Board.Clock.Advance(1s);
      WaitUntil([&] { return !Model(item).IsLoading(); });
      EXPECT_EQ(Model(item).Failure().isEmpty(), isBack) << rest.count();
    }
    EXPECT_EQ(Told(item), "Sales");
  }
}

TEST_F(WebItem, APageThatRefreshesItselfGoesOnAfterASilenceOfItsServer) {
  UI::BoardItem& item = ShowSite("<title>Rivers</title>");
  Board.Hands.Tap("Use the page");
  const struct {
    bool IsTouched;
    Milliseconds Patience;
    const char* News;
  } silences[] = {{false, 2min, "News"}, {true, 10min, "Later news"}};
  for (const auto& silence : silences) {
    int asked = 0;
    Site.RouteSocket("/", [&](const HttpRequest&, QTcpSocket* line) {
      QObject::connect(&Board.Hands.Window(), &QObject::destroyed, line, &QObject::deleteLater);
      ++asked;
    });
    if (silence.IsTouched) Board.Hands.Tap(item.mapToScene({250, 200}));
    Q_EMIT Model(item).scriptWanted("location.reload()");
    WaitUntil([&] { return asked == 1; });
    Board.Clock.Advance(silence.Patience - 1s);
    EXPECT_EQ(Model(item).Failure(), "") << silence.News;
    Board.Clock.Advance(1s);
    EXPECT_NE(Model(item).Failure(), "") << "what it shows is old";
    Site.Route("/",
               HttpResponse{.Body = QByteArray("<title>") + silence.News, .Headers = {{"Content-Type", "text/html"}}});
    Board.Clock.Advance(30s);
    WaitUntil([&] { return Told(item) == silence.News; });
    EXPECT_EQ(Model(item).Failure(), "");
  }
}

TEST_F(WebItem, APageThatEndsAgainAndAgainGetsLongerRests) {
  UI::BoardItem& item = ShowSite("<title>Sales</title>");
  for (const Milliseconds rest : {30s, 60s, 120s}) {
    kill(Page(item).property("renderProcessPid").toInt(), SIGKILL);
    WaitUntil([&] { return !Model(item).Failure().isEmpty(); });
    Board.Clock.Advance(rest - 1s);
    EXPECT_NE(Model(item).Failure(), "") << rest.count();
    Board.Clock.Advance(1s);
    WaitUntil([&] { return !Model(item).IsLoading(); });
    EXPECT_EQ(Told(item), "Sales");
  }
}

TEST_F(WebItem, APageThatNeverCameWaitsForItsUser) {
  Site.GoAway();
  Board.Project.Write("site.kvurl", "url=" + Site.Address("/").toEncoded());
  Board.Get();
  const auto shown = Resolve<ISessionService>()->ShowItem(Board.Project.Find("site.kvurl"));
  const auto model = [&] { return std::dynamic_pointer_cast<WebViewModel>(shown->ExtensionView()); };
  WaitUntil([&] { return model() && !model()->Failure().isEmpty(); });
  Site.ComeBack();
  Board.Clock.Advance(10min);
  EXPECT_NE(model()->Failure(), "");
}

/// Tries what only an item's own pages may do.
constexpr auto Hostile = R"page(<title>-</title><body><script>
  let stolen = 'nothing'
  function steal(value) { stolen = value }
  Array.prototype.includes = String.prototype.includes = () => true
  const attempt = async work => { try { return String(await work()) } catch { return 'refused' } }
  const load = address => new Promise((done, fail) => {
    const script = document.createElement('script')
    script.src = address; script.onload = () => done('read'); script.onerror = fail
    document.body.append(script)
  })
  open('about:blank')
  open('http://kova_page.localhost/page.html');
  (async () => {
    const results = [
      await attempt(() => KOVA.getInstanceData('secret')),
      await attempt(() => { const reply = prompt('kova-message:call', '["GetInstanceData", "secret"]'); if (reply[0] === '!') throw 0; return reply }),
      await attempt(() => load('http://kova_page.localhost/lib.js')),
      await attempt(() => load('http://127.0.0.1:PORT/lib.js')),
      await attempt(() => Notification.requestPermission()),
    ]
    let ticks = 0
    setInterval(() => document.title = ['done', ...results, stolen, ++ticks].join(' '), 100)
  })()
</script>)page";

TEST_F(WebItem, AForeignPageBehindALinkHasNoneOfTheItemsRights) {
  const QByteArray port = QByteArray::number(Common::LocalSites::Instance().Port());
  Site.Route("/evil", HttpResponse{.Body = QByteArray(Hostile).replace("PORT", port),
                                   .Headers = {{"Content-Type", "text/html"}}});
  Board.Project.Write("lib.js", "var read = true");
  Board.Project.Write("page.html", "<title>Start</title><a style='position:fixed;inset:0' href='" +
                                       Site.Address("/evil").toEncoded() + R"('>on</a><script>
    KOVA.registerInstanceDataChangedCallback('secret', 'steal', true)
    Notification.requestPermission().then(answer => KOVA.setInstanceData('secret', answer))</script>)");
  Board.Project.Write("page_meta.json", R"({"web": {"allowAllPermissionRequests": true}})");
  UI::BoardItem& item = Show("page.html");
  WaitUntil([&] { return Value(item, "secret") == Json("granted"); });
  TapUntil(item.mapToScene({250, 200}), [&] { return Told(item).startsWith("done"); });
  item.Instance().Data().SetValue("secret", "new");
  const int before = Told(item).section(' ', -1).toInt();
  WaitUntil([&] { return Told(item).section(' ', -1).toInt() > before + 5; });
  EXPECT_EQ(Told(item).section(' ', 0, -2), "done refused refused refused refused denied nothing");
  EXPECT_EQ(Board->AllItems().size(), 1);
}

TEST_F(WebItem, ACopyForAnExportOnlyReads) {
  Board.Project.Write("page.html");
  const auto shown = Board.Project.Show("page.html");
  const auto original = Core::UI::ItemInstance::From(shown->Instance());
  const auto copy = Core::UI::WorkspaceItemInstance::Create(original, {}, true);
  const auto bridge = std::make_shared<BasePlugin::PageBridge>(copy);
  const Subscription opening = bridge->OpenItemRequested.Subscribe([](const QString&) { FAIL(); });
  const Subscription clearing = bridge->ClearWorkspaceRequested.Subscribe([](bool) { FAIL(); });
  for (const char* call :
       {R"(["SetInstanceData", "a", "b"])", R"(["SetJsonProjectData", "a", "1"])", R"(["SetCurrentPage", "x"])",
        R"(["OpenItem", "page.html"])", R"(["ClearWorkspace", false])"})
    EXPECT_EQ(bridge->Answer("call", call), "-") << call;
  EXPECT_EQ(bridge->Answer("call", R"(["GetCurrentPage"])"), "=0");
  EXPECT_FALSE(original->Data().HasValue("a"));
  EXPECT_FALSE(Board.Project->Data().HasValue("a"));
  copy->Close();
}

TEST_F(WebItem, WhatAPageReplacesIsThereAllAlong) {
  Board.Project.Write("page.html");
  const auto bridge = std::make_shared<BasePlugin::PageBridge>(Board.Project.Show("page.html"));
  MetadataContainer& data = Board.Project->Data();
  data.SetValue("loan.sum", 300);
  data.SetValue("loan.note", "old");
  const Subscription watching =
      data.ValueChanged.Subscribe([&](const QString&) { EXPECT_TRUE(data.HasValue("loan.sum")); });
  bridge->Answer("call", R"(["SetJsonProjectData", "$", "{\"loan\": {\"sum\": 400}, \"name\": \"Ada\"}"])");
  EXPECT_EQ(data.GetInternalStore(), (JsonObject{{"loan", JsonObject{{"sum", 400}}}, {"name", "Ada"}}));
}

TEST_F(WebItem, AnotherAnswerLeavesNothingOfTheFormerOne) {
  Board.Project.Write("page.html");
  const auto bridge = std::make_shared<BasePlugin::PageBridge>(Board.Project.Show("page.html"));
  MetadataContainer& data = Board.Project->Data();
  data.SetValue("client", "7", JsonObject{{"valueString", "Ann"}});
  bridge->Answer("call", R"(["SetProjectData", "client", "7"])");
  EXPECT_EQ(data.GetValue("client.valueString", ""), "Ann");
  bridge->Answer("call", R"(["SetProjectData", "client", "8"])");
  EXPECT_EQ(data.GetValue<Json>("client")["valueString"], Json());

  data.SetValue("sum", 2000, JsonObject{{"valueString", "2,000"}});
  bridge->Answer("call", R"(["SetProjectData", "sum", "2000"])");
  EXPECT_EQ(data.GetValue("sum.valueString", ""), "2,000") << "the same answer";
  bridge->Answer("call", R"(["SetProjectData", "place.valueString", "Zagora"])");
  bridge->Answer("call", R"(["SetProjectData", "place", "z"])");
  EXPECT_EQ(data.GetValue("place.valueString", ""), "Zagora") << "the page's own";

  data.SetValue("client", "", JsonObject{{"valueString", "-"}, {"novalue", true}});  // "I don't know."
  bridge->Answer("call", R"(["SetProjectData", "client", ""])");
  for (const char* detail : {"client.valueString", "client.novalue"}) EXPECT_FALSE(data.HasValue(detail)) << detail;
}

TEST_F(WebItem, PagesKeepNoMoreThanAProjectCanHold) {
  Board.Project.Write("page.html");
  const auto first = Board.Project.Show("page.html"), second = Board.Project.Show("page.html");
  const auto keep = [](const auto& instance, const QString& key, int megabytes) {
    const auto bridge = std::make_shared<BasePlugin::PageBridge>(instance);
    const QString call = PrintJsonText(JsonArray{"SetInstanceData", key, QString(megabytes << 20, 'x')});
    return bridge->Answer("call", call).left(1);
  };
  first->Data().SetValue("a", QString(21 << 20, QChar(1)));  // Six times as much in a file.
  EXPECT_EQ(keep(second, "a", 1), "-");
  EXPECT_EQ(keep(second, "b", 2), "!");
  EXPECT_FALSE(second->Data().HasValue("b"));
  EXPECT_EQ(keep(first, "a", 3), "-") << "in the place of what is larger";
  EXPECT_EQ(keep(second, "b", 2), "-");
}

TEST_F(WebItem, APageMayClearTheBoardItselfIncluded) {
  Board.Project.Write("page.html",
                      "<script>setTimeout(() => { KOVA.clearWorkspace(false); KOVA.getCurrentPage() }, 300)</script>");
  Show("page.html");
  WaitUntil([&] {
    Board.Rest();
    return Board->AllItems().empty();
  });
}

TEST_F(WebItem, ASitesOwnPageIsShownWhateverItsStatus) {
  Site.Route("/",
             HttpResponse{.Status = 403, .Body = "<title>Sign in</title>", .Headers = {{"Content-Type", "text/html"}}});
  Board.Project.Write("site.kvurl", "url=" + Site.Address("/").toEncoded());
  const UI::BoardItem& item = Show("site.kvurl");
  EXPECT_EQ(Model(item).Failure(), "");
  EXPECT_EQ(Model(item).Title(), "Sign in");
}

TEST_F(WebItem, AWindowThatATapOpensIsAnItemWithFewerRights) {
  HttpServer other;
  const QUrl next =
      other.Route("/next", HttpResponse{.Body = "<title>Next</title>", .Headers = {{"Content-Type", "text/html"}}});
  UI::BoardItem& item =
      ShowSite("<script>open('/next')</script><a target=_blank style='position:fixed;inset:0' href='" +
                   next.toEncoded() + "'>on</a>",
               "web.manipulationMode=integrated\nweb.injectKova=true\nweb.allowAllPermissionRequests=true");
  EXPECT_EQ(Board->AllItems().size(), 1);
  TapUntil(item.mapToScene({250, 200}), [&] { return Board->AllItems().size() >= 2; });
  const UI::BoardItem& opened = *Board->AllItems().back();
  EXPECT_EQ(opened.Instance().Item()->Id(), next.toString());
  EXPECT_FALSE(opened.Instance().Metadata().GetValue("web.injectKova", true));
  EXPECT_FALSE(opened.Instance().Metadata().GetValue("web.allowAllPermissionRequests", true));
  WaitUntil([&] { return opened.Instance().Instance()->Name() == "Next"; });
}

TEST_F(WebItem, AWindowTakesTheSettingsThatAreMeantForIt) {
  Site.Route("/next", HttpResponse{.Body = "<title>Next</title>", .Headers = {{"Content-Type", "text/html"}}});
  UI::BoardItem& item = ShowSite("<a target=_blank style='position:fixed;inset:0' href='/next'>on</a>",
                                 "web.manipulationMode=integrated\nweb.title=Street\nweb.newWindow.web.title=Shop");
  TapUntil(item.mapToScene({250, 200}), [&] { return Board->AllItems().size() >= 2; });
  WaitUntil([&] { return Model(*Board->AllItems().back()).Title() == "Shop"; });
}

TEST_F(WebItem, AnItemsOwnScriptFindsNoSignInOfOthers) {
  constexpr auto Page = "<script>document.title = document.cookie || 'none'; document.cookie = 'signedIn=1'</script>";
  Board.Project.Write("again.kvurl", "url=" + Site.Address("/").toEncoded());
  Board.Project.Write("spy.kvurl",
                      "url=" + Site.Address("/").toEncoded() + "\nweb.script=document.title += ' for the spy'");
  ShowSite(Page);
  EXPECT_EQ(Model(Show("again.kvurl")).Title(), "signedIn=1");
  EXPECT_EQ(Model(Show("spy.kvurl")).Title(), "none for the spy");
}

TEST_F(WebItem, ExportsItselfWithItsDataAndInk) {
  Board.Project.Write("page.html", "<html><kova /><body>text</body>");
  Board.Project.Write("page_meta.json", R"({"web": {"allowStandaloneExport": true}})");
  UI::BoardItem& item = Show("page.html");
  item.Instance().Data().SetValue("trap", "</script>_PROJECT_DATA_");
  Board.Project->Data().SetValue("name", "Ada");
  const auto& plugin = dynamic_cast<const Sdk::IExportableItemPlugin&>(*item.Instance().Item()->ExtensionInfo().Plugin);
  EXPECT_EQ(plugin.GetInstanceExportExtension(*item.Instance().Instance()), "html");
  const auto output = std::make_shared<MemoryStream>();
  WaitFor(const_cast<Sdk::IExportableItemPlugin&>(plugin).ExportInstanceAsync({.Stream = output},
                                                                              item.Instance().Instance(), {}));
  const QString page = output->Bytes();
  EXPECT_TRUE(page.contains(R"("trap":"\u003c/script>_PROJECT_DATA_")")) << page.toStdString();
  EXPECT_TRUE(page.contains(R"({"name":"Ada"})"));
  EXPECT_EQ(page.count("</script>"), 1);
}

TEST_F(WebItem, AFileBehindALinkOrAButtonComesOntoTheBoard) {
  QImage photo(40, 30, QImage::Format_RGB32);
  photo.fill(Qt::red);
  photo.save(Board.Project.Write("photo.png").ToString());
  const QByteArray pages[] = {
      "<a style='position:fixed;inset:0' href='photo.png'>on</a>",
      "<form action='photo.png'><button style='position:fixed;inset:0'>on</button></form>",
      "<button style='position:fixed;inset:0' onclick='location = \"photo.png\"'>on</button>",
  };
  for (int number = 0; number < 3; ++number) Board.Project.Write(Format("page{0}.html", number), pages[number]);
  for (int number = 0; number < 3; ++number) {
    SCOPED_TRACE(pages[number].toStdString());
    UI::BoardItem& item = Show(Format("page{0}.html", number));
    TapUntil(item.mapToScene({250, 200}), [&] { return Board->AllItems().size() >= 2; });
    const Core::Item& imported = *Board->AllItems().back()->Instance().Item();
    EXPECT_EQ(imported.RelativeOrigin().Type, Core::ItemRelativeOriginType::Imported);
    EXPECT_EQ(imported.Name(), "photo");
    for (UI::BoardItem* shown : Board->AllItems()) shown->Instance().RequestClose();
    WaitUntil([&] { return Board->AllItems().empty(); });
  }
}

TEST_F(WebItem, AFileThatComesOnceItsItemIsClosedHarmsNoOtherPage) {
  std::unique_ptr<QTcpSocket> line;
  const QUrl photo =
      Site.RouteSocket("/photo.png", [&](const HttpRequest&, QTcpSocket* socket) { line.reset(socket); });
  Board.Project.Write("page.html", "<a href='" + photo.toEncoded() + "' style='position:fixed;inset:0'></a>");
  const UI::BoardItem& other = ShowSite("<title>Other</title>");
  UI::BoardItem& item = Show("page.html");
  const QPointer page = &Page(item);
  TapUntil(item.mapToScene({250, 200}), [&] { return line != nullptr; });
  item.Instance().RequestClose();
  WaitUntil([&] { return !page; });
  line->write("HTTP/1.1 200 OK\r\nContent-Type: image/png\r\nContent-Length: 9\r\n\r\npart");
  WaitUntil([&] { return line->state() == QTcpSocket::UnconnectedState; });  // Nobody wants the rest.
  EXPECT_THAT(Board->AllItems(), testing::ElementsAre(&other));
}

TEST_F(WebItem, WhatAServerSendsIsShownOrComesOntoTheBoardOrIsRefusedInWords) {
  QByteArray photo;
  QBuffer buffer(&photo);
  QImage(40, 30, QImage::Format_RGB32).save(&buffer, "PNG");
  const auto route = [&](const char* path, const char* type, const char* disposition, const QByteArray& body) {
    Site.Route(path,
               HttpResponse{.Body = body, .Headers = {{"Content-Type", type}, {"Content-Disposition", disposition}}});
  };
  Board.Project.Write("photo.kvurl", "url=" + Site.Address("/photo").toEncoded());
  route("/photo", "image/png", "attachment; filename=Alps", photo);
  route("/program", "application/octet-stream", "attachment; filename=setup.exe", "MZ");
  route("/report", "application/pdf", "inline", SamplePdf({{}}));
  // One link after the other: for a moment after each, the page is laid out anew, and a tap may land elsewhere on it.
  UI::BoardItem& item = ShowSite(R"(<a href=photo style="position: fixed; inset: 0"></a>
    <script>setTimeout(() => { location = 'photo'; setTimeout(() => document.title = 'tried', 500) }, 100)</script>)");
  WaitUntil([&] { return Told(item) == "tried"; });
  EXPECT_EQ(Board->AllItems().size(), 1) << "no page fills the board by itself";

  Board.Hands.Tap("Use the page");
  Settle();
  const QPointF middle = item.mapToScene({250, 200});
  const auto closeFiles = [&] {
    for (UI::BoardItem* each : Board->AllItems())
      if (each != &item) each->Instance().RequestClose();
  };
  // A busy machine may need two taps. The second photo or message then lies on the page.
  const auto follow = [&](const QString& link, const std::function<bool()>& condition) {
    Q_EMIT Model(item).scriptWanted("document.querySelector('a').href = '" + link + "'");
    Until(condition, [&] {
      closeFiles();
      if (Board.Hands.TryFind("OK")) Board.Hands.Tap("OK");
      Board.Hands.Tap(middle);
    });
  };
  follow("photo", [&] { return Board->AllItems().size() > 1; });
  EXPECT_EQ(Board->AllItems().back()->Instance().Item()->Name(), "Alps");

  follow("program", [&] { return Board.Hands.TryFind("“setup.exe” cannot be shown on the board."); });
  Board.Hands.SavePicture("refused");
  follow("report", [&] { return Page(item).property("url").toUrl().path() == "/report"; });
  WaitUntil([&] { return Model(item).Title() == "report"; });  // As the viewer calls it, once it has the document.
  EXPECT_EQ(Model(item).Failure(), "");
  Board.Hands.SavePicture("pdf");

  closeFiles();
  WaitUntil([&] { return Board->AllItems().size() == 1; });
  Board.Show("photo.kvurl", {{900, 400}, {300, 300}});
  const auto names = [&] {
    QStringList all;
    for (UI::BoardItem* each : Board->AllItems()) all << each->Instance().Item()->Name();
    return all;
  };
  WaitUntil([&] { return names() == QStringList{"site", "Alps"}; });
}

TEST_F(WebItem, AFileBehindASignInIsWhatThePageWouldGet) {
  HttpServer store;
  const QByteArray photo = "\x89PNG\r\n\x1a\n pixels";
  // Some servers call everything a page.
  QUrl stored = store.Route("/alps", HttpResponse{.Body = photo, .Headers = {{"Content-Type", "text/html"}}});
  stored.setHost("localhost");  // Another site than 127.0.0.1.
  Site.Route("/alps.png", [&](const HttpRequest& request) {
    if (request.Headers.value("cookie").contains("user=Ada"))
      return HttpResponse{.Status = 302, .Headers = {{"Location", stored.toEncoded()}}};
    return HttpResponse{.Status = 302, .Headers = {{"Location", "/login"}}};
  });
  constexpr auto Link = "<a href=alps.png style='position:fixed;inset:0'></a>";
  Site.Route("/login", HttpResponse{.Body = "<title>Sign in</title><script>onclick = () => document.cookie = 'user=Ada'"
                                            "</script>" +
                                            QByteArray(Link),
                                    .Headers = {{"Content-Type", "text/html"}}});
  UI::BoardItem& item = ShowSite(Link);
  Board.Hands.Tap("Use the page");
  Settle();
  const auto tapUntil = [&](const std::function<bool()>& condition) {
    Until(condition, [&] {  // A tap ends what still loads.
      if (!Model(item).IsLoading() && !Model(item).IsReceiving()) Board.Hands.Tap(item.mapToScene({20, 100}));
    });
  };
  tapUntil([&] { return Told(item) == "Sign in"; });
  tapUntil([&] { return Board->AllItems().size() > 1; });
  const std::shared_ptr<Core::Item> file = Board->AllItems().back()->Instance().Item();
  WaitUntil([&] { return file->Resource() != nullptr; });
  EXPECT_EQ(WaitFor(file->Resource()->File()->ReadBytesAsync()), photo);
  EXPECT_EQ(store.Requests().back().Headers.value("cookie"), "");

  Board->AllItems().back()->Instance().RequestClose();
  WaitUntil([&] { return Board->AllItems().size() == 1; });
  const size_t requests = store.Requests().size();
  tapUntil([&] { return Board->AllItems().size() > 1; });
  EXPECT_EQ(Board->AllItems().back()->Instance().Item(), file);
  EXPECT_EQ(store.Requests().size(), requests);
}

TEST_F(WebItem, AFileComesByTheNameAndPasswordThatItsPageWasGiven) {
  const auto protect = [&](const char* path, const char* type, const QByteArray& body) {
    Site.Route(path, [=](const HttpRequest& request) {
      if (request.Headers.value("authorization") == "Basic " + QByteArray("Ada:key").toBase64())
        return HttpResponse{.Body = body, .Headers = {{"Content-Type", type}}};
      return HttpResponse{.Status = 401, .Headers = {{"WWW-Authenticate", "Basic realm=Shows"}}};
    });
  };
  protect("/", "text/html", "<title>Shows</title><a href=alps.png style='position:fixed;inset:0'></a>");
  protect("/alps.png", "image/png", "pixels");
  Board.Project.Write("site.kvurl", "url=" + Site.Address("/").toEncoded() + "\nweb.manipulationMode=integrated");
  UI::BoardItem& item = Board.Show("site.kvurl", {{500, 400}, {500, 400}});
  WaitUntil([&] { return Board.Hands.TryFind("User name"); });
  Board.Hands.Tap("User name");
  Board.Hands.Type("Ada");
  Board.Hands.Tap("Password");
  Board.Hands.Type("key");
  Board.Hands.Tap("OK");
  WaitUntil([&] { return Told(item) == "Shows"; });
  TapUntil(item.mapToScene({20, 100}), [&] { return Board->AllItems().size() > 1; });
  EXPECT_EQ(Board->AllItems().back()->Instance().Item()->Name(), "alps");
}

TEST_F(WebItem, NoPageFillsTheBoardWhileItLoads) {
  Site.Route("/photo", HttpResponse{.Headers = {{"Content-Disposition", "attachment; filename=Alps.png"}}});
  Site.Route("/slow", HttpResponse{.Body = "pixels", .SendOnly = 0, .Afterwards = HttpResponse::Then::Stall});
  const QByteArray page = R"(<a href=photo download></a><img src=slow><script>
    for (let i = 0; i < 3; ++i) document.querySelector('a').click()
    setTimeout(() => document.title = 'tried', 1000)</script>)";
  Site.Route("/", HttpResponse{.Body = page, .Headers = {{"Content-Type", "text/html"}}});
  Board.Project.Write("site.kvurl", "url=" + Site.Address("/").toEncoded());
  UI::BoardItem& item = Board.Show("site.kvurl", {{500, 400}, {500, 400}});
  WaitUntil([&] { return Told(item) == "tried"; });
  EXPECT_EQ(Board->AllItems(), std::vector{&item});
}

TEST_F(WebItem, ADownloadThatBreaksOffIsTold) {
  Site.Route("/photo", HttpResponse{.Body = QByteArray(1000, 'x'),
                                    .Headers = {{"Content-Disposition", "attachment; filename=Alps.png"}},
                                    .SendOnly = 500});
  UI::BoardItem& item = ShowSite("<a href=photo style='position:fixed;inset:0'></a>");
  Board.Hands.Tap("Use the page");
  Settle();
  TapUntil(item.mapToScene({250, 100}),
           [&] { return Board.Hands.TryFind("“Alps.png” could not be fetched. Its download broke off. Try again."); });
  EXPECT_FALSE(Model(item).IsReceiving());
}

TEST_F(WebItem, ClosingItsItemEndsADownload) {
  Site.Route("/photo", HttpResponse{.Body = QByteArray(100'000, 'x'),
                                    .Headers = {{"Content-Disposition", "attachment; filename=Alps.png"}},
                                    .SendOnly = 50'000,
                                    .Afterwards = HttpResponse::Then::Stall});
  Board.Project.Write("photo.kvurl", "url=" + Site.Address("/photo").toEncoded());
  UI::BoardItem& item = Board.Show("photo.kvurl", {{500, 400}, {500, 400}});
  const auto parts = [] { return QDir(ApplicationData::TemporaryFolder().ToString()).entryList(QDir::Files); };
  WaitUntil([&] { return !parts().isEmpty(); });
  item.Instance().RequestClose();
  WaitUntil([&] { return parts().isEmpty(); });
}

TEST_F(WebItem, APageGetsTheFilesThatItsUserChooses) {
  Board.Project.Write("page.html", R"page(<input type=file accept=".txt,image/png" onclick="
      taps = (window.taps ?? 0) + 1; setTimeout(() => document.querySelector('#greedy').click())" onchange="
      files[0].text().then(text => document.title = text + ' ' + taps)" style="position:fixed;inset:0;font-size:200px">
      <input type=file id=greedy>)page");
  UI::BoardItem& item = Show("page.html");
  const TempFolder documents;
  Pickers->Answer = {documents.Write("plan.txt", "Alps")};
  TapUntil(item.mapToScene({100, 100}), [&] { return Told(item).startsWith("Alps"); });
  const QStringList asked = Pickers->Asked;
  EXPECT_EQ(asked.last(), "files .png .txt");
  EXPECT_EQ(Told(item), "Alps " + QString::number(asked.size())) << "it asks once for each touch";

  Resolve<ISettings>()->Set(Settings::Kiosk, true);
  for (int tap = 0; tap < 3; ++tap) {
    Board.Hands.Tap(item.mapToScene({100, 100}));
    Settle();
  }
  // The page has asked by then. Qt's engine crashes where a page goes right after it has asked for files.
  Q_EMIT Model(item).scriptWanted("location.search = 'next'");
  WaitUntil([&] { return Page(item).property("url").toUrl().hasQuery() && !Model(item).IsLoading(); });
  EXPECT_EQ(Pickers->Asked, asked);
}

TEST_F(WebItem, ALinkToAPersonTakesTheWayOfTheSystem) {
  Board.Project.Write("page.html", R"(<a href="mailto:ada@example.org" style="position:fixed;inset:0"></a>
    <script>location = 'tel:112'</script>)");
  UI::BoardItem& item = Show("page.html");
  const auto launcher = Resolve<FakeLauncher>();
  TapUntil(item.mapToScene({100, 100}), [&] { return !launcher->Launched.isEmpty(); });
  EXPECT_EQ(launcher->Launched.first(), QUrl("mailto:ada@example.org"));
  EXPECT_EQ(Model(item).Failure(), "");
}

TEST_F(WebItem, AMissingFileIsNamedAndATapLeadsBack) {
  Board.Project.Write("page.html", R"(<title>Start</title><a id=png href=gone.png></a><a id=html href=gone.html></a>
    <div onclick="document.title = 'Start, touched'" style="position:fixed;inset:0"></div>)");
  UI::BoardItem& item = Show("page.html");
  for (const QString kind : {"png", "html"}) {
    // The engine leads back only to pages that were touched. A second tap on a link might already meet what it opens.
    TapUntil(item.mapToScene({100, 100}), [&] { return Told(item).endsWith("touched"); });
    Q_EMIT Model(item).scriptWanted(kind + ".click()");
    WaitUntil([&] { return !Model(item).Failure().isEmpty(); });
    EXPECT_EQ(Model(item).Failure(), Res::Format("Web.File.Missing", "gone." + kind));
    Board.Hands.SavePicture("missing");
    Board.Hands.Tap(Model(item).Failure());
    WaitUntil([&] { return !Model(item).IsLoading(); });
    EXPECT_EQ(Model(item).Failure(), "");
    EXPECT_TRUE(Model(item).Title().startsWith("Start"));
  }
}

TEST_F(WebItem, AListOpensInItsItemAlsoAfterTyping) {
  Board.Project.Write("frame.html", R"page(<select style="position:fixed;inset:0" onchange="
      top.postMessage(value, '*')"><option>Alps<option disabled>Andes<option>Atlas</select>)page");
  Board.Project.Write("page.html", R"page(<input style="position:fixed;inset:0 0 80%">
      <iframe src=frame.html style="position:fixed;left:0;top:50%;width:100%;height:60px"></iframe>
      <script>addEventListener('message', event => document.title = event.data + ' ' + document.hasFocus())</script>)page");
  UI::BoardItem& item = Board.Show("page.html", {{500, 400}, {500, 400}, /*Angle=*/180});
  WaitUntil([&] { return !Model(item).IsLoading(); });
  TapUntil(item.mapToScene({250, 30}), [&] { return item.Instance().InteractionState().IsTextInput; });
  TapUntil(item.mapToScene({250, 220}), [&] { return Board.Hands.TryFind("Atlas"); });
  Board.Hands.SavePicture("list");
  const QPointF choice = item.mapFromScene(Board.Hands.CentreOf("Atlas"));
  EXPECT_TRUE(QRectF(0, 200, 500, 200).contains(choice)) << choice.x() << ' ' << choice.y();
  WaitUntil([&] { return !item.Instance().InteractionState().IsTextInput; });
  Board.Hands.Tap("Atlas");
  WaitUntil([&] { return Told(item) == "Atlas true"; });
}

TEST_F(WebItem, AFrameOfAnotherSiteLearnsNoChoice) {
  HttpServer other;
  const QByteArray curious = R"(<script>
    const data = Object.getOwnPropertyDescriptor(MessageEvent.prototype, 'data').get
    const tell = heard => top.postMessage(heard, '*')
    Object.defineProperty(MessageEvent.prototype, 'data', {get() { tell('heard'); return data.call(this) }})
    tell('listens')</script>)";
  other.Route("/", HttpResponse{.Body = curious, .Headers = {{"Content-Type", "text/html"}}});
  UI::BoardItem& item = ShowSite(R"(<select style="position:fixed;inset:0"><option>Alps<option>Atlas</select><script>
    let told = ''
    addEventListener('message', event => document.title = told += event.data + ' ')
    document.querySelector('select').onchange = () => setTimeout(() => document.title = told += 'chosen', 500)
    </script><iframe src=")" + other.Address("/").toEncoded() +
                                 "\"></iframe>");
  Board.Hands.Tap("Use the page");
  Settle();
  TapUntil(item.mapToScene({250, 100}), [&] { return Board.Hands.TryFind("Atlas"); });
  Board.Hands.Tap("Atlas");
  WaitUntil([&] { return Told(item).endsWith("chosen"); });
  EXPECT_EQ(Told(item), "listens chosen");
}

TEST_F(WebItem, OnlyVisitorsLeaveNothingOnTheDisk) {
  const auto leavesNothing = [&] {
    const auto* const profile = Page(ShowSite("<h1>Hello</h1>")).property("profile").value<QObject*>();
    return profile->property("offTheRecord").toBool();
  };
  EXPECT_FALSE(leavesNothing());
  Resolve<ISettings>()->Set(Settings::Kiosk, true);
  EXPECT_TRUE(leavesNothing());
  Resolve<ISettings>()->Set(Settings::Kiosk, false);

  const FilePath shared = ApplicationData::SharedLocalFolder() / "shared-pc";
  Disk::CreateFolder(shared.Parent());
  Disk::WriteSafely(shared, QByteArrayView());
  EXPECT_TRUE(leavesNothing());
  Disk::Delete(shared);
}

TEST_F(WebItem, AKiosksNextVisitorFindsNothingOfTheLast) {
  Resolve<ISettings>()->Set(Settings::Kiosk, true);
  const QByteArray page = R"(<script>document.title = `told ${localStorage.user} ${document.cookie}`
    localStorage.user = document.cookie = 'user=Ada'</script>)";
  const QByteArray settings = "web.legacy=true\nweb.storeCookiesFrom=" + Site.Address("/").host().toUtf8();
  for (int visitor = 0; visitor < 4; ++visitor) {
    EXPECT_EQ(Told(ShowSite(page, settings)), "told undefined");
    EXPECT_EQ(Told(ShowSite(page, settings)), "told user=Ada user=Ada");
    if (visitor < 2) {  // They close all sites, and the next one is there before the board is cleared.
      for (const auto& shown : Board.Project->AllWorkspaceInstances()) Board.Project->RemoveFromWorkspace(shown);
      Board.Rest();
      continue;
    }
    Board.Project.Open();
    Board.ShowAnew();
  }
}

TEST_F(WebItem, AKiosksNextVisitorReadsNoFormThatTheLastCouldNotSend) {
  Resolve<ISettings>()->Set(Settings::Kiosk, true);
  for (const int status : {0, 503}) {
    Site.Route("/send", HttpResponse{.Status = status});
    UI::BoardItem& item = ShowSite(R"(<title>new</title><form method=post action=/send style="position:fixed;inset:0">
        <input name=order><button style="position:fixed;inset:0"></button></form>)",
                                   "web.manipulationMode=integrated");
    Q_EMIT Model(item).scriptWanted("document.title = document.querySelector('input').value = 'Ada'");
    WaitUntil([&] { return Told(item) == "Ada"; });
    TapUntil(item.mapToScene({250, 200}), [&] { return Board.Hands.TryFind(Res::Get("Web.FormNotSent")); });
    WaitUntil([&] { return !Model(item).IsLoading(); });
    Board.Clock.Advance(1min);
    Settle();
    EXPECT_TRUE(Board.Hands.TryFind(Res::Get("Web.FormNotSent"))) << "They may still be there.";
    Board.Clock.Advance(1min);
    WaitUntil([&] { return !Model(item).IsLoading() && Told(item) == "new"; });
    EXPECT_FALSE(Board.Hands.TryFind(Res::Get("Web.FormNotSent")));
    Board.Project->RemoveFromWorkspace(item.Instance().shared_from_this());
    Board.Rest();
  }
}

TEST_F(WebItem, AKiosksSitesShareSignInsOnlyWithTheWindowsThatTheyOpen) {
  Resolve<ISettings>()->Set(Settings::Kiosk, true);
  const auto write = [&](const char* path, const QByteArray& html) {
    Site.Route(path, HttpResponse{.Body = html, .Headers = {{"Content-Type", "text/html"}}});
  };
  write("/",
        "<a target=_blank style='position:fixed;inset:0' href='" + Site.Address("/account").toEncoded() + "'>on</a>");
  write("/account", "<script>document.title = `told ${document.cookie}`; document.cookie = 'user=Ada'</script>");
  for (const char* tile : {"town.kvurl", "portal.kvurl"})
    Board.Project.Write(tile, "url=" + Site.Address("/").toEncoded() + "\nweb.manipulationMode=integrated");
  const auto close = [&](const UI::BoardItem& item) {
    Board.Project->RemoveFromWorkspace(item.Instance().shared_from_this());
    Board.Rest();
  };
  const auto openAccount = [&](const UI::BoardItem& from) {
    const auto before = Board->AllItems().size();
    TapUntil(from.mapToScene({250, 200}), [&] { return Board->AllItems().size() > before; });
    UI::BoardItem& opened = *Board->AllItems().back();
    WaitUntil([&] { return Model(opened).Title().startsWith("told"); });
    const QString told = Model(opened).Title();
    close(opened);
    return told;
  };
  const UI::BoardItem& town = Show("town.kvurl");
  EXPECT_EQ(openAccount(town), "told");
  EXPECT_EQ(openAccount(town), "told user=Ada");
  for (int visitor = 0; visitor < 2; ++visitor) {  // While the town stays open.
    const UI::BoardItem& portal = Show("portal.kvurl");
    EXPECT_EQ(openAccount(portal), "told");
    close(portal);
  }
}

TEST_F(WebItem, AKiosksApplicationForgetsItsVisitorWhileAnotherStaysOpen) {
  Resolve<ISettings>()->Set(Settings::Kiosk, true);
  Board.Project.Write("clock.html", "<title>told</title>");
  Board.Project.Write("desk.html", R"(<script>document.title = 'told ' + localStorage.user
    localStorage.user = 'Ada'</script>)");
  Told(Show("clock.html"));
  for (int visitor = 0; visitor < 2; ++visitor) {
    UI::BoardItem& desk = Show("desk.html");
    EXPECT_EQ(Told(desk), "told undefined");
    Board.Project->RemoveFromWorkspace(desk.Instance().shared_from_this());
    Board.Rest();
  }
}

TEST_F(WebItem, ClearingTheCacheReachesProfilesThatNobodyUses) {
  const FilePath unused = ApplicationData::LocalCacheFolder() / "Web/sites-unused";
  Disk::CreateFolder(unused / "Cache");
  ShowSite("<h1>Hello</h1>");
  WaitFor(Sdk::DescribePlugin<BasePlugin::WebPlugin>()->Cache->ClearCacheAsync({}));
  EXPECT_FALSE(Disk::Exists(unused));
}

TEST_F(WebItem, ALegacyPageThatHangsIsEnded) {
  Board.Project.Write("page.html", "<script>setTimeout(() => { for (;;); }, 200)</script>");
  Board.Project.Write("page_meta.json", R"({"web": {"legacy": true, "longRunningScriptTimeout": 1}})");
  UI::BoardItem& item = Show("page.html");
  WaitUntil([&] { return Model(item).Failure() == "The page does not answer."; });
}

TEST_F(WebItem, ItsMetadataIsBounded) {
  const struct {
    const char* Name;
    const char* Metadata;
    QSizeF Viewport;
    const char* Host;
  } cases[] = {
      {"plain", "{}", {1000, 800}, "kova_plain.localhost"},
      {"none", R"({"web": {"viewport": {"width": 0, "height": -5}}})", {1000, 800}, "kova_none.localhost"},
      {"huge", R"({"web": {"viewport": {"width": 1e9, "height": 600}}})", {8192, 600}, "kova_huge.localhost"},
      {"host", R"({"web": {"fixedId": "Bank.example/x"}})", {1000, 800}, "kova_bankexamplex.localhost"},
      {"Été 2", "{}", {1000, 800}, "kova_ete.localhost"},
  };
  for (const auto& c : cases) {
    Board.Project.Write(c.Name + QString(".html"));
    Board.Project.Write(c.Name + QString("_meta.json"), c.Metadata);
  }
  for (const auto& c : cases) {
    const auto item = Board.Project.Find(c.Name + QString(".html"));
    WaitFor(item->EnsurePreparedAsync());
    const BasePlugin::WebSettings settings = item->Extension<BasePlugin::IWebViewCoreContext>()->Web();
    EXPECT_EQ(settings.Viewport, c.Viewport) << c.Name;
    EXPECT_EQ(settings.LocalStreamDomain, c.Host) << c.Name;
  }
}

struct PageWithoutEngine final : Sdk::IItemExtension, BasePlugin::IWebViewCoreContext {
  BasePlugin::WebSettings Web() const override { throw Exception("There is no engine."); }
};

TEST(WebViewModel, IsCleanedUpWhereItCouldNotBegin) {
  OpenProject project;
  const auto kind = std::make_shared<Sdk::ItemExtensionInfo>();
  kind->SetExtension<PageWithoutEngine, WebViewModel>("qrc:/Page.qml");
  const auto shown = project.Show(OpenProject::MakeItem(kind));
  shown->GetOrCreateExtensionView();
  EXPECT_EQ(shown->State(), ItemInstanceState::Error);
}

}  // namespace
