/*
 * Checks pictures end to end by their pixels: most tests write a small two-coloured image into a
 * project, show it on a board and read from a screenshot where the red half lies. That one answer
 * covers orientation, decoding and placement together, without reaching into the view. The export
 * tests run the plugin into a memory stream instead and decode the bytes that come out. The
 * fixture gives each test its own board, plugin and fake export helper. Files have to be written
 * before they are shown, and the board has to come to rest before a screenshot says anything.
 */
#include <gtest/gtest.h>
#include <QBuffer>
#include <QImageReader>
#include <QImageWriter>
#include <QPainter>

#include "Ivra.BasePlugin/Image/ImageExtension.h"
#include "Ivra.BasePlugin/Image/ImagePlugin.h"
#include "Ivra.Core/Actions/MenuAction.h"
#include "Ivra.Framework/Imaging/Imaging.h"
#include "Ivra.Framework/Storage/IvraStoreService.h"
#include "Ivra.Framework/Storage/Streams/MemoryStream.h"
#include "Ivra.Framework/UI/Controls/Pictures/ImageEx.h"
#include "Ivra.UI/Controls/Board/BoardItem.h"
#include "Ivra.UI/Controls/Board/ContentHost.h"
#include "Ivra.UI/Services/Export/ExportHelper.h"
#include "Support/Board/OpenBoard.h"
#include "Support/Project/FakeExportHelper.h"
#include "Support/Waiting.h"

namespace Ivra::Testing {
namespace {

using BasePlugin::ImageExtension, BasePlugin::ImagePlugin;

/// Red on the left, blue on the right.
QByteArray flag(const char* format = "png", QSize size = {200, 100}, QImageIOHandler::Transformation tag = {}) {
  // For JPEG, Qt stores the tag as metadata and leaves the pixels as they lie, so a reader has to
  // turn the picture itself. With the default arguments red covers x from 0 to 99 and blue the
  // rest.
  QImage image(size, QImage::Format_RGB32);
  image.fill(Qt::blue);
  // The temporary painter is destroyed at the semicolon, so painting has ended before the image is
  // written.
  QPainter(&image).fillRect(0, 0, size.width() / 2, size.height(), Qt::red);
  QBuffer buffer;
  QImageWriter writer(&buffer, format);
  writer.setTransformation(tag);
  writer.write(image);
  return buffer.data();
}

// The margins leave room for what JPEG compression and smooth scaling do to pure red (255, 0, 0).
bool isRed(QColor color) { return color.red() > 200 && color.green() < 60 && color.blue() < 60; }

/// Where the red half of a flag lies.
std::string redSide(const QImage& image, QRect flag) {
  // Samples points a quarter of the width and height away from the centre, well clear of the edges
  // and of the border between the colours. For 200 by 100 the offsets are 50 and 25. A red top
  // left corner means "top" or "left", and the top right one decides; otherwise a red bottom right
  // corner means "right" or "bottom", decided the same way. If neither of these opposite corners
  // is red, no flag is visible.
  const QPoint across(flag.width() / 4, 0), down(0, flag.height() / 4);
  const auto isRedAt = [&](QPoint offset) { return isRed(image.pixelColor(flag.center() + offset)); };
  if (isRedAt(-across - down)) return isRedAt(across - down) ? "top" : "left";
  if (isRedAt(across + down)) return isRedAt(across - down) ? "right" : "bottom";
  return "nowhere";
}

// Takes its parameters by value because it suspends at the first co_await: the coroutine keeps its
// own copies, while references could dangle by the time the answer arrives.
Task<std::shared_ptr<IIvraFile>> copyOnceAnsweredAsync(Task<> answer,
                                                       decltype(Core::UI::ImportLoader::ImportAsync) copy,
                                                       Core::UI::ImportTarget target) {
  co_await answer;
  co_return co_await copy(target);
}

// Registers the image plugin before a test can show anything, so that the project knows who
// handles the pictures.
struct Pictures : testing::Test {
  Pictures() { Board.Project.Register<ImagePlugin>(); }

