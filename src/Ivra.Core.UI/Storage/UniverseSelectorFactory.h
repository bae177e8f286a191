#pragma once
#include "Ivra.Core/Resources/ResourceService.h"
#include "Ivra.Core/Universes/UniverseSelector.h"
#include "Ivra.Framework/Storage/IIvraStoreItem.h"

namespace Ivra::Core::UI::UniverseSelectorFactory {

/// Null where no plug-in reads that sort of document.
inline std::shared_ptr<UniverseSelector> CreateUniverseSelector(const ResourceService& resources,
                                                                std::weak_ptr<const Sdk::ISourceViewModel> source,
                                                                std::shared_ptr<Resource> document) {
  const auto kind = resources.GetUniverseSelectorInfo(document->StoreItem->Name());
  if (!kind) return nullptr;
  const auto selector = MakeShared<UniverseSelector>();
  selector->Setup(std::move(source), kind, std::move(document));
  return selector;
}

}  // namespace Ivra::Core::UI::UniverseSelectorFactory
