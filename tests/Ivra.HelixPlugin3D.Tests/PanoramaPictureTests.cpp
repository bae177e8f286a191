/*
 * Paints a sphere with ten coloured spots, lets FFmpeg project it to flat views, and checks that a
 * sphere, a cube, a cube in tiles and a film put the spots in the same places. Compare goes
 * through five directions, gets a picture of each from the given draw function and from Judge, and
 * measures how far the spots lie apart. Still pictures go from a project item through KrpanoReader
 * and TextureBuilder to the renderer; the film goes through SphereProjection. The cube's faces are
 * cut from the same sphere by Judge.
 */
#include <gmock/gmock.h>

#include <QImage>
#include <cmath>
#include <map>

#include "Ivra.BasePlugin/Image/ImagePlugin.h"
#include "Ivra.Core/Items/Item.h"
#include "Ivra.Framework/Core/Text/Format.h"
#include "Ivra.HelixPlugin3D/Cameras/LookAround.h"
#include "Ivra.HelixPlugin3D/Panoramas/Film/SphereProjection.h"
#include "Ivra.HelixPlugin3D/Panoramas/KrpanoReader.h"
#include "Ivra.HelixPlugin3D/Panoramas/PanoramaExtension.h"
#include "Ivra.HelixPlugin3D/Panoramas/PanoramaPlugin.h"
#include "Ivra.HelixPlugin3D/Panoramas/TextureBuilder.h"
#include "Ivra.HelixPlugin3D/Scenes/ExEffectsManager.h"
#include "Support/Clips.h"
#include "Support/Project/ServedProject.h"

// One picture of the whole sphere, shown in all ways that a panorama can have it. FFmpeg's own view of it is the judge.
namespace Ivra::HelixPlugin3D {
namespace {

using Testing::WaitFor;

// 16 by 9, the ratio that the sums for the horizontal angle write out. A change here needs the
// same change there.
constexpr QSize view(480, 270);
constexpr double fieldOfView = 78;

/// Marks at places of the sphere, in degrees to the right and up, each in a colour of its own.
struct Mark {
  int Yaw, Pitch;
  QColor Color;
};
// find lets a channel be off by up to 89, so two marks must lie further apart than that in at
// least one channel. The closest pairs differ by 127, such as orange and yellow in green.
const std::vector<Mark> marks = {{0, 0, Qt::red},          {30, 20, Qt::green},     {-35, -15, Qt::blue},
                                 {90, 0, Qt::yellow},      {178, 10, Qt::cyan},     {-165, -12, Qt::magenta},
                                 {-90, 5, Qt::white},      {45, 72, {255, 128, 0}}, {-135, 75, {128, 0, 255}},
                                 {100, -70, {0, 255, 128}}};

// X is to the right, Y ahead and Z up: yaw 90 gives about (1, 0, 0), and yaw 0 gives (0, 1, 0),
// where the camera in Compare starts.
QVector3D directionOf(double yaw, double pitch) {
  const double aside = qDegreesToRadians(yaw), up = qDegreesToRadians(pitch);
  return {float(std::cos(up) * std::sin(aside)), float(std::cos(up) * std::cos(aside)), float(std::sin(up))};
}

/// Round spots of 2 degrees on a dark ground.
QImage paintSphere(QSize size) {
  QImage sphere(size, QImage::Format_RGB32);
  for (int y = 0; y < size.height(); ++y)
    for (int x = 0; x < size.width(); ++x) {
      // Takes the middle of the pixel. At 1200 by 600, column 599 lies at -0.15 degrees and column
      // 600 at 0.15, so the picture is even about its centre.
      const QVector3D direction =
          directionOf(360 * ((x + 0.5) / size.width() - 0.5), 180 * (0.5 - (y + 0.5) / size.height()));
      QColor color(40, 40, 40);
      for (const Mark& mark : marks)
        if (QVector3D::dotProduct(direction, directionOf(mark.Yaw, mark.Pitch)) > std::cos(qDegreesToRadians(2.0)))
          color = mark.Color;
      sphere.setPixelColor(x, y, color);
    }
  return sphere;
}

/// The middle of that colour's spot; nothing where less than a whole one is seen.
std::optional<QPointF> find(const QImage& picture, QColor color) {
  const QImage pixels = picture.convertToFormat(QImage::Format_RGB32);
  const auto isSame = [](int a, int b) { return std::abs(a - b) < 90; };
  QPointF sum;
  int count = 0;
  for (int y = 0; y < picture.height(); ++y)
    for (int x = 0; x < picture.width(); ++x) {
      const QRgb seen = reinterpret_cast<const QRgb*>(pixels.constScanLine(y))[x];
      if (!isSame(qRed(seen), color.red()) || !isSame(qGreen(seen), color.green()) ||
          !isSame(qBlue(seen), color.blue()))
        continue;
      // A spot that touches the border may be cut off, and its mean would then lie beside its true
      // middle.
      if (x == 0 || y == 0 || x == picture.width() - 1 || y == picture.height() - 1) return std::nullopt;
      sum += QPointF(x + 0.5, y + 0.5);
      ++count;
    }
  // Near the middle of the view a whole spot has a radius of about 5.8 pixels and covers some 106,
  // so 30 or fewer are taken for stray ones.
  return count > 30 ? std::optional(sum / count) : std::nullopt;
}

class Judged : public testing::Test {
 protected:
  Judged() {
    Project.Register<PanoramaPlugin>();
    Project.Register<BasePlugin::ImagePlugin>();
    Sphere.save((Project.Folder() / "sphere.png").ToString());
  }