  // Returns only when the view reports that it is initialized, which is also reached by pictures
  // that cannot be decoded. The default centre is the point (400, 400), where some tests sample
  // the screenshot directly.
  UI::BoardItem& Show(const QString& path, QSizeF size, JsonObject data = {}, QPointF centre = {400, 400}) {
    UI::BoardItem& item = Board.Show(path, {centre, size}, std::move(data));
    WaitUntil([&] { return item.Content().View()->property("isInitialized").toBool(); });
    return item;
  }

  /// Its disk takes the copy only after the answer.
  std::shared_ptr<WorkspaceItemInstance> ImportOnceAnswered(const FilePath& original, Task<> answer) {
    // Starts from the ordinary copying loader and replaces only its import step. std::bind_front
    // copies the old ImportAsync before the assignment overwrites it, so the wrapper ends up
    // calling the original and not itself.
    Core::UI::ImportLoader loader = Core::UI::CopyFileImportLoader(FileAt(original));
    loader.ImportAsync = std::bind_front(copyOnceAnsweredAsync, answer, loader.ImportAsync);
    Board.Get();
    const auto shown =
        Board.Project->CreateWorkspaceInstance(Board.Project->Imported().CreateImportItem("a.png", loader));
    Board.Rest();
    return shown;
  }

  // Maps the item's rectangle into the scene, because the screenshot covers the whole board and
  // not just this item.
  std::string RedSideOf(UI::BoardItem& item) {
    Board.Rest();
    return redSide(Board.Hands.Picture(), item.mapRectToScene(item.boundingRect()).toRect());
  }

  // Gives null if the item has no "rotate" action, which is what the test of notes expects.
  // Callers that invoke the result directly rely on the picture being one that can be turned.
  static std::shared_ptr<MenuAction> RotationOf(UI::BoardItem& item) {
    for (const auto& action : item.Instance().MenuActions())
      if (action->Key() == "rotate") return action;
    return nullptr;
  }

  // Waits for the export and then reads back everything that was written. A failed export leaves
  // as an exception, which WithoutTheirFileFailToLeave counts on.
  QByteArray Export(const std::shared_ptr<IItemInstance>& instance) {
    const auto stream = std::make_shared<MemoryStream>();
    WaitFor(Plugin.ExportInstanceAsync({.Stream = stream}, instance, Helper));
    return WaitFor(stream->ToBytesAsync());
  }

