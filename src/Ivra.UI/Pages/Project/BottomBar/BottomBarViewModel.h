#pragma once
#include "Ivra.Framework/UI/Lists/ObservableCollectionMapper.h"
#include "Ivra.Sdk/Services/ISessionService.h"
#include "Ivra.UI/Pages/Project/BottomBar/LinkViewModels.h"

namespace Ivra::UI {

/// The tab of one panel, with the tiles that the panel shows. The side bars list the same tabs.
class BottomBarPanelSelector final : public Ivra::Framework::ObservableObject {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("The bottom bar makes it.")
  IVRA_READONLY_PROPERTY(QString, Title, title)
  IVRA_READONLY_PROPERTY(QString, Icon, icon)
  /// What the panel says while it has no tiles.
  IVRA_READONLY_PROPERTY(QString, EmptyText, emptyText)
  IVRA_READONLY_PROPERTY(Ivra::Framework::UI::ViewModelListModel*, Links, links)
  IVRA_READONLY_PROPERTY(bool, CanReorder, canReorder)
  IVRA_PROPERTY(bool, IsSelected, isSelected, false)

 public:
  BottomBarPanelSelector(BottomBarPanel panel, Framework::UI::ViewModelListModel& links);

  const BottomBarPanel Panel;
  Q_INVOKABLE void Select() { Chosen.Raise(); }
  Event<> Chosen;
};

/// Offers the universe, the favourites, the imported items and the history as tiles, one panel at a time.
class BottomBarViewModel final : public Ivra::Framework::UI::ViewModelBase {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("The project page makes it.")

 public:
  /// Compact, it is `Closed` to a strip, or `Hidden` where the universe asks for that.
  enum class State { Open, Closed, Hidden };
  Q_ENUM(State)

  IVRA_LIST(bottomActions)
  /// With a single panel there is nothing to choose.
  IVRA_COMPUTED_PROPERTY(bool, HasBottomActions, hasBottomActions)
  /// The one whose tiles are shown; null for none.
  IVRA_READONLY_PROPERTY(Ivra::UI::BottomBarPanelSelector*, Current, current, nullptr)
  IVRA_PROPERTY(bool, BottomBarCompactMode, bottomBarCompactMode, true)
  IVRA_COMPUTED_PROPERTY(State, BottomBarState, bottomBarState)
  IVRA_COMMAND(ToggleBottomBarCommand, toggleBottomBarCommand)

  IVRA_COMPUTED_PROPERTY(bool, CanRefreshUniverses, canRefreshUniverses)
  /// The favourites are shown, and the settings allow it.
  IVRA_COMPUTED_PROPERTY(bool, OffersSharing, offersSharing)
  IVRA_COMPUTED_PROPERTY(bool, CanExportFavorites, canExportFavorites)

  /// The universe's own pattern for the bar, if it has one.
  IVRA_READONLY_PROPERTY(Ivra::Framework::PictureSource, MainBarTile, mainBarTile)
  IVRA_READONLY_PROPERTY(bool, ShowCollapsedBarDots, showCollapsedBarDots)

 public:
  explicit BottomBarViewModel(std::shared_ptr<IProject> project);

  const Framework::UI::ReadOnlyViewModelList<BottomBarPanelSelector>& BottomActions() const { return _bottomActions; }
  BottomBarPanel CurrentPanel() const { return Current() ? Current()->Panel : BottomBarPanel::None; }
  /// Opens the bar on that panel. `None` closes it; one that is not offered changes nothing.
  void OnBottomBarPanelChanged(BottomBarPanel panel);
  /// The project is opened anew, and its next page has the bar as it is now.
  void KeepCompactMode();
  bool Offers(BottomBarPanel panel) const { return selectorOf(panel) != nullptr; }

 private:
  void fillLists();
  void restoreCompactMode();
  void addBottomActions();
  void add(BottomBarPanel panel, Framework::UI::ViewModelListModel& links);
  BottomBarPanelSelector* selectorOf(BottomBarPanel panel) const;
  void select(BottomBarPanelSelector* selector);

  using InstanceLinks = ObservableCollectionMapper<std::shared_ptr<IItemInstance>, ItemInstanceLinkViewModel>;

  const std::shared_ptr<IProject> _project;
  LazyViewModelList<BarLinkViewModel> _itemLinks;
  InstanceLinks _history;
  InstanceLinks _favorites;
  ObservableCollectionMapper<std::shared_ptr<Core::Item>, ImportedItemLinkViewModel> _imported;
  ViewModelList<BottomBarPanelSelector> _bottomActions;
  Subscriptions _subscriptions;
};

}  // namespace Ivra::UI
