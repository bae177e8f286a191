#pragma once
#include "Ivra.CatalogPlugin/FilterPane/FilterViewModelBase.h"
#include "Ivra.CatalogPlugin/Filters/RegionFilter.h"
#include "Ivra.Framework/UI/Controls/Pictures/OutlineArea.h"

namespace Ivra::CatalogPlugin {

/// One region that can be touched on a country's map.
struct RegionArea {
  Q_GADGET
  QML_ANONYMOUS
  Q_PROPERTY(QString name MEMBER Name CONSTANT)
  Q_PROPERTY(Ivra::Framework::UI::Outline outline MEMBER Outline CONSTANT)

 public:
  QString Name;
  Ivra::Framework::UI::Outline Outline;
};

class RegionFilterViewModel final : public Ivra::CatalogPlugin::FilterViewModelBase {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("")
  Q_PROPERTY(QVariantList regions READ regions CONSTANT)
  /// Empty while none is chosen.
  IVRA_COMPUTED_PROPERTY(QString, SelectedRegion, selectedRegion)

 public:
  RegionFilterViewModel(std::shared_ptr<RegionFilter> filter, Applied apply)
      : FilterViewModelBase(std::move(filter), std::move(apply)) {}

  Q_INVOKABLE void ToggleRegion(const QString& name);
  void Refresh() override;

 private:
  QStringList Details() const override;
  RegionFilter& region() const { return static_cast<RegionFilter&>(Filter()); }
  QVariantList regions() const;
};

}  // namespace Ivra::CatalogPlugin
