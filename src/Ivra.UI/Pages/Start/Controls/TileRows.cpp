/*
 * Breaks groups of tiles into rows that fit a width, and edits an observable list of rows until it
 * matches. SetGroups, StartOver and Fit each store their input and end in reflow, which gets the
 * wanted rows from breakIntoRows. Groups may come before the width: the rows then appear with the
 * first positive one.
 */
#include "Ivra.UI/Pages/Start/Controls/TileRows.h"

#include "Ivra.Framework/Core/Ownership.h"

namespace Ivra::UI {

QString TileRow::Heading() const { return _content.Heading; }
QSizeF TileRow::TileSize() const { return _content.TileSize; }

void TileRow::SetContent(TileGroup content) {
  if (content == _content) return;
  const bool hasOtherTiles = content.Tiles != _content.Tiles;
  _content = std::move(content);
  RaiseAllPropertyChanged();
  if (hasOtherTiles) _tiles.Reset(_content.Tiles);
}

void TileRows::SetGroups(std::vector<TileGroup> groups) {
  _groups = std::move(groups);
  reflow();
}

void TileRows::StartOver(std::vector<TileGroup> groups) {
  // With no rows left, reflow takes its Reset branch instead of matching old rows with new ones.
  _rows.Clear();
  SetGroups(std::move(groups));
}

void TileRows::Fit(int width, int gap) {
  _width = width;
  _gap = gap;
  reflow();
}

Framework::UI::HostedView TileRows::ViewOf(QObject* tile, const QUrl& address) const {
  return {address.toString(), dynamic_cast<ObservableObject&>(*tile).shared_from_this()};
}

std::vector<TileGroup> TileRows::breakIntoRows() const {
  std::vector<TileGroup> rows;
  if (_width <= 0) return rows;
  for (const auto& [heading, size, tiles] : _groups) {
    // A row of n tiles has n - 1 gaps, so one gap is added to the width: 500 wide with gap 10 and
    // tiles of 120 gives 510 / 130 = 3. The minimum of 1 keeps the loop below advancing when a
    // tile is wider than the view.
    const int columns = std::max(1, (_width + _gap) / (size.width() + _gap));
    for (auto next = tiles.begin(); next != tiles.end();) {
      const auto first = std::exchange(next, std::ranges::next(next, columns, tiles.end()));
      rows.push_back({first == tiles.begin() ? heading : QString(), size, {first, next}});
    }
  }
  return rows;
}

void TileRows::reflow() {
  const std::vector<TileGroup> wanted = breakIntoRows();
  const auto makeRow = [](const TileGroup& content) {
    auto row = MakeShared<TileRow>();
    row->SetContent(content);
    return row;
  };
  if (_rows.IsEmpty()) {
    std::vector<std::shared_ptr<TileRow>> rows;
    std::ranges::transform(wanted, std::back_inserter(rows), makeRow);
    return _rows.Reset(rows);
  }

  // Rows that have only moved up or down, at the list's end, are left alone; those before them are filled anew.
  int oldEnd = _rows.Count(), newEnd = static_cast<int>(wanted.size());
  while (oldEnd > 0 && newEnd > 0 && _rows[oldEnd - 1]->Content() == wanted[newEnd - 1]) --oldEnd, --newEnd;
  // With 5 old rows, 4 new ones and the last 2 equal, the ends are 3 and 2: rows 0 and 1 are
  // refilled and row 2 is removed.
  for (int i = 0; i < std::min(oldEnd, newEnd); ++i) _rows[i]->SetContent(wanted[i]);
  for (int i = oldEnd; i < newEnd; ++i) _rows.Insert(i, makeRow(wanted[i]));
  for (int i = oldEnd - 1; i >= newEnd; --i) _rows.RemoveAt(i);
}

}  // namespace Ivra::UI
