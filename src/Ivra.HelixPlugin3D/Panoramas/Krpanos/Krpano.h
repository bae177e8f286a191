/*
 * Maps the elements of a krpano tour to plain records. Each record has a static Fields function
 * that names its attributes and children to a visitor, "xml", and hands over the matching members.
 * As both parameters are templates, one such function can serve a constant record as well as one
 * that is being filled. The tree runs from Krpano through Scene and Image to Level and Mesh, and
 * KrpanoReader picks from it what a scene needs. The member initialisers are the values that hold
 * until the visitor writes others.
 */
#pragma once
#include <QString>
#include <vector>

#include "Ivra.Framework/Core/Json/EnumNames.h"

// A krpano tour as its "tour.xml" has it. Each record states its attributes, texts and child elements once, in the
// order in which they are written, for `KrpanoSerializer`. A text that the file doesn't give is null; one that it gives
// may be empty.
namespace Ivra::HelixPlugin3D::Krpanos {

enum class ImageType { Cube, CubeStrip, Sphere, Cylinder, Default };
// The unnamed argument only selects the overload by its type. The texts are those of the tour's
// format and must keep their spelling, whatever the enumerators are called.
constexpr auto NamesOf(ImageType) {
  using enum ImageType;
  return EnumNames<ImageType>(
      {{Cube, "CUBE"}, {CubeStrip, "CUBESTRIP"}, {Sphere, "SPHERE"}, {Cylinder, "CYLINDER"}, {Default, "DEFAULT"}});
}

enum class HotspotType { Image, Text };
constexpr auto NamesOf(HotspotType) {
  return EnumNames<HotspotType>({{HotspotType::Image, "image"}, {HotspotType::Text, "text"}});
}

enum class EdgeType { Center, LeftTop, Left, LeftBottom, Top, Bottom, RightTop, Right, RightBottom };
constexpr auto NamesOf(EdgeType) {
  using enum EdgeType;
  return EnumNames<EdgeType>({{Center, "center"},
                              {LeftTop, "lefttop"},
                              {Left, "left"},
                              {LeftBottom, "leftbottom"},
                              {Top, "top"},
                              {Bottom, "bottom"},
                              {RightTop, "righttop"},
                              {Right, "right"},
                              {RightBottom, "rightbottom"}});
}

/// The kinds of `Mesh`, by the names of their elements.
enum class MeshKind { Cube, CubesStrip, Sphere, Cylinder, FishEye, Front, Back, Right, Left, Up, Down };
// These are names of elements, not values of an attribute: a "front" element becomes a Mesh of
// kind Front. A new kind needs an entry here as well as in the enum.
constexpr auto NamesOf(MeshKind) {
  using enum MeshKind;
  return EnumNames<MeshKind>({{Cube, "cube"},
                              {CubesStrip, "cubestrip"},
                              {Sphere, "sphere"},
                              {Cylinder, "cylinder"},
                              {FishEye, "fisheye"},
                              {Front, "front"},
                              {Back, "back"},
                              {Right, "right"},
                              {Left, "left"},
                              {Up, "up"},
                              {Down, "down"}});
}

/// One source of a scene's picture: a whole picture, one face, or all faces by one pattern.
struct Mesh {
  // Has no attribute of its own in Fields and must be set before Fields runs, because the choice
  // of attributes hangs on it.
  MeshKind Kind = MeshKind::Sphere;
  // May be a pattern: "%s" stands for the face, and "%h" and "%v" for a tile's column and row.
  QString Url;
  // Each kind has only some of the following.
  QString StripOrder = "LFRBUD";
  QString MjpegStream, Mapping;
  double Fov = 180;
  QString Align = "y|p|r", Crop = "l|r|t|b", LensCp = "a|b|c|d|e";

