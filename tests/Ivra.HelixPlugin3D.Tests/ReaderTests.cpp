/*
 * Feeds small OBJ, MTL and 3D Studio files, made in memory, to their readers and checks the
 * meshes, materials and errors that come out. The number of corners is the main measure:
 * neighbouring triangles share a corner where the surface is smooth, and a sharp edge or another
 * texture coordinate splits it. CutEars is tried on outlines of its own, with AreaOf to catch
 * triangles that overlap.
 */
#include <gmock/gmock.h>

#include <QBuffer>
#include <QQuaternion>

#include "Ivra.Framework/Storage/StorageExceptions.h"
#include "Ivra.Framework/Storage/TextCoding.h"
#include "Ivra.HelixPlugin3D/Geometry/CutEars.h"
#include "Ivra.HelixPlugin3D/Obj3D/Readers/ReadObj.h"
#include "StudioWriter.h"

namespace Ivra::HelixPlugin3D {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;

ObjFile Read(QByteArray text) {
  QBuffer buffer(&text);
  buffer.open(QBuffer::ReadOnly);
  return ReadObj(buffer);
}

constexpr auto Square = "v 0 0 0\nv 1 0 0\nv 1 1 0\nv 0 1 0\n";

/// Twice its size: the sum over all triangles, wherever they face.
float AreaOf(const std::vector<QVector3D>& corners, const std::vector<quint32>& triangles) {
  QVector3D sum;
  float total = 0;
  for (size_t i = 0; i < triangles.size(); i += 3) {
    const QVector3D a = corners[triangles[i]];
    const QVector3D across = QVector3D::crossProduct(corners[triangles[i + 1]] - a, corners[triangles[i + 2]] - a);
    sum += across;
    total += across.length();
  }
  // Triangles that face the same way give a sum as long as the total of their lengths. One that is
  // turned over cancels part of the sum. The unit square gives 2 both ways, from two triangles
  // with a cross product of length 1.
  EXPECT_NEAR(sum.length(), total, 1e-3) << "triangles lie over one another";
  return total;
}

TEST(ObjFiles, GiveTheSameShapeHoweverTheyAreWritten) {
  // The two smoothing groups give 7 corners: faces 1 2 3 and 1 2 4 share four in group 1, although
  // group 2 comes between them, and face 1 3 4 has three of its own. With smoothing off even flat
  // neighbours share nothing, so two triangles have 6.
  const struct {
    const char* Why;
    QByteArray Text;
    size_t Corners, Triangles;
  } cases[] = {
      {"shared corners", QByteArray(Square) + "f 1 2 3\nf 1 3 4", 4, 2},
      {"a face of four", QByteArray(Square) + "f 1 2 3 4", 4, 2},
      {"counted from the end", QByteArray(Square) + "f -4 -3 -2 -1", 4, 2},
      {"tabs, capitals, blanks and CR LF",
       QByteArray(Square).replace("v ", "\tV\t").replace("\n", " \r\n") + "F 1\t2  3 4", 4, 2},
      {"CR alone", QByteArray(QByteArray(Square) + "f 1 2 3 4\n").replace('\n', '\r'), 4, 2},
      {"a line that goes on", QByteArray(Square) + "f 1 2 \\\n\n  3 4", 4, 2},
      {"no smoothing", QByteArray(Square) + "s off\nf 1 2 3\nf 1 3 4", 6, 2},
      {"two smoothing groups", QByteArray(Square) + "s 1\nf 1 2 3\ns 2\nf 1 3 4\ns 1\nf 1 2 4", 7, 3},
      {"colours and comments", "# a\nv 0 0 0 1 0 0\nv +1 0 0 1 0 0 1\nv 1e0 1.0 0 0.5\nl 1 2\nf 1 2 3", 3, 1},
      {"UTF-16", Framework::EncodeText(QString(Square) + "f 1 2 3 4", Framework::UnicodeEncoding::Utf16LE), 4, 2},
  };
  for (const auto& c : cases) {
    const ObjFile file = Read(c.Text);
    ASSERT_EQ(file.Parts.size(), 1) << c.Why;
    const MeshGeometry3D& mesh = *file.Parts[0].Geometry;
    EXPECT_EQ(mesh.Positions.size(), c.Corners) << c.Why;
    EXPECT_EQ(mesh.TriangleIndices.size(), 3 * c.Triangles) << c.Why;
    EXPECT_EQ(mesh.Positions[2], QVector3D(1, 1, 0)) << c.Why;
    EXPECT_NEAR(std::abs(mesh.Normals[0].z()), 1, 1e-5) << c.Why;
  }
}

/// A prism or a pyramid with its base in the plane z = 0. All faces share their corners.
QByteArray Solid(int sides, bool isPointed) {
  QByteArray points, faces, base = "f", top = "f";
  for (int i = 0; i < sides; ++i) {
    const double angle = 2 * std::numbers::pi * (i + 0.5) / sides;
    const QByteArray at = QByteArray::number(std::cos(angle)) + ' ' + QByteArray::number(std::sin(angle));
    points += "v " + at + " 0\nv " + (isPointed ? "0 0" : at) + " 2\n";
    const int next = (i + 1) % sides;
    const auto name = [&](int side, int end) {
      // Base and top points take turns in the file: side 0 has numbers 1 and 2, side 1 has 3 and
      // 4. In a pyramid all top points lie at the tip, and number 2 alone stands for it, so that
      // the faces share it.
      return ' ' + QByteArray::number(isPointed && end ? 2 : 2 * side + end + 1);
    };
    faces += "f" + name(i, 0) + name(next, 0) + name(next, 1) + (isPointed ? "" : name(i, 1)) + '\n';
    // Counts down, so that the base faces outwards like the other faces.
    base += name(sides - 1 - i, 0);
    top += name(i, 1);
  }
  return points + faces + base + '\n' + (isPointed ? "" : top);
}

TEST(Edges, AreSharpUnlessTheFileOrAFlatAngleSaysOtherwise) {
  // The cube's right angles split its corners, 4 for each of 6 faces. A wall of 24 sides bends by
  // only 15 degrees at each edge and stays smooth, so the cylinder has 48 corners there and 24 at
  // each end: 96. The cone has 24 in its base, 24 at the wall's rim and one at the tip.
  const struct {
    const char* Why;
    QByteArray Text;
    size_t Corners;
  } cases[] = {
      {"a cube", Solid(4, false), 6 * 4},
      {"a cube that its file calls smooth", "s 1\n" + Solid(4, false), 8},
      {"a cylinder", Solid(24, false), 4 * 24},
      {"a cone, whose tip looks every way", Solid(24, true), 2 * 24 + 1},
  };
  for (const auto& c : cases) {
    const MeshGeometry3D mesh = *Read(c.Text).Parts.at(0).Geometry;
    // Counts only corners that triangles use, each of them once.
    EXPECT_EQ(std::set(mesh.TriangleIndices.begin(), mesh.TriangleIndices.end()).size(), c.Corners) << c.Why;
    EXPECT_EQ(mesh.Normals.size(), mesh.Positions.size()) << c.Why;
  }
  const MeshGeometry3D cube = *Read(cases[0].Text).Parts.at(0).Geometry;
  for (size_t i = 0; i < cube.TriangleIndices.size(); i += 3)
    EXPECT_EQ(cube.Normals[cube.TriangleIndices[i]], cube.Normals[cube.TriangleIndices[i + 1]]) << "it looks dented";
}

TEST(ObjFiles, AreRefusedWithTheLineWhereTheyAreDamaged) {
  // 1e39 is refused because a float ends at about 3.4e38. In the last case 5001 pairs make 10002
  // corners, just over the limit.
  const struct {
    QByteArray Text;
    const char* Says;
  } cases[] = {
      {QByteArray(Square) + "f 1 2 9", "Invalid vertex index (9) on line 5."},
      {QByteArray(Square) + "vt 0 0\nf 1/1 2/1 3/2", "Invalid texture coordinate index (2) on line 6."},
      {QByteArray(Square) + "f 1//1 2//1 3//1", "Invalid normal index (1) on line 5."},
      {QByteArray(Square) + "f 1 2", "Polygon must have at least 3 indices!"},
      {QByteArray(Square) + "s smooth", "Invalid smoothing group (smooth) at line 5."},
      {"v 0 0 0\nv 0 nan 0", "line 2"},
      {"v 0 1e39 0", "line 1"},
      {"v 1 2", "line 1"},
      {"v 1 2 3 \\", "line 1"},
      {QByteArray(Square) + "f" + QByteArray(" 1 2").repeated(5001), "more than 10000 corners"},
  };
  for (const auto& c : cases) {
    try {
      Read(c.Text);
      ADD_FAILURE() << "read in spite of: " << c.Says;
    } catch (const InvalidDataException& failure) {
      EXPECT_THAT(failure.what(), HasSubstr(c.Says));
    }
  }
}

TEST(ObjFiles, ShareTheCornersOfACrowdedPointToo) {
  // A fan of 300 triangles around one point, with another texture coordinate each; then the same once more.
  QByteArray text = "v 0 0 1\n", faces;
  for (int i = 0; i < 301; ++i) {
    text += QByteArray("v %1 %2 0\n")
                .replace("%1", QByteArray::number(std::cos(i / 50.0)))
                .replace("%2", QByteArray::number(std::sin(i / 50.0)));
    text += "vt " + QByteArray::number(i) + " 0\n";
  }
  // Point 1 is the middle and takes texture coordinates 1 to 300, so it splits into 300 corners.
  // The 301 points around it keep to coordinate 1 and stay single. The second copy of the faces
  // has to find the same 601 again.
  for (int i = 2; i < 302; ++i) {
    const QByteArray texture = "/" + QByteArray::number(i - 1);
    faces += "f 1" + texture + " " + QByteArray::number(i) + "/1 " + QByteArray::number(i + 1) + "/1\n";
  }
  EXPECT_EQ(Read(text + faces + faces).Parts[0].Geometry->Positions.size(), 300 + 301);
}

TEST(ObjFiles, KeepTheMaterialUntilTheNextAndCountOnlyTheLibrariesBeforeIt) {
  // The faces before the first usemtl get an empty name. Group b begins a new part but keeps the
  // material of group a, and the library count that goes with it.
  const ObjFile file =
      Read(QByteArray(Square) +
           "f 1 2 3\nusemtl early\nf 1 2 3\nmtllib my stuff.mtl\nusemtl deep red\ng a\nf 1 2 3\ng b\nf 1 2 4");
  std::vector<std::pair<QString, qsizetype>> materials;
  for (const auto& part : file.Parts) materials.emplace_back(part.Material, part.KnownLibraries);
  EXPECT_THAT(materials,
              ElementsAre(std::pair("", 0), std::pair("early", 0), std::pair("deep red", 1), std::pair("deep red", 1)));
  EXPECT_EQ(file.Libraries, QStringList("my stuff.mtl"));
}

TEST(MaterialLibraries, GiveColoursAndPictures) {
  QByteArray text =
      "map_Kd lost.png\nnewmtl red\nKd\t1 0 0\nd 0.5\nNs 20\nbump hills and dales.png\n"
      "newmtl red\nKd 0 1 0\nnewmtl plain\nmap_Kd -s 2 2 2 a.png\nmap_d Gef\xE4\xDF.png";
  QBuffer buffer(&text);
  buffer.open(QBuffer::ReadOnly);
  const std::vector<PhongMaterialCore> materials = ReadMtl(buffer);
  // "red" and "plain" remain: the second "red" adds nothing, nor does the picture named before the
  // first newmtl, which has no material to belong to.
  ASSERT_EQ(materials.size(), 2);
  EXPECT_EQ(materials[0].DiffuseColor, QVector3D(1, 0, 0)) << "the first of a name wins";
  EXPECT_EQ(materials[0].Opacity, 0.5f);
  EXPECT_EQ(materials[0].NormalMap, "hills and dales.png");
  EXPECT_FALSE(materials[1].DiffuseColor);
  EXPECT_EQ(materials[1].DiffuseMap, "-s 2 2 2 a.png");
  EXPECT_EQ(materials[1].DiffuseAlphaMap, "Gefäß.png") << "as Windows writes it";
}

TEST(Faces, AreFilledInAnyShapeAndPlane) {
  const std::vector<QVector3D> outlines[] = {
      {{0, 0, 0}, {4, 0, 0}, {4, 4, 0}, {2, 1, 0}, {0, 4, 0}},                                   // a notch
      {{0, 0, 0}, {3, 0, 0}, {3, 1, 0}, {1, 1, 0}, {1, 2, 0}, {3, 2, 0}, {3, 3, 0}, {0, 3, 0}},  // a C
      {{0, 0, 0}, {1, 0, 0}, {2, 0, 0}, {2, 2, 0}, {1, 2, 0}, {0, 2, 0}},                        // straight on
  };
  // Twice the areas, as AreaOf gives them. The notch takes a triangle of 4 * 3 / 2 = 6 out of a
  // square of 16; the C is 9 less a gap of 2.
  const float areas[] = {2 * (16 - 6), 2 * 7, 2 * 4};
  for (size_t i = 0; i < std::size(outlines); ++i) {
    for (const QVector3D axis : {QVector3D(0, 0, 1), QVector3D(1, 0, 0), QVector3D(1, 1, 0.2f)}) {
      for (const float angle : {0.f, 70.f, 180.f, 270.f}) {
        std::vector<QVector3D> corners = outlines[i];
        for (QVector3D& corner : corners)
          corner = QQuaternion::fromAxisAndAngle(axis, angle).rotatedVector(corner) + QVector3D(100, -50, 7);
        const std::vector<quint32> triangles = CutEars(corners);
        // An outline of n corners gives n - 2 triangles. Corners on a straight line count too: the
        // third outline has 6 and must give 4.
        EXPECT_EQ(triangles.size(), 3 * (corners.size() - 2));
        EXPECT_NEAR(AreaOf(corners, triangles), areas[i], 1e-3);
      }
    }
  }
}

TEST(Faces, ThatWindInwardsAreFilledToo) {
  std::vector<QVector3D> spiral;  // A band that winds inwards, with a comb's teeth along it.
  constexpr int half = 700;
  const auto add = [&](int i, double width) {
    // One turn takes about 126 steps and draws the radius in by 11.3, more than the band's width
    // of 5, so the turns do not touch. The 0.5 at every second outer corner makes the teeth.
    const double angle = i * 0.05, radius = 100 - 0.09 * i - width;
    spiral.emplace_back(radius * std::cos(angle), radius * std::sin(angle), 0);
  };
  for (int i = 0; i < half; ++i) add(i, i % 2 * 0.5);
  // Goes back along the inner edge and so closes the band: 1400 corners, hence 1398 triangles.
  for (int i = half; i-- > 0;) add(i, 5);
  const std::vector<quint32> triangles = CutEars(spiral);
  EXPECT_EQ(triangles.size(), 3 * (spiral.size() - 2));
  EXPECT_GT(AreaOf(spiral, triangles), 0);
}

TEST(StudioFiles, GiveEachMaterialItsFacesAndItsLook) {
  const QByteArray twoColors = Chunk(0x0011, Bytes({255, 0, 0})) + Chunk(0x0012, Bytes({9, 9, 9}));
  const QByteArray map = Chunk(0x0030, Short(100)) + Chunk(0xA351, Short(0)) + Chunk(0xA300, "Bark.JPG" + Zero);
  const QByteArray red = Chunk(0xAFFF, Chunk(0xA000, "red" + Zero) + Chunk(0xA020, twoColors) + Chunk(0xA200, map) +
                                           Chunk(0xA050, Chunk(0x0030, Short(25))));
  const QByteArray late = Chunk(0xAFFF, Chunk(0xA000, "late" + Zero));
  // Each list is a count and then the faces: "red" gets faces 0 and 2, "late" gets face 1.
  const QByteArray sets =
      Chunk(0x4130, "red" + Zero + Shorts({2, 0, 2})) + Chunk(0x4130, "late" + Zero + Shorts({1, 1}));
  const auto parts = ReadStudioFile(
      red +
      StudioMesh({{0, 0, 0}, {1, 0, 0}, {1, 1, 0}, {0, 1, 0}, {9, 9, 9}}, {{0, 1, 2}, {0, 2, 3}, {3, 3, 3}}, sets) +
      late);
  ASSERT_EQ(parts.size(), 2);
  // Face 2 has all its corners at point 3. It keeps its three indices but has no direction of its
  // own, which is why the normals are checked for nan.
  EXPECT_EQ(parts[0].Geometry->TriangleIndices.size(), 6);
  EXPECT_EQ(parts[0].Geometry->Positions.size(), 4) << "only what its faces use";
  for (const QVector3D& normal : parts[0].Geometry->Normals)
    EXPECT_FALSE(std::isnan(normal.x())) << "a degenerate face";
  ASSERT_TRUE(parts[0].Material);
  EXPECT_EQ(parts[0].Material->DiffuseColor, QVector3D(1, 0, 0));
  EXPECT_EQ(parts[0].Material->DiffuseMap, "Bark.JPG");
  // 25 percent taken from 255 leaves 191.25, which is stored as 191.
  EXPECT_FLOAT_EQ(parts[0].Material->Opacity, 191 / 255.f);
  EXPECT_FALSE(parts[1].Material) << "defined only after the mesh";
}

TEST(StudioFiles, SayWhichFacesAreSmooth) {
  const auto groups = [](std::initializer_list<int> all) {
    QByteArray content;
    for (const int group : all) content += Raw(group);
    return Chunk(0x4150, content);
  };
  // Each number is a set of bits, one for each group. 3 and 6 have bit 2 in common, so the faces
  // share the edge between points 0 and 1 and need 4 corners; 1 and 2 have none in common. The
  // faces meet at a right angle, so without a shared group the edge stays sharp. One number for
  // two faces counts as none.
  const struct {
    const char* Why;
    QByteArray Smoothing;
    size_t Corners;
  } cases[] = {{"nothing is said", {}, 6},
               {"nothing but zeros", groups({0, 0}), 6},
               {"one group in common", groups({3, 6}), 4},
               {"none in common", groups({1, 2}), 6},
               {"too few", groups({1}), 6}};
  for (const auto& c : cases) {
    const auto parts =
        ReadStudioFile(StudioMesh({{0, 0, 0}, {1, 0, 0}, {1, 1, 0}, {0, 0, 1}}, {{0, 1, 2}, {1, 0, 3}}, c.Smoothing));
    EXPECT_EQ(parts.at(0).Geometry->Positions.size(), c.Corners) << c.Why;
  }
}

TEST(StudioFiles, AreRefusedWhenDamaged) {
  const QByteArray mesh = StudioMesh({{0, 0, 0}, {1, 0, 0}, {1, 1, 0}}, {{0, 1, 2}}, {});
  // The whole mesh must be accepted first, so that the next refusal can only come from the 3 bytes
  // cut off.
  EXPECT_EQ(ReadStudioFile(mesh).size(), 1);
  EXPECT_THROW(ReadStudioFile(mesh.chopped(3)), InvalidDataException) << "it ends within a chunk";
  EXPECT_THROW(ReadStudioFile(StudioMesh({{0, 0, 0}}, {{0, 1, 2}}, {})), InvalidDataException);
  // The list names face 7, but the mesh has only face 0.
  EXPECT_THROW(ReadStudioFile(StudioMesh({{0, 0, 0}}, {{0, 0, 0}}, Chunk(0x4130, "a" + Zero + Shorts({1, 7})))),
               InvalidDataException);
  EXPECT_THROW(ReadStudioFile(StudioMesh({{0, NAN, 0}}, {{0, 0, 0}}, {})), InvalidDataException);
}

}  // namespace
}  // namespace Ivra::HelixPlugin3D
