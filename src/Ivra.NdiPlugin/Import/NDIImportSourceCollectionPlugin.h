#pragma once
#include "Ivra.NdiPlugin/Runtime/NDIFinder.h"
#include "Ivra.Sdk/Import/IImportService.h"

namespace Ivra::NdiPlugin {

/// Offers each source on the network as a viewer. It searches from the first look at its list on.
class NDIImportSourceCollectionPlugin final : public Sdk::IImportSourcePlugin,
                                              public Sdk::IImportStreamableSourceCollection {
 public:
  static constexpr auto Id = "Ivra.NdiPlugin.Import.NDIImportSourceCollectionPlugin";

  QString TargetId() const override { return "NDI"; }
  QString Icon() const override;
  QString Name() const override;
  bool IsAvailable() const override;
  const ObservableCollection<std::shared_ptr<Sdk::IImportSource>>& Sources() override;

 private:
  ObservableCollection<std::shared_ptr<Sdk::IImportSource>> _sources;
  std::optional<NDIFinder> _finder;
  Subscription _following;
};

}  // namespace Ivra::NdiPlugin
