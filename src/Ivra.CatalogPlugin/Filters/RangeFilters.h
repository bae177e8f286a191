#pragma once
#include "Ivra.CatalogPlugin/Filters/FilterBase.h"

namespace Ivra::CatalogPlugin {

/// All between two bounds, both included. Each value has a place on a scale of whole numbers.
class RangeFilterBase : public ColumnFilter {
 public:
  using ColumnFilter::ColumnFilter;

  /// The ends of the scale; 0 where no product has a value.
  qint64 RangeMin() const { return _rangeMin; }
  qint64 RangeMax() const { return _rangeMax; }
  qint64 Min() const { return _min; }
  qint64 Max() const { return _max; }
  /// Tells whether that changed anything.
  bool UpdateSelectedValues(qint64 min, qint64 max);

  /// The bounds can't be typed.
  virtual bool IsRangeOnly() const { return hasFlag("RangeOnly"); }
  bool IsTextMinOnly() const { return hasFlag("TextMinOnly"); }
  bool IsTextMaxOnly() const { return hasFlag("TextMaxOnly"); }
  virtual QString FormatValue(qint64 place) const = 0;

  void Clear() override { UpdateSelectedValues(_rangeMin, _rangeMax); }
  void Load(const MetadataContainer& data) override;
  void Save(MetadataContainer& data) const override;

 protected:
  struct Places {
    qint64 Floor;
    qint64 Ceiling;
  };
  /// Nothing for a value of another kind.
  virtual std::optional<Places> PlacesOf(const TypedValue& value) const = 0;

 private:
  void Reset() override;
  bool OnValueAdded(const PropertyValue& value) override;
  bool HasSelection() const override { return !IsEmpty() && (_min != _rangeMin || _max != _rangeMax); }
  bool AcceptsValue(const TypedValue& value) const override;
  bool hasFlag(const char* name) const { return Description().Flags.contains(name, Qt::CaseInsensitive); }

  qint64 _rangeMin = 0;
  qint64 _rangeMax = 0;
  qint64 _min = 0;
  qint64 _max = 0;
  bool _hasValues = false;
};

/// Prices, surfaces and other numbers.
class NumberFilter final : public RangeFilterBase {
 public:
  using RangeFilterBase::RangeFilterBase;
  std::shared_ptr<FilterBase> Clone() const override { return std::make_shared<NumberFilter>(*this); }

  QString FormatValue(qint64 place) const override;

 private:
  std::optional<Places> PlacesOf(const TypedValue& value) const override;
};

/// Quarters of a year. A "q" in the format stands for the quarter's number: "T{0:q yyyy}".
class QuarterFilter final : public RangeFilterBase {
 public:
  using RangeFilterBase::RangeFilterBase;
  std::shared_ptr<FilterBase> Clone() const override { return std::make_shared<QuarterFilter>(*this); }

  bool IsRangeOnly() const override { return true; }
  QString FormatValue(qint64 place) const override;

 private:
  std::optional<Places> PlacesOf(const TypedValue& value) const override;
};

}  // namespace Ivra::CatalogPlugin
