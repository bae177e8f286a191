#pragma once
#include "Ivra.Sdk/Import/IImportService.h"

namespace Ivra::UI {

/// Every way to bring content into the open project. A plug-in's collection is not asked for its sources before a menu
/// lists them: that may start a search for devices.
class ImportService final : public Sdk::IImportService {
 public:
  using Collection = std::shared_ptr<Sdk::IImportSourceCollection>;

  void AddImportSourceCollection(Collection collection) override;
  std::vector<std::shared_ptr<Sdk::IImportSource>> GetImportSources() override;
  /// Each is made at its first request, of the collections that have been added by then.
  Collection GetCaptureCollection() override;
  Collection GetStreamableSourceCollection() override;

 private:
  std::vector<Collection> _collections;
  Collection _captureCollection;
  Collection _streamableCollection;
};

}  // namespace Ivra::UI
