#include "Ivra.CatalogPlugin/Filters/DateFilters.h"

#include "Ivra.CatalogPlugin/Data/ReadDate.h"
#include "Ivra.Framework/Core/Clock.h"

namespace Ivra::CatalogPlugin {
namespace {

// The entries of a relative filter, as projects store them: a date would mean another one tomorrow.
const QStringList relativeNames{"past", "today", "future"};

QDate today() { return Clock::Current().Now().date(); }

}  // namespace

DateFilter::DateFilter(FilterDescription description, const QString& mode)
    : SetFilter(std::move(description), Mode::Combo),
      _dateMode(ParseEnum<DateMode>(mode).value_or(DateMode::Single)),
      _today(today(), QTime(0, 0), Qt::UTC) {}

std::optional<SetFilter::Choice> DateFilter::ToChoice(const PropertyValue& value) const {
  const auto* date = std::get_if<QDateTime>(&value.Value);
  if (!date) return std::nullopt;
  const QString& format = Description().Format;
  const bool isPattern = format.contains('{');
  const bool isOver =
      (_dateMode == DateMode::Until && *date <= _today) || (_dateMode == DateMode::From && *date >= _today);
  if (isOver && !isPattern && !format.isEmpty()) return Choice{_today, format};
  return Choice{*date, value.ToText(isPattern ? format : QString())};
}

std::optional<TypedValue> DateFilter::ReadStored(const Json& stored) const {
  const auto date = ReadDate(stored.ToText());
  const auto choice = date ? ToChoice({*date, {}}) : std::nullopt;  // Yesterday's "today" is today's.
  return choice ? std::optional(choice->Value) : std::nullopt;
}

bool DateFilter::AcceptsValue(const TypedValue& value) const {
  const auto* date = std::get_if<QDateTime>(&value);
  if (!date) return false;
  const auto& chosen = std::get<QDateTime>(Selection().first());
  return _dateMode == DateMode::Until  ? *date <= chosen
         : _dateMode == DateMode::From ? *date >= chosen
                                       : *date == chosen;
}

RelativeDateFilter::RelativeDateFilter(FilterDescription description)
    : SetFilter(std::move(description), Mode::Multiple), _today(today()) {
  const QString shown = Framework::FormatValue(_today, u"d", Res::GetCurrentCulture());
  _labels = QStringList{"< " + shown, shown, "> " + shown};
  const QStringList given = Description().Format.split(';');
  for (qsizetype i = 0; i < std::min(given.size(), _labels.size()); ++i)
    if (!given[i].isEmpty()) _labels[i] = given[i];
}

std::optional<SetFilter::Choice> RelativeDateFilter::ToChoice(const PropertyValue& value) const {
  const auto* time = std::get_if<QDateTime>(&value.Value);
  if (!time) return std::nullopt;
  const QDate date = time->date();
  int place = date < _today ? 0 : date > _today ? 2 : 1;
  if (_labels[place] == _labels[1]) place = 1;
  return Choice{relativeNames[place], _labels[place]};
}

bool RelativeDateFilter::AcceptsValue(const TypedValue& value) const {
  const auto choice = ToChoice({value, {}});
  return choice && IsSelected(choice->Value);
}

int RelativeDateFilter::CompareChoices(const Choice& a, const Choice& b) const {
  const auto place = [](const Choice& choice) { return relativeNames.indexOf(std::get<QString>(choice.Value)); };
  return static_cast<int>(place(a) - place(b));
}

}  // namespace Ivra::CatalogPlugin
