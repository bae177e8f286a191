/*
 * Shows two items one after the other in the same link view and checks the drawn pixels and texts.
 * Each item carries a single plain-coloured picture, as preview or as icon, so one pixel tells
 * which picture is on screen and where.
 */
#include <gtest/gtest.h>

#include "Ivra.Common/UI/ItemLinkViewModel.h"
#include "Ivra.Core/Items/Item.h"
#include "Ivra.Core/Metadata/DefaultMetadata.h"
#include "Ivra.Core/Resources/Resource.h"
#include "Ivra.Framework/Imaging/Imaging.h"
#include "Support/TempFolder.h"
#include "Support/UI/WindowDriver.h"

namespace Ivra::Testing {
namespace {

TEST(ItemLink, FollowsItsItemFromPreviewToIcon) {
  const TempFolder disk;
  // The role decides how the view uses the picture. The colour fills it completely, so scaling
  // does not change the pixel that is compared.
  const auto itemWith = [&](const Core::MetadataInfo& role, QColor color, const QString& subname) {
    QImage picture(64, 64, QImage::Format_RGB32);
    picture.fill(color);
    const auto file = FileAt(disk.Write(role.Name + ".png", EncodePng(picture)));
    const auto item = std::make_shared<Item>();
    item->Setup({});
    item->SetName("Spring collection");
    item->Metadata().SetValue("subname", subname);
    AddFileResource(item->Metadata(), Resource::CreateMetadataResource(file, {}, &role, Core::MetadataType::NearFile));
    return item;
  };
  const auto link = MakeShared<ItemLinkViewModel>();
  WindowDriver driver({200, 180});
  driver.ShowView(QUrl("qrc:/Ivra/Common/UI/ItemLink.qml"), {{"viewModel", QVariant::fromValue(link.get())}});
  const auto colorAt = [&](int x, int y) { return driver.Picture().pixelColor(x, y); };

  WaitFor(link->ShowAsync(itemWith(Core::DefaultMetadata::Preview, Qt::green, {})));
  // The picture may appear some time after ShowAsync has finished, hence the polling.
  WaitUntil([&] { return colorAt(170, 20) == Qt::green; });
  EXPECT_TRUE(driver.TryFind("Spring collection"));
  EXPECT_FALSE(driver.TryFind("ilv"));

  WaitFor(link->ShowAsync(itemWith(Core::DefaultMetadata::Icon, Qt::yellow, "12 pages")));
  WaitUntil([&] { return colorAt(30, 30) == Qt::yellow; });
  // The second item has no preview, so the green of the first must not linger at the top right.
  EXPECT_NE(colorAt(170, 20), Qt::green);
  EXPECT_TRUE(driver.TryFind("12 pages"));
  driver.SavePicture("item-link");
}

}  // namespace
}  // namespace Ivra::Testing
