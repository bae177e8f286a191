#pragma once
#include "Ivra.CatalogPlugin/FilterPane/FilterViewModelBase.h"
#include "Ivra.CatalogPlugin/Filters/SetFilter.h"

namespace Ivra::CatalogPlugin {

/// A list of values to choose from.
class ChoicesFilterViewModel : public Ivra::CatalogPlugin::FilterViewModelBase {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("")
  IVRA_READONLY_PROPERTY(QStringList, Values, values)
  IVRA_READONLY_PROPERTY(QList<int>, SelectedIndices, selectedIndices)
  Q_PROPERTY(bool isMultiple READ isMultiple CONSTANT)

 public:
  ChoicesFilterViewModel(std::shared_ptr<SetFilter> filter, Applied apply);

  /// A touch of the value in that row: chooses it, or takes that back.
  Q_INVOKABLE void Toggle(int index);
  void Refresh() override;

 protected:
  QStringList Details() const override;
  QString Separator() const override { return " • "; }

  SetFilter& Choices() const { return static_cast<SetFilter&>(Filter()); }
  virtual QStringList ListValues() const;

 private:
  bool isMultiple() const { return Choices().IsMultiple(); }
};

/// One value of a drop-down list, whose last entry stands for all.
class ComboFilterViewModel final : public Ivra::CatalogPlugin::ChoicesFilterViewModel {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("")

 public:
  ComboFilterViewModel(std::shared_ptr<SetFilter> filter, Applied apply);

 private:
  QStringList ListValues() const override;
};

}  // namespace Ivra::CatalogPlugin
