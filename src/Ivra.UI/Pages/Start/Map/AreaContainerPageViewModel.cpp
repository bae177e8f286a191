/*
 * Shows a drawn map whose areas narrow a source's universes, and descends into finer maps on
 * touch. The outlines are read in the background from construction on; InitializeAsync awaits
 * them, drops entries whose value is no code of the map, and shows the root. `_opened` holds the
 * path down to the map on show and `_selected` the chosen area in it. Touch and OnBack change
 * these through showContainer and select, which bring the areas, header, back state and list into
 * line.
 */
#include "Ivra.UI/Pages/Start/Map/AreaContainerPageViewModel.h"

#include "Ivra.Framework/Core/Colors/ColorExtensions.h"
#include "Ivra.Framework/Core/Colors/ColorHelper.h"
#include "Ivra.Framework/Core/Ioc.h"
#include "Ivra.Framework/Services/IUIService.h"

namespace Ivra::UI {

// An area.

AreaViewModel::AreaViewModel(const Area& model, const AreaContainer& container)
    : _model(model),
      _theme(Resolve<IUIService>()->CurrentTheme()),
      _selectedColor(ColorHelper::Parse(container.SelectedColor).value_or(_theme.LightAccentColor)) {}

QString AreaViewModel::Name() const {
  for (const QString& name : {_model.Name, _model.Header})
    if (!name.isEmpty()) return name;
  return _model.Code;
}

QColor AreaViewModel::FilledColor() const {
  if (!Enabled()) return ToAlpha(_theme.DarkDarkColor, 0.05);
  return IsSelected() ? _selectedColor : ToAlpha(_theme.DarkColor, 0.8);
}

void AreaViewModel::Update(bool isEnabled, bool isSelected) {
  // The sum runs both setters, where || would skip the selection once the first had reported a
  // change.
  const int changes = SetEnabled(isEnabled) + SetIsSelected(isSelected);
  if (changes > 0) RaisePropertyChanged(&AreaViewModel::filledColorChanged);
}

// The page.

AreaContainerPageViewModel::AreaContainerPageViewModel(UniversesDisplayConfig configuration,
                                                       std::shared_ptr<SourceViewModel> source)
    : UniverseItemsPageBase(configuration, configuration.Areas.Key, std::move(source)),
      _reading(RunInBackground([map = configuration.Areas.AreaContainer] {
        return std::make_shared<const AreaContainer>(ReadOutlines(*map));
      })) {}

Task<> AreaContainerPageViewModel::InitializeAsync(std::stop_token run) {
  // The copy lives in the coroutine's frame, so the await doesn't rest on a member of a page that
  // may go away. Members are touched again only after the stop check.
  const auto reading = _reading;
  const auto map = co_await reading;
  ThrowIfStopped(run);
  // Keeps the map alive: `_opened`, `_selected` and the area view-models refer into it without
  // owning it.
  _root = map;
  KeepEntries([codes = map->Codes()](const QString& code) { return codes.contains(code); });
  showContainer();
}

void AreaContainerPageViewModel::Touch(AreaViewModel* area) {
  if (!area || !area->Enabled()) return;
  if (!area->Model().Container) return select(area->IsSelected() ? nullptr : &area->Model());
  _opened.push_back(&area->Model());
  showContainer();
}

// Undoes one step, the selection before the opened map. With area B selected in the finer map of
// A, the first call deselects B and the second returns to the map that has A.
void AreaContainerPageViewModel::OnBack() {
  if (_selected) return select(nullptr);
  if (_opened.empty()) return;
  _opened.pop_back();
  showContainer();
}

void AreaContainerPageViewModel::showContainer() {
  SetBoundingBox({container().BoundingBoxWidth, container().BoundingBoxHeight});
  SetStrokeThickness(container().StrokeThickness > 0 ? container().StrokeThickness : 1);
  std::vector<std::shared_ptr<AreaViewModel>> areas;
  for (const Area& area : container().Areas) areas.push_back(MakeShared<AreaViewModel>(area, container()));
  // The old selection belongs to the map being left. The new areas are updated before the list
  // takes them, so they enter it with their enabled state set; select then handles header, back
  // state and universes.
  _selected = nullptr;
  update(areas);
  _areas.Reset(areas);
  select(nullptr);
}

void AreaContainerPageViewModel::select(const Area* area) {
  _selected = area;
  update(_areas.Snapshot());
  SetHeaderText(area && !area->Header.isEmpty() ? area->Header : container().Header);
  SetCanGoBack(area || !_opened.empty());
  ShowUniverses([codes = listedCodes()](const QString& code) { return codes.contains(code); });
}

QSet<QString> AreaContainerPageViewModel::listedCodes() const {
  if (_selected) return {_selected->Code};
  return _opened.empty() ? container().Codes() : _opened.back()->Codes();
}

QSet<QString> AreaContainerPageViewModel::usedCodes() const {
  QSet<QString> used;
  for (const Entry& entry : Entries()) used << entry.Value;
  return used;
}

void AreaContainerPageViewModel::update(const std::vector<std::shared_ptr<AreaViewModel>>& areas) const {
  const QSet<QString> used = usedCodes();
  // Selection is compared by address, so of two areas with the same code only the touched one is
  // marked.
  for (const auto& area : areas) area->Update(area->Model().Codes().intersects(used), &area->Model() == _selected);
}

// Steps back until the list has a universe again or the root map is reached. The loop ends because
// each OnBack clears the selection or closes one map, and select then updates CanGoBack.
void AreaContainerPageViewModel::OnUniverseRemoved() {
  update(_areas.Snapshot());
  while (CanGoBack() && !listedCodes().intersects(usedCodes())) OnBack();
}

}  // namespace Ivra::UI
