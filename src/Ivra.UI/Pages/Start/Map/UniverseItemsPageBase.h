#pragma once
#include "Ivra.Framework/Core/Async/LatestRun.h"
#include "Ivra.UI/Pages/Start/Map/UniversesDisplayConfig.h"
#include "Ivra.UI/Pages/Start/Sources/SourceViewModel.h"
#include "Ivra.UI/Pages/Start/StartPageExtensions.h"

namespace Ivra::UI {

/// The base of the start page's viewers that narrow a source's universes by a value in their data. It reads that data
/// once: after a refresh of the source, the start page makes the viewer anew.
class UniverseItemsPageBase : public Ivra::Framework::UI::ViewModelBase, public IUniversesViewer {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("It is a base.")
  /// The universes that the selection leaves, with the view of their tiles.
  Q_PROPERTY(Ivra::UI::TileRows* universes READ Universes CONSTANT)
  Q_PROPERTY(QUrl tileView READ TileView CONSTANT)
  IVRA_READONLY_PROPERTY(QString, HeaderText, headerText)
  IVRA_READONLY_PROPERTY(bool, CanGoBack, canGoBack, false)
  IVRA_COMMAND(BackCommand, backCommand)
  /// Whether any universe belongs here at all.
  IVRA_COMPUTED_PROPERTY(bool, HasUniverses, hasUniverses)
  /// Until then nothing of the other properties is known.
  IVRA_READONLY_PROPERTY(bool, IsLoaded, isLoaded, false)
  /// From 0 to 1.
  IVRA_READONLY_PROPERTY(double, Progress, progress, 0)
  /// The list of sources is hidden.
  Q_PROPERTY(bool isFullScreen READ IsFullScreen CONSTANT)
  /// The source has a background of its own, which may be light.
  Q_PROPERTY(bool isOverPicture READ IsOverPicture CONSTANT)

 public:
  /// Starts to load. What fails is logged, and told by `Failed`.
  void Initialize();

  TileRows* Universes() { return &_tiles; }
  QUrl TileView() const;
  bool IsFullScreen() const;
  bool IsOverPicture() const;
  bool GoBack() final;

 protected:
  struct Entry {
    std::shared_ptr<UniverseInfoViewModel> Universe;
    /// What its data has under the page's key.
    QString Value;
    /// The view-model of its tile.
    std::shared_ptr<QObject> Tile;
  };

  /// `key` is where each universe's data has the value.
  UniverseItemsPageBase(UniversesDisplayConfig configuration, QString key, std::shared_ptr<SourceViewModel> source);

  /// Completes the page once the universes' data is there. `run` stops when the page is gone, after any await.
  virtual Task<> InitializeAsync(std::stop_token run) = 0;
  /// A universe was deleted.
  virtual void OnUniverseRemoved() = 0;
  virtual void OnBack() = 0;

  const UniversesDisplayConfig& Configuration() const { return _configuration; }
  /// As it was when the page was made: a refresh takes it from the source before the page is gone.
  const std::shared_ptr<const Core::MetadataContainer>& SourceMetadata() const { return _metadata; }
  /// Those that are not disabled and have a value, in the source's order.
  const std::vector<Entry>& Entries() const { return _entries; }
  using Filter = std::function<bool(const QString& value)>;
  /// Leaves all others off the page.
  void KeepEntries(const Filter& filter);
  /// Lists those whose value passes, from the top. At first, none does.
  void ShowUniverses(Filter filter);

 private:
  Task<> loadAsync(std::stop_token run);
  Task<> readEntriesAsync(std::stop_token run);
  void add(const std::shared_ptr<UniverseInfoViewModel>& universe, const Core::MetadataContainer& data);
  void onUniverseRemoved(const QString& uid);
  std::vector<TileGroup> listed() const;

  const UniversesDisplayConfig _configuration;
  const QString _key;
  const std::shared_ptr<SourceViewModel> _source;
  const std::shared_ptr<const Core::MetadataContainer> _metadata = _source->Metadata();
  std::vector<Entry> _entries;
  Filter _filter = [](const QString&) { return false; };
  TileRows _tiles;
  LatestRun _run;
  Subscriptions _subscriptions;
};

}  // namespace Ivra::UI
