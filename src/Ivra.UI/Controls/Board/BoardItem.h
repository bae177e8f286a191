#pragma once
#include "Ivra.UI/Controls/Board/Attachment.h"
#include "Ivra.UI/Controls/Board/CenteredCanvas.h"
#include "Ivra.UI/Controls/Board/Geometry/ItemRules.h"
#include "Ivra.UI/Controls/Board/Geometry/ItemSize.h"
#include "Ivra.UI/Controls/Board/Instance/ItemInstanceViewModel.h"
#include "Ivra.UI/Controls/Board/Interaction/InteractionManager.h"

namespace Ivra::Framework::UI {
class BoardInteractiveElement;
class FlatTransform;
}  // namespace Ivra::Framework::UI

namespace Ivra::UI {

class Board;
class ContentHost;
class ItemChrome;

/// One instance on the board. From the bottom up: its shadow, its content, its buttons, what is attached to it, and its
/// pin, tape and open menu.
/// It lies at the origin of its canvas, and one transform takes it to its place: a gesture changes nothing else.
class BoardItem final : public QQuickItem, private IInteractiveItem {
  Q_OBJECT

 public:
  /// Puts a new item on the board, or on `host`, and lets it make its entrance.
  static BoardItem& Show(Board& board, std::shared_ptr<ItemInstanceViewModel> viewModel, BoardItem* host);
  /// Takes it off the board with all that lies on it. It is deleted later, as its own handler may be running.
  void Discard();
  ~BoardItem() override;

  Board& HostBoard() const { return _board; }
  ItemInstanceViewModel& ViewModel() const { return *_viewModel; }
  WorkspaceItemInstance& Instance() const { return *_viewModel->Instance(); }
  InteractionManager& Interaction() const { return *_interaction; }
  const ItemRules& Rules() const { return _rules; }
  ContentHost& Content() const { return _content; }
  ItemChrome& Chrome() const { return *_chrome; }
  /// Null where the content has none.
  IInkSurface* InkSurface() const override;

  // Its family.

  /// The item that it is attached to, or null.
  BoardItem* Host() const { return _host; }
  const std::vector<BoardItem*>& StickedItems() const { return _stickedItemsCanvas.Items(); }
  /// Itself, then all that lies on it, from the bottom up.
  void AppendFamily(std::vector<BoardItem*>& all);
  Attachment& Fastening() { return _attachment; }
  /// Not while it closes, or what it lies on. All others count before the whole board is seen, too.
  bool IsThere() const;
  /// It sticks by its top, unlike a sticker.
  bool IsNote() const;
  /// Somebody has moved it, and not only the program.
  bool WasCarried() const { return _wasCarried; }
  /// Attaches it to that item, or for null releases it to the board. It stays where it is seen.
  void MoveOnto(BoardItem* host);

  // Its place.

  const Placement& Geometry() const override { return _geometry; }
  /// From its own coordinates to the board's, as it is seen at this moment.
  QTransform ToBoard() const;
  /// Whether any of these points of the board lies on it.
  bool StickTest(const QPolygonF& points) const;
  /// Where the whole board is shown `scale` times as large.
  void SetPosition(QPointF center, double scale = 1);
  void CancelRotation();
  void ZoomToFit();
  bool FillsBoard() const;
  /// The same as `ZoomToFit`, at once and without a user.
  void FillBoard();

  int ZIndex() const { return _zIndex; }
  /// Stores the number, and moves nothing.
  void SetZIndex(int number);
  /// With all that it lies on. A pinned or taped item keeps its place among its siblings.
  void BringToFront();

  bool IsHeld() const override { return _attachment.IsHeld(); }
  bool CanClose() const override { return Instance().CanClose() && !IsHeld(); }
  /// By itself, or with what it is attached to.
  bool IsManipulatedOrAnimated() const;

  /// Brings its buttons, and those of all that lies on it, in line with its situation and its place.
  void UpdateChrome();

 Q_SIGNALS:
  /// It has another size, or lies otherwise in the usable part of the board. Not during a gesture.
  void placementChanged();

 protected:
  // A press that its content leaves alone ends here, where the input layer finds it.
  void touchEvent(QTouchEvent* event) override { event->accept(); }
  void mousePressEvent(QMouseEvent* event) override { event->accept(); }
  void wheelEvent(QWheelEvent* event) override;

 private:
  BoardItem(Board& board, std::shared_ptr<ItemInstanceViewModel> viewModel, BoardItem* host);
  void initialize();
  void follow();
  void enter(bool wasShownBefore);
  std::vector<QPointF> placesOfItsLike() const;
  double roomInFan() const;
  CenteredCanvas& canvas() const;
  QSizeF parentSize() const;
  double fullWidth() const;
  SizeRules sizes() const;
  std::optional<QSizeF> idealSize() const;
  double aspectRatio() const;

  void place(const Placement& geometry);
  void updateTransform();
  void applyParentScale(QSizeF scale);
  void updatePositionData();

  void onInteractionStateChanged(const Sdk::InteractionState& previous);
  void stickSoon();
  void onShowRequested();
  void onDesiredSizeChanged();
  void onSizeChangeRequested(const SizeChange& change);
  void onIsClosingChanged();
  bool updateContent();
  void tellRoom();
  void catchUp();
  bool keepsSize() const;
  Placement keptInSight(Placement changed) const;
  void updateAttached();
  void leaveToHands();
  void leaveNotes();
  void onChildrenChanged(const CollectionChange<std::shared_ptr<ItemInstanceViewModel>>& change);

  MotionLimits Limits() const override;
  void ShowLive(const Motion& motion, double opacity) override;
  void SetRelativeTransform(const Motion& motion) override;
  void CancelInteractiveElements() override;
  void ResumeInteractiveElements() override;
  void MarkLastManipulated() override;
  void RequestClose() override { _viewModel->RequestClose(); }
  bool IsPenDisabled() const override { return _isPenDisabled; }
  bool HasTouchInk() const override;
  bool HasTouchTimeout() const override;
  void ResetInkToPen() override;
  void SaveInk() override;

  Core::DebugCounter::Ref _counted{"BoardItem"};
  Board& _board;
  std::shared_ptr<ItemInstanceViewModel> _viewModel;
  BoardItem* _host;
  const ItemRules _rules;
  const bool _isPenDisabled;
  Placement _geometry;
  Motion _live;
  int _zIndex = 0;
  ItemSize _size;
  bool _desiredSizeIsDue = false;  // Its content has asked for a size while it moved.
  bool _isReshaping = false;       // It takes its content's new shape, which is no change of the project.
  bool _isDiscarded = false;
  bool _wasCarried = false;
  QPointF _destination;  // Of its entrance, on the board.
  Framework::UI::FlatTransform* _transform;
  ContentHost& _content;
  CenteredCanvas _stickedItemsCanvas{this};
  Attachment _attachment{*this};
  std::shared_ptr<InteractionManager> _interaction;
  std::unique_ptr<ItemChrome> _chrome;
  QList<QPointer<Framework::UI::BoardInteractiveElement>> _cancelledElements;
  Timer _stickDelay;
  Subscription _followingPage;
  Subscriptions _following;
};

}  // namespace Ivra::UI
