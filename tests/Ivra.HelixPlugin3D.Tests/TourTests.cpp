/*
 * Checks how a panorama's tour file becomes scenes with pictures and links. The first tests work
 * on text alone, through Deserialize, Serialize and the two condition functions. Those on the
 * Tours fixture write files into a served project and then look up the item. Where scenes matter,
 * Prepare loads the item, its extension hands out the scenes, and KrpanoReader::ResolveAsync ties
 * them to files and other items. Face names and angles are checked without preparing the item.
 */
#include <gmock/gmock.h>

#include "Ivra.BasePlugin/Image/ImagePlugin.h"
#include "Ivra.Core/Images/ImageInfo.h"
#include "Ivra.Core/Items/Item.h"
#include "Ivra.Core/Resources/Resource.h"
#include "Ivra.Framework/Imaging/Imaging.h"
#include "Ivra.Framework/Storage/StorageExceptions.h"
#include "Ivra.HelixPlugin3D/Panoramas/Internal/Conditions.h"
#include "Ivra.HelixPlugin3D/Panoramas/Internal/Pictures.h"
#include "Ivra.HelixPlugin3D/Panoramas/KrpanoReader.h"
#include "Ivra.HelixPlugin3D/Panoramas/Krpanos/KrpanoSerializer.h"
#include "Ivra.HelixPlugin3D/Panoramas/PanoramaExtension.h"
#include "Ivra.HelixPlugin3D/Panoramas/PanoramaPlugin.h"
#include "Support/Project/ServedProject.h"

