#include "Ivra.Framework/Core/Async/AsyncAtomic.h"

#include <gmock/gmock.h>

#include "Support/LogRecorder.h"
#include "Support/Waiting.h"

namespace Ivra::Framework {
namespace {

using namespace Testing;

struct AsyncAtomicTest : testing::Test {
  /// A step for each letter. Doing notes the letter; reverting notes what doing gave: its capital.
  std::shared_ptr<AsyncAtomic> Group(const QString& letters) {
    const auto noteAsync = [this](QChar letter) -> Task<QChar> {
      co_await Yield();
      if (Failing.contains(letter)) throw Exception(letter);
      Notes += letter;
      co_return letter.toUpper();
    };
    const auto group = AsyncEnumerableAtomic(
        std::vector(letters.begin(), letters.end()), noteAsync,
        [=](QChar, QChar capital) -> Task<> { co_await noteAsync(capital); }, "Move");
    group->AfterDoOrRevert = [this] { Notes += '.'; };
    return group;
  }

  QString Notes, Failing;
  LogRecorder Log;
};

TEST_F(AsyncAtomicTest, UndoesNewestFirstAndRedoes) {
  const auto group = Group("abc");
  WaitFor(group->DoAsync());
  WaitFor(group->RevertAsync());
  WaitFor(group->DoAsync());
  EXPECT_EQ(Notes, "abc.CBA.abc.");
}

TEST_F(AsyncAtomicTest, AFailedStepUndoesAllBeforeItEvenIfOneOfThoseFails) {
  Failing = "eB";
  const auto outer = std::make_shared<AsyncAtomic>(RevertableActions{Group("abc"), Group("def")});
  EXPECT_EQ(MessageOf(WaitFor(FailureOf(outer->DoAsync()))), "e");
  EXPECT_EQ(Notes, "abc.dD.CA.");
  EXPECT_THAT(Log.Lines(),
              testing::ElementsAre("Warn AtomicBase > Move > Failed during Do action. Revert all previous actions. (e)",
                                   testing::_, "Error AtomicBase > Move > Failed during revert action (B)"));
}

}  // namespace
}  // namespace Ivra::Framework
