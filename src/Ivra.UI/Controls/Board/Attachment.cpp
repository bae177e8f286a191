#include "Ivra.UI/Controls/Board/Attachment.h"

#include <ranges>

#include "Ivra.Common/Data/ItemLabel.h"
#include "Ivra.Core.UI/Model/ItemInstance.h"
#include "Ivra.Core/Items/Item.h"
#include "Ivra.Framework/Services/INoticeService.h"
#include "Ivra.Framework/Services/Res.h"
#include "Ivra.UI/Controls/Board/Board.h"
#include "Ivra.UI/Controls/Board/BoardItem.h"
#include "Ivra.UI/Controls/Board/Chrome/ItemChrome.h"

namespace Ivra::UI {
namespace {

bool isCorkboard(const BoardItem& item) { return item.Instance().CanHostPinnedItems(); }

double pinSizeOn(const BoardItem& corkboard) { return corkboard.Geometry().Size.width() / 1200 * 60; }

bool liesOn(const BoardItem* item, const BoardItem& host) {
  for (; item; item = item->Host())
    if (item == &host) return true;
  return false;
}

// The points of the board that decide what an item is fixed to.

QPolygonF stickPoints(const BoardItem& item) {
  static const QPolygonF sticker{{{0.25, 0.25}, {0.75, 0.25}, {0.25, 0.75}, {0.75, 0.75}}};
  static const QPolygonF note{{{0.1, 0.1}, {0.5, 0.1}, {0.9, 0.1}}};
  const QTransform fractionsToBoard = QTransform::fromScale(item.width(), item.height()) * item.ToBoard();
  return fractionsToBoard.map(item.Instance().Item()->IsSticker() ? sticker : note);
}

QPolygonF belowTopEdge(const BoardItem& item, double distance) {
  return QList{item.ToBoard().map(QPointF(item.width() / 2, distance))};
}

QPolygonF tapePoints(const BoardItem& item) { return belowTopEdge(item, -Attachment::TapeHeight / 3); }

QPolygonF pinPoints(const BoardItem& item, const BoardItem& corkboard) {
  return belowTopEdge(item, pinSizeOn(corkboard) / 2);
}

}  // namespace

double Attachment::PinSize() const { return IsPinned() && _item.Host() ? pinSizeOn(*_item.Host()) : _offeredPinSize; }

void Attachment::Restore() {
  if (_item.Instance().CanStick()) return;
  if (isCorkboard(*_item.Host()))
    _hold = Hold::Pin;
  else if (_item.Instance().Item()->CanBeTaped)
    _hold = Hold::Tape;
}

void Attachment::TryStick() {
  const std::vector<BoardItem*> all = _item.HostBoard().AllItems();
  if (_item.Instance().CanStick()) return fasten(stickHost(all), Hold::None);
  if (IsPinned()) return fasten(corkboard(all), Hold::Pin);
  if (!IsTaped()) return fasten(nullptr, Hold::None);  // It may be there from before its settings changed.
  BoardItem* host = tapeHost(all);
  fasten(host, host && host != _item.Host() && isCorkboard(*host) ? Hold::Pin : Hold::Tape);
}

void Attachment::LeaveHost() {
  const std::vector<BoardItem*> all = _item.HostBoard().AllItems();
  BoardItem* host = stickHost(Items(all.begin(), std::ranges::find(all, &_item)));
  const auto leave = [&] { _item.MoveOnto(host); };
  if (!_item.Interaction().Attach(leave)) leave();
}

void Attachment::TogglePin() {
  if (IsPinned()) return fasten(nullptr, Hold::None);
  if (BoardItem* host = corkboard(_item.HostBoard().AllItems())) fasten(host, Hold::Pin);
}

void Attachment::ToggleTape() {
  if (IsTaped()) return fasten(nullptr, Hold::None);
  if (BoardItem* host = tapeHost(_item.HostBoard().AllItems())) fasten(host, Hold::Tape);
}

void Attachment::fasten(BoardItem* host, Hold hold) {
  if (host == _item.Host()) return;
  _item.Interaction().Attach([&] {
    if (host && _item.Instance().IsFavorite())
      TellNotice(Res::Format("ProjectPage.LeftSelection", Common::LabelOf(*_item.Instance().Instance())));
    _hold = host ? hold : Hold::None;
    _offer = Hold::None;
    _item.MoveOnto(host);
  });
}

// What lies under it

BoardItem* Attachment::topmostAt(const QPolygonF& points, Items all) const {
  for (BoardItem* other : all | std::views::reverse)
    if (other->StickTest(points) && other->IsThere() && !liesOn(other, _item)) return other;
  return nullptr;
}

/// The history brings a note to its tile, and whatever lies there is not what it was written for.
bool Attachment::isForeign(const BoardItem& host) const {
  const auto& source = _item.Instance().ShowSource();
  if (_item.WasCarried() || !source || source->Source != Sdk::InitialStateSource::History) return false;
  const auto page = ItemInstance::From(_item.Instance().Instance())->ClosedOn.lock();
  return !page || page != host.Instance().Instance()->FindPage(host.Instance().CurrentPageId());
}

BoardItem* Attachment::stickHost(Items all) const {
  std::vector<BoardItem*> hosts(all.begin(), all.end());
  // Two new notes are two notes: only a hand puts one on the other.
  if (_item.IsNote() && !_item.WasCarried())
    std::erase_if(hosts, [this](const BoardItem* other) { return other->IsNote() && other != _item.Host(); });
  BoardItem* host = topmostAt(stickPoints(_item), hosts);
  return host && host->Instance().CanHostStickedItems() && !isForeign(*host) ? host : nullptr;
}

BoardItem* Attachment::tapeHost(Items all) const {
  BoardItem* host = topmostAt(tapePoints(_item), all);
  return host && host->Instance().CanHostTapedItems() ? host : nullptr;
}

/// Only what lies below the item counts, and nothing that is attached but its own host: a pin goes through that.
BoardItem* Attachment::corkboard(Items all) const {
  const Items below(all.begin(), std::ranges::find(all, &_item));
  for (BoardItem* other : below | std::views::reverse) {
    const bool counts = (!other->Host() || other == _item.Host()) && other->IsThere();
    if (counts && other->StickTest(pinPoints(_item, *other))) return isCorkboard(*other) ? other : nullptr;
  }
  return nullptr;
}

// Its buttons

void Attachment::UpdateOffers(Items all) {
  std::vector<BoardItem*> hosts;
  std::ranges::copy_if(all, std::back_inserter(hosts), [](const BoardItem* item) {
    return isCorkboard(*item) || item->Instance().CanHostTapedItems();
  });
  for (BoardItem* item : all) item->Fastening().updateOffer(all, hosts);
}

void Attachment::updateOffer(Items all, Items hosts) {
  const auto before = std::pair(std::exchange(_offer, Hold::None), _offeredPinSize);
  const auto isOver = [this](const BoardItem* host) {
    return host != &_item && host->StickTest(tapePoints(_item) + pinPoints(_item, *host));
  };
  if (!IsHeld() && !_item.Instance().CanStick() && std::ranges::any_of(hosts, isOver)) {
    const Core::Item& kind = *_item.Instance().Item();
    if (const BoardItem* host = kind.CanBePinned && !isCorkboard(_item) ? corkboard(all) : nullptr) {
      _offer = Hold::Pin;
      _offeredPinSize = pinSizeOn(*host);
    } else if (kind.CanBeTaped && _item.HostBoard().Settings().EnableTape && tapeHost(all)) {
      _offer = Hold::Tape;
    }
  }
  if (before != std::pair(_offer, _offeredPinSize)) _item.Chrome().Update();
}

}  // namespace Ivra::UI
