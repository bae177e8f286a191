#include <gmock/gmock.h>

#include "Ivra.BasePlugin/Image/ImagePlugin.h"
#include "Ivra.BasePlugin/ProductSheet/ProductSheetPlugin.h"
#include "Ivra.BasePlugin/ProductSheet/ProductSheetViewModel.h"
#include "Ivra.Core/Items/Item.h"
#include "Ivra.Framework/Core/Json/JsonText.h"
#include "Ivra.Framework/Imaging/Imaging.h"
#include "Ivra.Framework/Services/Res.h"
#include "Ivra.UI/Services/Render/RenderService.h"
#include "Support/Board/ServedBoard.h"

namespace Ivra::Testing {
namespace {

using namespace BasePlugin;
using testing::ElementsAre;

MetadataContainer recordOf(const QByteArray& json) { return MetadataContainer(*Framework::ParseJson(json).AsObject()); }

TEST(ProductSheetRows, AreMadeOfTheRecordAndItsDescriptions) {
  Res::SetCurrentCulture("fr-FR");
  const MetadataContainer record = recordOf(R"({
      "price": {"value": 1234.5, "color": "#FF0000", "label": "Prix"}, "size": " 12 m² ", "csv": "1234.5", "french": "120,5", "exact": "2,125", "code": "007",
      "spaced": "1 234,5", "excel": "1\u00a0234,5",
      "ready": {"valueString": "as it stands"}, "empty": "", "only": {"color": "#00FF00"}, "why": "Because"})");
  const struct {
    const char* Description;
    std::optional<ProductSheetInfo> Row;
  } cases[] = {
      {R"({"label": "Price", "format": "{0:N2} €", "valuekey": "price"})",
       ProductSheetInfo{.Label = "Prix", .Value = QStringLiteral("1\u202f234,50 €"), .Color = "#FF0000"}},
      {R"({"label": "Size", "valuekey": "size", "disableExport": true})",
       ProductSheetInfo{.Label = "Size", .Value = "12 m²", .DisableExport = true}},
      {R"({"valuekey": "csv", "format": "{0:N0}"})", ProductSheetInfo{.Value = QStringLiteral("1\u202f235")}},
      {R"({"valuekey": "french", "format": "{0:N2}"})", ProductSheetInfo{.Value = "120,50"}},
      {R"({"valuekey": "spaced", "format": "{0:N0}"})", ProductSheetInfo{.Value = QStringLiteral("1\u202f235")}},
      {R"({"valuekey": "excel", "format": "{0:N0}"})", ProductSheetInfo{.Value = QStringLiteral("1\u202f235")}},
      {R"({"valuekey": "exact", "format": "{0:N3} %"})", ProductSheetInfo{.Value = "2,125 %"}},
      {R"({"valuekey": "french"})", ProductSheetInfo{.Value = "120,5"}},
      {R"({"valuekey": "code"})", ProductSheetInfo{.Value = "007"}},
      {R"({"valuekey": "ready", "format": "{0:N2}"})", ProductSheetInfo{.Value = "as it stands"}},
      {R"({"valuekey": "size", "format": "{0:", "details": {"ContentKey": "why", "Glyph": ""}})",
       ProductSheetInfo{.Value = "{0:", .Details = ProductSheetDetailsInfo{.Content = "Because"}}},
      {R"({"valuekey": "size", "format": "", "details": {"ContentKey": "nothing"}})",
       ProductSheetInfo{.Value = "12 m²"}},
      {R"({"valuekey": "empty"})", std::nullopt},
      {R"({"valuekey": "empty", "format": "{0:N2} kg"})", std::nullopt},
      {R"({"valuekey": "only"})", std::nullopt},
      {R"({"valuekey": "missing"})", std::nullopt},
      {R"({})", std::nullopt}};
  for (const auto& c : cases) {
    const auto row = FromJson<ProductSheetInfoDescription>(Framework::ParseJson(c.Description)).GetInfo(record);
    ASSERT_EQ(row.has_value(), c.Row.has_value()) << c.Description;
    if (row) EXPECT_EQ(ToJson(*row), ToJson(*c.Row)) << c.Description;
  }
  Res::ResetCurrentCulture();
}

struct ProductSheets : testing::Test {
  ProductSheets() {
    Board.Project.Register<ImagePlugin>();
    Board.Project.Register<ProductSheetPlugin>();
    Board.Project.Write("_data.csv", "Id;Country;Nights;Color\nBergen;Norway;7;blue\nZagora;Morocco;5;no colour");
    Board.Project.Write("_meta.json", R"({"rows": [
        {"label": "Country", "valuekey": "Country"},
        {"label": "Stay", "valuekey": "Nights", "format": "{0} nights", "disableExport": true}]})");
    Board.Project.Write("Bergen.productsheet/_meta.json", R"({"productsheet": {
        "DataSource": "data.{name}", "DescriptionSource": "rows", "TitleFormat": "{Id}, {Country}",
        "ItemLinks": [{"RelativePath": "../Zagora.productsheet"}, {"RelativePath": "../Gone.png"}]}})");
    Board.Project.Write("Zagora.productsheet/_meta.json", R"({"productsheet": {
        "DataSource": "data.{name}", "DescriptionSource": "rows", "TitleKey": "Country",
        "ItemLinks": [{"RelativePath": "../Bergen.productsheet"}]}})");
    QImage picture(60, 40, QImage::Format_RGB32);
    picture.fill(Qt::darkCyan);
    Board.Project.Write("Bergen.productsheet/Harbour.png", EncodePng(picture));
  }
  ProductSheetViewModel& Open(const QString& path, JsonObject data = {}) {
    UI::BoardItem& item = Board.Show(path, {{640, 400}, {1050, 600}}, std::move(data));
    auto& model = dynamic_cast<ProductSheetViewModel&>(*item.Instance().ExtensionView());
    WaitUntil([&] { return model.IsInitialized(); });
    return model;
  }
  static std::vector<std::string> Values(const ProductSheetViewModel& sheet) {
    std::vector<std::string> values;
    for (const auto& row : sheet.Infos().Snapshot()) values.push_back(row->Value().toStdString());
    return values;
  }

  ServedBoard Board;
};

