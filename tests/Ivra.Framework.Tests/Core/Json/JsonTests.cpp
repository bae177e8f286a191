#include <gmock/gmock.h>
#include <QDateTime>

#include "Ivra.Framework/Core/Json/JsonConverters.h"
#include "Ivra.Framework/Core/Json/JsonHelper.h"
#include "Support/Printing.h"

namespace Ivra::Framework {
namespace {

Json Parse(const char* text) { return ParseJson(QByteArrayView(text)); }

enum class Shape { Cube, Ball };
constexpr auto NamesOf(Shape) { return EnumNames<Shape>({{Shape::Cube, "Cube"}, {Shape::Ball, "Ball"}}); }

struct Die {
  QString Name;
  Shape Form = Shape::Cube;
  bool IsFair = true;
  std::optional<int> Face;
  std::vector<int> Rolls;
  bool operator==(const Die&) const = default;

  static void Fields(auto& field, auto& self) {
    field("Name", self.Name);
    field("Form", self.Form);
    field("IsFair", self.IsFair);
    field("Face", self.Face);
    field("Rolls", self.Rolls);
  }
};

TEST(Json, KeepsTheOrderOfMembersAndTellsIntegersFromNumbers) {
  const char* text = R"({"z":1,"a":1.0,"m":[true,null,"é"],"big":9007199254740993})";
  EXPECT_EQ(PrintJson(Parse(text)), QByteArray(text));
}

TEST(Json, FindsTheExactNameFirstThenTheFirstInAnyCase) {
  for (const int others : {0, 100}) {  // Large objects have an index.
    JsonObject object{{"Mode", 1}, {"mode", 2}, {"Été", 3}};
    for (int i = 0; i < others; ++i) object.Set(QString::number(i), i);
    EXPECT_EQ(object["mode"], Json(2));
    EXPECT_EQ(object["MODE"], Json(1));
    EXPECT_EQ(object["éTÉ"], Json(3));
    object.Remove("Mode");
    EXPECT_EQ(object["MODE"], Json(2));
    EXPECT_FALSE(object.Contains("mod"));
  }
}

TEST(Json, ACopyIsASnapshot) {
  JsonObject object = *Parse(R"({"a":{"b":1}})").AsObject();
  const JsonObject snapshot = object;
  object.Edit("a").AsObject()->Edit("b") = 2;
  EXPECT_EQ(snapshot["a"]["b"], Json(1));
}

TEST(Json, ReadsCommentsAndByteOrderMarks) {
  const Json expected = JsonObject{{"a", 1}};
  EXPECT_EQ(Parse("// why\n{\"a\": /* one */ 1}"), expected);
  EXPECT_EQ(Parse("\xEF\xBB\xBF{\"a\":1}"), expected);
  EXPECT_EQ(ParseJson(QByteArrayView("\xFF\xFE{\0\"\0a\0\"\0:\0001\0}\0", 16)), expected);
}

TEST(Json, RefusesWhatIsMalformedOrTooDeep) {
  const QByteArray deep = QByteArray(100'000, '[') + QByteArray(100'000, ']');
  for (const QByteArray& text : {QByteArray(), QByteArray("{\"a\":"), QByteArray("{} {}"), deep})
    EXPECT_THROW(ParseJson(text), JsonException) << text.left(10).toStdString();
}

TEST(JsonRecord, IsStoredWithoutDefaultsAndComesBack) {
  EXPECT_EQ(ParseJson(JsonHelper::Serialize(Die{})), Parse(R"({"IsFair":true})"));

  const Die loaded{.Form = Shape::Ball, .IsFair = false, .Face = 0, .Rolls = {6, 6}};
  const QByteArray stored = JsonHelper::Serialize(loaded);
  EXPECT_EQ(ParseJson(stored), Parse(R"({"Form":"Ball","IsFair":false,"Face":0,"Rolls":[6,6]})"));
  EXPECT_EQ(JsonHelper::Deserialize<Die>(stored), loaded);
}

TEST(JsonRecord, ReadsTolerantlyButFailsForAMemberThatDoesNotFit) {
  EXPECT_EQ(FromJson<Die>(Parse(R"({"name":12,"FORM":"ball","face":"3","unknown":[]})")),
            (Die{.Name = "12", .Form = Shape::Ball, .Face = 3}));
  EXPECT_THROW(FromJson<Die>(Parse(R"({"Face":"six"})")), JsonException);
  EXPECT_FALSE(TryFromJson<Die>(Parse(R"({"Face":3000000000})")));
}

TEST(JsonConverters, ReadColoursInBothFormsAndWriteThemWithoutAlpha) {
  const struct {
    Json Value;
    std::optional<QColor> Color;
  } cases[] = {
      {"#FF0000", QColor(255, 0, 0)},
      {"ff0000", QColor(255, 0, 0)},
      {"255, 128,0", QColor(255, 128, 0)},
      {"#7FFF0000", QColor(255, 0, 0, 127)},
      {"red", {}},
      {"12,34", {}},
      {"256,0,0", {}},
      {112233, {}},
  };
  for (const auto& c : cases) EXPECT_EQ(JsonColorConverter::Read(c.Value), c.Color) << c.Value;
  EXPECT_EQ(JsonColorConverter::Write(QColor(255, 0, 10, 128)), Json("#FF000A"));
}

TEST(JsonConverters, ReadDaysVersionsFormatsAndGlyphs) {
  using std::chrono::days;
  EXPECT_EQ(JsonTimespanConverter::Read(30), days(30));
  EXPECT_EQ(JsonTimespanConverter::Read("0d"), days(0));
  EXPECT_EQ(JsonTimespanConverter::Read("1.5"), std::nullopt);
  EXPECT_THROW(JsonTimespanConverter::Read("2.5d"), JsonException);

  EXPECT_EQ(JsonPackageVersionConverter::Read("2.1"), (Platform::PackageVersion{2, 1, 0, 0}));
  EXPECT_EQ(JsonPackageVersionConverter::Read("0.9.1"), std::nullopt);

  EXPECT_EQ(JsonFormatConverter::Read("N2"), QString("{0:N2}"));
  EXPECT_EQ(JsonFormatConverter::Read("{0:P0} done"), QString("{0:P0} done"));

  EXPECT_EQ(JsonGlyphConverter::Read("&#xE700;"), QString(QChar(0xE700)));
  EXPECT_EQ(JsonGlyphConverter::Read("1234"), std::nullopt);
  EXPECT_THROW(JsonGlyphConverter::Read(1234), JsonException);
}

}  // namespace
}  // namespace Ivra::Framework
