#pragma once
#include "Ivra.CatalogPlugin/Filters/FilterBase.h"

namespace Ivra::CatalogPlugin {

/// A text that is looked for in some columns of a product, of all below it and of the one above. Commas separate
/// alternatives. A list as its default value stands for alternatives that always count.
class TextFilter final : public FilterBase {
 public:
  explicit TextFilter(FilterDescription description);
  std::shared_ptr<FilterBase> Clone() const override { return std::make_shared<TextFilter>(*this); }

  const QString& Value() const { return _value; }
  void SetValue(const QString& value);

  void Populate(const ProductList&) override {}
  bool IsEmpty() const override { return false; }
  FilterMatch Match(const ItemProduct& product) const override;
  void Clear() override { SetValue({}); }
  void Load(const MetadataContainer& data) override;
  void Save(MetadataContainer& data) const override;

 private:
  QString storageKey() const { return "text-" + _valueKeys.join('-'); }
  QString preset() const;
  bool hasTerm(const ItemProduct& product) const;
  bool hasTermBelow(const ItemProduct& product) const;

  QStringList _valueKeys;
  QString _value;
  QStringList _typedTerms;
  QStringList _fixedTerms;
};

}  // namespace Ivra::CatalogPlugin
