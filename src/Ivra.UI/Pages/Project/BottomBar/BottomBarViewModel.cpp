#include "Ivra.UI/Pages/Project/BottomBar/BottomBarViewModel.h"

#include <QScopedValueRollback>

#include "Ivra.Core.UI/Model/Import/ItemImportedSource.h"
#include "Ivra.Core/Metadata/DefaultMetadata.h"
#include "Ivra.Core/Resources/Resource.h"
#include "Ivra.Framework/Core/Ioc.h"
#include "Ivra.Framework/Services/Res.h"
#include "Ivra.Sdk/Settings/Settings.h"
#include "Ivra.Sdk/Universes/IUniverseInfo.h"

namespace Ivra::UI {
namespace {

namespace Ui = Settings::Workspace::Ui;

constexpr auto compactKey = "bottomBar.compact";

struct PanelTexts {
  const char* Name;
  const char* Icon;
  const char* TitleKey;
  const char* EmptyKey;
};

const PanelTexts& textsOf(BottomBarPanel panel) {
  static constexpr PanelTexts inOrder[] = {
      {"Universe", "layers", "ProjectPage.Sidebar.Universe", "ProjectPage.BottomBar.EmptyUniverse"},
      {"History", "history", "ProjectPage.Sidebar.History", "ProjectPage.BottomBar.EmptyHistory"},
      {"Favorites", "stars", "ProjectPage.Sidebar.Selection", "ProjectPage.BottomBar.EmptySelection"},
      {"Imported", "file_download", "ProjectPage.Sidebar.Imported", "ProjectPage.BottomBar.EmptyImports"},
      {"None", "", "", ""},
  };
  return inOrder[static_cast<int>(panel)];
}

bool isSet(const Sdk::Setting<bool>& setting) { return Resolve<ISettings>()->Get(setting); }

}  // namespace

BottomBarPanelSelector::BottomBarPanelSelector(BottomBarPanel panel, Framework::UI::ViewModelListModel& links)
    : Panel(panel) {
  SetTitle(Res::Get(textsOf(panel).TitleKey));
  SetIcon(textsOf(panel).Icon);
  SetEmptyText(Res::Get(textsOf(panel).EmptyKey));
  SetLinks(&links);
  SetCanReorder(panel == BottomBarPanel::Favorites || panel == BottomBarPanel::Imported);
}

BottomBarViewModel::BottomBarViewModel(std::shared_ptr<IProject> project) : _project(std::move(project)) {
  const Core::MetadataContainer& universe = _project->UniverseMetadata();
  if (const auto tile = universe.GetFileResource(Core::DefaultMetadata::MainBarTile))
    SetMainBarTile(PictureSource(tile->File()));
  SetShowCollapsedBarDots(!universe.GetValue("hideBottomBarDots", false));

  fillLists();
  addBottomActions();
  restoreCompactMode();

  _subscriptions += RegisterPropertyChanged(&BottomBarViewModel::bottomBarCompactModeChanged, [this] {
    RaisePropertyChanged(&BottomBarViewModel::bottomBarStateChanged);
  });
  _subscriptions += _project->Favorites().CollectionChanged.Subscribe(
      [this](const auto&) { RaisePropertyChanged(&BottomBarViewModel::canExportFavoritesChanged); });
}

void BottomBarViewModel::fillLists() {
  if (const auto root = _project->UniverseRootItem()) {
    // Backgrounds are not among them: their names hide them.
    _itemLinks.Reset(root->VisibleContent(), [theme = _project->Theme()](const auto& item) {
      return MakeShared<BarLinkViewModel>(item, theme);
    });
  }
  const auto linkIn = [](InitialStateSource list) {
    return [list](const auto& instance) { return MakeShared<ItemInstanceLinkViewModel>(instance, list); };
  };
  _history.Follow(_project->History(), linkIn(InitialStateSource::History));
  const auto project = Core::UI::Project::From(_project);
  _favorites.Follow(project->ReorderableFavorites(), linkIn(InitialStateSource::Favorites));
  _imported.Follow(project->Imported().ReorderableItems(),
                   [](const auto& item) { return MakeShared<ImportedItemLinkViewModel>(item); });
}

void BottomBarViewModel::addBottomActions() {
  const Core::MetadataContainer& universe = _project->UniverseMetadata();
  if (!_project->UniverseInfo()->IsEmpty()) add(BottomBarPanel::Universe, _itemLinks);
  if (!isSet(Ui::DisableSelection)) add(BottomBarPanel::Favorites, _favorites);
  if (!isSet(Ui::DisableImported) && !universe.GetValue("noImported", false)) add(BottomBarPanel::Imported, _imported);
  if (!isSet(Ui::DisableHistory) && !universe.GetValue("noHistory", false)) add(BottomBarPanel::History, _history);
  if (!_bottomActions.IsEmpty()) select(_bottomActions[0].get());
}

void BottomBarViewModel::add(BottomBarPanel panel, Framework::UI::ViewModelListModel& links) {
  const auto selector = MakeShared<BottomBarPanelSelector>(panel, links);
  _subscriptions += selector->Chosen.Subscribe([this, panel] { OnBottomBarPanelChanged(panel); });
  _bottomActions.Add(selector);
}

// Panels

BottomBarPanelSelector* BottomBarViewModel::selectorOf(BottomBarPanel panel) const {
  for (const auto& selector : _bottomActions.Snapshot())
    if (selector->Panel == panel) return selector.get();
  return nullptr;
}

void BottomBarViewModel::OnBottomBarPanelChanged(BottomBarPanel panel) {
  ClassLogger().UIAction(QString("Panel.%1.Show").arg(textsOf(panel).Name));
  if (panel == BottomBarPanel::None) {
    SetBottomBarCompactMode(true);  // It keeps its panel, or it would open again on nothing.
  } else if (BottomBarPanelSelector* selector = selectorOf(panel)) {
    select(selector);
    SetBottomBarCompactMode(false);
  }
}

void BottomBarViewModel::select(BottomBarPanelSelector* selector) {
  for (const auto& each : _bottomActions.Snapshot()) each->SetIsSelected(each.get() == selector && HasBottomActions());
  SetCurrent(selector);
  RaisePropertiesChanged(&BottomBarViewModel::canRefreshUniversesChanged, &BottomBarViewModel::offersSharingChanged,
                         &BottomBarViewModel::canExportFavoritesChanged);
}

bool BottomBarViewModel::HasBottomActions() const { return _bottomActions.Count() > 1; }

bool BottomBarViewModel::CanRefreshUniverses() const {
  return HasBottomActions() && CurrentPanel() == BottomBarPanel::Universe;
}

bool BottomBarViewModel::OffersSharing() const {
  return CurrentPanel() == BottomBarPanel::Favorites && !isSet(Ui::DisableShare) &&
         !isSet(Settings::Workspace::Share::DisableSelectionOption);
}

bool BottomBarViewModel::CanExportFavorites() const {
  return std::ranges::any_of(_project->Favorites(), [](const auto& instance) { return instance->Item()->CanExport(); });
}

// Open or compact

BottomBarViewModel::State BottomBarViewModel::BottomBarState() const {
  if (!BottomBarCompactMode()) return State::Open;
  return _project->UniverseMetadata().GetValue("hideBottomBar", false) ? State::Hidden : State::Closed;
}

void BottomBarViewModel::restoreCompactMode() {
  Core::MetadataContainer& data = _project->Data();
  SetBottomBarCompactMode(data.GetValue(compactKey, _itemLinks.IsEmpty()));
  const QScopedValueRollback isModified(data.Modified);
  if (data.HasValue(compactKey)) data.Remove(compactKey);
}

void BottomBarViewModel::KeepCompactMode() {
  _project->Data().AddInitialValue(compactKey, Json(BottomBarCompactMode()));
}

RelayCommand* BottomBarViewModel::ToggleBottomBarCommand() {
  return GetCheckCommand("ProjectPage.ToggleBottomBar", [this] { SetBottomBarCompactMode(!BottomBarCompactMode()); });
}

}  // namespace Ivra::UI
