/*
 * Plays the visitor of 3D models on a served board: it writes small OBJ files into a project,
 * shows them, taps, drags and pinches, and then looks at camera, meshes and stored item data. The
 * Models fixture registers the plugins and waits for loading, and its static helpers lead from a
 * board item to its view model and scene. Several tests save, reopen and show the project anew;
 * from then on they fetch the item from the board again and compare it with values copied before.
 * The others cover load failures, materials, backdrops and the pool that shares models between
 * instances.
 */
#include <gmock/gmock.h>

#include "Ivra.Core/Items/Item.h"
#include "Ivra.Core/Resources/Resource.h"
#include "Ivra.Framework/Core/Json/JsonText.h"
#include "Ivra.Framework/Imaging/Imaging.h"
#include "Ivra.Framework/Services/Res.h"
#include "Ivra.Framework/Storage/Disk/Disk.h"
#include "Ivra.HelixPlugin3D/Cameras/CameraData.h"
#include "Ivra.HelixPlugin3D/Obj3D/Obj3DExtension.h"
#include "Ivra.HelixPlugin3D/Obj3D/Obj3DPlugin.h"
#include "Ivra.HelixPlugin3D/Obj3D/Obj3DViewModel.h"
#include "Ivra.HelixPlugin3D/Obj3D/Project/Obj3DModelsPool.h"
#include "Ivra.HelixPlugin3D/Obj3D/Project/Obj3DProjectServicePlugin.h"
#include "Ivra.UI/Controls/Board/ContentHost.h"
#include "StudioWriter.h"
#include "Support/Board/ServedBoard.h"

namespace Ivra::HelixPlugin3D {
namespace {

using Testing::Settle;
using Testing::WaitUntil;

/// A box of that size, around that place.
QByteArray Box(QVector3D center, QVector3D size, const QByteArray& head = {}) {
  QByteArray text = head;
  // The bits of the corner number choose the side: bit 0 for x, bit 1 for y, bit 2 for z, set for
  // the high side. Corner 5 is high in x, low in y and high in z, so a unit box around the origin
  // gets "v 0.5 -0.5 0.5" as its sixth vertex.
  for (int corner = 0; corner < 8; ++corner) {
    text += "v";
    for (int axis = 0; axis < 3; ++axis)
      text += " " + QByteArray::number(center[axis] + (corner >> axis & 1 ? 0.5 : -0.5) * size[axis]);
    text += "\n";
  }
  // OBJ counts vertices from 1, so corner n is vertex n + 1. The faces are the low and high sides
  // of z, y and x in turn. Each goes around its rim: 1 2 4 3, because 1 2 3 4 would cross itself.
  return text + "f 1 2 4 3\nf 5 6 8 7\nf 1 2 6 5\nf 3 4 8 7\nf 1 3 7 5\nf 2 4 8 6\n";
}

class Models : public testing::Test {
 protected:
  // Runs before each test body, so both plugins are known before a file is written or an item is
  // shown.
  Models() {
    Board.Project.Register<Obj3DPlugin>();
    Board.Project.Register<Obj3DProjectServicePlugin>();
  }

  // Returns once IsShown holds, so callers can read scene and camera at once. The item lies around
  // (640, 400), which is why some tests drag from that point without asking for its geometry.
  UI::BoardItem& Show(const QString& path, double angle = 0) {
    UI::BoardItem& item = Board.Show(path, {{640, 400}, {750, 500}, angle});
    WaitUntil([&] { return IsShown(item); });
    return item;
  }
  // Loading and the view's set-up end independently, so both are asked. A load that failed counts
  // as shown too; the test of damaged files waits with this as well.
  static bool IsShown(UI::BoardItem& item) { return !ModelOf(item).IsLoadingObject() && Content(item).IsInitialized(); }
  static ItemView& Content(UI::BoardItem& item) { return *item.Content().View(); }
  // The cast to a reference throws std::bad_cast for another kind of view, and the view must
  // already exist. After a reopen the tests therefore wait for ExtensionView before they come
  // here.
  static Obj3DViewModel& ModelOf(UI::BoardItem& item) {
    return dynamic_cast<Obj3DViewModel&>(*item.Instance().ExtensionView());
  }
  static const PerspectiveCamera& CameraOf(UI::BoardItem& item) { return ModelOf(item).Scene().Camera; }
  // One entry for each mesh in the scene, true where it is fully opaque. A hidden part has no mesh
  // here and makes the list shorter, while false marks a part drawn translucently because another
  // one has the focus.
  static std::vector<bool> Shown(UI::BoardItem& item) {
    std::vector<bool> shown;
    for (const SceneMesh& mesh : ModelOf(item).Scene().Content->Meshes)
      shown.push_back(mesh.Material.DiffuseColor.w() == 1);
    return shown;
  }

