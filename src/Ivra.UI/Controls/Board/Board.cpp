#include "Ivra.UI/Controls/Board/Board.h"

#include <malloc.h>
#include <QScopedValueRollback>
#include <algorithm>
#include <deque>
#include <set>

#include "Ivra.Framework/Core/Async/Safe.h"
#include "Ivra.Framework/Core/Ioc.h"
#include "Ivra.Framework/UI/Controls/Board/BoardInteractiveElement.h"
#include "Ivra.Framework/UI/VisualTreeExtensions.h"
#include "Ivra.UI/Controls/Board/BoardItem.h"
#include "Ivra.UI/Controls/Board/Chrome/CoveredButtons.h"
#include "Ivra.UI/Controls/Board/ContentHost.h"
#include "Ivra.UI/Controls/Board/Geometry/OlderRecords.h"
#include "Ivra.UI/Controls/Board/Input/InputLayer.h"
#include "Ivra.UI/Controls/Board/Internal/Pile.h"
#include "Ivra.UI/Controls/Board/Internal/QuickInternals.h"

namespace Ivra::UI {
namespace {

using Record = Sdk::BoardTransform;

/// An item that is ready within this time never shows its placeholder. As long as others get ready, it waits on.
constexpr Milliseconds patience = 300ms;
/// A board that has drawn nothing for so long is not being used.
constexpr Milliseconds quiet = 2s;
/// One that is in use all the time gives back memory that often.
constexpr Milliseconds upkeepInterval = 30s;

/// Whatever comes and goes takes much memory for a moment, which the allocator would keep for good.
void returnMemory() {
  Safe::Forget(RunInBackground([] { malloc_trim(0); }));
}

}  // namespace

Board::Board(QQuickItem* parent)
    : QQuickItem(parent), _services(Resolve<IBoardServices>()), _settings(_services->Settings()) {
  _following += _services->SettingsChanged.Subscribe([this] { onSettingsChanged(); });
  _following += _frames.FrameNeeded.Subscribe([this] {
    if (window()) window()->update();
  });
  connect(this, &Board::workspacePaddingChanged, this, [this] {
    for (BoardItem* item : _canvas.Items()) item->UpdateChrome();
    UpdatePinButtonsVisibility();
  });
  connect(this, &Board::debugChanged, this, [this] {
    for (BoardItem* item : _canvas.Items()) item->ViewModel().SetShowDebug(_debug);
  });
}

Board::~Board() {
  letSourceGo();
  qDeleteAll(findChildren<BoardItem*>(Qt::FindDirectChildrenOnly));
  qDeleteAll(findChildren<ContentHost*>(Qt::FindDirectChildrenOnly));
}

std::vector<BoardItem*> Board::AllItems() const {
  std::vector<BoardItem*> all;
  for (BoardItem* item : _canvas.Items()) item->AppendFamily(all);
  return all;
}

BoardItem* Board::ItemOf(const IWorkspaceItemInstance& instance) const {
  for (BoardItem* item : AllItems())
    if (&item->Instance() == &instance) return item;
  return nullptr;
}

bool Board::IsEmptyAt(QPointF scenePoint) const {
  return !TopmostAt(*window()->contentItem(), scenePoint, [](const QQuickItem& item) {
    return qobject_cast<const BoardItem*>(&item) || qobject_cast<const BoardInteractiveElement*>(&item);
  });
}

double Board::Scale() const {
  return _home.isEmpty() ? 1 : std::min(_size.width() / _home.width(), _size.height() / _home.height());
}

QRectF Board::GetBounds(double margin) const {
  const QSizeF covered(_leftPadding + _rightPadding + 2 * margin, _topPadding + _bottomPadding + 2 * margin);
  return {{_leftPadding + margin, _topPadding + margin}, (_size - covered).expandedTo({0, 0})};
}

// Its place in the window

void Board::componentComplete() {
  QQuickItem::componentComplete();
  joinWindow(window());
  useSource();
}

void Board::itemChange(ItemChange change, const ItemChangeData& data) {
  QQuickItem::itemChange(change, data);
  if (change == ItemSceneChange) joinWindow(data.window);
}

void Board::joinWindow(QQuickWindow* window) {
  disconnect(_beat);
  disconnect(_focus);
  if (!window) return;
  InputLayer::Install(*window);
  // The Tab key on an item's buttons is a hand, too. Its content may only get back the keyboard that a dialog had.
  _focus = connect(window, &QQuickWindow::activeFocusItemChanged, this, [window] {
    const QQuickItem* focused = window->activeFocusItem();
    const auto* item = FindParent<BoardItem>(focused);
    if (item && !FindParent<ContentHost>(focused)) item->Interaction().KeepAlive();
  });
  _beat = connect(window, &QQuickWindow::afterAnimating, this, [this] {
    _frames.Tick();
    _pile.Update();
    const bool wasSeen = std::exchange(_isSeen, _canvas.isVisible());
    if (_isSeen && !wasSeen) UpdatePinButtonsVisibility();  // Buttons and menus come after the frame with the items.
    _rest.Start(quiet, [this] { tidyUp(); });
    if (!_upkeep.IsRunning()) _upkeep.Start(upkeepInterval, returnMemory);
  });
}

void Board::tidyUp() {
  if (!_pile.childItems().isEmpty()) DropCoveredButtons(_canvas.Items());
  _upkeep.Stop();
  returnMemory();
}

void Board::geometryChange(const QRectF& now, const QRectF& before) {
  QQuickItem::geometryChange(now, before);
  if (now.isEmpty() || now.size() == _size) return;
  std::set<BoardItem*> filling;
  std::ranges::copy_if(_canvas.Items(), std::inserter(filling, filling.end()), &BoardItem::FillsBoard);
  const double scale = Scale();
  const QSizeF previous = std::exchange(_size, now.size());
  if (previous.isEmpty()) return useSource();

  const auto follow = [](double position, double from, double to) { return std::clamp(position * to / from, 0.0, to); };
  std::deque<QScopedValueRollback<bool>> marks;  // It is the display that has changed, and not the project.
  for (BoardItem* item : AllItems()) marks.emplace_back(item->Instance().Data().Modified);
  for (BoardItem* item : std::vector(_canvas.Items())) {
    if (filling.contains(item)) {
      item->FillBoard();
      continue;
    }
    const QPointF center = item->Geometry().Center;
    item->SetPosition(
        {follow(center.x(), previous.width(), _size.width()), follow(center.y(), previous.height(), _size.height())},
        Scale() / scale);
  }
}

void Board::onSettingsChanged() {
  const BoardSettings before = std::exchange(_settings, _services->Settings());
  if (before.EnableItemRotation && !_settings.EnableItemRotation)
    for (BoardItem* item : std::vector(_canvas.Items())) item->CancelRotation();
  if (before.EnableTape != _settings.EnableTape) UpdatePinButtonsVisibility();
  if (before.PresenterPosition != _settings.PresenterPosition)
    for (BoardItem* item : AllItems()) item->Instance().UpdateMenuPosition(_settings.PresenterPosition);
}

// Its source

void Board::SetItemsSource(const BoardSource& source) {
  if (source == _source) return;
  letSourceGo();
  _source = source;
  useSource();
  Q_EMIT itemsSourceChanged();
}

void Board::useSource() {
  if (!_source.Instances || _size.isEmpty() || !isComponentComplete()) return;
  const std::stop_token source = _showing.Restart();
  _followingSource = _source.Instances->CollectionChanged.Subscribe([this, source](const auto& change) {
    Safe::Run("handleCollectionChanged", [&] {
      if (change.Action == CollectionAction::Replace) return;
      for (const Instance& instance : change.OldItems)
        if (BoardItem* item = freeItemOf(instance)) item->Discard();
      if (_source.Instances->IsEmpty()) _home = {};
      Safe::Forget("addItemInstance", addAllAsync(change.NewItems, source));
    });
  });
  const Task<> filling = addAllAsync(_source.Instances->Snapshot(), source);
  Safe::Forget("addItemInstance", filling);
  // A full board shows at once: drawing it again for every few items would take far longer than making them.
  _canvas.setVisible(filling.IsDone());
  filling.WhenDone([this, source] {
    if (!source.stop_requested()) _canvas.setVisible(true);
  });
}

void Board::letSourceGo() {
  _followingSource.Reset();
  _showing.Stop();
  _home = {};
  while (!_canvas.Items().empty()) _canvas.Items().back()->Discard();
  for (ContentHost* content : std::exchange(_contents, {})) content->deleteLater();
}

void Board::findHome(const WorkspaceItemInstances& first) {
  const auto isSound = [](QSizeF home) {
    return home.width() > 100 && home.height() > 100 && home.width() + home.height() < 1e6;
  };
  WorkspaceItemInstances older;
  std::vector<Record> records;
  for (const Instance& instance : first) {
    const auto record = Record::TryDeserialize(instance->Data().GetValue(Record::PositionKey, ""));
    if (record && isSound(record->Home)) {
      _home = record->Home;
    } else if (record) {
      older.push_back(instance);
      records.push_back(*record);
    }
  }
  if (_home.isEmpty()) _home = HomeOf(records, _size);
  if (!isSound(_home)) _home = _size;
  for (size_t i = 0; i < older.size(); ++i) {
    records[i].RelativeWidthToParent = records[i].Width / _home.width();
    records[i].Home = _home;
    older[i]->Data().AddInitialValue(Record::PositionKey, records[i].Serialize());  // Looking at it changes no project.
  }
}

Task<> Board::addAllAsync(WorkspaceItemInstances instances, std::stop_token source) {
  if (_home.isEmpty() && !instances.empty()) findHome(instances);
  // One that was never placed comes to the front, and renumbers the others: they must all be there by then.
  const auto isNew = [](const Instance& each) { return !each->Data().HasValue(Record::PositionKey); };
  Framework::SafeSort(instances, [&](const Instance& a, const Instance& b) { return isNew(a) - isNew(b); });
  TimeSlice slice;
  for (const Instance& instance : instances) {
    if (source.stop_requested()) co_return;
    Safe::Forget("addItemInstance", addAsync(instance, source));
    co_await slice.GiveWayAsync();
  }
}

Task<> Board::addAsync(Instance instance, std::stop_token source) {
  const auto isWanted = [&] {
    return !source.stop_requested() && !instance->InteractionState().IsClosing &&
           _source.Instances->Contains(instance) && !freeItemOf(instance);
  };
  if (!isWanted()) co_return;
  if (instance->State() < ItemInstanceState::Prepared) {
    const Task<> preparing = instance->PrepareAsync();
    for (int before = -1; !preparing.IsDone() && before != _readyItems;) {
      before = _readyItems;
      co_await FailureOf(WithTimeout(preparing, patience, {}));
      if (!isWanted()) co_return;
    }
    if (preparing.IsDone()) ++_readyItems;
  }
  const auto viewModel = ItemInstanceViewModel::Create(instance);
  viewModel->SetShowDebug(_debug);
  BoardItem::Show(*this, viewModel, nullptr);
}

BoardItem* Board::freeItemOf(const Instance& instance) const {
  for (BoardItem* item : _canvas.Items())
    if (&item->Instance() == instance.get()) return item;
  return nullptr;
}

// For its items

ContentHost& Board::ContentOf(const Instance& instance) {
  ContentHost*& content = _contents[instance.get()];
  if (!content)
    content = new ContentHost(*this, instance, [this, key = instance.get()] {
      if (ContentHost* closed = _contents.take(key)) closed->deleteLater();
    });
  return *content;
}

QQmlComponent& Board::Component(const QString& address) {
  return _components.try_emplace(address, qmlEngine(this), QUrl(address)).first->second;
}

void Board::UpdatePinButtonsVisibility() {
  if (std::exchange(_pinButtonsAreDue, true)) return;
  const auto update = [this] {
    _pinButtonsAreDue = false;
    if (!_isSeen) return;
    Attachment::UpdateOffers(AllItems());
    ShowUncoveredButtons(_canvas.Items());
  };
  QMetaObject::invokeMethod(this, update, Qt::QueuedConnection);
}

}  // namespace Ivra::UI
