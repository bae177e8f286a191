#pragma once
#include "Ivra.Common/UI/ItemViewModelBase.h"
#include "Ivra.NdiPlugin/Runtime/NDIFinder.h"

namespace Ivra::NdiPlugin {

class NDIFinderViewModel : public Ivra::Common::ItemViewModelBase {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("")
  IVRA_READONLY_PROPERTY(QString, Name, name)
  /// One `{name, subname}` for each tile. The list only grows.
  IVRA_READONLY_PROPERTY(QVariantList, Sources, sources)
  /// Of the grid of tiles, which is kept a little wider than high.
  IVRA_READONLY_PROPERTY(int, MaxWidth, maxWidth)
  IVRA_READONLY_PROPERTY(QString, ErrorMessage, errorMessage)
  /// Takes the tile, whose `index` names the source and out of which the viewer grows.
  IVRA_COMMAND(ShowCommand, showCommand)

 private:
  void OnInitialize() override;
  void OnCleanup() override { _finder.reset(); }
  void onSourceFound(const Source& source);

  std::optional<NDIFinder> _finder;
  /// Made when their source is found, so that a saved viewer finds its item.
  std::vector<std::shared_ptr<Core::Item>> _viewers;
};

}  // namespace Ivra::NdiPlugin
