#include "Ivra.UI/Controls/Board/BoardItem.h"

#include "Ivra.Core/Actions/ActionDetails.h"
#include "Ivra.Core/Items/Item.h"
#include "Ivra.Core/Metadata/DefaultMetadata.h"
#include "Ivra.Framework/Core/Async/Safe.h"
#include "Ivra.Framework/Core/Geometry.h"
#include "Ivra.Framework/UI/Controls/Board/BoardInteractiveElement.h"
#include "Ivra.Framework/UI/Controls/Board/FlatTransform.h"
#include "Ivra.Framework/UI/VisualTreeExtensions.h"
#include "Ivra.Sdk/Items/IImageExtension.h"
#include "Ivra.UI/Controls/Board/Board.h"
#include "Ivra.UI/Controls/Board/Chrome/ItemChrome.h"
#include "Ivra.UI/Controls/Board/ContentHost.h"
#include "Ivra.UI/Controls/Board/Geometry/Entrance.h"
#include "Ivra.UI/Controls/Board/Geometry/Targets.h"
#include "Ivra.UI/Controls/Board/Internal/QuickInternals.h"

namespace Ivra::UI {
namespace {

using Record = Sdk::BoardTransform;

constexpr Logger logger{"BoardItem"};
constexpr double entranceMargin = 10;
constexpr Milliseconds stickDelay = 50ms;

/// One that cannot be read counts as none: the item is shown as if it had never been placed.
std::optional<Record> storedRecord(const IWorkspaceItemInstance& instance) {
  try {
    return Record::Deserialize(instance.Data().GetValue(Record::PositionKey, ""));
  } catch (const Exception&) {
    logger.Warn("Cannot place " + instance.Item()->ToString(), std::current_exception());
    return std::nullopt;
  }
}

int storedZIndex(const IWorkspaceItemInstance& instance) {
  const double number = instance.Data().GetValue(Record::ZIndexKey, 0.0);
  return std::isnan(number) ? 0 : static_cast<int>(std::clamp<double>(number, INT_MIN, INT_MAX));
}

}  // namespace

// Its life

BoardItem& BoardItem::Show(Board& board, std::shared_ptr<ItemInstanceViewModel> viewModel, BoardItem* host) {
  auto* item = new BoardItem(board, std::move(viewModel), host);
  item->initialize();
  return *item;
}

BoardItem::BoardItem(Board& board, std::shared_ptr<ItemInstanceViewModel> viewModel, BoardItem* host)
    : _board(board),
      _viewModel(std::move(viewModel)),
      _host(host),
      _rules(ItemRules::Read(Instance().Item()->Metadata(), *Instance().Item(), board.Size() / board.Scale())),
      _isPenDisabled(_rules.NoPen || board.Settings().DisablePen),
      _transform(new Framework::UI::FlatTransform(*this)),
      _content(board.ContentOf(_viewModel->Instance())),
      _interaction(std::make_shared<InteractionManager>(static_cast<IInteractiveItem&>(*this), board.Frames(),
                                                        board.Settings().Manipulation)),
      _chrome(std::make_unique<ItemChrome>(*this)) {
  setParent(&board);
  setAcceptTouchEvents(true);
  setAcceptedMouseButtons(Qt::LeftButton | Qt::MiddleButton | Qt::RightButton);
}

BoardItem::~BoardItem() = default;

void BoardItem::initialize() {
  const bool wasShownBefore = !Instance().InteractionState().Name.empty();
  canvas().Add(*this);
  _content.setParentItem(this);
  _stickedItemsCanvas.setZ(1);  // Above its buttons, and below its `Fittings`.
  if (_host) _attachment.Restore();

  Instance().SetInteraction(_interaction);
  Instance().UpdateMenuPosition(_board.Settings().PresenterPosition);
  _interaction->Rest();
  updateContent();  // Before the entrance: the view may ask for its size.
  Instance().SetInteractionState(_interaction->Current());

  follow();
  enter(wasShownBefore);
  updateAttached();
  _chrome->Show();
  if (_host || canvas().isVisible()) _chrome->ShowButtons();  // Else the board decides, once it shows.
  _board.UpdatePinButtonsVisibility();
  if (Instance().State() < ItemInstanceState::Prepared) Safe::Forget("PrepareAsync", Instance().PrepareAsync());
}

void BoardItem::follow() {
  _following += Instance().StateChanged.Subscribe([this](ItemInstanceState) { catchUp(); });
  _following += Instance().AspectRatioChanged.Subscribe([this] { catchUp(); });
  _following += Instance().DesiredSizeChanged.Subscribe([this] { onDesiredSizeChanged(); });
  _following += Instance().ShowRequested.Subscribe([this] { onShowRequested(); });
  _following += Instance().RemotelyControlled.Subscribe([this](bool) { UpdateChrome(); });
  _following += Instance().CurrentInkChanged.Subscribe([this] { _interaction->OnInkChanged(); });
  _following += Instance().CurrentPageChanging.Subscribe([this] { leaveToHands(); });
  _following += _viewModel->CurrentPageChanged.Subscribe([this] { updateAttached(); });
  _following +=
      _viewModel->RegisterPropertyChanged(&ItemInstanceViewModel::isClosingChanged, [this] { onIsClosingChanged(); });
  _following += Instance().SizeChangeRequested.Subscribe(std::bind_front(&BoardItem::onSizeChangeRequested, this));
  _following += Instance().Closed.Subscribe([this] { Discard(); });
  _following +=
      _interaction->InteractionStateChanged.Subscribe(std::bind_front(&BoardItem::onInteractionStateChanged, this));
}

void BoardItem::enter(bool wasShownBefore) {
  const ItemInstanceShowSource session{InitialStateSource::Session};
  ItemRules rules = _rules;
  rules.Sizes = sizes();
  const Entrance entrance = Arrival{.Source = wasShownBefore ? session : _viewModel->ShowSource(),
                                    .Record = storedRecord(Instance()),
                                    .Rules = std::move(rules),
                                    .AspectRatio = aspectRatio(),
                                    .IdealSize = idealSize(),
                                    .Parent = parentSize(),
                                    .FullWidth = fullWidth(),
                                    .Usable = _board.GetBounds(entranceMargin),
                                    .Taken = placesOfItsLike(),
                                    .RoomInFan = roomInFan(),
                                    .IsAttached = _host != nullptr,
                                    .MayTurn = _board.Settings().EnableItemRotation}
                                .Plan();
  place(entrance.Start);
  if (entrance.IsRestored) {
    _zIndex = storedZIndex(Instance());
    canvas().OrderByZIndex(*this);
    return;
  }
  BringToFront();
  updatePositionData();
  _destination = entrance.Start.Center + entrance.Way.Translation;
  _size.Wish(_geometry.After(entrance.Way).Size);
  if (!window() || window()->isVisible()) return _interaction->Animate(entrance.Way, AnimationStyle::Appear);
  SetRelativeTransform(entrance.Way);  // Nobody would see it come.
  stickSoon();
}

/// Middles on the board, where they will be once they have come. A note lies beside notes, and all else beside what is
/// no note. A sticker goes where it is wanted.
std::vector<QPointF> BoardItem::placesOfItsLike() const {
  std::vector<QPointF> places;
  if (Instance().Item()->IsSticker()) return places;
  const bool isInFan = roomInFan() > 0;
  for (const BoardItem* other : _board.AllItems()) {
    if (other == this || other->IsNote() != IsNote() || !other->IsThere()) continue;
    places.push_back(other->_interaction->IsEntering() ? other->_destination
                                                       : other->ToBoard().map(other->_geometry.Bounds().center()));
    if (isInFan) places.back().rx() -= other->_size.Now().width() / 2;
  }
  return places;
}

/// One size for all: most are still being read, and have none yet.
double BoardItem::roomInFan() const {
  const std::optional<ItemInstanceShowSource> source = _viewModel->ShowSource();
  if (!source || !source->IsInFan || _rules.DesiredPosition) return 0;
  constexpr double side = Core::DefaultMetadata::DefaultItemSize;
  return SizeInSight(QSizeF(side, side) * _board.Scale(), _board.GetBounds(entranceMargin))->width();
}

void BoardItem::Discard() {
  if (std::exchange(_isDiscarded, true)) return;
  _following.Clear();
  _followingPage.Reset();
  _stickDelay.Stop();
  _interaction->Cleanup();
  while (!StickedItems().empty()) StickedItems().back()->Discard();
  _chrome->Cleanup();
  _viewModel->Cleanup();
  if (Instance().Interaction() == _interaction) {
    Instance().SetInteraction({});
    Instance().SetInteractionState({.Name = "IdleState"});
  }

  if (_content.parentItem() == this) _content.setParentItem(nullptr);
  canvas().Remove(*this);
  setParentItem(nullptr);
  _host = nullptr;
  _board.UpdatePinButtonsVisibility();
  deleteLater();
}

// Its family

CenteredCanvas& BoardItem::canvas() const { return _host ? _host->_stickedItemsCanvas : _board.Canvas(); }

QSizeF BoardItem::parentSize() const { return _host ? _host->_geometry.Size : _board.Size(); }

/// The width of which a record tells the item's share.
double BoardItem::fullWidth() const { return _host ? _host->_geometry.Size.width() : _board.PictureWidth(); }

void BoardItem::AppendFamily(std::vector<BoardItem*>& all) {
  all.push_back(this);
  for (BoardItem* child : StickedItems()) child->AppendFamily(all);
}

bool BoardItem::IsThere() const { return !_viewModel->IsClosing() && (!_host || _host->IsThere()); }

bool BoardItem::IsNote() const { return Instance().CanStick() && !Instance().Item()->IsSticker(); }

void BoardItem::MoveOnto(BoardItem* host) {
  Placement moved = _geometry;
  for (const BoardItem* old = _host; old; old = old->_host) {
    moved.Size *= old->_live.Scale.width();
    moved.Angle += old->_geometry.Angle + old->_live.Rotation;
  }
  for (const BoardItem* next = host; next; next = next->_host) {
    moved.Size /= next->_live.Scale.width();
    moved.Angle -= next->_geometry.Angle + next->_live.Rotation;
  }
  moved.Angle = std::fmod(moved.Angle, 360);
  if (_host) moved.Center = _host->ToBoard().map(moved.Center);
  if (host) moved.Center = host->ToBoard().inverted().map(moved.Center);

  // The model hears of it last: whoever it tells finds the item there already, and makes no second one.
  canvas().Remove(*this);
  _host = host;
  canvas().Add(*this);
  SetRelativeTransform(_geometry.MotionTo(moved));
  if (host)
    _viewModel->AttachTo(host->_viewModel);
  else
    _viewModel->Detach();
  canvas().BringChildToFront(*this);
}

/// What somebody is just carrying goes over to the board, and not away with this item or its page.
void BoardItem::leaveToHands() {
  for (BoardItem* child : std::vector(StickedItems()))
    if (!child->_interaction->CarryOver([&] { child->MoveOnto(nullptr); })) child->leaveToHands();
}

/// Notes that overlap like tiles on a roof are ideas of their own: closing one leaves the others where they lie.
void BoardItem::leaveNotes() {
  if (!IsNote()) return;
  for (BoardItem* child : std::vector(StickedItems()))
    if (child->IsNote()) child->_attachment.LeaveHost();
}

void BoardItem::updateAttached() {
  while (!StickedItems().empty()) StickedItems().back()->Discard();
  const auto& page = _viewModel->CurrentPage();
  if (!page) return;
  _followingPage = page->Children().CollectionChanged.Subscribe(std::bind_front(&BoardItem::onChildrenChanged, this));
  for (const auto& child : page->Children().Snapshot()) Show(_board, child, this);
}

void BoardItem::onChildrenChanged(const CollectionChange<std::shared_ptr<ItemInstanceViewModel>>& change) {
  const auto itemOf = [this](const auto& viewModel) {
    const auto found = std::ranges::find(StickedItems(), viewModel, &BoardItem::_viewModel);
    return found != StickedItems().end() ? *found : nullptr;
  };
  // One that is closing waits here, in case that fails.
  for (const auto& child : change.OldItems)
    if (BoardItem* item = itemOf(child); item && !child->IsClosing()) item->Discard();
  for (const auto& child : change.NewItems)
    if (!itemOf(child)) Show(_board, child, this);
}

// Its place

QTransform BoardItem::ToBoard() const {
  return _host ? _transform->ToParent() * _host->ToBoard() : _transform->ToParent();
}

bool BoardItem::StickTest(const QPolygonF& points) const {
  const QTransform fromBoard = ToBoard().inverted();
  return std::ranges::any_of(points, [&](QPointF point) { return _geometry.Bounds().contains(fromBoard.map(point)); });
}

double BoardItem::aspectRatio() const {
  const double ratio = Instance().AspectRatio();
  if (!std::isfinite(ratio) || ratio <= 0) return Framework::GetAspectRatio(_geometry.Size);
  return _rules.IsSideways() ? 1 / ratio : ratio;
}

SizeRules BoardItem::sizes() const { return _rules.Sizes.ScaledBy(_board.Scale()); }

std::optional<QSizeF> BoardItem::idealSize() const {
  const std::optional<QSizeF> size = Instance().DesiredSize();
  return size ? std::optional(*size * _board.Scale()) : std::nullopt;
}

MotionLimits BoardItem::Limits() const {
  const auto picture = Instance().Item()->Extension<Sdk::IImageExtension>();
  return {.Board = _board.Size(),
          .MinSize = sizes().MinDisplaySize(aspectRatio()),
          .MaxSize = sizes().MaxDisplaySize(aspectRatio(), picture ? picture->LongerSide() : 0),
          .NoScale = _rules.NoScale,
          .NoRotate = _rules.NoRotate || !_board.Settings().EnableItemRotation,
          .IsAttached = _host != nullptr,
          .ParentToBoard = _host ? _host->ToBoard() : QTransform()};
}

void BoardItem::ShowLive(const Motion& motion, double opacity) {
  _live = motion;
  updateTransform();
  setOpacity(opacity);
}

void BoardItem::updateTransform() {
  const QTransform stretch = QTransform::fromScale(_live.Scale.width(), _live.Scale.height());
  _transform->Set(stretch * _geometry.After(_live).ToParent());
}

void BoardItem::place(const Placement& geometry) {
  _geometry = geometry;
  _size.Follow(geometry.Size);
  updateTransform();
  setSize(_geometry.Size);
  _content.Fit(_geometry.Size, _rules.Orientation);
}

void BoardItem::SetRelativeTransform(const Motion& motion) {
  place(_geometry.After(motion));
  updatePositionData();
  if (motion.Scale != QSizeF(1, 1))
    for (BoardItem* child : StickedItems()) child->applyParentScale(motion.Scale);
  UpdateChrome();
  _board.UpdatePinButtonsVisibility();
}

/// It keeps its own proportions.
void BoardItem::applyParentScale(QSizeF scale) {
  SetRelativeTransform({PointIn(scale, _geometry.Center) - _geometry.Center, {scale.width(), scale.width()}});
}

void BoardItem::SetPosition(QPointF center, double scale) {
  _size.Scale(scale);
  SetRelativeTransform({.Translation = center - _geometry.Center, .Scale = {scale, scale}});
}

void BoardItem::CancelRotation() { SetRelativeTransform({.Rotation = -_geometry.Angle}); }

bool BoardItem::FillsBoard() const { return !_host && Fills(_geometry, _board.GetBounds()); }

void BoardItem::FillBoard() { SetRelativeTransform(UI::ZoomToFit(_geometry, _board.GetBounds())); }

void BoardItem::ZoomToFit() {
  logger.UIAction("ZoomToFitScreen", DetailsOf(Instance()));
  const QRectF usable = Limits().ParentToBoard.inverted().mapRect(_board.GetBounds());
  if (!usable.isEmpty()) _interaction->Animate(UI::ZoomToFit(_geometry, usable), AnimationStyle::Zoom);
}

void BoardItem::updatePositionData() {
  if (_viewModel->IsClosing()) return;
  Record record = _geometry.ToRecord(parentSize(), fullWidth());
  if (!_host) record.Home = _board.Home();
  record.Width /= _board.Scale();  // As there: earlier versions show these pixels on every screen.
  record.Height /= _board.Scale();
  const QString text = record.Serialize();
  MetadataContainer& data = Instance().Data();
  if (text == data.GetValue(Record::PositionKey, "")) return;
  const bool wasModified = data.Modified;
  data.SetValue(Record::PositionKey, text);
  for (const BoardItem* item = this; item; item = item->_host)
    if (item->_isReshaping) data.Modified = wasModified;
}

void BoardItem::SetZIndex(int number) {
  if (std::exchange(_zIndex, number) == number || _viewModel->IsClosing()) return;
  Instance().Data().SetValue(Record::ZIndexKey, number);
}

void BoardItem::BringToFront() {
  if (_isDiscarded) return;
  if (_host) _host->BringToFront();
  if (!IsHeld()) canvas().BringChildToFront(*this);
  if (!_chrome->Buttons()) _board.UpdatePinButtonsVisibility();
}

void BoardItem::wheelEvent(QWheelEvent* event) {
  event->setAccepted(!IsHeld());
  // A list at its end lets the wheel through.
  const bool isOverList = TopmostAt(_content, mapToScene(event->position()), CanScroll) != nullptr;
  if (IsHeld() || isOverList || event->buttons()) return;

  // A touch pad sends parts of a notch.
  const double factor = std::pow(1.25, std::clamp(event->angleDelta().y() / 120.0, -1.0, 1.0));
  if (std::abs(factor - 1) < 0.01) return;
  Safe::Run([&] {
    BringToFront();
    _interaction->ScrollZoom(_transform->ToParent().map(event->position()), factor);
  });
}

// What it reacts to

void BoardItem::onInteractionStateChanged(const Sdk::InteractionState& previous) {
  Instance().SetInteractionState(_interaction->Current());
  _isReshaping = false;
  if (_isDiscarded) return;
  catchUp();
  if (previous.IsManipulationOrAnimation) stickSoon();
}

void BoardItem::stickSoon() {
  _stickDelay.Start(stickDelay, [this] {
    if (_interaction->Current().IsManipulationOrAnimation) return;
    const auto comesHere = [place = ToBoard().mapRect(boundingRect())](const BoardItem* item) {
      return item->_interaction->IsEntering() && item->_geometry.Around().intersects(place);
    };
    if (std::ranges::any_of(_board.AllItems(), comesHere)) return stickSoon();  // Its host may still be growing.
    _attachment.TryStick();
  });
}

/// Tells whether there is a new view.
bool BoardItem::updateContent() {
  const bool isNew = _content.Update(_viewModel->CornerRadius());
  if (isNew) tellRoom();
  if (isNew && HasTouchInk() && _interaction->TakesInk()) _interaction->OnInkChanged();  // It waited for this.
  return isNew;
}

void BoardItem::tellRoom() {
  if (_content.View())
    _content.View()->SetRoom(_board.mapRectToScene(_board.GetBounds(entranceMargin)), _board.Scale());
}

/// Does what the instance has asked for, as soon as the item stands still.
/// A view that gets ready during the entrance is shown, and sized, at once.
void BoardItem::catchUp() {
  const bool isNew = !_content.ShowsItem() && !_wasCarried && !_size.IsGiven();
  const auto isStill = [this] { return !_interaction->Current().IsManipulationOrAnimation; };
  const bool hasNewView = (isStill() || _interaction->IsEntering()) && updateContent();
  if (hasNewView) _viewModel->AnnounceLook();
  UpdateChrome();
  if (_host || keepsSize() || !(isStill() || (hasNewView && _interaction->IsEntering()))) return;

  const double ratio = aspectRatio();
  const bool hasWish = std::exchange(_desiredSizeIsDue, false);
  if (hasWish) {
    const QRectF usable = _board.GetBounds(entranceMargin);
    _size.Wish(sizes().ClampedDesiredSize(ratio, SizeInSight(idealSize(), usable)));
  }
  if (std::abs(ratio - Framework::GetAspectRatio(_size.Now())) >= 0.002) {
    _size.Reshape(ratio, _geometry, _board.GetBounds(), _board.Size());
    _isReshaping = !hasWish;  // Until the animation has begun, which may have to wait for another state.
  }
  Placement changed{_geometry.Center, _size.Now(), _geometry.Angle};
  if (isNew && roomInFan() > 0)  // Its left edge stays.
    changed.Center.rx() += (changed.Size.width() - _geometry.Size.width()) / 2;
  _interaction->Animate(_geometry.MotionTo(keptInSight(changed)), AnimationStyle::Resize);
}

/// Somebody has given it a size, and its content isn't there yet: preparing names a size for new items.
bool BoardItem::keepsSize() const { return _size.IsGiven() && !_content.ShowsItem(); }

/// An item that changes its own shape doesn't grow below a bar, unless it reached there before.
Placement BoardItem::keptInSight(Placement changed) const {
  if (_host || changed.Size == _geometry.Size) return changed;
  const QRectF usable = _board.GetBounds(entranceMargin);
  if (usable.adjusted(-1, -1, 1, 1).contains(_geometry.Around()))
    changed.Center = GetTargetPosition(changed.Center, changed.Around().size(), usable, _board.Size());
  return changed;
}

void BoardItem::onDesiredSizeChanged() {
  if (_host || keepsSize()) return;
  _desiredSizeIsDue = true;
  catchUp();
}

void BoardItem::onSizeChangeRequested(const SizeChange& change) {
  const auto [x, y] =
      _rules.IsSideways() ? std::pair(change.ScaleY, change.ScaleX) : std::pair(change.ScaleX, change.ScaleY);
  Placement changed = _geometry.After({.Scale = {x, y}});
  if (changed.Size.isEmpty() || !std::isfinite(changed.Size.width() + changed.Size.height())) return;
  changed.Center += _geometry.ToParent().map(PointIn(_geometry.Size, change.RelativeCenter)) -
                    changed.ToParent().map(PointIn(changed.Size, change.RelativeCenter));
  place(keptInSight(changed));
  updatePositionData();
  for (BoardItem* child : StickedItems()) child->updatePositionData();  // They keep their pixels, not their fractions.
  UpdateChrome();
}

void BoardItem::onShowRequested() {
  const std::optional<ItemInstanceShowSource> source = _viewModel->ShowSource();
  if (!source) return;
  BringToFront();
  const QPointF wanted = PointIn(_board.Size(), _rules.DesiredPosition.value_or(source->RelativePosition));
  const QPointF target = GetTargetPosition(wanted, _geometry.Size, _board.GetBounds(entranceMargin), _board.Size());
  _interaction->Animate({Limits().ParentToBoard.inverted().map(target) - _geometry.Center}, AnimationStyle::Glide);
}

void BoardItem::onIsClosingChanged() {
  const bool isClosing = _viewModel->IsClosing();
  if (isClosing) leaveToHands();
  setVisible(!isClosing);
  if (isClosing) return leaveNotes();  // Which no longer find it below them.
  updatePositionData();
  Instance().Data().SetValue(Record::ZIndexKey, _zIndex);
}

bool BoardItem::IsManipulatedOrAnimated() const {
  return _interaction->Current().IsManipulationOrAnimation || (_host && _host->IsManipulatedOrAnimated());
}

void BoardItem::UpdateChrome() {
  if (_isDiscarded) return;
  tellRoom();
  _chrome->Update();
  Q_EMIT placementChanged();
  for (BoardItem* child : StickedItems()) child->UpdateChrome();
}

// For its interaction states

void BoardItem::CancelInteractiveElements() {
  _wasCarried = true;  // Only hands ask for this.
  for (auto* element : FindChildrenImplementing<BoardInteractiveElement>(this)) _cancelledElements.append(element);
  for (const auto& element : QList(_cancelledElements))
    if (element) element->Cancel();
}

void BoardItem::ResumeInteractiveElements() {
  for (const auto& element : std::exchange(_cancelledElements, {}))
    if (element) element->Restore();
}

void BoardItem::MarkLastManipulated() { Instance().SetLastManipulated(); }

IInkSurface* BoardItem::InkSurface() const { return _content.InkSurface(); }

bool BoardItem::HasTouchInk() const { return Instance().CurrentInk().Input == Ink::InkInput::Touch; }

bool BoardItem::HasTouchTimeout() const {
  const auto project = Instance().Project();
  return !project || project->DefaultInk().Input != Instance().CurrentInk().Input;
}

void BoardItem::ResetInkToPen() {
  Ink::Ink ink = Instance().CurrentInk();
  ink.Input = Ink::InkInput::Pen;
  Instance().SetCurrentInk(ink);
}

void BoardItem::SaveInk() { Safe::Forget("OnLeave", Instance().EnsureDataIsUpToDateAsync()); }

}  // namespace Ivra::UI
