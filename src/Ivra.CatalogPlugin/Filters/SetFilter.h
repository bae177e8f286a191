#pragma once
#include "Ivra.CatalogPlugin/Filters/FilterBase.h"

namespace Ivra::CatalogPlugin {

/// A choice among the values that a column has.
class SetFilter : public ColumnFilter {
 public:
  /// How many can be chosen, and whether that is done in a drop-down list.
  enum class Mode { Single, Multiple, Combo };
  struct Choice {
    TypedValue Value;
    QString Text;
  };

  SetFilter(FilterDescription description, Mode mode) : ColumnFilter(std::move(description)), _mode(mode) {}
  std::shared_ptr<FilterBase> Clone() const override { return std::make_shared<SetFilter>(*this); }

  bool IsMultiple() const { return _mode == Mode::Multiple; }
  bool IsCombo() const { return _mode == Mode::Combo; }

  /// In their order, each once.
  const QList<Choice>& AvailableValues() const { return _available; }
  const QList<TypedValue>& Selection() const { return _selection; }
  bool IsSelected(const TypedValue& value) const { return _selection.contains(value); }

  /// These tell whether they changed anything.
  bool Select(const TypedValue& value);
  bool Deselect(const TypedValue& value) { return _selection.removeOne(value); }

  void Clear() override { _selection.clear(); }
  void RestoreDefaultValues() override;
  void Load(const MetadataContainer& data) override;
  void Save(MetadataContainer& data) const override;

 protected:
  void Reset() override;
  bool OnValueAdded(const PropertyValue& value) override;
  void Sort() override;
  bool HasSelection() const override { return !_selection.isEmpty(); }
  bool AcceptsValue(const TypedValue& value) const override { return IsSelected(value); }

  /// What stands for that value in the list. Nothing for one that isn't offered.
  virtual std::optional<Choice> ToChoice(const PropertyValue& value) const;
  /// A value as content or projects store it.
  virtual std::optional<TypedValue> ReadStored(const Json& stored) const;
  virtual int CompareChoices(const Choice& a, const Choice& b) const { return Compare(a.Value, b.Value); }

  void SetAvailableValues(QList<Choice> values) { _available = std::move(values); }

 private:
  void selectStored(const JsonArray& stored);

  Mode _mode;
  QList<Choice> _available;
  QSet<QString> _known;  // While values come.
  QList<TypedValue> _selection;
};

/// One text of several. A column of yes and no begins with yes, in any language.
class SingleStringFilter final : public SetFilter {
 public:
  explicit SingleStringFilter(FilterDescription description) : SetFilter(std::move(description), Mode::Single) {}
  std::shared_ptr<FilterBase> Clone() const override { return std::make_shared<SingleStringFilter>(*this); }

 private:
  int CompareChoices(const Choice& a, const Choice& b) const override;
};

/// Storeys, from the lowest to the highest. Those without a number come last.
class FloorFilter final : public SetFilter {
 public:
  explicit FloorFilter(FilterDescription description) : SetFilter(std::move(description), Mode::Multiple) {}
  std::shared_ptr<FilterBase> Clone() const override { return std::make_shared<FloorFilter>(*this); }

 private:
  int CompareChoices(const Choice& a, const Choice& b) const override;
};

}  // namespace Ivra::CatalogPlugin