  Testing::ServedBoard Board;
};

TEST_F(Models, AreTurnedByOneFingerMovedByTwoAndComeBackAsTheyWere) {
  Board.Project.Write("House.obj/Roof.OBJ", Box({0, 3, 0}, {4, 1, 4}));
  Board.Project.Write("House.obj/Walls.obj", Box({0, 1, 0}, {3, 2, 3}));
  Board.Project.Write("House.obj/Wood.obj", Box({2, 0.5f, 0}, {1, 1, 1}));
  UI::BoardItem& house = Show("House.obj", 90);
  // A copy, since CameraOf returns a reference to the live camera, which the following gestures
  // change.
  const PerspectiveCamera first = CameraOf(house);
  const QPointF middle = house.Geometry().Center;

  Board.Hands.Drag(middle, middle + QPointF(0, 60));
  Board.Rest();
  EXPECT_EQ(CameraOf(house), first) << "until it is asked for, a finger moves the item";
  const QPointF moved = house.Geometry().Center;
  EXPECT_NE(moved, middle);

  Board.Hands.Tap(Res::Get("3D.Navigation.Start"));
  Board.Hands.Drag(moved, moved + QPointF(0, 100));  // To the right, for who sees the item upright.
  // The item stands at 90 degrees, so its own x axis points down the screen and the drag by (0,
  // 100) is a purely horizontal one for the model. That is why the camera goes around at the same
  // height while the item stays in place.
  const PerspectiveCamera turned = CameraOf(house);
  EXPECT_EQ(house.Geometry().Center, moved);
  EXPECT_NEAR(turned.Position.y(), first.Position.y(), 1e-3);
  EXPECT_GT((turned.Position - first.Position).length(), 1);

  // The fingers go from 80 to 160 pixels apart, which doubles the width of 750 to about 1500. The
  // pinch goes to the item, so the camera has to remain exactly as it was.
  Board.Hands.Press(0, moved + QPointF(0, -40));
  Board.Hands.Press(1, moved + QPointF(0, 40));
  Board.Hands.Slide({{0, moved + QPointF(0, -80)}, {1, moved + QPointF(0, 80)}});
  Board.Hands.Lift(0);
  Board.Hands.Lift(1);
  Board.Clock.Advance(2s);
  EXPECT_GT(house.Geometry().Size.width(), 1000);
  EXPECT_EQ(CameraOf(house), turned);
  EXPECT_TRUE(ModelOf(house).Navigation()->IsEnabled()) << "it goes on after a pinch";

  Board.Hands.Tap(Res::Format("3D.Object.Focus", "Roof"));
  // The meshes come in the order Roof, Walls, Wood; only the focused one stays opaque.
  EXPECT_EQ(Shown(house), std::vector({true, false, false}));
  Board.Hands.Tap(Res::Format("3D.Object.Hide", "Wood"));
  Board.Hands.Tap(Res::Format("3D.Object.Hide", "Roof"));
  // The camera moves to the focused part over time, so the clock has to run on before its final
  // place is read.
  Board.Clock.Advance(1s);
  const PerspectiveCamera last = CameraOf(house);
  // Position plus LookDirection is the point looked at; the roof was written around y = 3.
  EXPECT_NEAR((last.Position + last.LookDirection).y(), 3, 1e-3) << "it looks at the roof";
  Board.Hands.Tap(Res::Get("3D.Navigation.Stop"));
  EXPECT_FALSE(ModelOf(house).Navigation()->IsEnabled());

  // Taken before the reopen, because the old item is not used after it.
  const auto content = ModelOf(house).Scene().Content;
  Board.Project.SaveAndReopen();
  Board.ShowAnew();
  // The item appears on the board before its view does. Asking for both here keeps the lines below
  // from dereferencing something that is not there yet.
  WaitUntil([&] { return !Board->AllItems().empty() && Board->AllItems().front()->Instance().ExtensionView(); });
  UI::BoardItem& again = *Board->AllItems().front();
  WaitUntil([&] { return IsShown(again); });
  Board.Rest();
  EXPECT_EQ(CameraOf(again), last);
  // Of three parts only the walls still have a mesh. They are translucent because the roof keeps
  // the focus even while it is hidden.
  EXPECT_EQ(Shown(again), std::vector({false})) << "the hidden ones stay hidden, also the one with the focus";
  EXPECT_EQ(ModelOf(again).Scene().Content->Lights.Up, content->Lights.Up);
  EXPECT_FALSE(ModelOf(again).Navigation()->IsEnabled());
  // Restoring the camera and the parts must not itself count as a change.
  EXPECT_FALSE(Board.Project->ModifiedSinceLastSave());
}

TEST_F(Models, KeepTheirPartsHiddenInANewRevision) {
  // Tells hidden parts by their buttons: a part that offers "Show" is hidden. The result keeps the
  // order of the names passed in.
  const auto hidden = [this](std::initializer_list<const char*> parts) {
    QStringList hidden;
    for (const char* part : parts)
      if (Board.Hands.TryFind(Res::Format("3D.Object.Show", part))) hidden << part;
    return hidden;
  };
  const auto reopen = [this] {
    Board.Project.SaveAndReopen();
    Board.ShowAnew();
    WaitUntil([&] { return !Board->AllItems().empty() && Board->AllItems().front()->Instance().ExtensionView(); });
    WaitUntil([&] { return IsShown(*Board->AllItems().front()); });
  };
  // The semicolon in "20;b" matters, since the stored layers are separated by semicolons too, as
  // the text written further down shows.
  for (const char* part : {"Pump.obj/10.obj", "Pump.obj/20;b.obj", "Pump.obj/30.obj"})
    Board.Project.Write(part, Box({}, {1, 1, 1}));
  Show("Pump.obj");
  Board.Hands.Tap(Res::Format("3D.Object.Hide", "20;b"));
  // Removing the first part and adding one at the end shifts the places: "20;b" moves from second
  // to first, and "30" becomes second. A state kept by place alone would now hide "30".
  Disk::Delete(Board.Project.Folder() / "Pump.obj" / "10.obj");
  Board.Project.Write("Pump.obj/40.obj", Box({}, {1, 1, 1}));
  reopen();
  EXPECT_EQ(hidden({"20;b", "30", "40"}), QStringList{"20;b"});
  // This one sorts before "20;b" and pushes it back to the second place.
  Board.Project.Write("Pump.obj/15.obj", Box({}, {1, 1, 1}));
  reopen();
  EXPECT_EQ(hidden({"15", "20;b", "30", "40"}), QStringList{"20;b"});

  const QString shown = R"(;{"Focus":false,"Visible":true})";
  // Four entries without names for the four parts, so they can only be matched by order. The first
  // entry is the invisible one and falls to "15".
  Board->AllItems().front()->Instance().Data().SetValue("obj3d.layers",
                                                        R"({"Focus":false,"Visible":false})" + shown + shown + shown);
  reopen();
  EXPECT_EQ(hidden({"15", "20;b", "30", "40"}), QStringList{"15"}) << "projects of older versions name no parts";
}

TEST_F(Models, InMapCoordinatesFitTogetherAndAreLookedAtAsTheyWere) {
  // The digits are joined as text: "65001" and "0.125" give 650010.125, and "686000" gives
  // 6860000.125. Near 6860000 a float has steps of 0.5, so the quarter unit between the corners
  // survives only if the numbers are moved closer to zero before they become floats.
  const auto at = [](const char* x, const char* z) {
    QByteArray text;
    for (const char* corner : {"0.125", "0.375"})
      for (const char* height : {"30.5", "31"})
        text += QByteArray("v ") + x + corner + " " + height + " " + z + corner + "\n";
    return text + "f 1 2 4 3\n";
  };
  // The extra vertex at the origin shifts the numbering by one, hence the replaced face. No face
  // uses it, so it must not stretch the bounds, which would otherwise reach over hundreds of
  // thousands of units.
  Board.Project.Write("Site.obj/A.obj", "v 0 0 0\n" + at("65001", "686000").replace("f 1 2 4 3", "f 2 3 5 4"));
  Board.Project.Write("Site.obj/B.obj", at("65002", "686000"));
  // A pointer rather than a reference, as it is set to the new item after the reopen.
  UI::BoardItem* site = &Show("Site.obj");
  const auto& meshes = ModelOf(*site).Scene().Content->Meshes;
  ASSERT_EQ(meshes.size(), 2);
  EXPECT_EQ(meshes[0].Bounds.Size(), QVector3D(0.25f, 0.5f, 0.25f));
  // The parts are 650010 and 650020 in x, so both files have to be moved by the same offset to
  // keep the distance of 10.
  EXPECT_EQ(meshes[1].Bounds.Center() - meshes[0].Bounds.Center(), QVector3D(10, 0, 0));

  Board.Hands.Tap(Res::Get("3D.Navigation.Start"));
  Board.Hands.Drag({640, 400}, {700, 430});
  const PerspectiveCamera camera = CameraOf(*site);
  // The scene works near its origin, while the stored position is in the coordinates of the file.
  // The two differ by the offset, about 650010 in x and 6860000 in z.
  EXPECT_LT(camera.Position.length(), 100);
  const Json stored = ParseJson(site->Instance().Data().GetValue("camera.Position", ""));
  EXPECT_NEAR(FromJson<double>(stored["X"]), 650010 + camera.Position.x(), 1);
  EXPECT_NEAR(FromJson<double>(stored["Z"]), 6860000 + camera.Position.z(), 1);
  Board.Project.SaveAndReopen();
  Board.ShowAnew();
  WaitUntil([&] { return !Board->AllItems().empty() && Board->AllItems().front()->Instance().ExtensionView(); });
  site = Board->AllItems().front();
  WaitUntil([&] { return IsShown(*site); });
  EXPECT_EQ(CameraOf(*site), camera);
}

TEST_F(Models, AreSeenAsBeforeInOtherUnitsAndElsewhere) {
  const auto reopen = [this]() -> UI::BoardItem& {
    Board.Project.SaveAndReopen();
    Board.ShowAnew();
    WaitUntil([&] { return !Board->AllItems().empty() && Board->AllItems().front()->Instance().ExtensionView(); });
    WaitUntil([&] { return IsShown(*Board->AllItems().front()); });
    return *Board->AllItems().front();
  };
  Board.Project.Write("House.obj", Box({0, 3, 0}, {10, 6, 10}));
  Show("House.obj");
  Board.Hands.Tap(Res::Get("3D.Navigation.Start"));
  Board.Hands.Drag({640, 400}, {700, 430});

  PerspectiveCamera inside = CameraOf(*Board->AllItems().front());
  // The box reaches from -5 to 5 in x and z and from 0 to 6 in y, so this is a point within it.
  // Such a view must come back exactly and not be fitted to the model again.
  inside.Position = {1, 2, 1};
  CameraData::WriteCameraData(Board->AllItems().front()->Instance().Data(), inside);
  EXPECT_EQ(CameraOf(reopen()), inside);

  // The same box a thousand times as large and moved by 90000 in x. The stored position would now
  // lie far away from it, so only the direction is kept: the camera looks at the new centre from a
  // distance that suits the new size.
  Board.Project.Write("House.obj", Box({90000, 3000, 0}, {10000, 6000, 10000}));
  const PerspectiveCamera camera = CameraOf(reopen());
  EXPECT_TRUE(qFuzzyCompare(camera.LookDirection.normalized(), inside.LookDirection.normalized()));
  EXPECT_NEAR((camera.Position + camera.LookDirection).distanceToPoint({90000, 3000, 0}), 0, 1);
  EXPECT_GT(camera.LookDirection.length(), 8000);
}

TEST_F(Models, StopBeingTurnedWhenNobodyDoes) {
  Board.Project.Write("Box.obj", Box({}, {1, 1, 1}));
  UI::BoardItem& box = Show("Box.obj");
  // Reads the stored value and not the view model, with 0 where nothing is stored.
  const auto isOn = [&] { return box.Instance().Data().GetValue("helix.navigation", 0) == 1; };
  Board.Hands.Tap(Res::Get("3D.Navigation.Start"));
  EXPECT_TRUE(isOn());
  // Saved while navigation is on, so that its ending afterwards is the only change that could mark
  // the project as modified.
  Board.Project.Save();
  EXPECT_FALSE(Board.Project->ModifiedSinceLastSave());
  Board.Clock.Advance(11s);
  EXPECT_FALSE(isOn());
  EXPECT_FALSE(Board.Project->ModifiedSinceLastSave()) << "it ends by itself";
  EXPECT_TRUE(Board.Hands.TryFind(Res::Get("3D.Navigation.Start")));

  Board.Hands.Tap(Res::Get("3D.Navigation.Start"));
  box.Instance().Data().SetValue("helix.navigation", 0);  // As the menu's shortcut does.
  EXPECT_FALSE(ModelOf(box).Navigation()->IsEnabled());
  // Writing the value has to end the gesture handling too, and not just the state of the view
  // model.
  EXPECT_NE(box.Instance().InteractionState().Name, "CustomInteractionState");
}

TEST_F(Models, SayWhichFileIsDamagedAndKeepTheirData) {
  Board.Project.Write("Bad.obj/Fine.obj", Box({}, {1, 1, 1}));
  // There is a single vertex, so index 1 is valid and index 2 is the first to fail, on the second
  // line. The intact file beside it does not hide the failure.
  Board.Project.Write("Bad.obj/Torn.obj", "v 0 0 0\nf 1 2 3");
  Board.Project.Write("Empty.obj/readme.txt", "Nothing");
  Board.Project.Write("Points.obj", "v 0 0 0");
  const FilePath moved = Board.Project.Write("Moved.obj", Box({}, {1, 1, 1}));
  Board.Project.Find("Moved.obj");  // The universe is open.
  const struct {
    const char* Path;
    QString Says;
  } cases[] = {{"Bad.obj", "Torn.obj: Invalid vertex index (2) on line 2."},
               {"Empty.obj", Res::Get("3D.Object.NoModels")},
               {"Points.obj", Res::Get("3D.File.NoFaces")},
               {"Moved.obj", Res::Get("Item.FileIsGone")}};
  // Deleted after Find has opened the universe, so the project still knows the item whose file is
  // gone.
  Disk::Delete(moved);
  for (const auto& c : cases) {
    // The camera text is incomplete on purpose: it must come out letter for letter, which shows
    // that a failed load writes no camera of its own.
    UI::BoardItem& item = Board.Show(c.Path, {{640, 400}, {750, 500}}, {{"camera.LookDirection", R"({"X":1})"}});
    WaitUntil([&] { return IsShown(item); });
    EXPECT_THAT(ModelOf(item).FailureAdvice().toStdString(), testing::HasSubstr(c.Says.toStdString()));
    EXPECT_FALSE(Board.Hands.TryFind(Res::Get("3D.Navigation.Start")));
    EXPECT_EQ(item.Instance().Data().GetValue("camera.LookDirection", ""), R"({"X":1})");
  }
}

TEST_F(Models, TakeTheirLooksFromTheirFilesAndNoneFromOutsideTheUniverse) {
  QImage picture(8, 8, QImage::Format_RGB32);
  picture.fill(Qt::blue);
  const QByteArray png = EncodePng(picture);
  // The path leads out of the project folder. The picture really exists there, so a material
  // without it was refused and did not merely miss its file.
  Board.Project.Write("../secret.png", png);
  Board.Project.Write("shared/Skin.PNG", png);
  Board.Project.Write("Hull.obj/Maps/a.png", png);
  Board.Project.Write("Hull.obj/b.png", png);
  Board.Project.Write("Hull.obj/broken.png", "no picture");
  // The names differ from the files in case, slashes and folder: maps\A.png means Maps/a.png, and
  // C:\maps\b.png is found as b.png beside the material file. "outside" and "broken" also name a
  // colour, which is what remains when their picture cannot be used.
  Board.Project.Write(
      "Hull.obj/All.mtl",
      "newmtl colour\nKd 1 0 0\nnewmtl picture\nmap_Kd maps\\A.png\nnewmtl moved\nmap_Kd C:\\maps\\b.png\n"
      "newmtl above\nmap_Kd ../shared/skin.png\nnewmtl outside\nmap_Kd ../../secret.png\nKd 0 1 0\n"
      "newmtl broken\nmap_Kd broken.png\nKd 0 0 1\n");
  // The first face comes before any usemtl and forms a mesh of its own, so the seven names below
  // lead to eight meshes in file order.
  QByteArray text = "mtllib ./all.MTL\nv 0 0 0\nv 1 0 0\nv 0 1 0\nf 1 2 3\n";
  for (const char* name : {"colour", "picture", "moved", "above", "outside", "broken", "missing"})
    text += QByteArray("usemtl ") + name + "\nf 1 2 3\n";
  Board.Project.Write("Hull.obj/Hull.obj", text);

  UI::BoardItem& ship = Show("Hull.obj");
  std::vector<std::pair<bool, QVector3D>> looks;
  for (const SceneMesh& mesh : ModelOf(ship).Scene().Content->Meshes)
    looks.emplace_back(mesh.Material.DiffuseMap != nullptr, mesh.Material.DiffuseColor.toVector3D());
  const QVector3D grey(0.5f, 0.5f, 0.5f), white(1, 1, 1);
  // Grey without a picture stands for no material at all, first and last. A material with a
  // picture and no colour comes out white.
  EXPECT_THAT(looks,
              testing::ElementsAre(std::pair(false, grey), std::pair(false, QVector3D(1, 0, 0)), std::pair(true, white),
                                   std::pair(true, white), std::pair(true, white), std::pair(false, QVector3D(0, 1, 0)),
                                   std::pair(false, QVector3D(0, 0, 1)), std::pair(false, grey)));
}

TEST_F(Models, OwnTheMaterialsBesideThemAlsoUnderANewName) {
  Board.Project.Write("Hull.mtl", "newmtl red\nKd 1 0 0\n");
  // No Ship.mtl exists here. The red can only come from Hull.mtl, which shares its base name with
  // the model.
  Board.Project.Write("Hull.obj", "mtllib Ship.mtl\nv 0 0 0\nv 1 0 0\nv 0 1 0\nusemtl red\nf 1 2 3\n");
  UI::BoardItem& ship = Show("Hull.obj");
  EXPECT_EQ(ModelOf(ship).Scene().Content->Meshes.at(0).Material.DiffuseColor.toVector3D(), QVector3D(1, 0, 0));
  // Compared in both directions: material files are shadows, and the other files must not be.
  for (const auto& file : Board.Project->UniverseRootItem()->Resource()->Children)
    EXPECT_EQ(file->IsShadow, file->StoreExtension == u".mtl") << "visitors get no tile for it";
}

TEST_F(Models, ChooseTheirBackdrop) {
  const struct {
    const char* Why;
    QByteArray Settings;
    std::vector<QString> SideFiles;
    bool HasSky, HasPicture;
    // An invalid colour means that no colour applies, because a picture or a sky takes its place.
    QColor Color;
  } cases[] = {
      {"the default", "{}", {}, false, true, {}},
      {"numbers", R"({"obj3D": {"backgroundcolor": "255, 0, 0"}})", {}, false, false, Qt::red},
      {"alpha first", R"({"obj3D": {"backgroundcolor": "80FF0000"}})", {}, false, false, QColor(255, 0, 0, 128)},
      {"no colour", R"({"obj3D": {"backgroundcolor": "mauve"}})", {}, false, false, QColor(0xDC, 0xE1, 0xE1)},
      {"a picture of its own", R"({"obj3D": {"backgroundcolor": "255, 0, 0"}})", {"background.jpg"}, false, true, {}},
      {"a sky before all", "{}", {"background.jpg", "skybox.dds"}, true, false, {}},
  };
  // Files for every case are written before the first Find, which opens the universe. Folders
  // count from 1, hence the i + 1 in the second loop.
  int count = 0;
  for (const auto& c : cases) {
    const QString folder = QString("Model %1.obj").arg(++count);
    Board.Project.Write(folder + "/_meta.json", c.Settings);
    for (const QString& file : c.SideFiles) Board.Project.Write(folder + "/_" + file, "damaged");
  }
  for (int i = 0; i < count; ++i) {
    const auto item = Board.Project.Find(QString("Model %1.obj").arg(i + 1));
    Testing::WaitFor(item->EnsurePreparedAsync());
    // At this stage a side file counts by being there, although its content is damaged; it is only
    // read for GetBackdropAsync.
    const auto model = item->Extension<Obj3DExtension>();
    EXPECT_EQ(model->Skybox != nullptr, cases[i].HasSky) << cases[i].Why;
    EXPECT_EQ(model->Background != nullptr, cases[i].HasPicture) << cases[i].Why;
    EXPECT_EQ(model->BackgroundColor, cases[i].Color) << cases[i].Why;
    // Rows without a valid colour must still end up with a picture, even though their own file
    // cannot be decoded.
    EXPECT_TRUE(Testing::WaitFor(model->GetBackdropAsync()).Picture || cases[i].Color.isValid())
        << "damaged, so the default";
  }
}

TEST_F(Models, AreReadOnceForAllInstancesAndLetGoWithTheProject) {
  Board.Project.Write("Box.obj", Box({}, {1, 1, 1}));
  const auto item = Board.Project.Find("Box.obj");
  Testing::WaitFor(item->EnsurePreparedAsync());
  // Preparing the item enters a model in the pool without reading its geometry, which waits for
  // the first view.
  const std::shared_ptr<Obj3DModel> model = Obj3DModelsPool::Instance().Models.value(Obj3DModelsPool::KeyOf(*item));
  ASSERT_TRUE(model);
  EXPECT_TRUE(model->Groups().empty()) << "nobody has looked at it yet";

  // A weak pointer, so that the test itself does not keep the geometry alive and can see it expire
  // at the end.
  const std::weak_ptr mesh = ModelOf(Show("Box.obj")).Scene().Content->Meshes[0].Geometry;
  EXPECT_EQ(ModelOf(Show("Box.obj")).Scene().Content->Meshes[0].Geometry, mesh.lock());
  Board.Project.Close();
  Settle();
  // The test still holds the model, so its groups are empty because they were let go, and not
  // because the model was destroyed.
  EXPECT_TRUE(model->Groups().empty());
  EXPECT_TRUE(Obj3DModelsPool::Instance().Models.isEmpty());
  EXPECT_TRUE(mesh.expired());
}

}  // namespace
}  // namespace Ivra::HelixPlugin3D