  /// `output` names how FFmpeg shows the sphere. All tests show the same.
  QImage Judge(const QString& output) const {
    // Shared by all tests of a run, so that FFmpeg draws each view once. The key is the output
    // alone, so a test with another sphere would get the wrong picture.
    static std::map<QString, QImage> known;
    QImage& picture = known[output];
    if (picture.isNull())
      picture = QImage::fromData(Testing::MakeClip(
          "png", Format("-i {0} -vf v360=e:{1}", (Project.Folder() / "sphere.png").ToString(), output)));
    return picture;
  }

  /// Compares what is seen in all directions, also across the seam and at a pole.
  template <class Draw>
  void Compare(Draw draw) {
    // The 78 degrees count from bottom to top. FFmpeg wants the angle across as well: 2 *
    // atan(tan(39) * 16 / 9) is about 110.4 degrees.
    const double across = qRadiansToDegrees(2 * std::atan(std::tan(qDegreesToRadians(fieldOfView / 2)) * 16 / 9));
    int compared = 0;
    for (const auto& [yaw, pitch] :
         std::vector<std::pair<int, int>>{{0, 0}, {30, 20}, {180, 0}, {-90, -25}, {45, 80}}) {
      PerspectiveCamera camera{.LookDirection = {0, 1, 0}, .FieldOfView = fieldOfView};
      // Tilts first and turns afterwards. The yaw is negated because LookAround counts it the
      // other way round from FFmpeg.
      camera = LookAround(LookAround(camera, {0, double(pitch)}), {-double(yaw), 0});
      const QImage seen = draw(camera);
      const QImage wanted = Judge(Format("flat:h_fov={0}:v_fov={1}:w={2}:h={3}:yaw={4}:pitch={5}", across, fieldOfView,
                                         view.width(), view.height(), yaw, pitch));
      ASSERT_EQ(seen.size(), wanted.size());
      for (const Mark& mark : marks) {
        const auto expected = find(wanted, mark.Color), found = find(seen, mark.Color);
        // Spots that FFmpeg does not show whole are no evidence. The count at the end makes sure
        // that enough were left to compare.
        if (!expected) continue;
        ASSERT_TRUE(found) << mark.Color.name() << " at " << yaw << ", " << pitch;
        ++compared;
        const QPointF off = *found - *expected;
        // Allows half a degree, measured at the middle of the view: 135 / tan(39) is a focal
        // length of about 167 pixels, so about 1.5 pixels.
        EXPECT_LT(std::hypot(off.x(), off.y()), FocalLengthOf(camera, view.height()) * qDegreesToRadians(0.5))
            << mark.Color.name() << " at " << yaw << ", " << pitch;
      }
    }
    EXPECT_GE(compared, 8);
  }
  void CompareItem(const QString& path) {
    const auto item = Project.Find(path);
    WaitFor(item->EnsurePreparedAsync());
    const KvScene scene =
        WaitFor(KrpanoReader::ResolveAsync(item->Extension<PanoramaExtension>()->Pano.Scenes.at(0), item));
    const auto content = WaitFor(TextureBuilder::BuildAsync(scene, 400, {}));
    ASSERT_TRUE(content);
    Compare([&](const PerspectiveCamera& camera) {
      return WaitFor(EffectsManagerHelper::Instance()->DrawAsync(this, {{content, camera}, view, true}));
    });
  }

