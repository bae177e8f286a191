#include "Ivra.Framework/Services/Res.h"

#include "Support/LogRecorder.h"

namespace Ivra::Testing {
namespace {

TEST(Res, ShowsAMissingTextAsItsKey) {
  EXPECT_EQ(Res::Get("No.Such"), "[No.Such]");
  EXPECT_EQ(Res::Get("No.Such", ""), "");
  EXPECT_EQ(Res::Format("No.Such", 3, "x"), "[No.Such](3, x)");
}

TEST(Res, ChoosesTheFormThatFitsTheCount) {
  EXPECT_EQ(Res::FormatWithCount(0, "many", "one", "zero"), "[zero]()");
  EXPECT_EQ(Res::FormatWithCount(0, "many", "one"), "");
  EXPECT_EQ(Res::FormatWithCount(1, "many", "one"), "[one](1)");
  EXPECT_EQ(Res::FormatWithCount(-2, "many", "one"), "[many](-2)");
  EXPECT_EQ(Res::FormatWithEnumeration({"a"}, "many", "one"), "[one](a)");
  EXPECT_EQ(Res::FormatWithEnumeration({"a", "b", "c"}, "many", "one"), "[many](a, b and c)");
}

TEST(Res, SwitchesItsLanguageAndFallsBackOnEnglish) {
  const LogRecorder log;
  EXPECT_TRUE(Res::SetCurrentCulture("fr-CA"));
  EXPECT_EQ(Res::Get("Cancel"), "Annuler");
  EXPECT_FALSE(Res::SetCurrentCulture(""));
  EXPECT_FALSE(Res::SetCurrentCulture("no language at all"));
  EXPECT_EQ(Res::Get("Cancel"), "Annuler");
  Res::ResetCurrentCulture();
  EXPECT_EQ(Res::Get("Cancel"), "Cancel");
  EXPECT_TRUE(Res::SetCurrentCulture("de-DE"));
  EXPECT_EQ(Res::Get("Cancel"), "Cancel");
}

}  // namespace
}  // namespace Ivra::Testing
