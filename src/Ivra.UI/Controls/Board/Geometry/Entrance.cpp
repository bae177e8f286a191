#include "Ivra.UI/Controls/Board/Geometry/Entrance.h"

#include <QtMath>

#include "Ivra.UI/Controls/Board/Geometry/Targets.h"

namespace Ivra::UI {
namespace {

Entrance travel(const Placement& from, const Placement& to) { return {from, from.MotionTo(to)}; }

std::optional<Placement> recorded(const Arrival& item) {
  if (!item.Record) return std::nullopt;
  const Sdk::BoardTransform& record = *item.Record;
  Placement place{
      PointIn(item.Parent, {record.X, record.Y}), {record.Width, record.Height}, std::fmod(record.Angle, 360)};
  if (record.RelativeWidthToParent > 0) place.Size *= record.RelativeWidthToParent * item.FullWidth / record.Width;
  const bool isFinite = std::isfinite(Length(place.Center) + place.Size.width() + place.Size.height());
  return isFinite && !place.Size.isEmpty() ? std::optional(place) : std::nullopt;
}

std::optional<QSizeF> idealSizeInSight(const Arrival& item) {
  return item.IsAttached ? item.IdealSize : SizeInSight(item.IdealSize, item.Usable);
}

/// The free place in sight that is nearest to the wanted one, on the way to the middle.
QPointF placeInSight(const Arrival& item, QPointF wanted, QSizeF size) {
  constexpr double aside = 40;
  const auto inSight = [&](QPointF point) { return GetTargetPosition(point, size, item.Usable, item.Parent); };
  const auto isTaken = [&](QPointF point) {
    return std::ranges::any_of(item.Taken, [&](QPointF other) { return Length(other - point) < aside / 2; });
  };
  QPointF place = inSight(wanted);
  if (item.Rules.DesiredPosition) return place;
  const QPointF middle = item.Usable.center();
  const QPointF step(place.x() > middle.x() ? -aside : aside, place.y() > middle.y() ? -aside : aside);
  for (size_t i = 0; i < item.Taken.size() && isTaken(place); ++i) place = inSight(place + step);
  return place;
}

/// Boards are read by the left edges. In a fan these lie in its order, whatever shapes the items have or will take, and
/// however narrow the board is. Where another begins already, it lies above or below that.
QPointF placeInFan(const Arrival& item, QPointF wanted, QSizeF size) {
  constexpr double margin = 0.1;  // Of the window, which `InFan` leaves free on both sides.
  constexpr double aside = 20;
  const double share = (wanted.x() / item.Parent.width() - margin) / (1 - 2 * margin);
  const double left = item.Usable.left() + share * (item.Usable.width() - item.RoomInFan);
  const auto inSight = [&](double y) {
    const QSizeF room(item.RoomInFan, item.RoomInFan);
    return QPointF(left, GetTargetPosition({left, y}, room, item.Usable, item.Parent).y());
  };
  const auto isTaken = [&](QPointF edge) {
    return std::ranges::any_of(item.Taken, [&](QPointF other) { return Length(other - edge) < aside / 2; });
  };
  QPointF edge = inSight(wanted.y());
  const double step = edge.y() > item.Usable.center().y() ? -aside : aside;
  for (size_t i = 0; i < item.Taken.size() && isTaken(edge); ++i) edge = inSight(edge.y() + step);
  return GetTargetPosition(edge + QPointF(size.width() / 2, 0), size, item.Usable, item.Parent);
}

Placement centered(const Arrival& item) {
  const QSizeF size = item.Rules.Sizes.ClampedDesiredSize(item.AspectRatio, idealSizeInSight(item));
  const QPointF middle = PointIn(item.Parent, {0.5, 0.5});
  return {item.IsAttached ? middle : placeInSight(item, middle, size), size};
}

Entrance defaultShow(const Arrival& item) {
  const Placement target = centered(item);
  return travel({target.Center}, target);
}

Entrance sessionShow(const Arrival& item) {
  const std::optional<Placement> place = recorded(item);
  return place ? Entrance{.Start = *place, .IsRestored = true} : defaultShow(item);
}

/// Slides down from the middle of the top edge.
Entrance remoteShow(const Arrival& item) {
  const Placement target = recorded(item).value_or(centered(item));
  return travel({.Center = PointIn(item.Parent, {0.5, 0}), .Angle = target.Angle}, target);
}

/// Grows out of the place where it was asked for, turned towards whoever asked.
Entrance userShow(const Arrival& item) {
  const QPointF point = PointIn(item.Parent, item.Rules.DesiredPosition.value_or(item.Source->RelativePosition));
  const double angle = item.MayTurn ? qRadiansToDegrees(item.Source->Angle) : 0;
  const QSizeF size =
      ApplyAspectRatio(item.Rules.Sizes.DesiredDisplaySize(item.AspectRatio, idealSizeInSight(item)), item.AspectRatio);
  const QPointF place = item.RoomInFan > 0 ? placeInFan(item, point, size) : placeInSight(item, point, size);
  return travel({.Center = point, .Angle = angle}, {place, size, angle});
}

}  // namespace

Entrance Arrival::Plan() const {
  if (!Source) return defaultShow(*this);
  if (Source->Source == InitialStateSource::Session) return sessionShow(*this);
  if (Source->Source == InitialStateSource::Remote) return remoteShow(*this);
  return userShow(*this);
}

}  // namespace Ivra::UI
