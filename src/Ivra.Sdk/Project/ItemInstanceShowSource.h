#pragma once
#include <QMetaType>
#include <QPointF>
#include <QSizeF>
#include <algorithm>
#include <cmath>
#include <optional>

namespace Ivra::Sdk {

enum class InitialStateSource { UserInteraction, Session, History, Favorites, Remote };

/// Why an instance is shown, and the place out of which the board lets it grow.
struct ItemInstanceShowSource {
  InitialStateSource Source = InitialStateSource::UserInteraction;
  QPointF RelativePosition{0.5, 0.5};  ///< In fractions of the window.
  double Angle = 0;                    ///< In radians, clockwise.
  bool IsInFan = false;                ///< One of many that are shown at once, each a little right of the last.

  /// Lets an instance grow out of that point of the window, or out of its middle if the window has no size yet.
  static ItemInstanceShowSource FromPoint(QPointF point, QSizeF window) {
    if (window.isEmpty()) return {};
    return {.RelativePosition = {point.x() / window.width(), point.y() / window.height()}};
  }

  /// Lets an instance grow out of a pressed element, turned as that is. Takes the element's centre and the middle of
  /// its right edge, both in the window.
  static ItemInstanceShowSource FromUIElement(QPointF centre, QPointF rightEdge, QSizeF window) {
    ItemInstanceShowSource source = FromPoint(centre, window);
    if (!window.isEmpty()) source.Angle = std::atan2(rightEdge.y() - centre.y(), rightEdge.x() - centre.x());
    return source;
  }

  /// A place for one of `count` instances that are shown at once, so that none hides another. They lie around the
  /// middle, a relative position, or beside it where the edge is too near. One alone needs no place, unless a middle
  /// was chosen for it.
  static std::optional<ItemInstanceShowSource> InFan(size_t index, size_t count, std::optional<QPointF> middle = {}) {
    if (count < 2) return middle ? std::optional(ItemInstanceShowSource{.RelativePosition = *middle}) : std::nullopt;
    const auto steps = static_cast<double>(count - 1);
    const bool isInFan = count > 5;  // Fewer lie far apart.
    const double width = isInFan ? 0.7 : std::min(0.3 * steps, 0.6), share = static_cast<double>(index) / steps - 0.5;
    const auto place = [share](double wanted, double length) {
      const double nearest = length / 2 + 0.1;
      return std::clamp(wanted, nearest, 1 - nearest) + share * length;
    };
    const QPointF wanted = middle.value_or(QPointF(0.5, 0.5));
    return ItemInstanceShowSource{.RelativePosition = {place(wanted.x(), width), place(wanted.y(), width / 2)},
                                  .IsInFan = isInFan};
  }

  bool operator==(const ItemInstanceShowSource&) const = default;
};

}  // namespace Ivra::Sdk

namespace Ivra {
using Sdk::InitialStateSource, Sdk::ItemInstanceShowSource;
}

Q_DECLARE_METATYPE(Ivra::Sdk::ItemInstanceShowSource)