TEST_F(ProductSheets, ShowTheirRecordAndOpenEachOther) {
  const ProductSheetViewModel& bergen = Open("Bergen.productsheet");
  EXPECT_EQ(bergen.Name(), "Bergen, Norway");
  EXPECT_THAT(Values(bergen), ElementsAre("Norway", "7 nights"));
  std::vector<std::string> tiles;
  for (const auto& tile : bergen.Items().Snapshot()) tiles.push_back(tile->Name().toStdString());
  EXPECT_THAT(tiles, ElementsAre("Harbour", "Morocco"));
  EXPECT_EQ(bergen.MaxWidth(), 410);
  const auto shown = Board.Project->Workspace().Snapshot().front();
  EXPECT_EQ(shown->Instance()->Name(), "Bergen, Norway");
  EXPECT_EQ(shown->GetElementsWithInteractiveBehavior(VisualBehavior::HideOnRender).size(), 2)
      << "a row that is not for export, and what explains it";
  Board.Hands.SavePicture("productsheet");

  Board.Hands.Tap("Morocco");
  Settle();
  WaitUntil([&] { return Board.Project->Workspace().Count() == 2; });
}

TEST_F(ProductSheets, KeepTheirOtherRowsInPlaceInAPictureThatLacksOne) {
  const auto draw = [this](const QByteArray& isSecret) {
    Board.Project.Write("_meta.json", R"({"rows": [{"label": "Stay", "valuekey": "Nights", "disableExport": )" +
                                          isSecret + R"(}, {"label": "Country", "valuekey": "Country"}]})");
    Board.Project.Open();
    const auto sheet = Board.Project->CreateItemInstance(Board.Project.Find("Zagora.productsheet"));
    return WaitFor(std::make_shared<UI::RenderService>()->RenderPageAsync(InstancePage::CurrentOf(sheet), {}));
  };
  const QImage whole = draw("false"), picture = draw("true");
  ASSERT_EQ(picture.size(), whole.size());
  int first = picture.height(), last = 0;
  for (int y = 0; y < picture.height(); ++y) {
    if (memcmp(picture.constScanLine(y), whole.constScanLine(y), size_t(picture.bytesPerLine())) == 0) continue;
    first = std::min(first, y);
    last = y;
  }
  EXPECT_GT(last, first);
  EXPECT_LT(last - first, picture.height() / 10) << "as ink and notes lie beside them";
}

TEST_F(ProductSheets, FindTheirRecordByTheNameOfTheirFileWhateverItsNumber) {
  Board.Project.Write("_data.csv", "Id;Country\n12 rue Hugo;a\n14 rue Hugo;b\nÉtoile;c\n3 quai;d");
  const std::pair<const char*, const char*> cases[] = {{"14 rue Hugo", "b"},
                                                       {"2 - 12 rue Hugo", "a"},
                                                       {"3 - rue Hugo", ""},
                                                       {"4 - E\u0301toile", "c"},
                                                       {"5 - quai", "d"}};
  for (const auto& [name, country] : cases)
    Board.Project.Write(QString(name) + ".productsheet/_meta.json",
                        R"({"productsheet": {"DataSource": "data.{name}", "DescriptionSource": "rows"}})");
  Board.Project.Open();
  for (const auto& [name, country] : cases) {
    const auto item = Board.Project.Find(QString(name) + ".productsheet");
    const auto sheet = ProductSheet::Read(*item, {.DescriptionSource = "rows", .DataSource = "data.{name}"});
    EXPECT_EQ(sheet->Infos.empty() ? QString() : sheet->Infos.front().Value, country) << name;
  }
}

