#include <gtest/gtest.h>

#include "Ivra.Sdk/Services/IPickerService.h"
#include "Support/App/RunningApp.h"

namespace Ivra::UI {
namespace {

using Testing::WaitFor;

// The tests' display has no desktop, so these are Qt's own dialogs.
TEST(Pickers, SuggestANameAndGiveNothingWhenTheyAreLeft) {
  Testing::RunningApp app;

  const auto saving = Resolve<IPickerService>()->PickSaveFileAsync("Sunset #1.jpg");

  app.SavePicture("picker");
  ASSERT_FALSE(saving.IsDone()) << MessageOf(saving.Failure());
  app.Click("Open");  // So this version of Qt calls it.
  EXPECT_EQ(WaitFor(saving).value_or(FilePath()).Name(), "Sunset #1.jpg");

  const auto choosing = Resolve<IPickerService>()->PickSingleFolderAsync();
  app.Click("Cancel");
  EXPECT_FALSE(WaitFor(choosing));
}

}  // namespace
}  // namespace Ivra::UI
