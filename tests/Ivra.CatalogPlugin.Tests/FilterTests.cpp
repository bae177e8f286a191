#include <gmock/gmock.h>

#include "Ivra.CatalogPlugin/Data/ReadCsvCatalog.h"
#include "Ivra.CatalogPlugin/FilterPane/RangeFilterViewModel.h"
#include "Ivra.CatalogPlugin/Filters/CatalogHolder.h"
#include "Ivra.CatalogPlugin/Filters/CompositeFilters.h"
#include "Ivra.CatalogPlugin/Filters/RangeFilters.h"
#include "Ivra.CatalogPlugin/Filters/SetFilter.h"
#include "Ivra.CatalogPlugin/Filters/TextFilter.h"
#include "Ivra.Framework/Core/Json/JsonText.h"
#include "Ivra.Framework/Services/Res.h"
#include "Support/ManualClock.h"
#include "Support/Printing.h"

namespace Ivra::CatalogPlugin {
namespace {

FilterDescription Column(const char* json) { return FromJson<FilterDescription>(ParseJson(QByteArrayView(json))); }

/// Products named after their place, with one value each.
std::vector<ItemProduct> Products(const FilterDescription& column, const QStringList& cells) {
  std::vector<ItemProduct> products;
  for (const QString& cell : cells) {
    products.emplace_back().GivenName = cell;
    products.back().PutPropertyValue(column.ValueKey(), ReadCell(column, cell));
  }
  return products;
}

template <class Filter = SetFilter>
std::shared_ptr<Filter> Make(const FilterDescription& column, const std::vector<ItemProduct>& products) {
  const auto filter = CreateFilter(column);
  filter->Populate(PointersTo(products));
  return std::dynamic_pointer_cast<Filter>(filter);
}

QStringList Offered(const SetFilter& filter) {
  QStringList texts;
  for (const auto& choice : filter.AvailableValues()) texts.append(choice.Text);
  return texts;
}

QStringList Found(const FilterBase& filter, const std::vector<ItemProduct>& products) {
  QStringList names;
  for (const ItemProduct& product : products)
    if (filter.Accepts(product)) names.append(product.Name());
  return names;
}

TEST(SetFilter, OffersEachValueOnceInAnOrderThatPeopleExpect) {
  const struct {
    const char* Type;
    QStringList Cells;
    QStringList Expected;
  } cases[] = {
      {"multiple", {"Nord", "Sud", "Est", "Sud"}, {"Est", "Nord", "Sud"}},
      {"single", {"Non", "Oui"}, {"Oui", "Non"}},
      {"single", {"No", "Yes", "Maybe"}, {"Maybe", "No", "Yes"}},
      {"floor", {"2", "RDC", "-1", "1er", "Combles"}, {"-1", "RDC", "1er", "2", "Combles"}},
      {"combo", {"b", "a"}, {"a", "b"}},
      {"multiple", {"b", "", "a"}, {"–", "a", "b"}},
  };
  for (const auto& c : cases) {
    FilterDescription column;
    column.Type = c.Type;
    column.RelativeKey = "x";
    EXPECT_EQ(Offered(*Make(column, Products(column, c.Cells))), c.Expected) << c.Type;
  }
}

TEST(SetFilter, KeepsItsChoiceByValue) {
  const auto column = Column(R"({"type": "multiple", "relativeKey": "x", "defaultValue": ["b", "gone"]})");
  const auto products = Products(column, {"a", "b", "c"});
  const auto filter = Make(column, products);
  MetadataContainer data;
  filter->Load(data);
  EXPECT_EQ(Found(*filter, products), QStringList{"b"}) << "the defaults";
  filter->Clear();
  filter->Save(data);
  filter->Load(data);
  EXPECT_EQ(Found(*filter, products), (QStringList{"a", "b", "c"})) << "nothing was chosen on purpose";
  filter->Select("c");
  filter->Save(data);

  const auto later = Products(column, {"0", "a", "c", "d"});
  const auto restored = Make(column, later);
  restored->Load(data);
  EXPECT_EQ(Found(*restored, later), QStringList{"c"});
}

TEST(SetFilter, ChoosesNoBlankCellsByItself) {
  const auto column = Column(R"({"type": "multiple", "relativeKey": "x"})");
  const auto products = Products(column, {"a", "", "b"});
  const auto filter = Make(column, products);
  filter->Load(MetadataContainer());
  EXPECT_EQ(Found(*filter, products).size(), 3);
}

TEST(RangeFilter, ReachesFromTheLeastToTheGreatestAndIgnoresTexts) {
  const auto column = Column(R"({"type": "surface", "relativeKey": "x"})");
  const auto products = Products(column, {"12.4", "99.1", "50", "ask", "5000000000"});
  const auto filter = Make<RangeFilterBase>(column, products);
  filter->Load(MetadataContainer());
  EXPECT_EQ(filter->RangeMin(), 12);
  EXPECT_EQ(filter->RangeMax(), 5000000000);
  EXPECT_EQ(Found(*filter, products).size(), 5) << "an open range lets all pass";
  filter->UpdateSelectedValues(12, 99);
  EXPECT_EQ(Found(*filter, products), (QStringList{"12.4", "50"})) << "99.1 is more";
  filter->UpdateSelectedValues(13, 100);
  EXPECT_EQ(Found(*filter, products), (QStringList{"99.1", "50"})) << "12.4 is less";
  filter->UpdateSelectedValues(12, 99);

  MetadataContainer data;
  filter->Save(data);
  EXPECT_EQ(data.Keys(), QStringList{"x_max"}) << "an open end is not stored";
  data.SetValue("x_min", 7);
  filter->Load(data);
  EXPECT_EQ(filter->Min(), 12);
  EXPECT_EQ(filter->Max(), 99);
}

TEST(RangeFilter, FindsAllUpToTheNumberThatItShows) {
  const auto column = Column(R"({"type": "price", "relativeKey": "x"})");
  const auto products = Products(column, {"95000", "289000", "1250000"});
  const auto filter = Make<RangeFilterBase>(column, products);
  filter->Load(MetadataContainer());
  RangeFilterViewModel range(filter, [](FilterBase&) {});
  range.MoveMax(286'300);
  range.UpdateSelectedValues();
  EXPECT_EQ(filter->Max(), 290'000);
  EXPECT_EQ(range.MaxValueText(), filter->FormatValue(290'000));
  range.SetText(/*isMax=*/true, "287500");
  EXPECT_EQ(filter->Max(), 287'500);
  EXPECT_EQ(range.MaxValueText(), filter->FormatValue(287'500));

  const auto balances = Make<RangeFilterBase>(column, Products(column, {"-1000", "500"}));
  balances->Load(MetadataContainer());
  RangeFilterViewModel owed(balances, [](FilterBase&) {});
  EXPECT_TRUE(owed.IsNumber("-")) << "its digits come next";
  owed.SetText(/*isMax=*/true, "-200");
  EXPECT_EQ(balances->Max(), -200);
  EXPECT_EQ(owed.EditorText(/*isMax=*/true), "-200") << "whose sign could not be deleted in ($200)";
  owed.SetText(/*isMax=*/true, "0");
  EXPECT_EQ(balances->Max(), 0) << "all who are in debt";
  owed.SetText(/*isMax=*/true, "400");
  EXPECT_EQ(owed.CaretPosition(owed.EditorText(/*isMax=*/true)), 3) << "Backspace would leave 00";
  owed.SetText(/*isMax=*/true, "");
  EXPECT_EQ(balances->Max(), 500);

  const auto rooms = Make<RangeFilterBase>(column, Products(column, {"1", "5"}));
  rooms->Load(MetadataContainer());
  RangeFilterViewModel few(rooms, [](FilterBase&) {});
  few.MoveMax(3.2);
  EXPECT_EQ(few.SelectedMaxValue(), 3);
}

TEST(RangeFilter, TakesWhatIsTypedWithCentsAndThousands) {
  const struct {
    const char* Culture;
    const char* Typed;
    qint64 Bound;
  } cases[] = {
      {"fr-FR", "1250.00", 1250}, {"fr-FR", "250.50", 250},    {"fr-FR", "1.250", 1250},
      {"fr-FR", "1250,00", 1250}, {"fr-FR", "1.250,00", 1250}, {"fr-FR", "1.250.000", 1250000},
      {"de-CH", "1250,00", 1250}, {"de-DE", "1.250,00", 1250}, {"en-GB", "1,250.00", 1250},
      {"de-DE", "1250.00", 1250}, {"en-GB", "1250,00", 1250},  {"de-DE", "1250.000", 1250000},
  };
  const auto column = Column(R"({"type": "price", "relativeKey": "x"})");
  for (const auto& c : cases) {
    Res::SetCurrentCulture(c.Culture);
    const auto filter = Make<RangeFilterBase>(column, Products(column, {"1", "5000000"}));
    filter->Load(MetadataContainer());
    RangeFilterViewModel range(filter, [](FilterBase&) {});
    QString draft;
    for (const QChar key : QString(c.Typed))
      if (range.IsNumber(draft + key)) draft += key;
    range.SetText(/*isMax=*/true, draft);
    EXPECT_EQ(filter->Max(), c.Bound) << c.Culture << ' ' << c.Typed;
  }
}

TEST(QuarterFilter, CountsInQuarters) {
  const auto column = Column(R"({"type": "quarter", "relativeKey": "x"})");
  const auto filter = Make<RangeFilterBase>(column, Products(column, {"2021-02-15", "2021-11-03"}));
  EXPECT_EQ(filter->RangeMin(), 8084);
  EXPECT_EQ(filter->RangeMax(), 8087);
  EXPECT_EQ(filter->FormatValue(8086), "T3 2021");
}

TEST(DateFilters, FoldWhatHasPassedIntoToday) {
  Testing::ManualClock clock;
  const QDate today = Clock::Current().Now().date();
  const auto day = [&](int days) { return today.addDays(days).toString(Qt::ISODate); };
  const auto until = Column(R"({"type": "date_until", "relativeKey": "x", "format": "Now"})");
  auto products = Products(until, {day(-2), day(0), day(10), "soon"});
  auto filter = Make(until, products);
  ASSERT_EQ(filter->AvailableValues().size(), 2);
  EXPECT_EQ(Offered(*filter).first(), "Now");
  filter->Select(filter->AvailableValues().first().Value);
  EXPECT_EQ(Found(*filter, products), (QStringList{day(-2), day(0)}));

  MetadataContainer data;
  filter->Save(data);
  clock.Advance(24h);
  filter = Make(until, products);
  filter->Load(data);
  EXPECT_EQ(Found(*filter, products), (QStringList{day(-2), day(0)})) << "yesterday's today is today's";

  const auto relative = Column(R"({"type": "date_relative", "relativeKey": "x", "format": "Now;Now;Soon"})");
  filter = Make(relative, products);
  EXPECT_EQ(Offered(*filter), (QStringList{"Now", "Soon"}));
  filter->Select(filter->AvailableValues().last().Value);
  EXPECT_EQ(Found(*filter, products), QStringList{day(10)});
  EXPECT_TRUE(Make(relative, Products(relative, {day(-2)}))->IsEmpty()) << "one entry is no choice";
}

TEST(TextFilter, LooksForAnyOfItsTerms) {
  const struct {
    const char* Typed;
    const char* Fixed;
    QStringList Expected;
  } cases[] = {
      {"lyon", "null", {"LYON 3e"}},
      {"paris, ", "null", {"Paris"}},
      {" ,, ", "null", {"LYON 3e", "Paris", "Nice", "NI\u0302MES"}},
      {"", R"(["nice"])", {"Nice"}},
      {"paris", R"(["nice"])", {"Paris", "Nice"}},
      {"nîmes", "null", {"NI\u0302MES"}},  // As a Mac stores it.
      {"nimes", "null", {"NI\u0302MES"}},
  };
  for (const auto& c : cases) {
    const auto column =
        Column(qPrintable(QString(R"({"type": "text", "relativeKey": "x", "defaultValue": %1})").arg(c.Fixed)));
    const auto products = Products(column, {"LYON 3e", "Paris", "Nice", "NI\u0302MES"});
    const auto filter = Make<TextFilter>(column, products);
    filter->SetValue(c.Typed);
    EXPECT_EQ(Found(*filter, products), c.Expected) << c.Typed;
  }
}

TEST(TextFilter, KeepsThatItsPresetWasDeleted) {
  const auto column = Column(R"({"type": "text", "relativeKey": "x", "defaultValue": "nice"})");
  const auto products = Products(column, {"Paris", "Nice"});
  const auto filter = Make<TextFilter>(column, products);
  MetadataContainer data;
  filter->Load(data);
  EXPECT_EQ(Found(*filter, products), QStringList{"Nice"});
  filter->Clear();
  filter->Save(data);
  filter->Load(data);
  EXPECT_EQ(Found(*filter, products).size(), 2);
}

/// Flats of two buildings.
class Buildings : public testing::Test {
 protected:
  Buildings() {
    const auto add = [this](const char* city, std::initializer_list<std::pair<double, double>> flats) {
      ItemProduct& building = _products.emplace_back();
      building.GivenName = city;
      building.PutPropertyValue("city", {QString(city), {}});
      for (const auto& [price, size] : flats) {
        ItemProduct& flat = building.Children.emplace_back();
        flat.PutPropertyValue("price", {price, {}});
        flat.PutPropertyValue("size", {size, {}});
      }
    };
    add("Port", {{100, 30}, {300, 90}});
    add("Hill", {{100, 90}});
    Homes = std::make_shared<Catalog>(
        std::move(_products),
        std::vector<FilterDescription>{
            Column(R"({"type": "price", "relativeKey": "[flats].price"})"),
            Column(R"({"type": "group", "filters": [{"type": "surface", "relativeKey": "[flats].size"}]})"),
            Column(R"({"type": "text", "relativeKey": "city"})")});
    Filters = CreateFilters(Homes->FilterDescriptions());
    for (const auto& filter : Filters) {
      filter->Populate(PointersTo(Homes->Products()));
      filter->Load(MetadataContainer());
    }
  }

  QStringList Search() const {
    QStringList names;
    for (const ItemProduct* found : ProductSearch(Filters).FindIn(PointersTo(Homes->Products())))
      names << found->Name();
    return names;
  }

  std::shared_ptr<const Catalog> Homes;
  FilterList Filters;

 private:
  std::vector<ItemProduct> _products;
};

TEST_F(Buildings, AreFoundByOneFlatThatHasAll) {
  EXPECT_EQ(Search(), (QStringList{"Port", "Hill"}));
  dynamic_cast<RangeFilterBase&>(*Filters[0]).UpdateSelectedValues(100, 150);
  EXPECT_EQ(Search(), (QStringList{"Port", "Hill"}));
  const auto& group = dynamic_cast<GroupedFilters&>(*Filters[1]);
  dynamic_cast<RangeFilterBase&>(*group.Filters()[0]).UpdateSelectedValues(80, 90);
  EXPECT_EQ(Search(), QStringList{"Hill"}) << "Port has a cheap flat and a large one, but none that is both";
  dynamic_cast<TextFilter&>(*Filters[2]).SetValue("hill");
  EXPECT_EQ(Search(), QStringList{"Hill"}) << "the flat is found by its building's text";
}

TEST(CreateFilter, KnowsWhatItCannotMake) {
  for (const char* column :
       {R"({"relativeKey": "x"})", R"({"type": "geo"})", R"({"type": "region_xx", "relativeKey": "x"})"})
    EXPECT_EQ(CreateFilter(Column(column)), nullptr) << column;
  const auto regions =
      std::dynamic_pointer_cast<SetFilter>(CreateFilter(Column(R"({"type": "region_fr", "relativeKey": "x"})")));
  ASSERT_TRUE(regions);
  EXPECT_EQ(regions->AvailableValues().size(), 13);
  const auto mix = Column(R"({"type": "mix_or", "filters": [{"type": "price"}, {"type": "group"}]})");
  EXPECT_EQ(std::dynamic_pointer_cast<CombinedFilters>(CreateFilter(mix))->Filters().size(), 2u);
}

}  // namespace
}  // namespace Ivra::CatalogPlugin
