#include "Ivra.CatalogPlugin/Filters/RangeFilters.h"

#include <cmath>

namespace Ivra::CatalogPlugin {
namespace {

/// Larger numbers count as this one, so that no length of a scale overflows.
constexpr double farthest = 1e18;

}  // namespace

bool RangeFilterBase::UpdateSelectedValues(qint64 min, qint64 max) {
  const bool isChange = min != _min || max != _max;
  _min = min;
  _max = max;
  return isChange;
}

void RangeFilterBase::Reset() {
  _rangeMin = _rangeMax = 0;
  _hasValues = false;
}

bool RangeFilterBase::OnValueAdded(const PropertyValue& value) {
  const auto places = PlacesOf(value.Value);
  if (!places) return false;
  _rangeMin = _hasValues ? std::min(_rangeMin, places->Floor) : places->Floor;
  _rangeMax = _hasValues ? std::max(_rangeMax, places->Ceiling) : places->Ceiling;
  _hasValues = true;
  return true;
}

bool RangeFilterBase::AcceptsValue(const TypedValue& value) const {
  const auto places = PlacesOf(value);
  return places && _min <= places->Floor && places->Ceiling <= _max;
}

void RangeFilterBase::Load(const MetadataContainer& data) {
  const auto stored = [&](const char* end, qint64 otherwise) {
    const qint64 place = data.GetValue(ValueKey() + end, otherwise);
    return _rangeMin <= place && place <= _rangeMax ? place : otherwise;
  };
  const qint64 min = stored("_min", _rangeMin), max = stored("_max", _rangeMax);
  if (min > max) return Clear();
  UpdateSelectedValues(min, max);
}

/// An open end isn't stored: the next catalogue may reach farther.
void RangeFilterBase::Save(MetadataContainer& data) const {
  data.ChangeValue(ValueKey() + "_min", _min == _rangeMin ? Json() : Json(_min));
  data.ChangeValue(ValueKey() + "_max", _max == _rangeMax ? Json() : Json(_max));
}

QString NumberFilter::FormatValue(qint64 place) const { return TextOf(place, Description().Format); }

std::optional<RangeFilterBase::Places> NumberFilter::PlacesOf(const TypedValue& value) const {
  const auto* number = std::get_if<double>(&value);
  if (!number) return std::nullopt;
  const double bounded = std::clamp(*number, -farthest, farthest);
  return Places{static_cast<qint64>(std::floor(bounded)), static_cast<qint64>(std::ceil(bounded))};
}

QString QuarterFilter::FormatValue(qint64 place) const {
  const qint64 quarter = place % 4 + 1;
  const QDateTime date(QDate(static_cast<int>(place / 4), static_cast<int>(quarter) * 3, 1), QTime(0, 0), Qt::UTC);
  return TextOf(date, Description().Format).replace('q', QString::number(quarter));
}

std::optional<RangeFilterBase::Places> QuarterFilter::PlacesOf(const TypedValue& value) const {
  const auto* time = std::get_if<QDateTime>(&value);
  if (!time) return std::nullopt;
  const qint64 place = time->date().year() * 4 + (time->date().month() - 1) / 3;
  return Places{place, place};
}

}  // namespace Ivra::CatalogPlugin
