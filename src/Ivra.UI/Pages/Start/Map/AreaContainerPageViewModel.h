#pragma once
#include "Ivra.Framework/UI/Controls/Pictures/OutlineArea.h"
#include "Ivra.UI/Pages/Start/Map/UniverseItemsPageBase.h"

namespace Ivra::UI {

/// One area of the map that is shown.
class AreaViewModel : public Ivra::Framework::ObservableObject {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("Its page makes it.")
  Q_PROPERTY(QString name READ Name CONSTANT)
  Q_PROPERTY(Ivra::Framework::UI::Outline outline READ Outline CONSTANT)
  /// Whether there is a universe in it.
  IVRA_READONLY_PROPERTY(bool, Enabled, enabled, false)
  IVRA_READONLY_PROPERTY(bool, IsSelected, isSelected, false)
  IVRA_COMPUTED_PROPERTY(QColor, FilledColor, filledColor)

 public:
  /// `model` lies in `container`, and both outlive the view-model.
  AreaViewModel(const Area& model, const AreaContainer& container);

  const Area& Model() const { return _model; }
  /// For those who cannot see the map.
  QString Name() const;
  Framework::UI::Outline Outline() const { return {_model.Outline}; }
  void Update(bool isEnabled, bool isSelected);

 private:
  const Area& _model;
  const Theme _theme;
  const QColor _selectedColor;
};

/// A source's drawn map: an area narrows the universes beside it, or opens a finer map.
class AreaContainerPageViewModel final : public Ivra::UI::UniverseItemsPageBase {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("The start page makes it.")
  IVRA_LIST(areas)
  /// What the areas' outlines fit into.
  IVRA_READONLY_PROPERTY(QSizeF, BoundingBox, boundingBox)
  IVRA_READONLY_PROPERTY(double, StrokeThickness, strokeThickness, 1)

 public:
  AreaContainerPageViewModel(UniversesDisplayConfig configuration, std::shared_ptr<SourceViewModel> source);

  const ViewModelList<AreaViewModel>& Areas() const { return _areas; }
  /// Opens its finer map, or else selects it or ends its selection.
  Q_INVOKABLE void Touch(Ivra::UI::AreaViewModel* area);

 private:
  Task<> InitializeAsync(std::stop_token run) override;
  void OnUniverseRemoved() override;
  void OnBack() override;

  const AreaContainer& container() const { return _opened.empty() ? *_root : *_opened.back()->Container; }
  /// Of the universes that are listed: those of the selected area, or else of the map that is shown, of the maps below
  /// it, and of the area that opened it.
  QSet<QString> listedCodes() const;
  QSet<QString> usedCodes() const;
  void showContainer();
  void select(const Area* area);
  /// Whether each has universes, and is selected.
  void update(const std::vector<std::shared_ptr<AreaViewModel>>& areas) const;

  Task<std::shared_ptr<const AreaContainer>> _reading;
  std::shared_ptr<const AreaContainer> _root;
  std::vector<const Area*> _opened;  // The areas whose finer maps led here, the outermost first.
  const Area* _selected = nullptr;
  ViewModelList<AreaViewModel> _areas;
};

}  // namespace Ivra::UI
