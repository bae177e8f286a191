#pragma once
#include "Ivra.CatalogPlugin/FilterPane/FilterViewModelBase.h"
#include "Ivra.CatalogPlugin/Filters/RangeFilters.h"

namespace Ivra::CatalogPlugin {

/// Two bounds, which fingers move and a keyboard types. While a thumb moves nothing is searched.
class RangeFilterViewModel final : public Ivra::CatalogPlugin::FilterViewModelBase {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("")
  // QML has no 64-bit numbers.
  Q_PROPERTY(double minValue READ minValue CONSTANT)
  Q_PROPERTY(double maxValue READ maxValue CONSTANT)
  IVRA_READONLY_PROPERTY(double, SelectedMinValue, selectedMinValue)
  IVRA_READONLY_PROPERTY(double, SelectedMaxValue, selectedMaxValue)
  IVRA_COMPUTED_PROPERTY(QString, MinValueText, minValueText)
  IVRA_COMPUTED_PROPERTY(QString, MaxValueText, maxValueText)
  /// Whether there is anything to choose. Otherwise `uniqueValueText` tells all.
  Q_PROPERTY(bool isRangeEnabled READ IsRangeEnabled CONSTANT)
  Q_PROPERTY(QString uniqueValueText READ uniqueValueText CONSTANT)
  Q_PROPERTY(bool isRangeSelectorOnly READ isRangeSelectorOnly CONSTANT)
  Q_PROPERTY(bool isTextMaxOnly READ isTextMaxOnly CONSTANT)
  Q_PROPERTY(bool isTextMinOnly READ isTextMinOnly CONSTANT)

 public:
  RangeFilterViewModel(std::shared_ptr<RangeFilterBase> filter, Applied apply);

  bool IsRangeEnabled() const { return _halfStep > 0; }

  /// Each moves one bound to a round number, as far as the other lets it.
  Q_INVOKABLE void MoveMin(double place);
  Q_INVOKABLE void MoveMax(double place);
  /// Searches with the bounds as they are now.
  Q_INVOKABLE void UpdateSelectedValues();

  /// What an editor of that bound begins with: nothing where the bound is open.
  Q_INVOKABLE QString EditorText(bool isMax) const;
  /// Behind the last digit that counts: "250|,000 €".
  Q_INVOKABLE int CaretPosition(const QString& text) const;
  /// Whether that may stand in an editor.
  Q_INVOKABLE bool IsNumber(const QString& text) const { return text.isEmpty() || text == u"-" || readNumber(text); }
  /// Takes what was typed, unless it lies beyond the other bound. Nothing opens the bound, and so does 0 where no value
  /// is below it.
  Q_INVOKABLE void SetText(bool isMax, const QString& text);

  void Refresh() override;

 private:
  QStringList Details() const override;
  QString Separator() const override;
  RangeFilterBase& range() const { return static_cast<RangeFilterBase&>(Filter()); }

  double minValue() const { return static_cast<double>(range().RangeMin()); }
  double maxValue() const { return static_cast<double>(range().RangeMax()); }
  QString uniqueValueText() const { return IsRangeEnabled() ? QString() : range().FormatValue(range().RangeMax()); }
  bool isRangeSelectorOnly() const { return range().IsRangeOnly(); }
  bool isTextMaxOnly() const { return range().IsTextMaxOnly(); }
  bool isTextMinOnly() const { return range().IsTextMinOnly() && !isTextMaxOnly(); }
  std::optional<qint64> readNumber(QString text) const;
  void setBounds(double min, double max);

  double _halfStep = 0;
  QString _formatSymbols;
};

}  // namespace Ivra::CatalogPlugin
