#include "Ivra.CatalogPlugin/FilterPane/FilterViewModelBase.h"

#include "Ivra.Framework/Core/Text/Glyphs.h"

namespace Ivra::CatalogPlugin {

QString FilterViewModelBase::Glyph() const {
  // clang-format off
  static const QHash<QString, QString> glyphs{
      {"int", Glyphs::NumberFilter}, {"float", Glyphs::NumberFilter}, {"double", Glyphs::NumberFilter},
      {"price", Glyphs::PriceFilter}, {"pricechoice", Glyphs::PriceFilter}, {"surface", Glyphs::SurfaceFilter},
      {"date", Glyphs::DateFilter}, {"quarter", Glyphs::DateFilter},
      {"level", Glyphs::LevelFilter}, {"floor", Glyphs::LevelFilter},
      {"text", Glyphs::TextFilter}, {"string", Glyphs::TextFilter},
      {"type", Glyphs::TypeFilter}, {"typology", Glyphs::TypeFilter}, {"combo", Glyphs::DropDownFilter},
      {"single", Glyphs::ChoiceFilter}, {"multiple", Glyphs::ChoicesFilter}, {"region", Glyphs::RegionFilter},
      {"orientation", Glyphs::OrientationFilter}};
  // clang-format on
  const QString& own = _filter->Description().Glyph;
  return own.isEmpty() ? glyphs.value(_filter->UserType(), Glyphs::Filter) : own;
}

QString FilterViewModelBase::SelectionSummary() const { return Details().join(Separator()); }

void FilterViewModelBase::Reset() {
  _filter->Clear();
  _filter->RestoreDefaultValues();
  Refresh();
}

}  // namespace Ivra::CatalogPlugin