TEST_F(ProductSheets, FindRowsAndColumnsWhoseNamesHaveDots) {
  Board.Project.Write("_data.csv", "Id;Prix T.T.C.\nSt. Moritz;900");
  Board.Project.Write("_meta.json", R"({"rows": [{"valuekey": "Prix T.T.C.", "format": "{0} €"}]})");
  Board.Project.Write("St. Moritz.productsheet/_meta.json", R"({"productsheet": {
      "DataSource": "data.{name}", "DescriptionSource": "rows", "TitleKey": "Id"}})");
  const ProductSheetViewModel& sheet = Open("St. Moritz.productsheet");
  EXPECT_EQ(sheet.Name(), "St. Moritz");
  EXPECT_THAT(Values(sheet), ElementsAre("900 €"));
}

TEST_F(ProductSheets, KeepAConfigurationOfOneInstanceToIt) {
  JsonObject own;
  own.Set("productsheet", Framework::ParseJson(R"({"DataSource": "data.Zagora", "DescriptionSource": "rows",
                                                   "TitleKey": "Id"})"));
  EXPECT_EQ(Open("Bergen.productsheet", own).Name(), "Zagora");
  EXPECT_EQ(Open("Bergen.productsheet").Name(), "Bergen, Norway");
}

TEST_F(ProductSheets, ShowTheirNameAndTilesWithoutARecord) {
  Board.Project.Write("Oslo.productsheet/_meta.json", R"({"productsheet": {
      "DataSource": "data.{name}", "DescriptionSource": "rows", "TitleKey": "Id",
      "ItemLinks": [{"RelativePath": "../Zagora.productsheet"}]}})");
  Board.Project.Write("Ready.productsheet/_meta.json", R"({"productsheet": {
      "first": {"label": "Made", "value": " by hand ", "color": "rubbish"}, "second": {"label": 1, "value": []},
      "third": {"label": "In Oslo", "details": {"content": "Where else?", "glyph": ""}}}})");
  const ProductSheetViewModel& oslo = Open("Oslo.productsheet", {{"name", "As it was called"}});
  EXPECT_EQ(Board.Project->Workspace()[0]->Instance()->Name(), "As it was called");
  EXPECT_EQ(oslo.Name(), "Oslo");
  EXPECT_EQ(oslo.Infos().Count(), 0);
  EXPECT_EQ(oslo.Items().Count(), 1);
  const ProductSheetViewModel& ready = Open("Ready.productsheet");
  EXPECT_EQ(ready.Name(), "Ready");
  EXPECT_THAT(Values(ready), ElementsAre("by hand", ""));
  EXPECT_EQ(ready.Infos()[1]->DetailsGlyph(), Glyphs::RowDetails);
  EXPECT_EQ(ready.Infos()[0]->Color(), Qt::white);
}

/// Notes what it is given.
struct FakeSheetExporter final : IProductSheetExporter {
  QString Title;
  std::vector<ProductSheetInfo> Infos;

  Task<> ExportProductsheetAsync(QString title, QString, std::vector<ProductSheetInfo> infos, ExportData) override {
    Title = title;
    Infos = infos;
    return CompletedTask();
  }
};

TEST_F(ProductSheets, LeaveWithTheirRowsAndContentThoughNobodyOpenedThem) {
  const auto exporter = std::make_shared<FakeSheetExporter>();
  Ioc::Instance().Register<IProductSheetExporter>([exporter] { return exporter; });
  const auto instance = Board.Project->CreateItemInstance(Board.Project.Find("Bergen.productsheet"));
  ProductSheetPlugin plugin;
  WaitFor(plugin.ExportInstanceAsync({}, instance, nullptr));
  EXPECT_EQ(exporter->Title, "Bergen, Norway");
  EXPECT_EQ(exporter->Infos.size(), 2);
  const auto content = plugin.GetExportableItems(*instance);
  ASSERT_EQ(content.size(), 1);
  EXPECT_EQ(content[0]->Name(), "Harbour");
}

}  // namespace
}  // namespace Ivra::Testing
