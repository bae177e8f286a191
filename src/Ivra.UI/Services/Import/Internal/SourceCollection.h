#pragma once
#include "Ivra.UI/Services/Import/Internal/ImportSourceBase.h"

namespace Ivra::UI {

/// A sub-menu: the sources of several plug-ins as they come and go, and after them the built-in ones.
class SourceCollection final : public ImportSourceBase<Sdk::IImportSourceCollection> {
 public:
  using Source = std::shared_ptr<Sdk::IImportSource>;

  SourceCollection(ImportLabel label, const std::vector<std::shared_ptr<Sdk::IImportSourceCollection>>& plugins,
                   std::vector<Source> builtIn);

  const ObservableCollection<Source>& Sources() override { return _allSources; }

 private:
  void onSourceCollectionChanged(const CollectionChange<Source>& change);

  ObservableCollection<Source> _allSources;
  Subscriptions _subscriptions;
};

}  // namespace Ivra::UI
