#pragma once
#include <vector>

#include "Ivra.Sdk/Items/ResourceIdentifier.h"
#include "Ivra.Sdk/Plugins/PluginInfo.h"

// A universe selector is a document that the start page shows in place of a source's list of universes.
namespace Ivra::Core {
class Resource;
class UniverseSelector;
}  // namespace Ivra::Core

namespace Ivra::Sdk {

/// Reads one selector document.
class IUniverseSelectorExtension {
 public:
  virtual ~IUniverseSelectorExtension() = default;
  virtual void Setup(const std::shared_ptr<Core::Resource>& document) = 0;
  virtual Task<> PrepareAsync() = 0;
};

/// The view-model behind a selector document's view.
class IUniverseSelectorView {
 public:
  virtual ~IUniverseSelectorView() = default;
  virtual void Initialize(const std::shared_ptr<Core::UniverseSelector>& selector) = 0;
};

struct UniverseSelectorExtensionInfo;

class IUniverseSelectorPlugin {
 public:
  using Info = UniverseSelectorExtensionInfo;

  virtual ~IUniverseSelectorPlugin() = default;
  virtual void Initialize(UniverseSelectorExtensionInfo& kind) = 0;
};

/// A kind of selector document.
struct UniverseSelectorExtensionInfo : PluginInfo {
  std::shared_ptr<IUniverseSelectorPlugin> Plugin;
  std::vector<ResourceIdentifier> ResourceIdentifiers;
  std::function<std::shared_ptr<IUniverseSelectorExtension>()> CreateExtension;
  ViewInfo View;

  template <class Extension, std::derived_from<IUniverseSelectorView> ViewModel>
  void SetUniverseSelector(const QString& viewAddress) {
    CreateExtension = [] { return MakeShared<Extension>(); };
    View = ViewInfo::Of<ViewModel>(viewAddress);
  }
};

}  // namespace Ivra::Sdk
