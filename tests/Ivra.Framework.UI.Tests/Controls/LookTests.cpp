#include <gtest/gtest.h>
#include <QDirIterator>

#include "Support/UI/WindowDriver.h"

namespace Ivra::Testing {
namespace {

TEST(Controls, EachCanBeMadeWithoutAWarning) {
  const QStringList needAnOwner{"CaretHandler", "ScrollIndicator"};
  QStringList controls;
  for (QDirIterator file(":/Ivra/Framework/UI/Controls", {"*.qml"}, QDir::Files, QDirIterator::Subdirectories);
       file.hasNext();)
    if (const QString name = file.nextFileInfo().baseName(); !needAnOwner.contains(name)) controls << name + " {}";
  ASSERT_FALSE(controls.isEmpty());

  WindowDriver window;
  window.ShowQml("Item { width: 800; height: 600\n" + controls.join('\n') + "}");
  window.Picture();
}

}  // namespace
}  // namespace Ivra::Testing