namespace Ivra::HelixPlugin3D {
namespace {

using namespace Krpanos;
using KrpanoSerializer::Deserialize, KrpanoSerializer::Serialize;
using Testing::WaitFor;

Krpano Read(const QString& text) { return Deserialize(text).value(); }

TEST(TourXml, KeepsEveryAttributeAndPassesOverWhatIsUnknown) {
  const Krpano tour = Read(R"(<?xml version="1.0"?><!-- made by hand -->
    <krpano version="1.19" idletime="0.1" xmlns:x="urn:x">
      <scene name="a" title="A &amp; B" heading=" 90.5 " x:name="other" layers="3"><layer><scene name="no"/></layer>
        <image type="CUBE" multires=" true "><cube url="a_%s.jpg"/><level tiledimagewidth="512"><left url="l"/>
          <level tiledimagewidth="9"/><right url="r"/></level></image>
        <hotspot/><hotspot edge="lefttop" visible="0" fillcolor="16711680" width="1e2" onclick=""/>
        <action name="go">loadscene(b);</action>
      </scene>
      <data name="first">one<!-- a remark --> two </data><data>   </data><data><![CDATA[a<b]]></data>
      <scene name="b"/>
    </krpano>)");
  // Unknown attributes, those of another namespace and elements in the wrong place are passed
  // over: x:name must not replace the name a, and the scene inside the layer is not counted.
  ASSERT_EQ(tour.Scenes.size(), 2);
  const Krpanos::Scene& scene = tour.Scenes[0];
  EXPECT_EQ(scene.Name, "a");
  EXPECT_EQ(scene.Title, "A & B");
  EXPECT_EQ(scene.Heading, 90.5);
  const Krpanos::Image& image = scene.Images.at(0);
  EXPECT_EQ(image.Type, ImageType::Cube);
  EXPECT_TRUE(image.MultiRes);
  EXPECT_EQ(image.Meshes.at(0).Kind, MeshKind::Cube);
  ASSERT_EQ(image.Levels.size(), 1) << "a level in a level is none";
  // The face after the inner level still belongs to the outer one, so passing over an element must
  // end exactly at its closing tag.
  EXPECT_EQ(image.Levels[0].Meshes.at(1).Kind, MeshKind::Right);
  const HotSpot &plain = scene.HotSpots.at(0), &other = scene.HotSpots.at(1);
  EXPECT_EQ(plain.Width, 40);
  EXPECT_TRUE(plain.Visible);
  EXPECT_EQ(other.Edge, EdgeType::LeftTop);
  EXPECT_FALSE(other.Visible);
  EXPECT_EQ(other.FillColor, 0xFF0000);
  EXPECT_EQ(other.Width, 100);
  // The remark splits the text, and the later run replaces the earlier one. Text of spaces alone
  // counts as none, while CDATA is taken literally.
  EXPECT_EQ(tour.Data.at(0).Text, " two ");
  EXPECT_TRUE(tour.Data.at(1).Text.isNull());
  EXPECT_EQ(tour.Data.at(2).Text, "a<b");
  EXPECT_EQ(tour.IdleTime, 0.1f);
}

TEST(TourXml, ReadsBackWhatItWrites) {
  Krpano tour =
      Read(R"(<krpano><scene name="ä &#10;&quot;"><image if="" devices="x"><fisheye url="" fov="INF" crop="1"/>
    <cubestrip/><level asPreview="1"/></image><hotspot edge="left rightbottom" ath="-0.1" atv="NaN"/></scene><data/>
    <style frame="3.25"/><include url="skin.xml"/></krpano>)");
  // An XML reader turns a bare carriage return into a line feed, bare spaces count as no text, and
  // ]]> may not stand in text as it is. The writer has to escape all of these for them to survive.
  for (const char* text : {"", " ", "\n\t ", "a\rb\r\n]]>", "<&>\r", "\r"}) tour.Data.push_back({"text", text});
  const QString written = Serialize(tour);
  const Krpano again = Read(written);
  // The written texts are compared because the NaN in atv would be unequal to itself if the values
  // were.
  EXPECT_EQ(Serialize(again), written);
  for (size_t i = 0; i < tour.Data.size(); ++i) {
    EXPECT_EQ(again.Data.at(i).Text, tour.Data[i].Text);
    EXPECT_EQ(again.Data.at(i).Text.isNull(), tour.Data[i].Text.isNull()) << i;
  }
  EXPECT_EQ(again.Scenes[0].Images[0].Meshes.at(0).Fov, std::numeric_limits<double>::infinity());
  // A bare line feed in an attribute would be read as a space, so it must be written as a
  // character reference.
  EXPECT_EQ(again.Scenes[0].Name, "ä \n\"");
}

TEST(TourXml, SaysWhereItIsWrong) {
  // Says is a part of the expected message, often the offending value or the line number after the
  // bracket. Values are taken strictly: a decimal comma, a hexadecimal colour, an empty angle and
  // a capital True are all refused.
  const struct {
    QString Text;
    const char* Says;
  } cases[] = {
      {"<krpano>\n<scene></krpano>", "(2, "},
      {"<krpano>\n<scene heading='1,5'/></krpano>", "“1,5” isn’t a number."},
      {"<krpano><scene><hotspot fillcolor='0xFF0000'/></scene></krpano>", "0xFF0000"},
      {"<krpano><scene><hotspot ath=''/></scene></krpano>", "isn’t a number"},
      {"<krpano><scene><hotspot visible='True'/></scene></krpano>", "True"},
      {"<krpano><scene><hotspot edge='Center'/></scene></krpano>", "'Center' is not a valid value for EdgeType."},
      {"<krpano xmlns='urn:other'/>", "krpano"},
      {"<tour/>", "tour"},
      {"", "(1, "},
      {"<krpano xmlns:i='http://www.w3.org/2001/XMLSchema-instance'><scene i:type='Image'/></krpano>", "Image"},
  };
  for (const auto& c : cases) {
    try {
      Deserialize(c.Text);
      ADD_FAILURE() << c.Text;
    } catch (const InvalidDataException& failure) {
      EXPECT_THAT(failure.what(), testing::AllOf(testing::StartsWith("There is an error in XML document ("),
                                                 testing::HasSubstr(c.Says)));
    }
  }
}

TEST(Conditions, ChooseThePictureForThisProgram) {
  // The two columns are independent of each other. In the first, webvr.isenabled is false, ! and
  // no- both negate, case does not matter, and joining plugin.a with + does not help. Devices have
  // rules of their own: mobile alone is refused, yet mobile+tablet is accepted.
  const struct {
    const char *Condition, *Devices;
    bool Matches, IsAccepted;
  } cases[] = {{"", "", true, true},
               {"webvr.isenabled", "mobile", false, false},
               {"!webvr.isenabled", "mobile+tablet", true, true},
               {"no-WebVR.isEnabled", "no-mobile", true, true},
               {"plugin.a+webvr.isenabled", "!desktop|ios", false, false},
               {"webvr.available", "Desktop", true, false},
               {"a.b.and.c.d", "ios.or.touch", true, true}};
  for (const auto& c : cases) {
    EXPECT_EQ(MatchesCondition(c.Condition), c.Matches) << c.Condition;
    EXPECT_EQ(IsDeviceAccepted(c.Devices), c.IsAccepted) << c.Devices;
  }
  EXPECT_THROW(MatchesCondition("webvr"), ArgumentException);
}

/// A universe with panoramas, without a window.
class Tours : public testing::Test {
 protected:
  Tours() {
    Project.Register<PanoramaPlugin>();
    Project.Register<BasePlugin::ImagePlugin>();
    QImage picture(8, 8, QImage::Format_RGB32);
    picture.fill(Qt::blue);
    Picture = EncodePng(picture);
  }