  // All kinds have an address, and the rest depends on the kind. A cylinder adds only
  // "mjpegstream", a sphere also "mapping", and a single face nothing at all.
  static void Fields(auto& xml, auto& self) {
    using enum MeshKind;
    xml.Attribute("url", self.Url);
    if (self.Kind == CubesStrip) xml.Attribute("striporder", self.StripOrder);
    if (self.Kind == Sphere || self.Kind == Cylinder || self.Kind == FishEye)
      xml.Attribute("mjpegstream", self.MjpegStream);
    if (self.Kind == Sphere) xml.Attribute("mapping", self.Mapping);
    // What follows belongs to the fisheye alone.
    if (self.Kind != FishEye) return;
    xml.Attribute("fov", self.Fov);
    xml.Attribute("align", self.Align);
    xml.Attribute("crop", self.Crop);
    xml.Attribute("lenscp", self.LensCp);
  }
};

/// One resolution of a tiled picture.
struct Level {
  // The width decides which level KrpanoReader takes. The tile size is the fallback for a picture
  // that states none.
  int TiledImageWidth = 0, TiledImageHeight = 0, TileSize = 0;
  bool AsPreview = false;
  // Usually addresses with tile indices. Without any, a mesh is treated as a plain picture even
  // though it comes from a level.
  std::vector<Mesh> Meshes;

  static void Fields(auto& xml, auto& self) {
    xml.Attribute("tiledimagewidth", self.TiledImageWidth);
    xml.Attribute("tiledimageheight", self.TiledImageHeight);
    xml.Attribute("tilesize", self.TileSize);
    xml.Attribute("aspreview", self.AsPreview);
    // Takes no element name, unlike Elements, since a mesh's element is named after its kind.
    xml.Meshes(self.Meshes);
  }
};

// One of a scene's alternative pictures. It holds its meshes directly, in levels of several
// resolutions, or both.
struct Image {
  ImageType Type = ImageType::Default;
  double HFov = 0, VFov = 0, VOffset = 0;
  // Matters to KrpanoReader when both levels and direct meshes are there: true takes a level,
  // false the direct meshes.
  bool MultiRes = false;
  double MultiResThreshold = 0.025;
  // A tile size of 0 means that none is given, and the level's counts instead. The base index is
  // handed on to each tiled mesh.
  int TileSize = 0, BaseIndex = 1;
  bool Progressive = false;
  QString CubeLabels = "l|f|r|b|u|d";
  bool Stereo = false;
  QString StereoLabels = "1|2", StereoFormat = "TB", PreAlign;
  int Frames = 1, Frame = 1;
  // Read by IsDeviceAccepted and MatchesCondition, but only where a scene has more than one
  // picture. Left out, they are null, and a null text suits every device and condition.
  QString Devices, If;
  std::vector<Mesh> Meshes;
  std::vector<Level> Levels;

  static void Fields(auto& xml, auto& self) {
    xml.Attribute("type", self.Type);
    xml.Attribute("hfov", self.HFov);
    xml.Attribute("vfov", self.VFov);
    xml.Attribute("voffset", self.VOffset);
    xml.Attribute("multires", self.MultiRes);
    xml.Attribute("multiresthreshold", self.MultiResThreshold);
    xml.Attribute("tilesize", self.TileSize);
    xml.Attribute("baseindex", self.BaseIndex);
    xml.Attribute("progressive", self.Progressive);
    xml.Attribute("cubelabels", self.CubeLabels);
    xml.Attribute("stereo", self.Stereo);
    xml.Attribute("stereolabels", self.StereoLabels);
    xml.Attribute("stereoformat", self.StereoFormat);
    xml.Attribute("prealign", self.PreAlign);
    xml.Attribute("frames", self.Frames);
    xml.Attribute("frame", self.Frame);
    xml.Attribute("devices", self.Devices);
    xml.Attribute("if", self.If);
    // The direct meshes only; those inside a "level" element belong to that Level.
    xml.Meshes(self.Meshes);
    xml.Elements("level", self.Levels);
  }
};

/// A spot in a scene that can be tapped. Its angles are in degrees: to the right of the picture's middle, and down.
struct HotSpot {
  QString Name;
  HotspotType Type = HotspotType::Image;
  // If it is missing, the address of the style named below takes its place.
  QString Url;
  bool Keep = false, Visible = true, Enabled = true, MaskChildren = false;
  double Ath = 0, Atv = 0, OffsetX = 0, OffsetY = 0;
  EdgeType Edge = EdgeType::Center;
  bool Zoom = false, Distorted = false;
  double Rx = 0, Ry = 0, Rz = 0;
  double Width = 40, Height = 40, Scale = 1, Rotate = 0, Alpha = 1;
  int FillColor = 0xAAAAAA;
  double FillAlpha = 0.5, BorderWidth = 3;
  int BorderColor = 0xAAAAAA;
  double BorderAlpha = 1;
  // The style refers to a Style by its exact name, in the main tour or an include. OnClick starts
  // out empty, not null like the other texts; it holds either a script or the name of an Action in
  // the same scene.
  QString Style, Tag, DescriptionId, OnClick = "", Tooltip, Devices;
  int ZOrder = 0, ZOrder2 = 0;
  // LinkedScene goes before whatever scene OnClick would load. LinkedItem is a percent-encoded
  // link to another item and counts only where no target scene is found. In the description a ";"
  // marks a new line.
  QString LinkedScene, Description, LinkedItem;

