#include "Ivra.BasePlugin/Web/PageCurtain.h"

#include <gtest/gtest.h>

#include "Support/Waiting.h"

namespace Ivra::BasePlugin {
namespace {

using Moment = PageCurtain::Moment;

TEST(PageCurtain, StandsBeforeAPageWhileThatIsLaidOutAnew) {
  PageCurtain curtain;
  const auto tell = [&](Moment moment) { return [&, moment] { curtain.OnTold(static_cast<int>(moment)); }; };
  const auto picture = [&] { curtain.OnPictured(); };
  const struct {
    const char* Name;
    std::function<void()> Happens;
    bool IsDown, IsLaid;
    Moment Awaited;
  } steps[] = {
      {"the first page is there", [&] { curtain.OnArrived(); }, false, false, Moment::HasItsSize},
      {"it has its size", tell(Moment::HasItsSize), true, false, Moment::HasItsSize},
      {"its picture is taken", picture, true, true, Moment::IsDrawn},
      {"it is drawn with its zoom", tell(Moment::IsDrawn), false, true, Moment::IsDrawn},
      {"it goes to the next, and keeps its size", [&] { curtain.OnLeaving(); }, true, true, Moment::IsDrawn},
      {"its picture is taken again", picture, true, false, Moment::ShowsSomething},
      {"a late word of the last page", tell(Moment::IsDrawn), true, false, Moment::ShowsSomething},
      {"the next one begins to show", tell(Moment::ShowsSomething), false, false, Moment::ShowsSomething},
      {"all of it is there", [&] { curtain.OnArrived(); }, false, false, Moment::HasItsSize},
      {"it has its size, too", tell(Moment::HasItsSize), true, false, Moment::HasItsSize},
      {"nobody takes the picture", [&] { curtain.Open(); }, false, true, Moment::IsDrawn},
  };
  for (const auto& step : steps) {
    step.Happens();
    Testing::Settle();
    EXPECT_EQ(curtain.IsDown(), step.IsDown) << step.Name;
    EXPECT_EQ(curtain.IsLaid(), step.IsLaid) << step.Name;
    EXPECT_EQ(curtain.Awaited(), step.Awaited) << step.Name;
  }
}

}  // namespace
}  // namespace Ivra::BasePlugin
