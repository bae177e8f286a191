#include <gtest/gtest.h>

#include "Ivra.Platform/ScreenCapture/Internal/X11Items.h"
#include "Support/UI/WindowDriver.h"

namespace Ivra::Testing {
namespace {

TEST(ScreenPicture, ShowsWhatIsOnAnX11Screen) {
  WindowDriver driver({200, 200});
  driver.ShowQml("Rectangle { width: 200; height: 200; color: 'red' }");
  const Platform::GraphicsCaptureItem screen = Platform::Internal::FindX11Items().at(0);

  WaitUntil([&] {  // Fails by itself unless the window turns up in a picture.
    QImage taken;
    screen.TakePicture([&](QImage picture) { taken = picture; });
    return taken.pixelColor(driver.Window().mapToGlobal(QPoint(100, 100))) == Qt::red;
  });
}

}  // namespace
}  // namespace Ivra::Testing
