/*
 * Checks the camera arithmetic, the table of techniques and, above all, the pictures the renderer
 * makes. A drawing test builds a scene from Board and ContentOf, changes what it is about, sends
 * it through Draw, and then names single pixels with At or counts pixels across two pictures. Most
 * limits are therefore coarse colours and wide margins rather than exact images. Draw waits for
 * its picture before it returns; the last test calls DrawAsync itself so that requests can
 * overlap.
 */
#include <gmock/gmock.h>

#include <QBuffer>

#include "Ivra.Framework/Core/Async/TaskExtensions.h"
#include "Ivra.Framework/Imaging/Imaging.h"
#include "Ivra.HelixPlugin3D/Cameras/CameraData.h"
#include "Ivra.HelixPlugin3D/Obj3D/SkyBox.h"
#include "Ivra.HelixPlugin3D/Scenes/ExEffectsManager.h"
#include "Support/Waiting.h"

namespace Ivra::HelixPlugin3D {
namespace {

using Testing::WaitFor;

constexpr Orientation Standing{{0, 1, 0}, {0, 0, 1}};

TEST(Cameras, SeeANewModelFromItsFrontTurnedAndFromAbove) {
  // The angles are degrees: 30 up gives the height sin 30 = 0.5 and leaves cos 30 = 0.866 level,
  // which the other 30 splits into -0.866 × 0.5 = -0.433 and 0.866 × 0.866 = 0.75.
  const QVector3D place = GetCameraRelativePosition(Standing, 30, 30, 1);
  EXPECT_LT((place - QVector3D(-0.433f, 0.5f, 0.75f)).length(), 1e-3);
}

TEST(Cameras, StopShortOfThePolesHoweverQuickTheFinger) {
  PerspectiveCamera camera{.Position = {0, 0, 5}, .LookDirection = {0, 0, -5}, .UpDirection = {0, 1, 0}};
  // Each step starts from the result of the one before. The distance has to stay 5, and z must
  // stay positive, since a camera past the pole would come down on the far side.
  for (const float step : {170.f, 30.f, -400.f, 90.f, -3.f}) {
    camera = Orbit(camera, {}, Standing.Up, 0, step);
    EXPECT_LE(std::abs(camera.Position.y() / 5), 0.9951f);
    EXPECT_NEAR(camera.Position.length(), 5, 1e-3);
    EXPECT_GT(camera.Position.z(), 0) << "it went over the pole";
  }
  // This height is already beyond the limit. A step down must bring the camera back into range,
  // while a step up must leave it where it is.
  camera.Position = {0, 5, 0.01f};  // From an old project.
  EXPECT_LT(Orbit(camera, {}, Standing.Up, 0, -10).Position.y(), 4.95f);
  EXPECT_NEAR(Orbit(camera, {}, Standing.Up, 0, 10).Position.y(), 5, 1e-3);
}

TEST(Cameras, ComeBackFromAnInstanceAsTheyWere) {
  MetadataContainer data;
  EXPECT_FALSE(CameraData::HasData(data));
  // A third needs all the digits of a float, and 3e-9 would vanish at a fixed number of decimals,
  // so the exact comparison below notices any loss.
  const PerspectiveCamera camera{{0.1f, -2, 3e-9f}, {1, 2, 1 / 3.f}, {0, 0, 1}};
  CameraData::WriteCameraData(data, camera);
  EXPECT_EQ(data.GetValue("camera.UpDirection", ""), R"({"X":0.0,"Y":0.0,"Z":1.0,"IsNormalized":true,"IsZero":false})");
  EXPECT_TRUE(CameraData::HasData(data));
  EXPECT_EQ(CameraData::ReadCameraData(data, {}), camera);

  // Writing equal values again must not mark the data as changed.
  data.Modified = false;
  CameraData::WriteCameraData(data, camera);
  EXPECT_FALSE(data.Modified);

  // A zero direction, a number too large for a float and a cut-off text each make the whole camera
  // count as absent, though its other entries are still good.
  for (const char* broken : {R"({"X":0,"Y":0,"Z":0})", R"({"X":1e300,"Y":0,"Z":0})", "{"}) {
    data.SetValue("camera.LookDirection", broken);
    EXPECT_FALSE(CameraData::HasData(data)) << broken;
  }
}

TEST(Techniques, AreTheNineWithAllTheirPasses) {
  std::vector<std::pair<std::string_view, size_t>> all;
  for (const Technique& technique : LoadTechniqueDescriptions())
    all.emplace_back(technique.Name, technique.Passes.size());
  const std::vector<std::pair<std::string_view, size_t>> expected = {{"RenderMesh", 30},
                                                                     {"RenderMeshBatch", 25},
                                                                     {"RenderInstancingMesh", 26},
                                                                     {"Skybox", 1},
                                                                     {"PlaneGrid", 1},
                                                                     {"ScreenQuad", 1},
                                                                     {"Sprite2D", 1},
                                                                     {"SSAO", 2},
                                                                     {"PostEffectFXAA", 2}};
  EXPECT_EQ(all, expected);
  EXPECT_THAT(FindPass("RenderMeshBatch", "RenderShadow").Shaders,
              testing::ElementsAre("VSMeshBatchedShadow", "PSShadow"));
  EXPECT_THAT(FindPass("RenderInstancingMesh", "RenderShadow").Shaders,
              testing::ElementsAre("VSMeshShadow", "PSShadow"));
  EXPECT_EQ(FindPass("RenderInstancingMesh", "EffectMeshXRayP2").StencilRef, 1);
  EXPECT_THROW(FindPass("RenderMeshBatch", "RenderViewCube"), ArgumentException);
}

// Drawings

SharedPicture Plain(QColor color) {
  QImage image(4, 4, QImage::Format_ARGB32);
  image.fill(color);
  return ToScenePicture(image);
}

/// A square that faces the camera, whose texture is red on the left, blue on the right and green at its lower edge.
SceneMesh Board(float size = 1, float z = 0) {
  QImage picture(64, 64, QImage::Format_ARGB32);
  picture.fill(Qt::red);
  for (int y = 0; y < 64; ++y)
    for (int x = 0; x < 64; ++x)
      if (y >= 48 || x >= 32) picture.setPixelColor(x, y, y >= 48 ? Qt::green : Qt::blue);
  auto mesh = std::make_shared<MeshGeometry3D>();
  // The corners run anticlockwise as seen from positive z, so both triangles face that way.
  // Texture coordinate v is 0 at the top corners, which keeps row 0 of the picture uppermost.
  mesh->Positions = {{-size, -size, z}, {size, -size, z}, {size, size, z}, {-size, size, z}};
  mesh->TextureCoordinates = {{0, 1}, {1, 1}, {1, 0}, {0, 0}};
  mesh->TriangleIndices = {0, 1, 2, 0, 2, 3};
  ComputeNormals(*mesh);
  ComputeTangents(*mesh);
  SceneMesh board{.Geometry = mesh, .Bounds = BoxAround(mesh->Positions)};
  board.Material.DiffuseColor = {1, 1, 1, 1};
  board.Material.DiffuseMap = ToScenePicture(picture);
  return board;
}

TEST(Normals, AreThereForTheFinestMesh) {
  MeshGeometry3D mesh;
  // Edges of 1e-5 give a cross product of length 1e-10, so a fixed threshold for zero could
  // mistake this triangle for a degenerate one.
  mesh.Positions = {{0, 0, 0}, {1e-5f, 0, 0}, {0, 1e-5f, 0}};
  mesh.TriangleIndices = {0, 1, 2};
  ComputeNormals(mesh);
  EXPECT_EQ(mesh.Normals.front(), QVector3D(0, 0, 1));
}

SceneContent ContentOf(std::vector<SceneMesh> meshes) {
  SceneContent content{.Meshes = std::move(meshes), .Model = Standing, .Bounds = {{}, 2}};
  content.Lights = {.Up = {2, 4, 4}, .Down = {-2, -4, -4}, .Direction = {-2, -4, -4}, .Range = 100};
  content.Backdrop.Color = Qt::white;
  return content;
}

QImage Draw(const SceneContent& content, QVector3D from = {0, 0, 4}, bool isSmooth = false, QSize size = {200, 100}) {
  const PerspectiveCamera camera{.Position = from, .LookDirection = -from, .UpDirection = {0, 1, 0}};
  // The address of the content stands for the view that asks. The request gets its own copy of the
  // scene, and the camera looks at the origin.
  return WaitFor(EffectsManagerHelper::Instance()->DrawAsync(
      &content, {{std::make_shared<SceneContent>(content), camera}, size, isSmooth}));
}

/// The name of the strongest part of the pixel's colour, or of its brightness.
std::string At(const QImage& picture, double x, double y) {
  const QColor color = picture.pixelColor(qRound(x * picture.width()), qRound(y * picture.height()));
  const int low = std::min({color.red(), color.green(), color.blue()}),
            high = std::max({color.red(), color.green(), color.blue()});
  // Channels less than 40 apart count as colourless: 128, 128, 128 is grey. On a tie red goes
  // before green and green before blue, so yellow would be named red.
  if (high - low < 40) return high < 60 ? "black" : high > 225 ? "white" : "grey";
  return color.red() == high ? "red" : color.green() == high ? "green" : "blue";
}

TEST(Drawing, ShowsAPictureUprightAndFromBehindTheOtherWayRound) {
  for (const bool isSmooth : {false, true}) {
    const QImage front = Draw(ContentOf({Board()}), {0, 0, 4}, isSmooth),
                 back = Draw(ContentOf({Board()}), {0, 0, -4}, isSmooth);
    EXPECT_EQ(front.size(), QSize(200, 100));
    EXPECT_EQ(At(front, 0.45, 0.4), "red");
    EXPECT_EQ(At(front, 0.55, 0.4), "blue");
    EXPECT_EQ(At(front, 0.5, 0.7), "green");
    EXPECT_EQ(At(front, 0.05, 0.5), "white");
    EXPECT_EQ(At(back, 0.45, 0.4), "blue") << "its back is lit too";
  }
}

TEST(Drawing, JoinsALargePictureFromSmoothBands) {
  SceneContent content = ContentOf({Board()});
  content.Backdrop.Picture = Board().Material.DiffuseMap;
  const QSize size(1000, 1600);
  const QImage rough = Draw(content, {0, 1, 4}, false, size), smooth = Draw(content, {0, 1, 4}, true, size);
  int others = 0;
  // Each row is sampled at every hundredth column, which gives 1,600 × 10 samples. Ten rows that
  // differ right across, as a misplaced band could cause, already reach the limit.
  for (int y = 0; y < size.height(); ++y)
    for (int x = 0; x < size.width(); x += 100)
      others += qAbs(qGray(rough.pixel(x, y)) - qGray(smooth.pixel(x, y))) > 8;
  EXPECT_LT(others, 100) << "of 16,000: only edges differ";
}

TEST(Drawing, LetsWhatIsBehindShineThroughInAnyOrder) {
  // The glass stands nearer to the camera than the board at z = 0. The meshes are passed in both
  // orders and the pictures must be identical, so the order of the list may not matter.
  SceneMesh glass = Board(1, 0.5f);
  glass.Material.DiffuseMap = Plain(Qt::green);
  glass.Material.DiffuseColor.setW(0.3f);
  const QImage first = Draw(ContentOf({glass, Board()})), last = Draw(ContentOf({Board(), glass}));
  EXPECT_EQ(first, last);
  EXPECT_EQ(At(first, 0.45, 0.4), "red");
  EXPECT_GT(first.pixelColor(90, 40).green(), 30);

  glass.Material.DiffuseColor.setW(1);
  // The map is opaque black, so it is the darkness of its colour, not its own alpha, that hides
  // the glass.
  glass.Material.DiffuseAlphaMap = Plain(Qt::black);
  EXPECT_EQ(At(Draw(ContentOf({glass, Board()})), 0.45, 0.4), "red") << "its alpha map makes it invisible";
}

TEST(Drawing, NeverBlackensAModelByItsNormalMap) {
  // A normal map stores each axis from -1 to 1 as a channel from 0 to 255, so black means (-1, -1,
  // -1), which points away from the viewer. The white texture leaves the lighting as the cause of
  // any black.
  for (const QColor tilt : {Qt::black, Qt::white, Qt::red, Qt::cyan}) {
    SceneMesh board = Board();
    board.Material.DiffuseMap = Plain(Qt::white);
    board.Material.NormalMap = Plain(tilt);
    EXPECT_NE(At(Draw(ContentOf({board})), 0.5, 0.5), "black") << tilt.name();
  }
}

TEST(Drawing, ShowsOnlyTheEdgesOfAWireModel) {
  SceneMesh wire = Board();
  wire.Material.DiffuseColor = {0.2f, 0.2f, 0.2f, 1};
  wire.Shading = SceneShading::Wire;
  const QImage picture = Draw(ContentOf({wire}));
  int drawn = 0;
  // The row crosses the outline twice, hence at least 2 dark pixels, and may cross the diagonal
  // too. The upper limit leaves room for thick lines but not for a filled square.
  for (int x = 0; x < picture.width(); ++x) drawn += picture.pixelColor(x, 30).lightness() < 200;
  EXPECT_GE(drawn, 2);
  EXPECT_LE(drawn, 12);
}

TEST(Drawing, LaysAShadowOnTheFloorAndHidesTheFloorFromBelow) {
  SceneContent content = ContentOf({Board(0.5f)});
  content.Floor = SceneFloor{{0, -0.5f, 0}, Standing, 5};
  const QImage above = Draw(content, {0, 3, 3});
  // The second picture differs in the shadow alone, so pixels that are darker in the first belong
  // to it.
  content.Meshes[0].ThrowShadow = false;
  const QImage without = Draw(content, {0, 3, 3});
  int darker = 0;
  for (int y = 0; y < 100; ++y)
    for (int x = 0; x < 200; ++x)
      darker += above.pixelColor(x, y).lightness() + 30 < without.pixelColor(x, y).lightness();
  EXPECT_GT(darker, 50);
  EXPECT_EQ(At(Draw(content, {0, -3, 3}), 0.5, 0.5), "blue") << "the floor would lie before it";
}

TEST(Drawing, LaysTheFloorBelowAFlatPlan) {
  SceneMesh plan = Board();
  auto flat = std::make_shared<MeshGeometry3D>(*plan.Geometry);
  // The plan now lies in the very plane of the floor, so their depths tie and rounding could let
  // the floor break through. The copied normals still point along z and must be computed anew.
  flat->Positions = {{-1, 0, 1.1f}, {0.9f, 0, 1}, {1, 0, -1}, {-1.2f, 0, -1}};
  ComputeNormals(*flat);
  plan.Geometry = flat;
  plan.Material.DiffuseMap = Plain(Qt::red);
  SceneContent content = ContentOf({plan});
  content.Floor = SceneFloor{{}, Standing, 10};
  for (const QVector3D from : {QVector3D(0.3f, 4, 0.1f), QVector3D(1, 0.4f, 4)})
    for (const bool isSmooth : {false, true}) {
      const QImage picture = Draw(content, from, isSmooth, {600, 300});
      content.Floor.reset();
      const QImage bare = Draw(content, from, isSmooth, {600, 300});
      content.Floor = SceneFloor{{}, Standing, 10};
      // Counts pixels that show the red plan without the floor but something lighter with it. The
      // white backdrop has too much green to count. Fewer than 5 of 180,000 may do so.
      int hidden = 0;
      for (int y = 0; y < 300; ++y)
        for (int x = 0; x < 600; ++x)
          hidden += bare.pixelColor(x, y).green() < 9 && picture.pixelColor(x, y).green() > 99;
      EXPECT_LT(hidden, 5) << from.y() << isSmooth;
    }
}

QByteArray SkyBoxFile() {
  QByteArray file("DDS ");
  const auto add = [&](std::initializer_list<quint32> values) {
    for (const quint32 value : values) file.append(reinterpret_cast<const char*>(&value), 4);
  };
  // The header is 124 bytes long after the four letters: 7 × 4 here, 44 zeros and 13 × 4 below.
  // Height and width are 4, so a row takes 4 × 4 = 16 bytes.
  add({124, 0x100F, 4, 4, 16, 0, 0});
  file.append(44, '\0');
  add({32, 0x41, 0, 32, 0xFF0000, 0xFF00, 0xFF, 0xFF000000, 0x1008, 0xFE00, 0, 0, 0});
  for (const quint32 face : {0xFFFF0000u, 0xFF00FF00u, 0xFFFFFFFFu, 0xFF000000u, 0xFF0000FFu, 0xFF808080u})
    for (int i = 0; i < 16; ++i) add({face});
  return file;
}

TEST(Drawing, PutsTheModelIntoItsSkyBox) {
  SceneContent content = ContentOf({});
  std::ranges::transform(SplitSkyBox(SkyBoxFile()), content.Backdrop.Sky.begin(), [](QByteArray face) {
    QBuffer buffer(&face);
    buffer.open(QBuffer::ReadOnly);
    return ToScenePicture(DecodeImage(buffer));
  });
  // This camera looks along negative z and must see the fifth face of the file, the cube map's
  // positive z, so that axis is reversed. The x and y faces keep their directions.
  EXPECT_EQ(At(Draw(content, {0, 0, 4}), 0.5, 0.5), "blue") << "who looks at a model's front sees the sky's";
  EXPECT_EQ(At(Draw(content, {0, 0, -4}), 0.5, 0.5), "grey");
  EXPECT_EQ(At(Draw(content, {-4, 0, 0}), 0.5, 0.5), "red") << "to the right of that";
  EXPECT_EQ(At(Draw(content, {4, 0, 0}), 0.5, 0.5), "green");
  EXPECT_EQ(At(Draw(content, {0, -4, 0.1f}), 0.5, 0.5), "white") << "the sky above";
  EXPECT_EQ(At(Draw(content, {0, 4, 0.1f}), 0.5, 0.5), "black");
  EXPECT_THROW(SplitSkyBox("DDS nothing"), InvalidDataException);
}

TEST(Drawing, GivesWayToTheLatestRequestAndStartsAfreshAfterACleanup) {
  const auto content = std::make_shared<SceneContent>(ContentOf({Board()}));
  const PerspectiveCamera camera{.Position = {0, 0, 4}, .LookDirection = {0, 0, -4}, .UpDirection = {0, 1, 0}};
  const auto draw = [&](const void* view) {
    return EffectsManagerHelper::Instance()->DrawAsync(view, {{content, camera}, {900, 600}, true});
  };
  const int one = 0, other = 0;
  std::vector<Task<QImage>> all;
  for (int i = 0; i < 20; ++i) all.push_back(draw(&one));
  const Task<QImage> beside = draw(&other);
  WaitFor(FailureOf(beside));
  EXPECT_FALSE(beside.Failure());
  EXPECT_FALSE(all.back().Failure());
  // A new request for a view cancels the one still open for it, while another view's request does
  // not. Up to 5 of the 20 may escape: the last, and a few that finished early.
  EXPECT_GE(std::ranges::count_if(all, [](const auto& task) { return IsCancellation(task.Failure()); }), 15);

  const auto before = EffectsManagerHelper::Instance();
  EffectsManagerHelper::Cleanup();
  EXPECT_NE(EffectsManagerHelper::Instance(), before);
  EXPECT_FALSE(WaitFor(draw(&one)).isNull());
  EffectsManagerHelper::Cleanup();
  EffectsManagerHelper::Cleanup();
}

}  // namespace
}  // namespace Ivra::HelixPlugin3D
