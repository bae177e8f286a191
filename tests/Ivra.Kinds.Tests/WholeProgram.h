#pragma once
#include <gtest/gtest.h>

#include "Ivra.Core.UI/Services/Sources/UniverseService.h"
#include "Ivra.Framework/Storage/Disk/Disk.h"
#include "Leftovers.h"
#include "Support/App/PresentedProject.h"
#include "Support/Cloud/Tenant.h"
#include "Support/FakeLiveMedia.h"
#include "Support/TempFolder.h"

namespace Ivra::Testing {

/// The program with all its plug-ins, for a presenter whose organization has a cloud. Only the desktop is played.
class WholeProgram : public testing::Test {
 protected:
  void Start();
  void TearDown() override { App.reset(); }

  /// Until nothing has been drawn for a while, however long that takes.
  void AwaitStillness();
  /// The list below `root` that has that tile is scrolled to it.
  QPointF CentreOfTile(QQuickItem& root, const QString& name);
  /// All that can be read there.
  static QStringList TextsOn(QQuickItem& root);

  /// Each with its size and date.
  static QStringList FilesBelow(const FilePath& folder);
  /// Fills the file, or all in that folder, with nonsense. False where there are only settings and a tile's picture.
  static bool Damage(const FilePath& content);
  /// Puts a packed copy beside it: of a file in a folder.
  static FilePath Pack(const FilePath& content);
  /// What was packed there.
  std::shared_ptr<Core::Item> ItemIn(const FilePath& package, bool isOneFile) const;

  std::shared_ptr<IUniverseInfo> SignInAndFind(const QString& universe) const;

  WatchedClock Time;
  Tenant Org;
  std::shared_ptr<FakeLiveMedia> Media;
  std::optional<PresentedProject> App;
  TempFolder Out;

 private:
  int _frames = 0;
};

}  // namespace Ivra::Testing
