#pragma once
#include "Ivra.CatalogPlugin/Filters/SetFilter.h"

namespace Ivra::CatalogPlugin {

/// One date of those that a column has. "date_until" and "date_from" accept all up to it, or from it on.
///
/// A format such as "{0:MMMM yyyy}" is that of the dates. One without a place, "Ready now", names a single entry for
/// all that have passed (or, for "from", that are to come): today.
class DateFilter final : public SetFilter {
 public:
  DateFilter(FilterDescription description, const QString& mode);
  std::shared_ptr<FilterBase> Clone() const override { return std::make_shared<DateFilter>(*this); }

 private:
  enum class DateMode { Single, Until, From };
  friend constexpr auto NamesOf(DateMode) {
    return EnumNames<DateMode>({{DateMode::Single, "Single"}, {DateMode::Until, "Until"}, {DateMode::From, "From"}});
  }

  std::optional<Choice> ToChoice(const PropertyValue& value) const override;
  std::optional<TypedValue> ReadStored(const Json& stored) const override;
  bool AcceptsValue(const TypedValue& value) const override;

  DateMode _dateMode;
  QDateTime _today;
};

/// Before today, today, or later. The format holds the three names: "Ready;Today;Soon". Where two are the same, they
/// are one entry.
class RelativeDateFilter final : public SetFilter {
 public:
  explicit RelativeDateFilter(FilterDescription description);
  std::shared_ptr<FilterBase> Clone() const override { return std::make_shared<RelativeDateFilter>(*this); }

  /// One entry is no choice.
  bool IsEmpty() const override { return AvailableValues().size() < 2; }

 private:
  std::optional<Choice> ToChoice(const PropertyValue& value) const override;
  bool AcceptsValue(const TypedValue& value) const override;
  int CompareChoices(const Choice& a, const Choice& b) const override;

  QDate _today;
  QStringList _labels;
};

}  // namespace Ivra::CatalogPlugin
