#pragma once
#include "Ivra.Core/Items/Item.h"
#include "Ivra.Framework/Core/Async/TaskSource.h"
#include "Ivra.UI/Controls/Board/ContentHost.h"
#include "Near.h"
#include "Support/Board/OpenBoard.h"

namespace Ivra::UI {

/// A board with plain cards of 2 : 1 on it. A card's metadata says what else it is:
/// "cork" hosts pins, "sheet" hosts tape, "slow" is prepared when the test says so.
class Cards : public testing::Test {
 protected:
  /// `content` is QML inside the card's view, whose id is `card`.
  std::shared_ptr<Core::Item> card(const QString& metadata = "{}", const QString& content = {});
  BoardItem& show(const Placement& place, const QString& metadata = "{}", const QString& content = {}) {
    return _board.Show(card(metadata, content), place);
  }
  BoardItem& showNote(const Placement& place) { return show(place, R"({"canStick": true})"); }
  BoardItem& showCork(const Placement& place) { return show(place, R"({"cork": true})"); }
  BoardItem& showSheet(const Placement& place) { return show(place, R"({"sheet": true})"); }

  /// Lifts the finger at rest, and lets the item stick.
  void drag(QPointF from, QPointF to);
  /// The visible part of that name that belongs to this very item, once fades have ended; or null.
  QQuickItem* partOf(BoardItem& item, const QString& name);
  void tap(BoardItem& item, const QString& part);
  /// Where its record says that it lies in its parent.
  static Placement recordOf(BoardItem& item);
  static std::shared_ptr<WorkspaceItemInstance> instanceOf(BoardItem& item) { return item.ViewModel().Instance(); }

  Testing::OpenBoard _board;
  Testing::WindowDriver& _hands = _board.Hands;
  Framework::TaskSource<> _preparation;

 private:
  std::map<QString, QString> _views;
};

/// Lies over an item's content and notes the strokes that it is given.
class FakeInk final : public QQuickItem, public IInkSurface {
 public:
  explicit FakeInk(const BoardItem& item) : QQuickItem(item.Content().View()) { setSize(parentItem()->size()); }

  std::map<PointerId, std::vector<Pointer>> Live;
  std::vector<std::vector<Pointer>> Finished;

  bool IsInputEnabled() const override { return true; }
  void StartStrokeInput(const Pointer& pointer) override {
    EXPECT_TRUE(Live.emplace(pointer.Id, std::vector{pointer}).second);
  }
  void UpdateStrokeInput(const Pointer& pointer) override { Live.at(pointer.Id).push_back(pointer); }
  void EndStrokeInput(PointerId pointer) override {
    Finished.push_back(Live.at(pointer));
    Live.erase(pointer);
  }
};

}  // namespace Ivra::UI
