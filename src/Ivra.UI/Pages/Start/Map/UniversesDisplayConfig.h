#pragma once
#include <QColor>
#include <QPainterPath>
#include <QSet>

#include "Ivra.Framework/Core/Json/JsonConvert.h"

// What a source's metadata says under "universes.display": how the start page shows its universes.
namespace Ivra::UI {

struct CornerDecorationConfig {
  QString Key;
  QString Color;

  static void Fields(auto& field, auto& self) {
    field("Key", self.Key);
    field("Color", self.Color);
  }
};

struct CategoryConfig {
  QString Key;
  bool HideTitle = false;
  QString BorderColor;
  std::optional<double> MaxWidth;
  double Scale = 1;

  static void Fields(auto& field, auto& self) {
    field("Key", self.Key);
    field("HideTitle", self.HideTitle);
    field("BorderColor", self.BorderColor);
    field("MaxWidth", self.MaxWidth);
    field("Scale", self.Scale);
  }
};

struct AreaContainer;

/// Reads a map. One that is wrong counts as none, and spoils nothing around it.
struct AreaContainerConverter {
  static std::optional<std::shared_ptr<const AreaContainer>> Read(const Json& json);
};

struct Area {
  QString Name;
  QString Header;
  /// Universes with this value under `AreaConfig::Key` belong to the area.
  QString Code;
  QString Path;
  /// The finer map that the area opens; null for most.
  std::shared_ptr<const AreaContainer> Container;
  /// `Path` with the map's offsets. Filled by `ReadOutlines`.
  QPainterPath Outline;

  /// Its own code and those of all areas below it.
  QSet<QString> Codes() const;

  static void Fields(auto& field, auto& self) {
    field("Name", self.Name);
    field("Header", self.Header);
    field("Code", self.Code);
    field("Path", self.Path, Framework::JsonConverter<QString>{});  // What is no text is a damaged path too.
    field("AreaContainer", self.Container, AreaContainerConverter{});
  }
};

/// One drawn map.
struct AreaContainer {
  double BoundingBoxWidth = 0;
  double BoundingBoxHeight = 0;
  double OffsetX = 0;
  double OffsetY = 0;
  double StrokeThickness = 0;
  QString Header;
  QString SelectedColor;
  std::vector<Area> Areas;

  /// Whether it has a size, and at least one area that can be drawn.
  bool IsValid() const;
  /// Those of all areas, at any depth.
  QSet<QString> Codes() const;

  static void Fields(auto& field, auto& self) {
    field("BoundingBoxWidth", self.BoundingBoxWidth);
    field("BoundingBoxHeight", self.BoundingBoxHeight);
    field("OffsetX", self.OffsetX);
    field("OffsetY", self.OffsetY);
    field("StrokeThickness", self.StrokeThickness);
    field("Header", self.Header);
    field("SelectedColor", self.SelectedColor);
    field("Areas", self.Areas);
  }
};

/// The map with its outlines, on the pool: a map may have tens of thousands of points. Areas that cannot be drawn are
/// logged and left out; finer maps that are not valid are left out too.
AreaContainer ReadOutlines(AreaContainer map);

struct AreaConfig {
  QString Key;
  /// Null where there is none.
  std::shared_ptr<const UI::AreaContainer> AreaContainer;

  bool IsValid() const { return !Key.isEmpty() && AreaContainer && AreaContainer->IsValid(); }

  static void Fields(auto& field, auto& self) {
    field("Key", self.Key);
    field("AreaContainer", self.AreaContainer, AreaContainerConverter{});
  }
};

struct UniversesDisplayConfig {
  static constexpr auto MetadataKey = "universes.display";

  // Keys in each universe's data.
  QString TitleKey;
  QString HeadlineKey;
  /// A universe whose value there is true is left off.
  QString DisabledKey;

  CornerDecorationConfig TopLeftCorner;
  CornerDecorationConfig TopRightCorner;
  CategoryConfig Categories;
  AreaConfig Areas;

  bool IsCategory() const { return !Categories.Key.isEmpty(); }

  static void Fields(auto& field, auto& self) {
    field("TitleKey", self.TitleKey);
    field("HeadlineKey", self.HeadlineKey);
    field("DisabledKey", self.DisabledKey);
    field("TopLeftCorner", self.TopLeftCorner);
    field("TopRightCorner", self.TopRightCorner);
    field("Categories", self.Categories);
    field("Areas", self.Areas);
  }
};

}  // namespace Ivra::UI
