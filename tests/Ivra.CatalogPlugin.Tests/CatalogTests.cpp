#include <gmock/gmock.h>

#include "Ivra.CatalogPlugin/Data/BuildCatalog.h"
#include "Ivra.CatalogPlugin/Data/ReadCsvCatalog.h"
#include "Ivra.CatalogPlugin/Data/ReadDate.h"
#include "Ivra.CatalogPlugin/Filters/CatalogHolder.h"
#include "Ivra.Framework/Core/Json/JsonText.h"
#include "Ivra.Framework/Services/Res.h"
#include "Support/Printing.h"

namespace Ivra::CatalogPlugin {
namespace {

using testing::ElementsAre;

TEST(ReadDate, TakesIsoDatesAndThoseInTheOrderOfTheCulture) {
  const QLocale french(QLocale::French), american(QLocale::English, QLocale::UnitedStates);
  const struct {
    const char* Text;
    QLocale Culture;
    const char* Expected;
  } cases[] = {
      {"2021-03-15", american, "2021-03-15 00:00"},
      {"2021-03-15T09:30:00Z", french, "2021-03-15 09:30"},
      {"15/3/21", french, "2021-03-15 00:00"},
      {"3/4/2021", french, "2021-04-03 00:00"},
      {"3/4/2021 2:05 PM", american, "2021-03-04 14:05"},
      {"31/12/99", french, "1999-12-31 00:00"},
      {"15 févr. 2021 9:30", french, "2021-02-15 09:30"},
      {"March 15, 2021", american, "2021-03-15 00:00"},
      {"avril 2026", french, "2026-04-01 00:00"},
      {"04/2026", french, "2026-04-01 00:00"},
      {"March 15", american, ""},
      {"31/2/2021", french, ""},
      {"soon", french, ""},
      {"12.5", french, ""},
  };
  for (const auto& c : cases) {
    const auto date = ReadDate(c.Text, c.Culture);
    EXPECT_EQ(date ? date->toString("yyyy-MM-dd HH:mm") : QString(), c.Expected) << c.Text;
  }
}

TEST(PropertyValue, IsReadAndShownAsTheUniverseWritesIt) {
  Res::SetCurrentCulture("fr-FR");
  EXPECT_EQ(ReadDate("05/03/2024")->date(), QDate(2024, 3, 5));
  EXPECT_EQ((PropertyValue{ReadDate("2024-03-05").value(), {}}.ToText({})), "05/03/2024");
  EXPECT_EQ((PropertyValue{99000.0, {}}.ToText("{0:C0}")), QStringLiteral("99\u202f000\u00a0€"));
}

std::vector<NamedItem> Files(const QStringList& names) {
  std::vector<NamedItem> items;
  for (const QString& name : names)
    items.push_back(
        {{static_cast<int>(items.size()), name, name}, name.section('.', 0, 0), '.' + name.section('.', 1)});
  return items;
}

QString Cell(const ItemProduct& product, const QString& key) {
  const PropertyValue* value = product.GetProperty(key);
  if (!value) return "(none)";
  if (const auto* number = std::get_if<double>(&value->Value)) return "number " + QString::number(*number, 'g', 12);
  if (const auto* date = std::get_if<QDateTime>(&value->Value)) return "date " + date->toString("yyyy-MM-dd");
  return std::get<QString>(value->Value);
}

TEST(ReadCsvCatalog, ReadsEachCellAsItsColumnSays) {
  const struct {
    const char* Type;
    const char* Cell;
    const char* Expected;
  } cases[] = {
      {"single", " 27\" screen ", "27\" screen"},
      {"single", "\"27\"\" screen; new\"", "27\" screen; new"},
      {"single", "\"Gull\"", "Gull"},
      {"double", "3,75", "number 3.75"},
      {"double", "NaN", "NaN"},
      {"double", "1e999", "1e999"},
      {"price", "1 250 000 €", "number 1250000"},
      {"price", "1250000,00", "number 1250000"},
      {"price", "on request", "on request"},
      {"price", "5000000000", "number 5000000000"},
      {"Price", "12,5", "12,5"},
      {"date", "2021-03-15", "date 2021-03-15"},
      {"date", "later", "later"},
  };
  for (const auto& c : cases) {
    const QString text = QString("id;%1\n;Label\r\nflat;%2\n").arg(c.Type, c.Cell);
    const auto catalog = ReadCsvCatalog(text, "x.csv", Files({"flat.pdf"}));
    ASSERT_EQ(catalog->Products().size(), 1u) << c.Cell;
    EXPECT_EQ(Cell(catalog->Products()[0], "c1"), c.Expected) << c.Cell;
  }
}

TEST(ReadCsvCatalog, ReadsThousandsAsTheUniverseWritesThem) {
  const struct {
    const char* Culture;
    const char* Type;
    const char* Cell;
    const char* Expected;
  } cases[] = {
      {"en-GB", "price", "£250,000.50", "number 250000"},
      {"en-GB", "surface", "1,250", "number 1250"},
      {"de-DE", "price", "250.000 €", "number 250000"},
      {"de-DE", "int", "1.250", "number 1250"},
      {"de-CH", "surface", "1,250", "number 1.25"},
      {"fr-FR", "surface", "1 250,5", "number 1250.5"},
      {"de-DE", "geo", "48.856", "number 48.856"},
      {"de-CH", "price", "1'250.50", "number 1250"},
      {"de-DE", "price", "$1,250.50", "number 1250"},
      {"fr-FR", "price", "dès 1.250,-- € par an", "number 1250"},
      {"de-CH", "price", "1.532", "number 1532"},
      {"it-CH", "price", "1.532", "number 1532"},
      {"de-CH", "price", "1´850.-", "number 1850"},
      {"en-GB", "price", "0.285", "number 0"},
      {"en-IN", "price", "₹12,50,000.00", "number 1250000"},
      {"en-GB", "price", "1290.500", "number 1290"},
      {"nl-BE", "price", "1/2 pension € 450", "1/2 pension € 450"},
      {"en-GB", "price", "£450-650", "£450-650"},
      {"de-CH", "price", "4.20/100 g", "number 4"},
      {"fr-FR", "price", "4,50 330 ml", "number 4"},
      {"fr-FR", "price", "-1 000,00 €", "number -1000"},
      {"en-GB", "price", "-£1,000.50", "number -1000"},
      {"de-CH", "price", "CHF -1'000.-", "number -1000"},
      {"en-GB", "price", "(£1,000.50)", "number -1000"},
      {"de-AT", "price", "EUR (1.000,50)", "number -1000"},
      {"de-AT", "price", "EUR –1.000,50", "number -1000"},
      {"de-CH", "price", "-Fr. 1'000.50", "number -1000"},
      {"de-DE", "price", "1.000,50- €", "number -1000"},
      {"en-GB", "double", "(1,000.50)", "number -1000.5"},
      {"de-DE", "double", "12.480-", "12.480-"},
      {"en-GB", "price", "£450-", "£450-"},
      {"bg-BG", "price", "Цена - 95 €", "number 95"},
      {"fr-BE", "price", "+/- 500 €", "number 500"},
      {"de-DE", "price", "VIP - 95 €", "number 95"},
      {"fr-FR", "price", "95 € (net)", "number 95"},
      {"de-DE", "price", "(+95 €)", "number 95"},
      {"en-GB", "price", "(450-650)", "(450-650)"},
      {"fr-FR", "surface", "62,5\u00A0m²", "number 62.5"},
      {"en-GB", "surface", "1,250 m2", "number 1250"},
  };
  for (const auto& c : cases) {
    Res::SetCurrentCulture(c.Culture);
    const QString text = QString("id;%1\n;Label\r\nflat;%2\n").arg(c.Type, c.Cell);
    EXPECT_EQ(Cell(ReadCsvCatalog(text, "x.csv", Files({"flat.pdf"}))->Products()[0], "c1"), c.Expected) << c.Cell;
  }
}

TEST(ReadCsvCatalog, IsSortedByPriceAlsoWhereSomeHaveNone) {
  const QString text = "id;price\n;Price\na;30\nb;\nc;1299\nd;on request\ne;8\nf;19,95\n";
  const auto catalog = ReadCsvCatalog(text, "x.csv", Files({"a.pdf", "b.pdf", "c.pdf", "d.pdf", "e.pdf", "f.pdf"}));
  for (const auto& [mode, expected] : {std::pair("Ascending", "efac"), std::pair("Descending", "cafe")}) {
    QString order;
    for (const ItemProduct* product :
         SortProducts(PointersTo(catalog->Products()), ItemProductComparer({.SortKey = "c1", .Mode = mode})))
      order += product->Name().first(1);
    EXPECT_EQ(order.first(4), expected) << order;
  }
}

TEST(ReadCsvCatalog, FindsColumnsAndTheItemsOfRows) {
  const QString text =
      "\n"
      ";; ;\n"
      "surface ;ID ;price_v2; ;itemName;type\n"
      "\"Size\nin m\";;Old\n"
      "\n"
      "10;B.pdf;;;;short\n"
      "20;A\n"
      "30;unknown;;;;x\n"
      "40;\"B\n\";;;;again\n";
  const auto catalog = ReadCsvCatalog(text, "x.csv", Files({"A.pdf", "B.jpg", "B.pdf"}));
  QStringList columns, rows;
  for (const FilterDescription& column : catalog->FilterDescriptions())
    columns.append(column.Label + '=' + column.RelativeKey);
  for (const ItemProduct& product : catalog->Products()) rows.append(product.Name() + ' ' + Cell(product, "C0"));
  EXPECT_EQ(columns, (QStringList{"Size in m=c0", "itemName=c1", "type=c5"}));
  EXPECT_EQ(rows, (QStringList{"B.pdf number 10", "A.pdf number 20", "B.jpg number 40"}));
}

TEST(ReadCsvCatalog, TellsTheHousesOfAStreetApart) {
  const std::vector<NamedItem> items{{{0, "a", "rue Hugo"}, "12 rue Hugo", ".pdf"},
                                     {{1, "b", "rue Hugo"}, "14 rue Hugo", ".pdf"},
                                     {{2, "c", "The Mill"}, "2 - 7 quai", ".pdf"}};
  const auto catalog =
      ReadCsvCatalog("id;price\n;Price\n12 rue Hugo;1\n2 - 14 rue Hugo.pdf;2\n7 quai;3", "x.csv", items);
  QStringList names;
  for (const ItemProduct& product : catalog->Products()) names.append(product.Name());
  EXPECT_EQ(names, (QStringList{"12 rue Hugo", "14 rue Hugo", "The Mill"}));
}

TEST(FindItems, GoesByFileNamesThenByThoseThatAreShownThenByNumberedOnes) {
  const struct {
    const char* Why;
    QStringList Files;  // With the name that is shown, behind "=".
    QStringList Written, Found;
  } cases[] = {
      {"exactly", {"12 rue Hugo.pdf=rue Hugo", "rue Hugo.pdf=Other"}, {"rue Hugo", "12 rue Hugo"}, {"1", "0"}},
      {"as shown", {"12 rue Hugo.pdf=rue Hugo"}, {"Rue Hugo"}, {"0"}},
      {"with accents stored otherwise", {"E\u0301t\u00E9.pdf=x"}, {"\u00C9te\u0301"}, {"0"}},
      {"numbered since",
       {"1 - 14 rue Hugo.pdf=14 rue Hugo", "2 - 12 rue Hugo.pdf=12 rue Hugo"},
       {"12 rue Hugo"},
       {"1"}},
      {"numbered without its own", {"3 - rue Hugo.pdf=rue Hugo"}, {"12 rue Hugo"}, {"0"}},
      {"one file for two houses", {"3 - rue Hugo.pdf=rue Hugo"}, {"12 rue Hugo", "14 rue Hugo"}, {"", ""}},
      {"the neighbour's file", {"02 Flat.pdf=Flat"}, {"01 Flat"}, {""}},
      {"two rows for one file", {"2 - Sea.pdf=Sea"}, {"Sea.pdf", "Sea.pdf"}, {"0", "0"}},
      {"nothing", {"Sea.pdf=Sea"}, {"Se", ""}, {"", ""}},
  };
  for (const auto& c : cases) {
    std::vector<NamedItem> items = Files(c.Files);
    for (NamedItem& item : items) {
      item.Item.Name = item.StoreExtension.section('=', 1);
      item.StoreExtension = item.StoreExtension.section('=', 0, 0);
    }
    const auto found = FindItems(items, c.Written);
    QStringList places;
    for (const QString& name : c.Written) places.append(found.contains(name) ? QString::number(found[name]) : "");
    EXPECT_EQ(places, c.Found) << c.Why;
  }
}

TEST(ReadCsvCatalog, SaysWhatIsMissing) {
  const auto failureOf = [](const QString& text) -> QString {
    try {
      ReadCsvCatalog(text, "homes.csv", {});
    } catch (const Exception& failure) {
      return failure.what();
    }
    return "none";
  };
  EXPECT_EQ(failureOf("id;price\n\n"), "The catalog homes.csv does not contain enough lines to build a catalog.");
  EXPECT_EQ(failureOf("id;;v2\n;;"), "Can't extract filters out of the catalog file.");
  EXPECT_EQ(failureOf("id,price\nHome,Price\nQuay,\"1,200\""),
            "Commas separate the cells of “homes.csv”. Save it again with semicolons.");
  EXPECT_EQ(failureOf("id;price\n;Price"), "none");
}

/// Two buildings with flats, as a universe's data has them.
CatalogContent Homes(const char* more = "{}") {
  CatalogContent content;
  JsonObject config =
      ParseJsonObject(QStringView(uR"({
    "dataSource": {"valueKey": "homes", "titleKey": "title", "subtitleKey": "rooms", "subtitleFormat": "{0} rooms",
      "children": {"relativeKey": "flats", "titleKey": "title", "subtitle2Key": "{parent}.city"}},
    "filters": [{"type": "single", "relativeKey": "city"}, {"type": "price", "relativeKey": "[flats].price"},
      {"type": "text", "relativeKeys": ["city", "[flats].note"]}]})"));
  config.Merge(ParseJsonObject(QByteArrayView(more)));
  content.Config = FromJson<CatalogConfig>(config);
  content.Data =
      ParseJsonObject(QStringView(uR"({"homes": {
    "Quay": {"title": "The Quay", "city": "Port", "rooms": 4, "flats": {
      "1": {"title": "One", "price": 100000, "note": "sunny"}, "2": {"price": "300000"}, "3": {"door": 7}}},
    "Mill": {"city": "Hill", "rooms": "", "flats": {"1": {"price": 200000}}},
    "Gone": {"city": "Nowhere"}}})"));
  content.Items = {{{{0, "Quay", "Quay"}, "Quay", ""}, {{{1, "Quay/1", "1"}, "1", ""}}},
                   {{{2, "Mill", "Mill"}, "Mill", ""}, {}}};
  return content;
}

TEST(BuildCatalog, TakesProductsAndThoseBelowThemFromTheData) {
  const auto catalog = BuildCatalog(Homes());
  ASSERT_EQ(catalog->Products().size(), 2u);
  const ItemProduct& quay = catalog->Products()[0];
  EXPECT_EQ(quay.Name(), "The Quay");
  EXPECT_EQ(quay.Subtitle, "4 rooms");
  EXPECT_EQ(Cell(quay, "City"), "Port");
  EXPECT_EQ(catalog->Products()[1].Name(), "Mill");
  EXPECT_EQ(catalog->Products()[1].Subtitle, "") << "and not \" rooms\"";
  const CatalogContent brief = Homes(R"({"dataSource": {"subtitleFormat": "N0"}})");
  EXPECT_EQ(BuildCatalog(brief)->Products()[0].Subtitle, "4") << "a format may be short, too";

  ASSERT_EQ(quay.Children.size(), 3u) << "a text column marks every child";
  const ItemProduct& flat = quay.Children[0];
  EXPECT_EQ(flat.Name(), "One");
  EXPECT_EQ(flat.Subtitle2, "Port");
  EXPECT_EQ(flat.ValuePath, "homes.Quay.flats.1");
  EXPECT_EQ(Cell(flat, "price"), "number 100000");
  EXPECT_EQ(Cell(quay.Children[1], "price"), "number 300000");
  EXPECT_FALSE(quay.Children[1].Item);
  EXPECT_EQ(flat.Parent, &quay);
  EXPECT_EQ(catalog->TryFindItemProduct("Quay/1"), nullptr) << "another flat has no item";
  EXPECT_EQ(catalog->TryFindItemProduct("Mill"), &catalog->Products()[1]);
}

TEST(BuildCatalog, ReadsNumbersAsFilesHaveThemElseAsTheUniverseWritesThem) {
  Res::SetCurrentCulture("de-DE");
  CatalogContent content = Homes(R"({"dataSource": {"display": {"type": "Geo", "latitudeKey": "lat",
                                                                "longitudeKey": "long"}}})");
  content.Data =
      ParseJsonObject(QStringView(uR"({"homes": {"Quay": {"lat": "48,8566", "long": "2.352",
    "flats": {"1": {"price": "1.234"}, "2": {"price": "1.234,5"}, "3": {"price": "CHF 1 290.50"}}}}})"));
  const auto catalog = BuildCatalog(content);
  const ItemProduct& quay = catalog->Products()[0];
  EXPECT_EQ(Cell(quay, "lat"), "number 48.8566");
  EXPECT_EQ(Cell(quay, "long"), "number 2.352");
  EXPECT_EQ(Cell(quay.Children[0], "price"), "number 1234");
  EXPECT_EQ(Cell(quay.Children[1], "price"), "number 1234.5");
  EXPECT_EQ(Cell(quay.Children[2], "price"), "number 1290.5");
}

