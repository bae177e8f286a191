#pragma once
#include <QtGlobal>

namespace Ivra::Ink::Isf {

/// The format counts in himetric, which is 0.01 mm.
constexpr double HimetricPerUnit = 2540.0 / 96;
constexpr double MostHimetric = 1 << 30;
constexpr int DefaultMostPressure = 1023;

enum Tag : quint64 {
  InkSpace = 0,
  AttributeTable = 2,
  AttributeBlock = 3,
  DescriptorTable = 4,
  DescriptorBlock = 5,
  Buttons = 6,
  NoX = 7,
  NoY = 8,
  AttributeIndex = 9,
  Stroke = 10,
  StrokeProperties = 11,
  DescriptorIndex = 13,
  TransformTable = 15,
  Transform = 16,
  UniformScale = 17,
  Scale = 18,
  Rotation = 19,
  Translation = 20,
  ScaleAndTranslation = 21,
  QuadTransform = 22,
  TransformIndex = 23,
  MetricTable = 24,
  MetricBlock = 25,
  MetricIndex = 26,
  SizeFraction = 27,
  DoubleTransformTable = 31,

  X = 50,  // The first of the predefined properties.
  Y = 51,
  Pressure = 56,
  PenStyle = 67,
  Color = 68,
  Width = 69,
  Height = 70,
  Tip = 71,
  Flags = 72,
  Transparency = 80,
  CurveFittingError = 81,
  RasterOperation = 87,  // The last of them.
  FirstCustom = 100,
};

enum Flag : quint64 { FitToCurve = 1, IgnorePressure = 4, AntiAliased = 16 };

/// The raster operation that makes a highlighter.
constexpr quint8 MaskPen = 9;

}  // namespace Ivra::Ink::Isf