  // Some attributes are shorter than their members, such as "ox" for OffsetX. Members can be
  // renamed freely, but a changed text would no longer match the tours.
  static void Fields(auto& xml, auto& self) {
    xml.Attribute("name", self.Name);
    xml.Attribute("type", self.Type);
    xml.Attribute("url", self.Url);
    xml.Attribute("keep", self.Keep);
    xml.Attribute("visible", self.Visible);
    xml.Attribute("enabled", self.Enabled);
    xml.Attribute("maskchildren", self.MaskChildren);
    xml.Attribute("ath", self.Ath);
    xml.Attribute("atv", self.Atv);
    xml.Attribute("ox", self.OffsetX);
    xml.Attribute("oy", self.OffsetY);
    xml.Attribute("edge", self.Edge);
    xml.Attribute("zoom", self.Zoom);
    xml.Attribute("distorted", self.Distorted);
    xml.Attribute("rx", self.Rx);
    xml.Attribute("ry", self.Ry);
    xml.Attribute("rz", self.Rz);
    xml.Attribute("width", self.Width);
    xml.Attribute("height", self.Height);
    xml.Attribute("scale", self.Scale);
    xml.Attribute("rotate", self.Rotate);
    xml.Attribute("alpha", self.Alpha);
    xml.Attribute("fillcolor", self.FillColor);
    xml.Attribute("fillalpha", self.FillAlpha);
    xml.Attribute("borderwidth", self.BorderWidth);
    xml.Attribute("bordercolor", self.BorderColor);
    xml.Attribute("borderalpha", self.BorderAlpha);
    xml.Attribute("style", self.Style);
    xml.Attribute("tag", self.Tag);
    xml.Attribute("descriptionid", self.DescriptionId);
    xml.Attribute("onclick", self.OnClick);
    xml.Attribute("tooltip", self.Tooltip);
    xml.Attribute("devices", self.Devices);
    xml.Attribute("zorder", self.ZOrder);
    xml.Attribute("zorder2", self.ZOrder2);
    xml.Attribute("linkedscene", self.LinkedScene);
    xml.Attribute("description", self.Description);
    xml.Attribute("linkeditem", self.LinkedItem);
  }
};

// A script that hotspots of the same scene can call by name. KrpanoReader searches its content for
// a "loadscene" call.
struct Action {
  QString Name, Type, Content;

  static void Fields(auto& xml, auto& self) {
    xml.Attribute("name", self.Name);
    xml.Attribute("type", self.Type);
    // The script is the element's text, not an attribute.
    xml.Text(self.Content);
  }
};

struct Scene {
  // Other scenes' hotspots refer to the name, and KrpanoReader compares it in lower case. The
  // title goes before the one that TitleId leads to.
  QString Name, Title;
  double Heading = 0;
  QString ThumbUrl, BackgroundSound;
  int BackgroundSoundLoops = 0;
  bool HasPolygons = false;
  // TitleId is sought among the names of the Data records, of the main tour first and then of its
  // includes.
  QString TitleId, DescriptionId;
  // This MultiRes is the scene's own attribute. The choice between levels and meshes rests on the
  // one in Image.
  bool MultiRes = false, Planar = false, Full360 = false, Video = false, Seen = false;
  // Alternatives, not layers: one of them at most is shown, and their order matters, as the first
  // that suits is taken.
  std::vector<Image> Images;
  std::vector<HotSpot> HotSpots;
  std::vector<Action> Actions;

