#pragma once
#include "Ivra.CatalogPlugin/Filters/FilterBase.h"
#include "Ivra.Framework/UI/ViewModels/ViewModelBase.h"

namespace Ivra::CatalogPlugin {

/// A filter as people see it: an entry that tells what is chosen, and opens a panel to choose in.
class FilterViewModelBase : public Ivra::Framework::UI::ViewModelBase {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("")
  Q_PROPERTY(QString name READ Name CONSTANT)
  Q_PROPERTY(QString placeholder READ placeholder CONSTANT)
  Q_PROPERTY(QString glyph READ Glyph CONSTANT)
  /// One line; empty while nothing is chosen.
  IVRA_COMPUTED_PROPERTY(QString, SelectionSummary, selectionSummary)

 public:
  /// Told when somebody has changed what the filter chooses.
  using Applied = std::function<void(FilterBase&)>;

  FilterViewModelBase(std::shared_ptr<FilterBase> filter, Applied apply)
      : _filter(std::move(filter)), _apply(std::move(apply)) {}

  FilterBase& Filter() const { return *_filter; }
  const QString& Name() const { return _filter->Description().Label; }
  QString Glyph() const;

  /// Back to the defaults. Does not search: whoever resets all filters does that once.
  virtual void Reset();
  /// Shows what the filter has now.
  virtual void Refresh() { RaisePropertyChanged(&FilterViewModelBase::selectionSummaryChanged); }

 protected:
  /// The parts of the summary, and what stands between them.
  virtual QStringList Details() const = 0;
  virtual QString Separator() const { return " "; }

  void ApplyFilter() {
    Refresh();  // Who is told looks at what the view-models show.
    _apply(*_filter);
  }

 private:
  QString placeholder() const { return _filter->Description().Placeholder; }

  const std::shared_ptr<FilterBase> _filter;
  const Applied _apply;
};

}  // namespace Ivra::CatalogPlugin
