#pragma once
#include <QMap>

#include "Ivra.Sdk/Universes/IUniverseSource.h"
#include "Ivra.UI/Pages/Start/Controls/TileRows.h"
#include "Ivra.UI/Pages/Start/Universes/UniverseInfoViewModel.h"

namespace Ivra::UI {

/// Whether its universes may be made, edited and deleted here.
bool CanChangeUniverses(const IUniverseSource& source);

/// The universes of one source, one category at a time.
class UniverseListViewModel : public Ivra::Framework::UI::ViewModelBase {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("Its source makes it.")
  Q_PROPERTY(Ivra::UI::TileRows* tiles READ Tiles CONSTANT)
  /// A category is open.
  IVRA_COMPUTED_PROPERTY(bool, IsBackEnabled, isBackEnabled)
  /// "Retail › Shoes"
  IVRA_COMPUTED_PROPERTY(QString, CategoryTitle, categoryTitle)
  IVRA_COMPUTED_PROPERTY(bool, IsEmpty, isEmpty)
  IVRA_COMMAND(BackCommand, backCommand)

 public:
  using UniverseInfos = std::vector<std::shared_ptr<IUniverseInfo>>;

  /// `visit` stops when the page is left.
  explicit UniverseListViewModel(std::stop_token visit) : _visit(std::move(visit)) {}

  /// The source's folder has the categories' pictures, and its metadata the sizes of the tiles. Either may be null.
  Task<> ShowAsync(UniverseInfos universes, std::shared_ptr<Framework::IIvraFolder> folder,
                   std::shared_ptr<const Core::MetadataContainer> metadata, std::stop_token run);
  void Clear();

  /// Those of all categories.
  const std::vector<std::shared_ptr<UniverseInfoViewModel>>& All() const { return _all; }
  /// The universes of the open category, then the categories in it.
  TileRows* Tiles() { return &_tiles; }
  /// Of a universe's tile.
  QSize TileSize() const { return _universeLook.Size; }
  /// The outermost first; none is the top level.
  void ShowCategory(QStringList path);

  // For its tiles.
  const std::stop_token& Visit() const { return _visit; }
  bool HasSingleKioskUniverse() const;
  void OnUniverseRemoved(const IUniverseInfo& universe);

  /// With the identifier of a universe that the user has deleted.
  Event<QString> UniverseRemoved;

 private:
  struct TileLook {
    QSize Size;
    bool ShowTitle = true;
  };

  std::vector<TileGroup> buildUniversesAndCategories();
  int countUniversesIn(const QStringList& path, Qt::CaseSensitivity letterCase) const;

  const std::stop_token _visit;
  std::vector<std::shared_ptr<UniverseInfoViewModel>> _all;
  QHash<const UniverseInfoViewModel*, QStringList> _categoryOf;
  QMap<QString, Thumbnails> _groupThumbnails;
  TileLook _universeLook, _groupLook;
  QStringList _path;
  TileRows _tiles;
};

}  // namespace Ivra::UI
