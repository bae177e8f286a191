#include <gtest/gtest.h>

#include "Ivra.Core.Activities/Session/User.h"

namespace Ivra::Core::Activities {
namespace {

TEST(User, HasInitialsInAnyScript) {
  const struct {
    const char* Name;
    const char* Initials;
  } cases[] = {
      {"ada lovelace", "AL"},
      {"  grace  ", "Gr"},
      {"x", "X"},
      {"", ""},
      {"Jean-Luc Picard", "JL"},
      {"ÉMILE", "Ém"},
      {"e\u0301mile", "E\u0301m"},
      {"👩‍🔬 👨‍👩‍👧", "👩‍🔬👨‍👩‍👧"},
      {"🇫🇷", "🇫🇷"},
      {"-", "-"},
      {"李 小龍", "李小"},
      {"Ann ", "An"},
  };
  for (const auto& each : cases) EXPECT_EQ(User(each.Name, "1").ShortName(), each.Initials) << each.Name;
}

TEST(User, WearsTheColourOfTheirId) {
  const auto hue = [](const char* id) { return User("", id).Theme().BaseColor.hslHue(); };
  const auto hueOf = [](const char* color) { return QColor(color).hslHue(); };
  const struct {
    const char* Id;
    const char* Color;
  } cases[] = {
      {"", "#FDD924"},  {"3f", "#FDD924"}, {"4", "#FFA21E"}, {"7", "#93E024"},
      {"a", "#59D0D1"}, {"f", "#FD90A4"},  {"F", "#FDD924"},
  };
  for (const auto& each : cases) EXPECT_NEAR(hue(each.Id), hueOf(each.Color), 1) << each.Id;
}

}  // namespace
}  // namespace Ivra::Core::Activities
