#pragma once
#include <QSizeF>
#include <optional>

namespace Ivra::UI {

/// A width, a height, both or neither, in pixels.
struct PartialSize {
  std::optional<double> Width;
  std::optional<double> Height;
};

/// An item's size limits and first size. What is not given follows from the aspect ratio of the moment.
class SizeRules {
 public:
  SizeRules() = default;
  /// Brings what the metadata asks for into sensible ranges. A desired length of zero or less counts as none.
  SizeRules(PartialSize min, PartialSize max, QSizeF desired);

  /// The same for a board that shows everything so many times as large.
  SizeRules ScaledBy(double factor) const;

  QSizeF MinDisplaySize(double aspectRatio) const;
  /// `own` is the longer side of the content's own pixels. Where the metadata has no limit, it can have all of them.
  QSizeF MaxDisplaySize(double aspectRatio, int own = 0) const;
  /// `ideal` is the content's own wish, which counts where the metadata has none.
  QSizeF DesiredDisplaySize(double aspectRatio, std::optional<QSizeF> ideal) const;
  QSizeF ClampedDesiredSize(double aspectRatio, std::optional<QSizeF> ideal) const;

 private:
  std::optional<double> restrict(std::optional<double> length, double lowest) const;

  PartialSize _min;
  PartialSize _max;
  PartialSize _desired;
  double _scale = 1;
};

/// The size of that aspect ratio with the same diagonal.
QSizeF ApplyAspectRatio(QSizeF size, double aspectRatio);

/// Whole quarter turns towards zero, less than a full turn: 100 gives 90, and 1000 gives 0.
int ToQuarterTurn(int degrees);

}  // namespace Ivra::UI
