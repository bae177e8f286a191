#pragma once
#include "Ivra.CatalogPlugin/Data/Catalog.h"
#include "Ivra.Core/Metadata/MetadataContainer.h"

namespace Ivra::CatalogPlugin {

/// `InChildren`: the product lacks the value, but one of those below it has one that passes.
enum class FilterMatch { No, Yes, InChildren };

/// Which products are wanted, by one or some of their values. A filter is a value: the pool searches with a clone.
class FilterBase {
 public:
  explicit FilterBase(FilterDescription description) : _description(std::move(description)) {}
  virtual ~FilterBase() = default;
  virtual std::shared_ptr<FilterBase> Clone() const = 0;

  const FilterDescription& Description() const { return _description; }
  /// The keyword of its type, in lower case: "date" for "date_Until".
  QString UserType() const { return _description.Type.section('_', 0, 0).toLower(); }

  /// Offers what these products have to choose from, and nothing else.
  virtual void Populate(const ProductList& products) = 0;
  /// Whether it has nothing to choose from.
  virtual bool IsEmpty() const = 0;

  virtual FilterMatch Match(const ItemProduct& product) const = 0;
  bool Accepts(const ItemProduct& product) const { return Match(product) != FilterMatch::No; }

  /// Chooses nothing, and thereby lets all products pass.
  virtual void Clear() = 0;
  virtual void RestoreDefaultValues() {}
  /// Chooses what the instance's data says, or else the defaults.
  virtual void Load(const MetadataContainer& data) = 0;
  /// Writes only what differs.
  virtual void Save(MetadataContainer& data) const = 0;

 protected:
  FilterBase(const FilterBase&) = default;

 private:
  FilterDescription _description;
};

using FilterList = std::vector<std::shared_ptr<FilterBase>>;

FilterList CloneAll(const FilterList& filters);

/// A filter on one column, of the products themselves or of those below them.
class ColumnFilter : public FilterBase {
 public:
  explicit ColumnFilter(FilterDescription description);

  void Populate(const ProductList& products) final;
  bool IsEmpty() const override { return _isEmpty; }
  FilterMatch Match(const ItemProduct& product) const final;

 protected:
  const QString& ValueKey() const { return _valueKey; }

  /// Before the values come again.
  virtual void Reset() {}
  /// Takes one value, and tells whether there is now something to choose.
  virtual bool OnValueAdded(const PropertyValue& value) = 0;
  virtual void Sort() {}

  virtual bool HasSelection() const = 0;
  /// Only asked while there is a selection.
  virtual bool AcceptsValue(const TypedValue& value) const = 0;

 private:
  QString _valueKey;
  bool _isOfProduct;
  bool _isEmpty = true;
};

}  // namespace Ivra::CatalogPlugin
