#include <gtest/gtest.h>

#include <QStandardPaths>

#include "Ivra.Framework/Storage/Disk/Disk.h"
#include "Ivra.Framework/UI/VisualTreeExtensions.h"
#include "Ivra.Sdk/Services/IPickerService.h"
#include "Support/App/RunningApp.h"

namespace Ivra::UI {
namespace {

using Testing::WaitFor;

// The tests' display has no desktop, so these are Qt's own dialogs.
TEST(Pickers, SuggestANameAskBeforeReplacingAndGiveNothingWhenTheyAreLeft) {
  const FilePath documents(QStandardPaths::writableLocation(QStandardPaths::DocumentsLocation));
  Disk::CreateFolder(documents);
  Disk::WriteSafely(documents / "Mine.jpg", "mine");
  Testing::RunningApp app;
  const auto save = [&](const QString& name) {
    const auto picking = Resolve<IPickerService>()->PickSaveFileAsync(name);
    app.Picture();  // Lays it out.
    for (const QQuickItem* item : FindChildrenImplementing<QQuickItem>(app.Window().contentItem()))
      if (item->inherits("QQuickButton") && item->property("text") == "Open") {  // So this version of Qt calls it.
        app.Click(item->mapToScene(item->boundingRect().center()));
        break;
      }
    return picking;
  };
  const auto waitUntilGone = [&] { Testing::WaitUntil([&] { return !app.Shell().HasOpenPopups(); }); };

  EXPECT_EQ(WaitFor(save("Sunset #1.jpg")), documents / "Sunset #1.jpg");
  waitUntilGone();

  const auto replacing = save("Mine.jpg");
  app.Find("Replace");
  app.Click("Cancel");
  EXPECT_FALSE(WaitFor(replacing));
  waitUntilGone();

  const auto choosing = Resolve<IPickerService>()->PickSingleFolderAsync();
  app.Click("Cancel");
  EXPECT_FALSE(WaitFor(choosing));
}

}  // namespace
}  // namespace Ivra::UI
