#pragma once
#include <QPolygonF>
#include <span>

namespace Ivra::UI {

class BoardItem;

/// How one item is fixed to another. Notes and stickers stick by themselves to what they are dropped on; other items
/// are pinned to a cork board or taped to a sheet by a button, which shows where that can be done.
class Attachment {
 public:
  static constexpr double TapeHeight = 48;

  explicit Attachment(BoardItem& item) : _item(item) {}

  bool IsPinned() const { return _hold == Hold::Pin; }
  bool IsTaped() const { return _hold == Hold::Tape; }
  bool IsHeld() const { return _hold != Hold::None; }
  bool ShowsPin() const { return IsPinned() || _offer == Hold::Pin; }
  bool ShowsTape() const { return IsTaped() || _offer == Hold::Tape; }
  /// It goes with the width of the cork board.
  double PinSize() const;

  /// For an item that is shown on its host from the start.
  void Restore();
  /// After a move: sticks it, releases it, or hands it to the host that it now lies on.
  void TryStick();
  /// Its host is closing, and it isn't: it goes over to what lies below that, also while somebody writes on it.
  void LeaveHost();
  /// Where the item's state forbids attaching, nothing changes.
  void TogglePin();
  void ToggleTape();

  /// Finds the buttons of all items, given from the bottom up. Cheap where few of them can host.
  static void UpdateOffers(std::span<BoardItem* const> all);

 private:
  enum class Hold { None, Pin, Tape };
  using Items = std::span<BoardItem* const>;

  BoardItem* topmostAt(const QPolygonF& points, Items all) const;
  bool isForeign(const BoardItem& host) const;
  BoardItem* stickHost(Items all) const;
  BoardItem* tapeHost(Items all) const;
  BoardItem* corkboard(Items all) const;
  void updateOffer(Items all, Items hosts);
  void fasten(BoardItem* host, Hold hold);

  BoardItem& _item;
  Hold _hold = Hold::None;
  Hold _offer = Hold::None;
  double _offeredPinSize = 60;
};

}  // namespace Ivra::UI
