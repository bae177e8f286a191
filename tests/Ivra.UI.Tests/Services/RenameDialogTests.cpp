#include <gtest/gtest.h>

#include "Ivra.Framework/Services/IDialogService.h"
#include "Ivra.UI/Services/Dialogs/RenameDialog.h"
#include "Support/App/RunningApp.h"

namespace Ivra::Testing {
namespace {

TEST(RenameDialog, TypingReplacesTheNameAndTheDriveIsOfferedOnceItIsThere) {
  RunningApp app;
  const auto dialog = MakeShared<UI::RenameDialog>();
  dialog->SetInput("Old name");
  dialog->SetWaitUsb(true);
  const Task<DialogResult> answer = Resolve<IDialogService>()->ShowAsync(UI::RenameDialog::View, dialog);
  app.Find("Plug in a USB drive to save there.");
  app.SavePicture("rename");
  app.Type("Pitch");
  EXPECT_EQ(dialog->Input(), "Old name");
  EXPECT_FALSE(app.Find("Save to USB drive")->isEnabled());

  dialog->SetWaitUsb(false);
  EXPECT_EQ(app.TryFind("Plug in a USB drive to save there."), nullptr);
  app.Picture();  // The buttons have moved.
  app.Tap("Save to USB drive");
  EXPECT_EQ(WaitFor(answer), DialogResult::Secondary);
  EXPECT_EQ(dialog->Input(), "Pitch");
}

}  // namespace
}  // namespace Ivra::Testing