  Testing::ServedProject Project;
  const QImage Sphere = paintSphere({1200, 600});
};

struct Face {
  const char* Letter;
  int Yaw, Pitch;
};
constexpr Face faces[] = {{"f", 0, 0}, {"r", 90, 0}, {"b", 180, 0}, {"l", -90, 0}, {"u", 0, 90}, {"d", 0, -90}};

TEST_F(Judged, ASphereHasAPixelForEachOfTheView) {
  Project.Write("a.panorama/sphere.png");
  Sphere.save((Project.Folder() / "a.panorama/sphere.png").ToString());
  const auto item = Project.Find("a.panorama");
  WaitFor(item->EnsurePreparedAsync());
  const KvScene scene =
      WaitFor(KrpanoReader::ResolveAsync(item->Extension<PanoramaExtension>()->Pano.Scenes.at(0), item));
  for (const int focalLength : {40, 50, 60, 70, 80, 90, 100, 120}) {
    const auto content = WaitFor(TextureBuilder::BuildAsync(scene, focalLength, {}));
    const int width = content->Meshes.at(0).Material.DiffuseMap->Pixels.width();
    // Texture pixels for each pixel in the middle of the view. At a focal length of 80 the full
    // circle is 503 pixels long, so the texture has to be more than 653 and at most 1005 wide.
    EXPECT_THAT(width / (2 * M_PI * focalLength), testing::AllOf(testing::Gt(1.3), testing::Le(2))) << focalLength;
  }
}

TEST_F(Judged, ASphere) {
  Project.Write("a.panorama/sphere.png");
  Sphere.save((Project.Folder() / "a.panorama/sphere.png").ToString());
  CompareItem("a.panorama");
}

TEST_F(Judged, ACubeAndOneInTiles) {
  constexpr int side = 600, tile = 256;
  for (const Face& face : faces) {
    const QImage picture =
        Judge(Format("flat:h_fov=90:v_fov=90:w={0}:h={0}:yaw={1}:pitch={2}", side, face.Yaw, face.Pitch));
    const auto save = [&](const QString& name, const QImage& part) {
      Project.Write(name);
      part.save((Project.Folder() / name).ToString());
    };
    save(Format("b.panorama/room_{0}.png", face.Letter), picture);
    // 600 is not a multiple of 256, so the third row and column are only 88 pixels. Cutting with
    // the picture's own area keeps copy from filling the rest with blank pixels.
    for (int row = 0; row < 3; ++row)
      for (int column = 0; column < 3; ++column)
        save(Format("c.panorama/{0}/{1}_{2}.png", face.Letter, row + 1, column + 1),
             picture.copy(QRect(column * tile, row * tile, tile, tile) & picture.rect()));
  }
  Project.Write("c.panorama/tour.xml", R"(<krpano><scene name="a"><image multires="true" tilesize="256">
    <level tiledimagewidth="600" tiledimageheight="600">
    <front url="f/%v_%h.png"/><right url="r/%v_%h.png"/><back url="b/%v_%h.png"/><left url="l/%v_%h.png"/>
    <up url="u/%v_%h.png"/><down url="d/%v_%h.png"/></level></image></scene></krpano>)");
  CompareItem("b.panorama");
  CompareItem("c.panorama");
}

TEST_F(Judged, AFilm) {
  const double across = qRadiansToDegrees(2 * std::atan(std::tan(qDegreesToRadians(fieldOfView / 2)) * 16 / 9));
  Compare([&](const PerspectiveCamera& camera) {
    SphereProjection projection(across);
    std::optional<QImage> seen;
    const Subscription listening = projection.PictureReady.Subscribe([&](const QImage& picture) { seen = picture; });
    projection.FitTo(view, Sphere.size());
    // Turns the camera's direction back into angles, the reverse of directionOf.
    const double pitch = std::asin(camera.LookDirection.z());
    const double yaw = std::atan2(camera.LookDirection.x(), camera.LookDirection.y());
    // Rotate turns by 0.2 degrees for each unit, hence the division: 20 degrees up become 100
    // units, and 30 to the right become -150.
    projection.Rotate(QPointF(0, qRadiansToDegrees(pitch)) / 0.2, false);
    projection.Rotate(QPointF(-qRadiansToDegrees(yaw), 0) / 0.2, false);
    projection.Show(Sphere);
    Testing::WaitUntil([&] { return seen.has_value(); });
    return *seen;
  });
}

}  // namespace
}  // namespace Ivra::HelixPlugin3D