  // Declared first, so the board exists before the plugin and the helper are made and is destroyed
  // after them.
  OpenBoard Board;
  ImagePlugin Plugin;
  std::shared_ptr<FakeExportHelper> Helper = std::make_shared<FakeExportHelper>();
};

TEST_F(Pictures, StandUprightWhateverTheirNameSays) {
  // The name claims PNG while the content is JPEG, so the format must come from the bytes. The tag
  // turns 200 by 100 into 100 by 200, hence the ratio 0.5, and brings the red left half to the
  // top.
  Board.Project.Write("phone.png", flag("jpeg", {200, 100}, QImageIOHandler::TransformationRotate90));
  UI::BoardItem& photo = Show("phone.png", {200, 400});

  EXPECT_EQ(photo.Instance().AspectRatio(), 0.5);
  EXPECT_EQ(RedSideOf(photo), "top");
}

TEST_F(Pictures, AreShownFromWhereTheyComeWhileASlowDiskTakesTheirCopy) {
  const TempFolder outside;
  const TaskSource<> answer;
  const auto photo = ImportOnceAnswered(outside.Write("flag.png", flag()), answer.GetTask());
  // The answer is still pending here, so no copy exists yet and the picture can only come from the
  // original file.
  EXPECT_EQ(RedSideOf(Board.ItemOf(*photo)), "left");
  EXPECT_EQ(photo->State(), ItemInstanceState::Preparing);
  Board.ItemOf(*photo).ZoomToFit();
  Board.Rest();
  // The size after zooming is remembered because the arrival of the copy must not undo what the
  // user did in the meantime.
  const QSizeF enlarged = Board.ItemOf(*photo).size();

  // Lets the copy go on; waiting for PrepareAsync() then makes sure that the following checks see
  // the finished import.
  answer.SetResult();
  WaitFor(photo->PrepareAsync());
  Board.Rest();
  EXPECT_EQ(RedSideOf(Board.ItemOf(*photo)), "left");
  EXPECT_NEAR(Board.ItemOf(*photo).width(), enlarged.width(), 1);
}

TEST_F(Pictures, AreOfferedAlsoWhereSomebodyHasClosedThemBeforeTheirCopyWasThere) {
  const TempFolder outside;
  const TaskSource<> answer;
  const auto photo = ImportOnceAnswered(outside.Write("flag.png", flag()), answer.GetTask());
  // The instance leaves the board while its copy is still waiting. The import must not be dropped
  // with it: after the answer the imported collection has to hold exactly one item.
  Board.Project->RemoveFromWorkspace(photo);
  Settle();
  answer.SetResult();
  WaitUntil([&] { return Board.Project->Imported().Items().Count() == 1; });
}

TEST_F(Pictures, GoRoundInQuarterTurnsAndKeepTheirArea) {
  Board.Project.Write("flag.png", flag());
  UI::BoardItem& photo = Show("flag.png", {400, 200});

  // The turns are clockwise: red starts on the left and passes top, right and bottom until it is
  // back. Width and height swap each time, between 400 by 200 and 200 by 400, so the area stays at
  // 80000 and the fourth turn restores the start.
  for (const std::string side : {"top", "right", "bottom", "left"}) {
    RotationOf(photo)->Invoke();
    EXPECT_EQ(RedSideOf(photo), side);
    EXPECT_EQ(photo.size().toSize(), side == "top" || side == "bottom" ? QSize(200, 400) : QSize(400, 200));
  }
}

TEST_F(Pictures, AreTurnedOnceByWhatWasStored) {
  Board.Project.Write("saved.png", flag());
  Board.Project.Write("preset.png", flag());
  Board.Project.Write("preset_meta.json", R"({"orientation": 90})");
  // The same orientation arrives in two ways, from the data of the instance and from the meta file
  // beside the picture. Both items are shown at 200 by 400, the size after the turn, so swapping
  // the sides again on loading would be noticed. Their centres are 500 apart, which keeps them
  // from overlapping.
  UI::BoardItem& saved = Show("saved.png", {200, 400}, {{"orientation", 90}});
  UI::BoardItem& preset = Show("preset.png", {200, 400}, {}, {900, 400});

  for (UI::BoardItem* photo : {&saved, &preset}) {
    EXPECT_EQ(RedSideOf(*photo), "top");
    EXPECT_EQ(photo->size().toSize(), QSize(200, 400));
    // One more quarter turn has to start from the stored 90 degrees: red goes from top to right.
    // Had the stored angle been ignored, it would go from left to top.
    RotationOf(*photo)->Invoke();
    EXPECT_EQ(RedSideOf(*photo), "right");
    EXPECT_EQ(photo->size().toSize(), QSize(400, 200));
  }
}

TEST_F(Pictures, AreDecodedAtTheSizeShown) {
  // The file is eight times as wide as it is shown, so decoding it in full would miss the first
  // limit by far.
  Board.Project.Write("large.jpg", flag("jpeg", {2400, 1200}));
  UI::BoardItem& photo = Show("large.jpg", {300, 150});
  const auto& picture = *photo.Content().View()->findChild<ImageEx*>("picture");
  EXPECT_LT(picture.DecodedSize().width(), 450);

  // Enlarging 300 by 2.5 gives 750, the least width that is still sharp. The reference to the
  // picture is kept across the change, so the same control has to decode again.
  photo.Instance().RequestSizeChange({{0.5, 0.5}, 2.5, 2.5});
  Board.Hands.Picture();
  Board.Rest();
  EXPECT_GE(picture.DecodedSize().width(), 750);
}

// Having an alpha channel is not enough to lose the shadow; what counts is whether the edges are
// see-through. A fill 59 wide leaves just the last of 60 columns clear and still passes as a
// rectangle, while the shape leaves a clear border of 10 on each side.
TEST_F(Pictures, CastTheShadowOfARectangleUnlessOneSeesThroughTheirEdges) {
  const struct {
    const char* Name;
    QRect Filled;
    bool HasShadow;
  } cases[] = {{"opaque, with an alpha channel", {0, 0, 60, 40}, true},
               {"blended at one edge by scaling", {0, 0, 59, 40}, true},
               {"a shape", {10, 10, 40, 20}, false}};
  for (const auto& c : cases) {
    QImage image(60, 40, QImage::Format_ARGB32);
    // A new QImage holds undefined pixels, so it has to be cleared before a part is filled.
    image.fill(Qt::transparent);
    QPainter(&image).fillRect(c.Filled, Qt::red);
    Board.Project.Write(QString(c.Name) + ".png", EncodePng(image));
  }
  for (const auto& c : cases) {
    UI::BoardItem& item = Show(QString(c.Name) + ".png", {300, 200});
    EXPECT_EQ(Board.Hands.TryFind("shadowHost") != nullptr, c.HasShadow) << c.Name;
    // The search covers the whole board, so a shadow left from this case would be found in the
    // next one.
    item.Discard();
  }
}

TEST_F(Pictures, SayWhenTheyCannotBeShown) {
  Board.Project.Write("torn.jpg", "no picture");
  Show("torn.jpg", {300, 300});
  EXPECT_TRUE(Board.Hands.TryFind("This picture cannot be shown."));
}

TEST_F(Pictures, AreShownInTheirOwnShapeOnceTheirDriveIsBack) {
  const FilePath place = Board.Project.Write("flag.png", flag());
  Board.Get();
  // The project has already been opened with the file in it, so the item is known although its
  // content is gone.
  QFile::remove(place.ToString());
  UI::BoardItem& photo = Show("flag.png", {300, 300});
  ASSERT_TRUE(Board.Hands.TryFind("This picture cannot be shown."));

  // Writing the file again is enough; the item is not shown anew. It started as a square of 300
  // because its shape was unknown, and now has to take the ratio 200 / 100 = 2 from the picture.
  Board.Project.Write("flag.png", flag());
  EXPECT_EQ(RedSideOf(photo), "left");
  EXPECT_EQ(photo.Instance().AspectRatio(), 2);
}

TEST_F(Pictures, AsNotesAreMaskedTintedAndWrittenOn) {
  QImage yellow(200, 200, QImage::Format_RGB32);
  yellow.fill(QColor(255, 220, 80));
  QBuffer png;
  yellow.save(&png, "png");
  Board.Project.Write("wall.png", flag());
  Board.Project.Write("note.png", png.data());
  Board.Project.Write("note_meta.json", R"({"canStick": true})");
  Board.Project.Write("note_mask.kvxaml", R"(<Ellipse Width="10" Height="10"/>)");
  UI::BoardItem& wall = Show("wall.png", {800, 400}, {}, {640, 400});
  UI::BoardItem& note = Show("note.png", {240, 240}, {}, {440, 400});
  EXPECT_FALSE(RotationOf(note));
  EXPECT_FALSE(Board.Hands.TryFind("stickDecoration"));
  // The note covers x 320 to 560 and y 280 to 520. The point (330, 290) lies inside that rectangle
  // but outside the ellipse, so the red half of the wall behind it, x 240 to 640, must show
  // through.
  EXPECT_TRUE(isRed(Board.Hands.Picture().pixelColor(330, 290))) << "outside the shape";
  EXPECT_EQ(Board.Hands.Picture().pixelColor(440, 400), yellow.pixelColor(0, 0));

  Board.Hands.Tap(QPointF(440, 400));
  Board.Hands.Key(Qt::Key_T, Qt::ControlModifier);
  Board.Hands.Type("Idea");
  EXPECT_EQ(note.Instance().Data().GetValue("text", ""), "Idea");
  Board.Hands.SavePicture("note");
  Export(note.Instance().Instance());
  // Once text is written on it, a note can no longer leave as its bare file, so the export has to
  // ask the helper for the view.
  EXPECT_TRUE(Helper->UsedView);

  const auto instance = note.ViewModel().Instance();  // Its board item is made anew on its host.
  instance->AttachTo(Core::UI::WorkspaceItemInstance::From(wall.Instance().Root()));
  Board.Rest();
  EXPECT_TRUE(Board.Hands.TryFind("stickDecoration"));
  EXPECT_NE(instance->Item()->Theme(), Theme::Default());
}

TEST_F(Pictures, AsNotesLetLongTextFillWhatIsFree) {
  const QString text = QString("Ask the harbour master. ").repeated(12).trimmed();
  Board.Project.Write("note.png", flag());
  Board.Project.Write("note_meta.json", R"({"canStick": true})");
  Show("note.png", {240, 240}, {{"text", text}});
  const QQuickItem& typed = *Board.Hands.Find(text);
  // Measured in the scene, so any scaling of the text counts. The height shows that the text runs
  // over several lines of the note.
  EXPECT_GT(typed.mapRectToScene(typed.boundingRect()).height(), 90);
}

TEST_F(Pictures, AsSheetsShowATextToItsEnd) {
  const QString page = QString("Ask the harbour master about the cranes.\n").repeated(200).trimmed();
  Board.Project.Write("lines.png", flag());
  Board.Project.Write("lines_meta.json", R"({"canWrite": true})");
  const UI::BoardItem& sheet = Show("lines.png", {400, 600}, {{"text", page}});
  const QQuickItem& typed = *Board.Hands.Find(page);
  // Uses the height that the whole text needs, not the one it was given: a text cut off at the
  // edge of the sheet would otherwise seem to fit.
  const QRectF place = typed.mapRectToScene(QRectF(0, 0, typed.width(), typed.implicitHeight()));
  EXPECT_TRUE(sheet.mapRectToScene(sheet.boundingRect()).contains(place));
}

// The angles move red from the left to the top at 90, to the right at 180 and to the bottom at
// 270. The GIF name holds PNG content and leaves as PNG, since Qt reads GIF but does not write it.
TEST_F(Pictures, LeaveInTheFormatThatTheirNameSays) {
  const struct {
    const char* Why;
    const char* Name;
    const char* Content;
    int Orientation;
    const char* Extension;
    const char* Format;
    const char* RedSide;
  } cases[] = {
      {"untouched", "a.JPG", "jpeg", 0, ".jpg", "jpeg", "left"},
      {"a quarter turn", "b.png", "png", 90, ".png", "png", "top"},
      {"upside down", "c.jpeg", "jpeg", 180, ".jpeg", "jpeg", "right"},
      {"keeps a rare format", "d.bmp", "bmp", 270, ".bmp", "bmp", "bottom"},
      {"keeps a modern one", "e.webp", "webp", 90, ".webp", "webp", "top"},
      {"a format that is only read", "f.gif", "png", 90, ".png", "png", "top"},
  };
  for (const auto& c : cases) Board.Project.Write(c.Name, flag(c.Content));
  for (const auto& c : cases) {
    const auto instance = Board.Project.Show(c.Name, {{"orientation", c.Orientation}})->Instance();
    QBuffer exported;
    exported.setData(Export(instance));
    // Equality is expected exactly when nothing was turned: an untouched picture leaves byte for
    // byte, which spares a JPEG a second lossy encoding.
    EXPECT_EQ(exported.data() == flag(c.Content), c.Orientation == 0) << c.Why;
    EXPECT_EQ(Plugin.GetInstanceExportExtension(*instance), c.Extension) << c.Why;
    QImageReader reader(&exported);
    // The reader gets a buffer without a name, so this format is found from the bytes and is
    // checked apart from the extension above.
    EXPECT_EQ(reader.format(), c.Format) << c.Why;
    const QImage image = reader.read();
    EXPECT_EQ(redSide(image, image.rect()), c.RedSide) << c.Why;

    const auto page = InstancePage::CurrentOf(instance);
    // Rendering a page is a second way out besides exporting and has to apply the same
    // orientation. The ratio below must be that of the turned picture, 0.5 for the second case.
    const QImage rendered = WaitFor(WaitFor(Plugin.RenderAsync(page, {}))->GetSoftwareBitmapAsync());
    EXPECT_EQ(redSide(rendered, rendered.rect()), c.RedSide) << c.Why;
    EXPECT_EQ(Plugin.GetInstanceAspectRatio(page), 1.0 * image.width() / image.height()) << c.Why;
  }
}

TEST_F(Pictures, LeaveUnderTheWholeNameOfTheirFileUnlessTheyWereGivenOne) {
  const UI::ExportHelper helper(nullptr);
  const std::array photos{"0008 Sunset.jpeg", "20260217_002221.JPG", "_MG_0417.JPG"};
  for (const char* name : photos) Board.Project.Write(name, flag("jpeg"));
  Board.Project.Write("stamp.png", flag());
  // While the file leaves untouched, its name stays whole, with leading digits and the case of the
  // extension. Something stuck to it forces a new JPEG, so ".jpeg" becomes ".jpg", and a name
  // given by the user then replaces only the part before the extension.
  for (const char* name : photos) EXPECT_EQ(helper.GetExportFilename(Board.Project.Show(name)->Instance()), name);
  const auto sunset = Board.Project.Show("0008 Sunset.jpeg");
  Board.Project.Show("stamp.png")->AttachTo(sunset);
  EXPECT_EQ(helper.GetExportFilename(sunset->Instance()), "0008 Sunset.jpg");
  sunset->Instance()->SetName("Winner");
  EXPECT_EQ(helper.GetExportFilename(sunset->Instance()), "Winner.jpg");
}

TEST_F(Pictures, LeaveWithWhatSticksToThem) {
  Board.Project.Write("wall.bmp", flag("bmp"));
  Board.Project.Write("stamp.png", flag());
  const auto wall = Board.Project.Show("wall.bmp");
  Board.Project.Show("stamp.png")->AttachTo(wall);

  EXPECT_EQ(Plugin.GetInstanceExportExtension(*wall->Instance()), ".jpg");
  // Neither half of the flag contains green, so a bright green channel in the corner proves that
  // the bytes are not just wall.bmp encoded again.
  EXPECT_GT(QImage::fromData(Export(wall->Instance()), "jpeg").pixelColor(0, 0).green(), 240);
}

TEST_F(Pictures, WithoutTheirFileFailToLeave) {
  const FilePath file = Board.Project.Write("gone.png", flag());
  const auto gone = Board.Project.Show("gone.png")->Instance();
  // Removed only after the item was shown, so the instance still refers to a file that is missing.
  // The second instance never had one.
  QFile::remove(file.ToString());
  const auto fileless = Board.Project.Show(OpenProject::MakeItem(Sdk::DescribePlugin<ImagePlugin>()))->Instance();

  EXPECT_THROW(Export(gone), Exception);
  EXPECT_THROW(Export(fileless), Exception);
}

TEST_F(Pictures, ComeFromTexturesToo) {
  // One compressed block of four by four red pixels.
  std::array<quint32, 34> dds{0x20534444, 124, 0x81007, 4, 4, 8};
  // The words not set here stay zero, because the initializer clears the rest of the array. The 34
  // words of 4 bytes make 136 bytes, written in the byte order of the machine.
  dds[19] = 32, dds[20] = 4, dds[21] = 0x31545844, dds[27] = 0x1000, dds[32] = 0xF800;
  Board.Project.Write("brick.dds", QByteArray(reinterpret_cast<const char*>(dds.data()), sizeof dds));
  Show("brick.dds", {300, 300});
  // The middle of the item, which Show() centres at (400, 400) by default.
  EXPECT_TRUE(isRed(Board.Hands.Picture().pixelColor(400, 400)));
}

}  // namespace
}  // namespace Ivra::Testing
