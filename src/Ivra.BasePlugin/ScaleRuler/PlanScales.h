#pragma once
#include <QString>
#include <vector>

#include "Ivra.Core/Metadata/MetadataContainer.h"

namespace Ivra::BasePlugin {

/// A sheet of paper, with its sides in centimetres.
struct PaperFormat {
  QString Name;
  double Small = 0;
  double Large = 0;
};

/// How many times longer a thing is than its drawing.
struct Scale {
  explicit Scale(double ratio);

  QString Name;  // "1:100"
  double Ratio;
};

/// How a plan was drawn, as projects and universes store it.
struct ScaleRulerInfo {
  QString Format = "A4";
  double Scale = 100;
  /// What is added to the factor 1 by which readings are corrected.
  double Adjustment = 0;

  static void Fields(auto& field, auto& self) {
    field("Format", self.Format);
    field("Scale", self.Scale);
    field("Adjustment", self.Adjustment);
  }
};

/// The formats and scales that a ruler offers: all common ones, or those that its item's metadata lists: "A3, A4!".
/// "!" marks the default.
class PlanScales {
 public:
  explicit PlanScales(const Core::MetadataContainer& metadata);

  const std::vector<PaperFormat>& Formats() const { return _formats; }
  const std::vector<Scale>& Scales() const { return _scales; }
  /// What a ruler begins with on a plan about which nothing is known.
  const ScaleRulerInfo& Defaults() const { return _defaults; }

  /// Also offers how a plan was drawn, or its lengths would be read in another scale.
  void Offer(const ScaleRulerInfo& plan);

  // What these settings name. Else A4 and 1:100 if they are offered, else the default, else the first that is.
  PaperFormat GetFormat(const ScaleRulerInfo& info) const;
  Scale GetScale(const ScaleRulerInfo& info) const;

 private:
  void readFormats(const QString& text);
  void readScales(const QString& text);

  std::vector<PaperFormat> _formats;
  std::vector<Scale> _scales;
  ScaleRulerInfo _defaults;
};

}  // namespace Ivra::BasePlugin