TEST(BuildCatalog, ReadsPricesAsSpreadsheetsWriteThem) {
  Res::SetCurrentCulture("fr-FR");
  CatalogContent content = Homes(R"({"dataSource": {"subtitleKey": "from", "subtitleFormat": "N0"}})");
  content.Data = ParseJsonObject(
      QStringView(uR"({"homes": {"Quay": {"from": "1\u00a0290,00 €", "flats": {"1": {"price": "1 290,50 €"}}}}})"));
  const auto catalog = BuildCatalog(content);
  EXPECT_EQ(catalog->Products()[0].Subtitle, "1\u202f290");
  EXPECT_EQ(Cell(catalog->Products()[0].Children[0], "price"), "number 1290.5");
}

TEST(BuildCatalog, TellsTheHousesOfAStreetApart) {
  CatalogContent content = Homes();
  content.Data = ParseJsonObject(QStringView(uR"({"homes": {"12 rue Hugo": {}, "14 rue Hugo": {}}})"));
  content.Items = {{{{0, "12 rue hugo.pdf", "rue Hugo"}, "12 rue Hugo", ".pdf"}, {}},
                   {{{1, "3 - 14 rue hugo.pdf", "14 rue Hugo"}, "3 - 14 rue Hugo", ".pdf"}, {}}};
  const auto catalog = BuildCatalog(content);
  QStringList products;
  for (const ItemProduct& product : catalog->Products()) products.append(product.Name() + '=' + product.Item.Id);
  EXPECT_EQ(products, (QStringList{"12 rue Hugo=12 rue hugo.pdf", "14 rue Hugo=3 - 14 rue hugo.pdf"}));
}

