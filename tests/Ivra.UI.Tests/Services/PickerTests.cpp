#include <gtest/gtest.h>

#include <QStandardPaths>

#include "Ivra.Framework/Imaging/Imaging.h"
#include "Ivra.Framework/Services/Res.h"
#include "Ivra.Framework/Storage/Disk/Disk.h"
#include "Ivra.Sdk/Services/IPickerService.h"
#include "Support/App/RunningApp.h"

namespace Ivra::UI {
namespace {

using Testing::WaitFor, Testing::WaitUntil;

/// The tests' display has no desktop, so the program's own browser opens.
class Pickers : public testing::Test {
 protected:
  Pickers() {
    for (const char* name :
         {"Été.jpg", "Mine.jpg", "Notes.txt", "Mine (2).JPG", ".hidden.jpg", "9 – Quay.jpg", "10 – Pier.jpg"}) {
      Disk::CreateFolder(_documents / "Sub");
      Disk::WriteSafely(_documents / name, "mine");
    }
    _app.emplace();
  }

  void tap(const QString& name) {
    WaitUntil([&] { return _app->TryFind(name) && _app->TryFind(name)->isEnabled(); });
    _app->Picture();  // Lays it out.
    _app->Tap(name);
  }
  static QString text(const char* key) { return Res::Get(key); }

  const FilePath _documents{QStandardPaths::writableLocation(QStandardPaths::DocumentsLocation)};
  std::optional<Testing::RunningApp> _app;
};

TEST_F(Pickers, SaveUnderTheSuggestedNameAndAskBeforeTheyReplace) {
  const auto save = [](const QString& name) { return Resolve<IPickerService>()->PickSaveFileAsync(name); };
  const auto saving = save("Sunset #1.jpg");
  EXPECT_TRUE(_app->Find(text("Picker.NewFolder")));
  tap(text("Picker.Save"));
  EXPECT_EQ(WaitFor(saving), _documents / "Sunset #1.jpg");

  const auto replacing = save("Mine.jpg");
  tap(text("Picker.Save"));
  _app->Find(text("Picker.Replace"));
  _app->Key(Qt::Key_Escape);
  WaitUntil([&] { return !_app->TryFind(text("Picker.Replace")); });
  EXPECT_FALSE(replacing.IsDone()) << "the user may choose another name";
  tap(text("Picker.Save"));
  tap(text("Picker.Replace"));
  EXPECT_EQ(WaitFor(replacing), _documents / "Mine.jpg");
}

TEST_F(Pickers, ChooseTheOpenFolderAndNotOneInIt) {
  const auto pick = [] { return Resolve<IPickerService>()->PickSingleFolderAsync(); };
  const auto here = pick();
  tap(Res::Format("Picker.ChooseFolder", text("Picker.Documents")));
  EXPECT_EQ(WaitFor(here), _documents);

  const auto below = pick();
  tap("Sub");
  tap(Res::Format("Picker.ChooseFolder", "Sub"));
  EXPECT_EQ(WaitFor(below), _documents / "Sub");

  const auto none = pick();
  tap(text("Cancel"));
  EXPECT_FALSE(WaitFor(none));
}

TEST_F(Pickers, OfferTheWantedFilesAndTakeSeveral) {
  const FilePath pictures(QStandardPaths::writableLocation(QStandardPaths::PicturesLocation));
  Disk::CreateFolder(pictures);
  QImage image(60, 40, QImage::Format_RGB32);
  image.fill(Qt::red);
  Disk::WriteSafely(pictures / "Sunset.jpg", EncodeJpeg(image));
  const auto picking = Resolve<IPickerService>()->PickFilesAsync({".jpg"}, /*allowsMany=*/true);
  tap(text("Picker.Pictures"));
  WaitUntil([&] { return _app->TryFind("thumbnail") != nullptr; });
  EXPECT_FALSE(_app->TryFind(text("Picker.NewFolder")));
  EXPECT_FALSE(_app->TryFind(text("Picker.Downloads"))) << "there is no such folder";
  _app->SavePicture("picker-thumbnail");
  tap(text("Picker.Documents"));
  tap("Mine (2).JPG");
  tap("Mine.jpg");
  EXPECT_LT(_app->CentreOf("Été.jpg").y(), _app->CentreOf("Mine.jpg").y());
  EXPECT_LT(_app->CentreOf("Mine.jpg").y(), _app->CentreOf("Mine (2).JPG").y());
  EXPECT_LT(_app->CentreOf("9 – Quay.jpg").y(), _app->CentreOf("10 – Pier.jpg").y());
  EXPECT_FALSE(_app->TryFind("Notes.txt"));
  EXPECT_FALSE(_app->TryFind(".hidden.jpg"));
  _app->SavePicture("picker");
  tap(Res::Format("Picker.OpenSeveral", "2"));
  EXPECT_EQ(WaitFor(picking), (std::vector{_documents / "Mine.jpg", _documents / "Mine (2).JPG"}));
}

}  // namespace
}  // namespace Ivra::UI
