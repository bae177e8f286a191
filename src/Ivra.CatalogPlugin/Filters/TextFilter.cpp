/*
 * Finds the products in which one of several search terms occurs. SetValue() splits what was typed
 * into terms once, and Match() looks for them, and for the fixed terms of a list default, in a
 * product, its descendants and its parent. Terms and texts both go through ToSearchable() before
 * they are compared.
 */
#include "Ivra.CatalogPlugin/Filters/TextFilter.h"

#include "Ivra.Framework/Core/Text/StringExtensions.h"

namespace Ivra::CatalogPlugin {
namespace {

// Blank pieces are left out, since an empty term is contained in any text: "Paris,,Lyon" gives two
// terms.
QStringList termsOf(const QStringList& texts) {
  QStringList terms;
  for (const QString& text : texts)
    if (!text.trimmed().isEmpty()) terms.append(Framework::ToSearchable(text.trimmed()));
  return terms;
}

}  // namespace

TextFilter::TextFilter(FilterDescription description)
    : FilterBase(std::move(description)), _valueKeys(Description().ValueKeys()) {
  if (const JsonArray* fixed = Description().DefaultValue.AsArray()) {
    QStringList texts;
    for (const Json& each : *fixed) texts.append(each.ToText());
    _fixedTerms = termsOf(texts);
  }
}

void TextFilter::SetValue(const QString& value) {
  _value = value;
  _typedTerms = termsOf(value.split(','));
}

bool TextFilter::hasTerm(const ItemProduct& product) const {
  // One term in one column is enough. The columns are searched one by one, so a term can't span
  // two of them.
  for (const QString& key : _valueKeys) {
    const auto* value = product.GetValue<QString>(key);
    const QString text = value ? Framework::ToSearchable(*value) : QString();
    const auto isIn = [&](const QString& term) { return text.contains(term); };
    if (std::ranges::any_of(_typedTerms, isIn) || std::ranges::any_of(_fixedTerms, isIn)) return true;
  }
  return false;
}

bool TextFilter::hasTermBelow(const ItemProduct& product) const {
  return ChildrenExist(product) && std::ranges::any_of(product.Children, [this](const ItemProduct& child) {
           return hasTerm(child) || hasTermBelow(child);
         });
}

/// A flat without the column is found by the text of its building.
FilterMatch TextFilter::Match(const ItemProduct& product) const {
  if (_typedTerms.isEmpty() && _fixedTerms.isEmpty()) return FilterMatch::Yes;
  const auto has = [&](const QString& key) { return product.GetProperty(key) != nullptr; };
  // A product without a parent has to have all the columns; with one missing it doesn't match,
  // whatever the others hold.
  const bool isSearched = product.Parent || std::ranges::all_of(_valueKeys, has);
  const bool isMatch =
      isSearched && (hasTerm(product) || hasTermBelow(product) || (product.Parent && hasTerm(*product.Parent)));
  return isMatch ? FilterMatch::Yes : FilterMatch::No;
}

QString TextFilter::preset() const {
  const Json& preset = Description().DefaultValue;
  // A list is already in the fixed terms, and must not show up as typed text.
  return preset.AsArray() ? QString() : preset.ToText();
}

void TextFilter::Load(const MetadataContainer& data) { SetValue(data.GetValue(storageKey(), preset())); }

/// That nothing is looked for has to be said only where something else would be.
void TextFilter::Save(MetadataContainer& data) const {
  const bool goesWithoutSaying = _value.isEmpty() && preset().isEmpty();
  data.ChangeValue(storageKey(), goesWithoutSaying ? Json() : Json(_value));
}

}  // namespace Ivra::CatalogPlugin
