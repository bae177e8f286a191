#include <gmock/gmock.h>

#include "Ivra.Core/Metadata/MetadataContainer.h"
#include "Ivra.Framework/Core/Json/JsonText.h"
#include "Support/Printing.h"

namespace Ivra::Core {
namespace {

using testing::ElementsAre, testing::IsEmpty, testing::Pair;

JsonObject Parse(const char* text) { return ParseJsonObject(QByteArrayView(text)); }

std::shared_ptr<MetadataContainer> Loaded(const char* text) {
  auto container = std::make_shared<MetadataContainer>();
  container->SetJsonObject(Parse(text));
  return container;
}

TEST(MetadataContainer, WritesByDottedKeys) {
  const struct {
    const char* Why;
    const char* Before;
    const char* Key;
    Json Value;
    const char* After;
  } cases[] = {
      {"makes the objects on the way", "{}", "video.loop", 1, R"({"video":{"loop":1}})"},
      {"keeps the stored spelling", R"({"Video":{"Loop":1}})", "video.loop", 2, R"({"Video":{"Loop":2}})"},
      {"a plain value becomes a direct one", R"({"a":5})", "a.b", 2, R"({"a":{"value":5,"b":2}})"},
      {"an object takes a direct value", R"({"a":{"b":2}})", "a", "x", R"({"a":{"b":2,"value":"x"}})"},
      {"objects merge", R"({"a":{"b":[1]}})", "a", Parse(R"({"b":[2],"c":3})"), R"({"a":{"b":[1,2],"c":3}})"},
      {"an array replaces an object", R"({"a":{"b":2}})", "a", JsonArray{1}, R"({"a":[1]})"},
      {"null removes", R"({"a":{"b":2}})", "a.b", {}, R"({"a":{}})"},
      {"a JSON text replaces", R"({"a":{"b":2}})", "a.json", "[1]", R"({"a":[1]})"},
      {"back to the top", "{}", "a.$.b", 1, R"({"b":1})"},
      {"all at once", R"({"a":1})", "$.json", R"({"b":2})", R"({"b":2})"},
      {"all at once, but no object", R"({"a":1})", "$", 7, R"({"a":1})"},
      {"propagated values are not own ones", "{}", "*.a", 1, "{}"},
      {"nor are a pattern's", "{}", "/films/*:a", 1, "{}"},
  };
  for (const auto& c : cases) {
    const auto container = Loaded(c.Before);
    container->SetValue(c.Key, c.Value);
    EXPECT_EQ(container->GetInternalStore(), Parse(c.After)) << c.Why;
  }
}

TEST(MetadataContainer, ReadsWhatConvertsAndNothingElse) {
  const auto data = Loaded(R"({"yes":"Yes", "three":3, "minus":-1, "float":1.0, "null":null, "text":"12",
                               "node":{"value":5, "b":2}, "size":"big", "*":{"size":4, "loop":true}})");
  EXPECT_EQ(data->TryGetValue<bool>("YES"), true);
  EXPECT_EQ(data->TryGetValue<bool>("three"), true);
  EXPECT_EQ(data->TryGetValue<bool>("minus"), false);
  EXPECT_EQ(data->TryGetValue<bool>("float"), std::nullopt);
  EXPECT_EQ(data->GetValue("null", 7), 7);
  EXPECT_EQ(data->GetValue("null", "fallback"), "");
  EXPECT_EQ(data->GetValue<int>("text"), 12);
  EXPECT_EQ(data->GetValue<int>("node"), 5);
  EXPECT_EQ(data->GetValue<JsonObject>("node").Size(), 2);
  EXPECT_EQ(data->GetValue<int>("size"), 4) << "the own value does not convert, the propagated one does";
  EXPECT_TRUE(data->GetValue<bool>("loop"));
  EXPECT_FALSE(data->HasValue("loop"));
}

TEST(MetadataContainer, ReadsPercentagesOfAReference) {
  const auto data = Loaded(R"({"share":"25 %", "comma":"2,5%", "number":300, "word":"n/a", "odd":"x%"})");
  for (const auto& [key, expected] :
       {std::pair{"share", 250}, {"comma", 25}, {"number", 300}, {"word", 10}, {"odd", 10}})
    EXPECT_EQ(data->GetRelativeValue(key, 1000, 10), expected) << key;
}

TEST(MetadataContainer, TellsOfEachWriteButNotOfLoading) {
  MetadataContainer data;
  QStringList told;
  const auto listening = data.ValueChanged.Subscribe([&](const QString& key) { told.append(key); });
  data.SetJsonObject(Parse(R"({"a":{"b":{"c":1}}, "d":2})"));
  data.AddInitialValue("e", 3);
  data.Remove("missing");
  EXPECT_THROW(data.SetValue("list.json", "[1,"), JsonException);
  EXPECT_THAT(told, IsEmpty());
  EXPECT_FALSE(data.Modified);

  data.SetValue("list.json", "[1]");
  data.Remove("A.b.c");
  data.Invalidate();
  EXPECT_THAT(told, ElementsAre("list", "A.b.c", ""));
  EXPECT_TRUE(data.Modified);
  EXPECT_EQ(data.GetInternalStore(), Parse(R"({"d":2, "e":3, "list":[1]})"));
}

TEST(MetadataContainer, ChangesOnlyWhatDiffers) {
  const struct {
    const char* Why;
    const char* Key;
    Json Value;
    bool IsChange;
  } cases[] = {
      {"the same, in another letter case", "A.B", "x", false},
      {"another text", "a.b", "y", true},
      {"a number for its text", "count", "3", true},
      {"the direct value of an object", "node", 5, false},
      {"another direct value", "node", 6, true},
      {"an equal object, whose lists would be joined", "list", Parse(R"({"all":[1]})"), false},
      {"more of an object", "list", Parse(R"({"first":1})"), true},
      {"nothing, where there is nothing", "missing", {}, false},
      {"nothing, where there is something", "count", {}, true},
      {"an own value beside an equal one that is only propagated", "loop", true, true},
      {"propagated", "*.loop", true, true},
  };
  for (const auto& c : cases) {
    const auto data =
        Loaded(R"({"a":{"b":"x"}, "count":3, "node":{"value":5, "b":2}, "list":{"all":[1]}, "*":{"loop":true}})");
    const JsonObject before = data->GetInternalStore();
    EXPECT_EQ(data->ChangeValue(c.Key, c.Value), c.IsChange) << c.Why;
    EXPECT_EQ(data->Modified, c.IsChange) << c.Why;
    if (!c.IsChange) EXPECT_EQ(data->GetInternalStore(), before) << c.Why;
  }
}

TEST(MetadataContainer, FindsNamesWithDotsWhereNoShorterOnesLead) {
  const auto data = Loaded(R"({"homes": {"St. Mary": {"Prix T.T.C.": 1, "rooms": {"n": 2}}, "Mill": {"price": 3},
                               "No. 5": {"price": 4}, "No": {" 5": {"price": 5}}}})");
  const struct {
    const char* Key;
    std::optional<int> Value;
  } cases[] = {{"homes.St. Mary.Prix T.T.C.", 1}, {"homes.st. mary.rooms.n", 2}, {"homes.Mill.price", 3},
               {"homes.No. 5.price", 5},          {"homes.St. Mary.price", {}},  {"homes.St", {}}};
  for (const auto& c : cases) EXPECT_EQ(data->TryGetValue<int>(c.Key), c.Value) << c.Key;

  const auto mary = data->GetData("homes.St. Mary");
  ASSERT_TRUE(mary);
  EXPECT_EQ(mary->GetValue<int>("Prix T.T.C."), 1);
  mary->SetValue("sold", true);
  data->Remove("homes.St. Mary.rooms.n");
  EXPECT_EQ(data->GetValue<JsonObject>("homes.St. Mary"), Parse(R"({"Prix T.T.C.": 1, "sold": true})"));
  EXPECT_THAT(data->GetKeys("homes"), ElementsAre("St. Mary", "Mill", "No. 5", "No"));
}