TEST(BuildCatalog, GroupsProductsByTheFoldersThatTheyName) {
  CatalogContent content = Homes(R"({"dataSource": {"valueKey": "homes", "folderTreeKey": "city",
                                     "folderItemDisplay": "Round"}})");
  content.Folder = {{3, "c", "Homes"}, {{{4, "c/port", "port"}, {}}, {{5, "c/Empty", "Empty"}, {}}}};
  const auto catalog = BuildCatalog(content);
  ASSERT_EQ(catalog->Products().size(), 1u) << "Mill names no folder";
  const ItemProduct& port = catalog->Products()[0];
  EXPECT_EQ(port.Name(), "port");
  EXPECT_EQ(port.Subtitle, "Homes");
  EXPECT_TRUE(port.HideItem);
  ASSERT_EQ(port.Children.size(), 1u);
  EXPECT_EQ(port.Children[0].ValuePath, "homes.Quay");
  EXPECT_EQ(port.Children[0].Display(), ItemProductDisplay::Round);
}

TEST(BuildCatalog, IsEmptyWithoutAPlaceOfItsProducts) {
  for (const char* source : {R"({"dataSource": {"valueKey": ""}})", R"({"dataSource": {"valueKey": "no"}})"})
    EXPECT_TRUE(BuildCatalog(Homes(source))->Products().empty()) << source;
}

}  // namespace
}  // namespace Ivra::CatalogPlugin
