#include "Ivra.Platform/Devices/UdevHidWatcher.h"

namespace Ivra::Platform {
namespace {

TEST(UdevHidWatcher, FindsTheOutermostCollectionsOfADescriptor) {
  const QByteArray touchScreen = QByteArray::fromHex("050D 0904 A101 0922 A102 0948 27A1C0FF00 C0 C0");
  const QByteArray makersOwn = QByteArray::fromHex("0601FF 09F1 A101 C0");
  const QByteArray cutOff = QByteArray::fromHex("27 01");
  EXPECT_TRUE(UdevHidWatcher::InterfacesOf("0003:000025B5:00000054", touchScreen + makersOwn + cutOff) ==
              (std::vector<HidInterface>{{0x000D, 0x0004, 0x25B5, 0x0054}, {0xFF01, 0x00F1, 0x25B5, 0x0054}}));
}

}  // namespace
}  // namespace Ivra::Platform
