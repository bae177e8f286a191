#include <gtest/gtest.h>

#include "Ivra.BasePlugin/Form/VisibilityCalculator.h"
#include "Ivra.Core/Metadata/MetadataContainer.h"

namespace Ivra::Testing {
namespace {

using BasePlugin::VisibilityCalculator;

/// As an input stores its answer.
JsonObject Shown(Json value) { return {{"value", std::move(value)}, {"valueString", "…"}}; }

TEST(FormRules, DecideByTheAnswers) {
  const MetadataContainer answers(JsonObject{{"City", "Lyon"},
                                             {"empty", ""},
                                             {"one", 1},
                                             {"zero", 0},
                                             {"age", Shown(5)},
                                             {"nil", Shown(0)},
                                             {"price", Shown("12.5")},
                                             {"floor", "１２"},
                                             {"swiss", "5'000.00"},
                                             {"loss", "(1,250.00)"},
                                             {"euros", "€ 12.500,00"},
                                             {"francs", "Fr. 95.-"},
                                             {"plan", "2b"},
                                             {"seniors", "65+"},
                                             {"dear", "Over $500"},
                                             {"tags", Shown(JsonArray{"Sea", "sun"})},
                                             {"yes", true}});
  const struct {
    const char* Rule;
    bool IsVisible;
  } cases[] = {
      {"", true},
      {" () ", true},
      {"a=1)and(b=2)or(c=3", true},
      {"a)and(b)and(c", false},
      // A key alone asks for an answer.
      {"city", true},
      {"(CITY)", true},
      {"empty", false},
      {"missing", false},
      {"one", true},
      {"zero", false},
      {"nil", true},
      {"yes", false},
      {"city~", false},
      // Texts.
      {"city=lyon", true},
      {"CITY == LYON", true},
      {"city!=lyon", false},
      {"city<>paris", true},
      {"missing!=paris", false},
      {"city>lyon", false},
      {"city>=lyon", true},
      {"city=>lyon", true},
      {"city<paris", true},
      {"city=paris|lyon", true},
      {"city=paris&lyon", false},
      {"city!=paris|rome", true},
      {"(city=lyon)", false},
      {"city=", false},
      // Numbers, also those that are stored with a text for reports.
      {"age>=18", false},
      {"age<18", true},
      {"age=5", true},
      {"age=<5", true},
      {"age<5", false},
      {"price>12", true},
      {"floor=12", true},
      {"swiss>10000", false},
      {"loss<0", true},
      {"euros>10000", true},
      {"euros>20000", false},
      {"francs<100", true},
      {"plan=2", false},
      {"seniors>65", true},
      {"dear>500", true},
      {"one=true", true},
      {"age=a|b", true},
      {"yes=true", false},
      // Lists.
      {"tags=sun&sea", true},
      {"tags=sun&sea&sand", false},
      {"tags=sun|sea|sand", true},
      {"tags=sun", false},
      {"tags=*sun*", true},
      {"tags=*su*", false},
      // Two sides.
      {"(city=lyon)and(age<18)", true},
      {"(city=lyon)and(age>18)", false},
      {"(city=paris)or(age<18)", true},
      {"(city=paris)or(age>18)", false},
  };
  for (const auto& c : cases) EXPECT_EQ(VisibilityCalculator(c.Rule).GetVisibility(answers), c.IsVisible) << c.Rule;
}

TEST(FormRules, KnowTheKeysThatConcernThem) {
  const VisibilityCalculator rule("(crm.name=ada)or(Age>3)");
  EXPECT_EQ(rule.ComparisonKeys(), (QStringList{"crm.name", "age"}));
  for (const char* key : {"crm.name", "CRM", "AGE", ""}) EXPECT_TRUE(rule.DependsOn(key)) << key;
  for (const char* key : {"crm.names", "ag", "name"}) EXPECT_FALSE(rule.DependsOn(key)) << key;
  EXPECT_FALSE(VisibilityCalculator("a=1=2").DependsOn(""));
}

}  // namespace
}  // namespace Ivra::Testing
