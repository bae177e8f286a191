#pragma once
#include <QColor>

#include "Ivra.Framework/Core/Json/JsonConvert.h"

// What lies on a document's pages: "meta.json" in the page cache, and "pois.json" in a folder of pictures.
// Places and sizes are in the units of their slide, from its top left corner; angles in degrees, clockwise.
namespace Ivra::Sdk {

enum class PoiActionType {
  JumpSpecificSlide,
  OpenFile,
  Hyperlink,
  JumpFirstSlide,
  JumpPreviousSlide,
  JumpNextSlide,
  JumpLastSlide,
  ZoomSpecificSlide,
};
constexpr auto NamesOf(PoiActionType) {
  using enum PoiActionType;
  return EnumNames<PoiActionType>({{JumpSpecificSlide, "JumpSpecificSlide"},
                                   {OpenFile, "OpenFile"},
                                   {Hyperlink, "Hyperlink"},
                                   {JumpFirstSlide, "JumpFirstSlide"},
                                   {JumpPreviousSlide, "JumpPreviousSlide"},
                                   {JumpNextSlide, "JumpNextSlide"},
                                   {JumpLastSlide, "JumpLastSlide"},
                                   {ZoomSpecificSlide, "ZoomSpecificSlide"}});
}

enum class HorizontalTextAlignment { Left, Right, Center, Justify };
constexpr auto NamesOf(HorizontalTextAlignment) {
  using enum HorizontalTextAlignment;
  return EnumNames<HorizontalTextAlignment>(
      {{Left, "Left"}, {Right, "Right"}, {Center, "Center"}, {Justify, "Justify"}});
}

enum class VerticalTextAlignment { Top, Bottom, Center };
constexpr auto NamesOf(VerticalTextAlignment) {
  using enum VerticalTextAlignment;
  return EnumNames<VerticalTextAlignment>({{Top, "Top"}, {Bottom, "Bottom"}, {Center, "Center"}});
}

enum class FontStyle { Normal, Oblique, Italic };
constexpr auto NamesOf(FontStyle) {
  using enum FontStyle;
  return EnumNames<FontStyle>({{Normal, "Normal"}, {Oblique, "Oblique"}, {Italic, "Italic"}});
}

struct FontWeight {
  quint16 Weight = 400;

  static void Fields(auto& field, auto& self) { field("Weight", self.Weight); }
};

/// A box, turned about its centre.
struct InteractiveElementData {
  double X = 0;
  double Y = 0;
  double Width = 0;
  double Height = 0;
  double Rotation = 0;

  bool operator==(const InteractiveElementData&) const = default;
  static void Fields(auto& field, auto& self) {
    field("X", self.X);
    field("Y", self.Y);
    field("Width", self.Width);
    field("Height", self.Height);
    field("Rotation", self.Rotation);
  }
};

/// A hotspot.
struct PoiDataBase : InteractiveElementData {
  PoiActionType Type = PoiActionType::JumpSpecificSlide;
  /// Where the hotspot leads, by its `Type`: the index of a slide, or a link, which may have a query and an anchor.
  QString Args;
  QString Title;
  std::optional<QColor> TitleColor;

  static void Fields(auto& field, auto& self) {
    InteractiveElementData::Fields(field, self);
    field("Type", self.Type);
    field("Args", self.Args);
    field("Title", self.Title);
    field("TitleColor", self.TitleColor, Framework::JsonConverter<QColor>{});
  }
};

struct PoiData : PoiDataBase {
  /// The picture that the hotspot shows: the name of one of the item's side files.
  QString Image;

  static void Fields(auto& field, auto& self) {
    PoiDataBase::Fields(field, self);
    field("Image", self.Image);
  }
};

struct PolygonalPoiData : PoiDataBase {
  struct Point {
    float X = 0;
    float Y = 0;

    static void Fields(auto& field, auto& self) {
      field("X", self.X);
      field("Y", self.Y);
    }
  };

  /// The corners, measured from the slide's top left corner and not from the box's.
  std::vector<Point> Points;
  QString Color;

  static void Fields(auto& field, auto& self) {
    PoiDataBase::Fields(field, self);
    field("Points", self.Points);
    field("Color", self.Color);
  }
};

struct InteractiveTextBoxData : InteractiveElementData {
  /// The text as the document has it: "@name" is a field to fill in, "@@key" shows a value of the project.
  QString OriginalText;
  QString Text;
  double FontSize = 0;
  QString FontColor;
  Sdk::FontStyle FontStyle = Sdk::FontStyle::Normal;
  Sdk::FontWeight FontWeight;
  HorizontalTextAlignment HorizontalAlignment = HorizontalTextAlignment::Left;
  VerticalTextAlignment VerticalAlignement = VerticalTextAlignment::Top;
  QString FontFamily;
  /// The key under which projects keep the box's text.
  QString Id;
  /// The id that earlier versions gave the box where numbers are written with a comma.
  QString CommaId;

  static void Fields(auto& field, auto& self) {
    InteractiveElementData::Fields(field, self);
    field("OriginalText", self.OriginalText);
    field("Text", self.Text);
    field("FontSize", self.FontSize);
    field("FontColor", self.FontColor);
    field("FontStyle", self.FontStyle);
    field("FontWeight", self.FontWeight);
    field("HorizontalAlignment", self.HorizontalAlignment);
    field("VerticalAlignement", self.VerticalAlignement);
    field("FontFamily", self.FontFamily);
    field("Id", self.Id);
    field("CommaId", self.CommaId);
  }
};

struct SlideshowSlideData {
  double Width = 0;
  double Height = 0;
  std::vector<PoiData> Pois;
  std::vector<InteractiveTextBoxData> TextBoxes;
  std::vector<PolygonalPoiData> PolygonalPois;
  /// The slide's place in its document, from 0. In a folder of slides only the pictures count.
  int Index = 0;
  /// What the document calls the page; empty where that is its number.
  QString Label;

  static void Fields(auto& field, auto& self) {
    field("Width", self.Width);
    field("Height", self.Height);
    field("Pois", self.Pois);
    field("TextBoxes", self.TextBoxes);
    field("PolygonalPois", self.PolygonalPois);
    field("Index", self.Index);
    field("Label", self.Label);
  }
};

struct SlideshowData {
  std::vector<SlideshowSlideData> Slides;

  static void Fields(auto& field, auto& self) { field("Slides", self.Slides); }
};

}  // namespace Ivra::Sdk

namespace Ivra {
using Sdk::PoiActionType, Sdk::SlideshowData;
}