TEST(MetadataContainer, StaysAsItWasWhenALoadFails) {
  const auto data = Loaded(R"({"a":1})");
  data->SetJsonObject(QString("{\"b\":"));
  EXPECT_THROW(data->SetJsonObject(Parse(R"({"b":2, "/<1st>":{"c":3}})")), ArgumentException);
  EXPECT_THROW(data->SetValue(QString("x.").repeated(10'000), 1), ArgumentException);
  EXPECT_THAT(data->Keys(), ElementsAre("a"));
}

TEST(MetadataContainer, ListsItsLeaves) {
  const auto data = Loaded(R"({"a":{"value":5, "b":[true, null]}, "empty":{}, "*":{"x":1.5}, "/y":{"z":1}})");
  EXPECT_THAT(data->Keys(), ElementsAre("a", "a.b[0]", "a.b[1]", "empty"));
  EXPECT_THAT(data->GetKeys("A"), ElementsAre("value", "b"));
  EXPECT_THAT(data->GetDirectValues(), ElementsAre(Pair("/y:z", "1"), Pair("*.x", "1.5"), Pair("a.value", "5"),
                                                   Pair("a.b.json", "[true,null]")));
}

TEST(MetadataContainer, MergesUnderOrOverItsOwnValues) {
  const auto incoming = Loaded(R"({"a":2, "b":3, "c":null, "list":[2], "*":{"p":2, "q":3}})");
  for (const bool override : {false, true}) {
    const auto data = Loaded(R"({"a":1, "c":1, "list":[1], "*":{"p":1}})");
    data->Merge(*incoming, override);
    EXPECT_EQ(data->GetInternalStore(),
              Parse(override ? R"({"a":2, "b":3, "c":1, "list":[1,2]})" : R"({"a":1, "b":3, "c":1, "list":[2,1]})"));
    EXPECT_EQ(data->GetValue<int>("p"), override ? 2 : 1);
    EXPECT_EQ(data->GetValue<int>("q"), 3);
  }
}

TEST(MetadataContainer, ReplacesPlaceholdersInACopy) {
  const auto data = Loaded(R"({"card":{"title":"Dear {name}"}, "count":3})");
  const auto copy = data->GetTransformed([](const QString& name) { return name.toUpper(); });
  EXPECT_EQ(copy->GetInternalStore(), Parse(R"({"card":{"title":"Dear NAME"}, "count":3})"));
  EXPECT_EQ(data->GetValue<QString>("card.title"), "Dear {name}");
}

TEST(MetadataContainer, TakesTheRowsOfADataFile) {
  MetadataContainer data;
  data.SetCsvData({"id;\"full\nname\";price\r", "1;old", " 2 ; Tent ", "3", "1;\"Bike; red\";99;surplus"}, ";");
  EXPECT_EQ(PrintJson(data.GetInternalStore()),
            R"({"data":{"1":{"Id":"1","full name":"Bike; red","price":"99"},"2":{"Id":"2","full name":"Tent"}}})");
  data.SetCsvData({"id;price ; ", "1;99;x"}, ";");
  EXPECT_EQ(data.GetValue<QString>("data.1.price"), "99");
  EXPECT_EQ(data.GetValue<QString>("data.1.price "), "99") << "as settings may have it from there";
  data.SetCsvData({"no separator", "1;Bike"}, ";");
  EXPECT_TRUE(data.IsEmpty());
}

TEST(MetadataView, SharesItsValuesWithTheSourceAndReachesTheWholeDocument) {
  const auto data = Loaded(R"({"data":{"1":{"price":5}, "2":{"price":7}}})");
  const auto row = data->GetData("data.1");
  row->SetValue("price", 6);
  EXPECT_EQ(data->GetValue<int>("data.1.price"), 6);
  EXPECT_FALSE(data->Modified);
  data->SetValue("data.1.name", "Bike");
  EXPECT_EQ(row->GetValue<QString>("name"), "Bike");
  EXPECT_EQ(row->GetValue<int>("$.data.2.price"), 7);
  EXPECT_EQ(data->GetData("data.1.price"), nullptr);
}

TEST(MetadataView, LeavesPropagatedValuesToTheNextView) {
  const auto data = Loaded(R"({"section":{"a":1, "*":{"b":2}}})");
  data->GetData("section")->SetValue("a", 3);
  const auto second = data->GetData("section");
  EXPECT_EQ(second->GetValue<int>("b"), 2);
  EXPECT_THAT(second->Keys(), ElementsAre("a"));
}

TEST(MetadataView, OutlivesItsRowAndItsSource) {
  auto data = Loaded(R"({"a":{"x":1}, "b":{"x":2}})");
  const auto removed = data->GetData("a"), orphaned = data->GetData("b");
  data->Remove("a");
  removed->SetValue("y", 1);
  EXPECT_FALSE(data->HasValue("a"));
  data.reset();
  EXPECT_EQ(removed->GetValue<int>("x"), 1);
  EXPECT_EQ(orphaned->GetValue<int>("x"), 2);
}

}  // namespace
}  // namespace Ivra::Core