  // A failed preparation does not throw here: it shows in the item's State and ErrorDescription,
  // so callers have to look at those.
  std::shared_ptr<Core::Item> Prepare(const QString& path) {
    auto item = Project.Find(path);
    WaitFor(item->EnsurePreparedAsync());
    return item;
  }

  Testing::ServedProject Project;
  QByteArray Picture;
};

TEST_F(Tours, FindTheirFacesByTheirNames) {
  const struct {
    const char* Why;
    QStringList Names;
    QStringList Faces;  // Up, down, left, right, front and back; none for a sphere.
  } cases[] = {
      {"letters at the end, though \"hall_b\" ends like a left face's pattern",
       {"hall_b", "hall_d", "hall_f", "hall_l", "hall_r", "hall_u"},
       {"hall_u", "hall_d", "hall_l", "hall_r", "hall_f", "hall_b"}},
      {"words", {"back", "down", "front", "left", "right", "up"}, {"up", "down", "left", "right", "front", "back"}},
      {"words after a name that looks like another face",
       {"l_back", "l_down", "l_front", "l_left", "l_right", "l_up"},
       {"l_up", "l_down", "l_left", "l_right", "l_front", "l_back"}},
      {"too few", {"a_b", "a_d", "a_f", "a_l", "a_r"}, {}},
  };
  for (size_t i = 0; i < std::size(cases); ++i)
    for (const QString& name : cases[i].Names) Project.Write(QString("%1.panorama/%2.png").arg(i).arg(name), Picture);
  // The last case lacks just the upward face, so this folder would complete the set if folders
  // counted.
  Project.Write("3.panorama/a_u/inner.png", Picture);  // A folder is no face.
  for (size_t i = 0; i < std::size(cases); ++i) {
    QStringList faces;
    const auto found = FindCubePictures(*Project.Find(QString("%1.panorama").arg(i)));
    for (const KvMesh& mesh : found.value_or(std::vector<KvMesh>())) faces += StemOf(mesh.ResourceFile->Name());
    EXPECT_EQ(faces, cases[i].Faces) << cases[i].Why;
  }
}

TEST_F(Tours, LeadToScenesItemsAndDescriptions) {
  Project.Write("Alps #1.png", Picture);
  // This file does exist, one level above the project. The links to ../../secret.png from inside
  // the panorama therefore fail by rule and not for lack of a file.
  Project.Write("../secret.png", Picture);
  Project.Write("Inn.panorama/pics/room_f.png", Picture);
  Project.Write("Inn.panorama/_hotspot.png", Picture);
  Project.Write("Inn.panorama/skin.xml", R"(<krpano><data name="t_cellar"><![CDATA[Wine & more]]></data>
    <style name="arrow" url="%FIRSTXML%/pics/room_f.png"/></krpano>)");
  Project.Write("Inn.panorama/broken.xml", "<krpano>");
  // The bare & and &eacute;, which plain XML does not know, the empty numbers and the broken
  // include must not stop the tour. SKIN.xml has to find skin.xml despite its case.
  Project.Write("Inn.panorama/tour.xml", R"(<krpano><include url="%SWFPATH%/SKIN.xml"/><include url="broken.xml"/>
    <scene name="Room_1" title="Bed & Breakfast &eacute;" lat="" lng="" heading="">
      <image devices="mobile"><sphere url="pics/phone.jpg"/></image>
      <image if="webvr.isenabled"><sphere url="pics/glasses.jpg"/></image>
      <image><front url="pics\room_f.png"/></image>
      <hotspot name="to the cellar" linkedscene="CELLAR" style="arrow"/>
      <hotspot name="by script" onclick="loadscene(Room_1);"/>
      <hotspot name="by action" onclick="back" url="hotspot.png"/>
      <hotspot name="VR_enter" linkedscene="Room_1"/>
      <hotspot name="nowhere" onclick="loadscene(cellar, null, MERGE);"/>
      <hotspot name="photo" linkeditem="../Alps%20%231.png"/>
      <hotspot name="outside" linkeditem="../../secret.png"/>
      <hotspot name="words" description="Beds &amp; baths;&#39;new&#39;&amp;#33;"/>
      <hotspot name="dead" linkedscene="attic"/>
      <action name="back">tween(); loadscene(cellar);</action>
    </scene>
    <scene name="cellar" titleid="cellar"><image><sphere url="../../secret.png"/></image></scene></krpano>)");
  const auto inn = Prepare("Inn.panorama");
  ASSERT_EQ(inn->State(), ItemState::Prepared) << inn->ErrorDescription();
  const KvPano& pano = inn->Extension<PanoramaExtension>()->Pano;
  const KvScene room = WaitFor(KrpanoReader::ResolveAsync(*pano.GetScene("room_1"), inn));
  std::vector<std::vector<QString>> hotspots;
  for (const KvHotspot& spot : room.Hotspots) {
    // The hotspot holds its target weakly, so the item must be locked before use; without one the
    // name stays empty.
    const auto item = spot.TargetItem.lock();
    hotspots.push_back({spot.Model.Name, spot.TargetSceneName, spot.Title, item ? item->Name() : "",
                        spot.Visual ? spot.Visual->StorageFile()->Name() : "", spot.Description});
  }
  using Row = std::vector<QString>;
  // Six of the nine hotspots remain; dead goes because no scene is named attic. Titles come from
  // the target scene: CELLAR finds cellar, whose titleid leads to the data t_cellar. The action
  // back is searched for its loadscene, and hotspot.png finds _hotspot.png. XML turns the last
  // description into Beds & baths;'new'&#33;, whose first semicolon then becomes a line break and
  // whose &#33; becomes an exclamation mark.
  EXPECT_THAT(hotspots,
              testing::ElementsAre(Row{"to the cellar", "CELLAR", "Wine & more", "", "room_f.png", ""},
                                   Row{"by script", "Room_1", "Bed & Breakfast é", "", "", ""},
                                   Row{"by action", "cellar", "Wine & more", "", "_hotspot.png", ""},
                                   Row{"photo", "", "", "Alps #1", "", ""}, Row{"outside", "", "", "", "", ""},
                                   Row{"words", "", "", "", "", "Beds & baths\n'new'!"}));
  // A file here means that the third image was chosen: the first is for mobile, the second needs
  // webvr.isenabled, and neither of their files was written. The backslash in its path counts as a
  // separator.
  EXPECT_TRUE(room.Meshes.at(0).ResourceFile);
  const KvScene cellar = WaitFor(KrpanoReader::ResolveAsync(*pano.GetScene("cellar"), inn));
  EXPECT_FALSE(cellar.Meshes.at(0).ResourceFile) << "it lies outside the panorama";
}

TEST_F(Tours, ThatAreDamagedSayWhereAndOneWithoutPicturesSaysSo) {
  Project.Write("Torn.panorama/tour.xml", "<krpano>\n  <scene name='a'>\n</krpano>");
  Project.Write("Empty.panorama/readme.txt", "Nothing");
  const struct {
    const char *Path, *Says;
  } cases[] = {{"Torn.panorama", "XML document (3, "}, {"Empty.panorama", "Failed to find textures for panorama"}};
  for (const auto& c : cases) {
    const auto item = Prepare(c.Path);
    EXPECT_EQ(item->State(), ItemState::Error);
    EXPECT_THAT(item->ErrorDescription().toStdString(), testing::HasSubstr(c.Says));
  }
}

TEST_F(Tours, TakeAnAngleOnlyWhereItIsOne) {
  // A usable horizontal angle wins over the vertical one and is converted for a 16:9 picture: 2 ×
  // atan(tan 45° × 9 / 16) = 58.7155. A horizontal -1 or 180 and a vertical 0 are refused. The
  // vertical angle is the second choice, and 78 applies when neither can be used.
  const struct {
    const char* Settings;
    double Degrees;
  } cases[] = {{"{}", 78},
               {R"({"panorama": {"fieldOfView": 90, "VfieldOfView": 40}})", 58.71550708558254},
               {R"({"panorama": {"fieldOfView": -1, "VfieldOfView": 40}})", 40},
               {R"({"panorama": {"fieldOfView": 180}})", 78},
               {R"({"panorama": {"VfieldOfView": 0}})", 78}};
  for (size_t i = 0; i < std::size(cases); ++i)
    Project.Write(QString("%1.panorama/_meta.json").arg(i), cases[i].Settings);
  for (size_t i = 0; i < std::size(cases); ++i)
    EXPECT_NEAR(Project.Find(QString("%1.panorama").arg(i))->Extension<PanoramaExtension>()->VerticalFieldOfView(),
                cases[i].Degrees, 1e-9)
        << cases[i].Settings;
}

}  // namespace
}  // namespace Ivra::HelixPlugin3D
