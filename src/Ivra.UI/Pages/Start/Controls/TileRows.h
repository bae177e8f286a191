#pragma once
#include <QSize>
#include <QUrl>

#include "Ivra.Framework/Core/ObservableObject.h"
#include "Ivra.Framework/UI/HostedView.h"
#include "Ivra.Framework/UI/Lists/ViewModelList.h"

namespace Ivra::UI {

/// Tiles of one size, under a heading that may be empty.
struct TileGroup {
  QString Heading;
  QSize TileSize;
  std::vector<std::shared_ptr<QObject>> Tiles;

  bool operator==(const TileGroup&) const = default;
};

/// As many tiles as fit side by side. A group's first row has its heading.
class TileRow : public Ivra::Framework::ObservableObject {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("TileRows makes it.")
  IVRA_COMPUTED_PROPERTY(QString, Heading, heading)
  IVRA_COMPUTED_PROPERTY(QSizeF, TileSize, tileSize)
  IVRA_LIST(tiles)

 public:
  const TileGroup& Content() const { return _content; }
  void SetContent(TileGroup content);

 private:
  TileGroup _content;
  ViewModelList<QObject> _tiles;
};

/// Breaks groups of tiles into rows for a `TileGrid`, which makes only those that show.
/// A change touches only the rows that differ, so that the list stays where it is.
class TileRows : public Ivra::Framework::ObservableObject {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("A view-model owns it.")
  IVRA_LIST(rows)

 public:
  const std::vector<TileGroup>& Groups() const { return _groups; }
  void SetGroups(std::vector<TileGroup> groups);
  /// The same for another subject: the view starts from the top.
  void StartOver(std::vector<TileGroup> groups);

  /// There are no rows until the view has told how wide they may be.
  Q_INVOKABLE void Fit(int width, int gap);
  /// For a `ViewHost`, which keeps the tile alive under its view. Tiles are `ObservableObject`s.
  Q_INVOKABLE Ivra::Framework::UI::HostedView ViewOf(QObject* tile, const QUrl& address) const;
  const ViewModelList<TileRow>& Rows() const { return _rows; }

 private:
  std::vector<TileGroup> breakIntoRows() const;
  void reflow();

  std::vector<TileGroup> _groups;
  int _width = 0;
  int _gap = 0;
  ViewModelList<TileRow> _rows;
};

}  // namespace Ivra::UI
