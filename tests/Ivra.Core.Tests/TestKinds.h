#pragma once
#include <gmock/gmock.h>

#include "Ivra.Core/Items/Item.h"
#include "Ivra.Core/Resources/ResourceService.h"
#include "Ivra.Core/Sources/ItemUniverseSource.h"
#include "Ivra.Framework/Core/Ioc.h"
#include "Support/LogRecorder.h"
#include "Support/TempFolder.h"
#include "Support/Waiting.h"

namespace Ivra::Testing {

inline std::shared_ptr<Sdk::ItemExtensionInfo> MakeKind(const QString& id, ResourceStoreType type = {},
                                                        const QStringList& patterns = {}) {
  const auto kind = std::make_shared<Sdk::ItemExtensionInfo>();
  kind->Id = id;
  kind->SetExtension<Sdk::IItemExtension>();
  kind->AddIdentifier(type, patterns);
  return kind;
}

/// A source's folder with the universe "Show" in it, and a handful of kinds: folders, hidden folders, documents,
/// pictures (the only templates), web links, and tours, whose folders are not looked into.
class ContentTest : public testing::Test {
 protected:
  ContentTest() {
    using enum ResourceStoreType;
    const auto picture = MakeKind("Picture", File, {".png"}), tour = MakeKind("Tour", Directory, {"tour"});
    picture->CanBeATemplate = true;
    picture->RegisterStoreMetadata("mask", File, {"mask.kvxaml"});
    tour->IgnoreChildResources = true;
    for (const auto& kind : {MakeKind("Folder"), MakeKind("Hidden", Directory, {"hidden"}), picture, tour,
                             MakeKind("Document", File, {"pdf"}), MakeKind("Web", File, {"kvurl"})})
      service->RegisterItemExtension(kind);
    Ioc::Instance().RegisterInstance(service);
    disk.MakeFolder("Show");
  }

  void Write(const QString& name, const QByteArray& contents = {}) const { disk.Write("Show/" + name, contents); }
  void WriteEmpty(const QStringList& names) const {
    for (const QString& name : names) Write(name);
  }

  /// Builds the universe afresh, and gives its root.
  std::shared_ptr<Item> Open() {
    source = std::make_shared<ItemUniverseSource>("Show", disk.Folder("Show"));
    WaitFor(source->EnsureInitializedAsync());
    return source->RootItem();
  }

  std::shared_ptr<Item> At(const QString& id) const {
    auto item = source->TryFindItem({}, id);
    return item ? item : throw ArgumentException("There is no item " + id);
  }

  static QStringList Ids(const auto& items) {
    QStringList ids;
    for (const auto& item : items) ids.append(item->Id());
    return ids;
  }

  TempFolder disk;
  LogRecorder log;
  std::shared_ptr<ResourceService> service = std::make_shared<ResourceService>();
  std::shared_ptr<ItemUniverseSource> source;
};

}  // namespace Ivra::Testing
