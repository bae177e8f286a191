#pragma once
#include "Ivra.CatalogPlugin/Filters/CatalogHolder.h"
#include "Ivra.CatalogPlugin/Map/MapViewModel.h"
#include "Ivra.CatalogPlugin/Results/CatalogExtension.h"
#include "Ivra.CatalogPlugin/Results/ResultRows.h"
#include "Ivra.CatalogPlugin/Results/ResultsLook.h"
#include "Ivra.Core/Actions/MenuAction.h"
#include "Ivra.Sdk/Project/IWorkspaceItemInstance.h"

namespace Ivra::CatalogPlugin {

/// What a catalogue has found, as a list or on a map. Somebody may have gone down to the products below one of them.
class CatalogResultsViewModel final : public Ivra::Framework::UI::ViewModelBase {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("")
  IVRA_LIST(rows)
  IVRA_READONLY_PROPERTY(int, ResultsCount, resultsCount, 0)
  /// There are some, and not too many. Else `informationText` says what is wrong.
  IVRA_READONLY_PROPERTY(bool, CanDisplayResults, canDisplayResults, false)
  IVRA_READONLY_PROPERTY(QString, InformationText, informationText)
  IVRA_READONLY_PROPERTY(QString, Name, name)
  IVRA_READONLY_PROPERTY(QString, Subtitle, subtitle)
  IVRA_READONLY_PROPERTY(QString, Description, description)
  /// Somebody went down to a product's children, and can go back.
  IVRA_READONLY_PROPERTY(bool, HasParent, hasParent, false)
  /// That product has an item of its own, which `discoverCommand` opens.
  IVRA_READONLY_PROPERTY(bool, HasContent, hasContent, false)
  IVRA_READONLY_PROPERTY(QString, DiscoverCommandLabel, discoverCommandLabel)
  IVRA_COMMAND(BackCommand, backCommand)
  IVRA_COMMAND(DiscoverCommand, discoverCommand)

  IVRA_READONLY_PROPERTY(bool, IsMap, isMap, false)
  /// Null where the catalogue has no map.
  IVRA_READONLY_PROPERTY(Ivra::CatalogPlugin::MapViewModel*, Map, map)
  /// The results that a touched pin stands for.
  IVRA_LIST(flyoutRows)
  Q_PROPERTY(Ivra::CatalogPlugin::ResultsLook* look READ look CONSTANT)
  /// How many pictures are still to come.
  IVRA_PROPERTY(int, PendingPictures, pendingPictures, 0)

 public:
  CatalogResultsViewModel(std::shared_ptr<IWorkspaceItemInstance> instance,
                          std::shared_ptr<CatalogExtension> extension);
  void Cleanup() override;

  /// Shows the first results: of all products, in this order, or of those below the one that the project remembers.
  Task<> StartAsync(ProductList sorted, FilterList filters);
  /// Until then it has the catalogue's own order, in which the list of all products begins.
  const std::optional<ItemProductComparer>& Comparer() const { return _comparer; }
  /// Searches anew. The latest search wins.
  void Search(const FilterList& filters);
  /// Goes down to what lies below the product; null for all products.
  void Reload(const ItemProduct* product, std::optional<ItemInstanceShowSource> from = {});

  Q_SIGNAL void flyoutRequested();
  const ResultRows& Rows() const { return _rows; }

  // For the rows.
  const CatalogConfig& Config() const { return _extension->Config(); }
  std::shared_ptr<Core::Item> ItemOf(const ItemProduct& product) const { return _extension->ItemOf(product); }
  /// What the project or the universe has at that path; empty where there is nothing.
  QString FindText(const QString& path) const;
  QString CountChildren(const ItemProduct& product) const;
  void ShowItem(const ItemProduct& product, const ItemInstanceShowSource& from);

 private:
  struct Found;

  ResultsLook* look() const { return _look.get(); }
  std::shared_ptr<CatalogItemLinkViewModel> makeRow(const ItemProduct& product);
  Task<> searchAsync(std::stop_token run);
  void show(const Found& found);
  void describe();
  QString title() const;
  QString whyNothing() const;

  // What is chosen is kept in the instance's data, unless the instance is only drawn.
  template <class T>
  void store(const char* key, const T& value) {
    if (!_instance->RenderOnly()) _instance->Data().ChangeValue(QString(key), value);
  }
  void onDataChanged(const QString& key);
  void sortAnew();
  Task<> sortAsync(std::stop_token run);

  void createMap();
  bool isMapOffered() const { return Map() && !HasParent(); }
  void chooseDisplay();
  void ensureActions();
  void updateActions();
  bool canSort() const;

  const std::shared_ptr<IWorkspaceItemInstance> _instance;
  const std::shared_ptr<CatalogExtension> _extension;
  const std::shared_ptr<const Catalog> _catalog;
  std::optional<ItemProductComparer> _comparer;
  const std::shared_ptr<ResultsLook> _look;
  std::shared_ptr<MapViewModel> _mapOwner;

  ProductList _all;  // In their order.
  FilterList _filters;
  const ItemProduct* _parent = nullptr;
  bool _hasUnseenMapItems = false;
  ResultRows _rows;
  ViewModelList<CatalogItemLinkViewModel> _flyoutRows;
  std::vector<std::shared_ptr<MenuAction>> _actions;

  LatestRun _searching;
  LatestRun _sorting;
  Timer _discovering;
  Subscriptions _listening;
};

}  // namespace Ivra::CatalogPlugin