  static void Fields(auto& xml, auto& self) {
    xml.Attribute("name", self.Name);
    xml.Attribute("title", self.Title);
    xml.Attribute("heading", self.Heading);
    xml.Attribute("thumburl", self.ThumbUrl);
    xml.Attribute("backgroundsound", self.BackgroundSound);
    xml.Attribute("backgroundsoundloops", self.BackgroundSoundLoops);
    xml.Attribute("haspolygons", self.HasPolygons);
    xml.Attribute("titleid", self.TitleId);
    xml.Attribute("descriptionid", self.DescriptionId);
    xml.Attribute("multires", self.MultiRes);
    xml.Attribute("planar", self.Planar);
    xml.Attribute("full360", self.Full360);
    xml.Attribute("video", self.Video);
    xml.Attribute("seen", self.Seen);
    xml.Elements("image", self.Images);
    xml.Elements("hotspot", self.HotSpots);
    xml.Elements("action", self.Actions);
  }
};

// Another document of the same format. Its address may start with a placeholder such as
// "%CURRENTXML%"; one with a "?" is not followed.
struct Include {
  QString Url;

  static void Fields(auto& xml, auto& self) { xml.Attribute("url", self.Url); }
};

// A named text kept apart from the scenes, from which a scene's title can come. Its HTML entities
// are still undecoded here.
struct Data {
  QString Name, Text;

  static void Fields(auto& xml, auto& self) {
    xml.Attribute("name", self.Name);
    xml.Text(self.Text);
  }
};

// Look and picture shared by several hotspots. KrpanoReader takes just the address from it, for
// hotspots that have none.
struct Style {
  QString Name, Url;
  bool Visible = false;
  double Frame = 0, LastFrame = 0;
  // Kept as texts, just as the tour writes them, and not turned into numbers.
  QString FrameWidth, FrameHeight;
  bool StopSpotSequence = false;
  QString Crop;

  static void Fields(auto& xml, auto& self) {
    xml.Attribute("name", self.Name);
    xml.Attribute("url", self.Url);
    xml.Attribute("visible", self.Visible);
    xml.Attribute("frame", self.Frame);
    xml.Attribute("lastframe", self.LastFrame);
    xml.Attribute("framewidth", self.FrameWidth);
    xml.Attribute("frameheight", self.FrameHeight);
    xml.Attribute("stopspotsequence", self.StopSpotSequence);
    xml.Attribute("crop", self.Crop);
  }
};

/// The whole document.
struct Krpano {
  QString Version, OnStart, BaseDir, BackgroundColor;
  float IdleTime = 0;
  QString ColorCorrection;
  bool LogKey = false, Strict = false, ShowErrors = false, DebugMode = false;
  QString ProjectFloorPlanUrl, ProjectTitleId, ProjectDescriptionId;
  // Only the main tour's scenes are shown; those of an included tour are read but passed over.
  std::vector<Scene> Scenes;
  std::vector<Include> Includes;
  // The type is qualified because the member has the same name, which would otherwise change its
  // meaning within the struct.
  std::vector<Krpanos::Data> Data;
  std::vector<Style> Styles;

  static void Fields(auto& xml, auto& self) {
    xml.Attribute("version", self.Version);
    xml.Attribute("onstart", self.OnStart);
    xml.Attribute("basedir", self.BaseDir);
    xml.Attribute("bgcolor", self.BackgroundColor);
    xml.Attribute("idletime", self.IdleTime);
    xml.Attribute("colorcorrection", self.ColorCorrection);
    xml.Attribute("logkey", self.LogKey);
    xml.Attribute("strict", self.Strict);
    xml.Attribute("showerrors", self.ShowErrors);
    xml.Attribute("debugmode", self.DebugMode);
    xml.Attribute("projectfloorplanurl", self.ProjectFloorPlanUrl);
    xml.Attribute("projecttitleid", self.ProjectTitleId);
    xml.Attribute("projectdescriptionid", self.ProjectDescriptionId);
    // The children are gathered by kind, so the order among scenes is kept, but not how scenes
    // and, say, styles were mixed.
    xml.Elements("scene", self.Scenes);
    xml.Elements("include", self.Includes);
    xml.Elements("data", self.Data);
    xml.Elements("style", self.Styles);
  }
};

}  // namespace Ivra::HelixPlugin3D::Krpanos
