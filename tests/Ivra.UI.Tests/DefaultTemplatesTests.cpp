#include <gtest/gtest.h>

#include "Ivra.Core.UI/Storage/AppStorageService.h"
#include "Ivra.Core/Resources/ResourceService.h"
#include "Ivra.Core/Sources/ItemIntegratedSource.h"
#include "Ivra.Framework/Core/Ioc.h"
#include "Ivra.Sdk/Items/ItemExtensionInfo.h"
#include "Support/Waiting.h"

namespace Ivra::Testing {
namespace {

// Users' projects name the templates by these paths.
TEST(DefaultTemplates, AreBuiltIntoTheProgram) {
  Ioc::Instance().Register<ResourceService>();
  const auto picture = std::make_shared<Sdk::ItemExtensionInfo>();
  picture->CanBeATemplate = true;
  picture->SetExtension<Sdk::IItemExtension>();
  picture->AddIdentifier(ResourceStoreType::File, {"png"});
  const auto folder = std::make_shared<Sdk::ItemExtensionInfo>();
  folder->Id = Sdk::CoreItemExtensionInfos::Folder;
  folder->SetExtension<Sdk::IItemExtension>();
  for (const auto& kind : {picture, folder}) Resolve<ResourceService>()->RegisterItemExtension(kind);

  AppStorageService storage;
  WaitFor(storage.PopulateDefaultTemplatesItemsSourceAsync());
  for (const char* path : {"notes/01 - idea.png", "papers/06 - timeline.png"}) {
    const auto item = storage.DefaultTemplatesItemsSource()->TryFindItem({}, path);
    ASSERT_TRUE(item) << path;
    EXPECT_GE(WaitFor(item->Resource()->File()->GetImagePropertiesAsync()).Width, 960) << path;
  }
}

}  // namespace
}  // namespace Ivra::Testing
