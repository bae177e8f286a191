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

/// The free place in sight that is nearest to the wanted one, on the way to the middle. In a fan, none passes the next
/// while there is room above or below.
QPointF placeInSight(const Arrival& item, QPointF wanted, QSizeF size) {
  const bool isInFan = item.Source && item.Source->IsInFan;
  const double aside = isInFan ? 20 : 40, reach = isInFan ? 5 : 20;
  const QPointF spare(SpareInFan(item.Source, item.Rules, size), 0);
  const QSizeF room(size.width() + 2 * spare.x(), size.height());
  const auto inSight = [&](QPointF point) { return GetTargetPosition(point, room, item.Usable, item.Parent); };
  const auto isTaken = [&](QPointF point) {
    return std::ranges::any_of(item.Taken, [&](QPointF other) { return Length(other - point) < reach; });
  };
  QPointF place = inSight(wanted);
  if (item.Rules.DesiredPosition) return place;
  const QPointF middle = item.Usable.center();
  const QPointF step(place.x() > middle.x() ? -aside : aside, place.y() > middle.y() ? -aside : aside);
  // Another upright one may still be a card at `place`, and will begin further left, too.
  for (size_t i = 0; i < item.Taken.size() && (isTaken(place) || isTaken(place - spare)); ++i) {
    const QPointF straight = inSight(place + QPointF(0, step.y()));
    place = isInFan && straight != place ? straight : inSight(place + step);
  }
  return place - spare;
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
  return travel({.Center = point, .Angle = angle}, {placeInSight(item, point, size), size, angle});
}

}  // namespace

Entrance Arrival::Plan() const {
  if (!Source) return defaultShow(*this);
  if (Source->Source == InitialStateSource::Session) return sessionShow(*this);
  if (Source->Source == InitialStateSource::Remote) return remoteShow(*this);
  return userShow(*this);
}

double SpareInFan(const std::optional<ItemInstanceShowSource>& source, const ItemRules& rules, QSizeF size) {
  const bool isInFan = source && source->IsInFan && !rules.DesiredPosition;
  return isInFan ? std::max(size.height() - size.width(), 0.0) / 2 : 0;
}

}  // namespace Ivra::UI
