#include "Ivra.Framework/UI/Lists/RowFocus.h"

#include <private/qquickitemview_p.h>
#include <private/qquickwindow_p.h>

#include <map>
#include <ranges>

namespace Ivra::Framework::UI {
namespace {

constexpr double glimpse = 24;  // Of the next row: more than lies between two.

/// Qt's Tab key goes by the order in which items were made.
void putRowsInOrder(const QQuickItemView& view) {
  std::multimap<std::pair<double, double>, QQuickItem*> ordered;
  for (QQuickItem* row : view.contentItem()->childItems()) ordered.emplace(std::pair(row->y(), row->x()), row);
  const QQuickItem* last = nullptr;
  for (QQuickItem* row : ordered | std::views::values) {
    if (last) row->stackAfter(last);
    last = row;
  }
}

/// The nearest position at which a view of that length shows the whole part, and a bit around it.
double nearest(double position, double length, double start, double extent) {
  if (extent > length) return position;
  return std::min(start - glimpse, std::max(position, start + extent + glimpse - length));
}

void show(const QRectF& place, QQuickFlickable& view, bool isHorizontal) {
  if (isHorizontal) {
    const double first = view.originX() - view.leftMargin();
    const double last = view.originX() + view.contentWidth() + view.rightMargin() - view.width();
    view.setContentX(std::max(first, std::min(last, nearest(view.contentX(), view.width(), place.x(), place.width()))));
  } else {
    const double first = view.originY() - view.topMargin();
    const double last = view.originY() + view.contentHeight() + view.bottomMargin() - view.height();
    view.setContentY(
        std::max(first, std::min(last, nearest(view.contentY(), view.height(), place.y(), place.height()))));
  }
}

}  // namespace

bool RowFocus::IsByTab(QQuickWindow& window) {
  const Qt::FocusReason reason = QQuickWindowPrivate::get(&window)->deliveryAgentPrivate()->lastFocusReason;
  return reason == Qt::TabFocusReason || reason == Qt::BacktabFocusReason;
}

void RowFocus::Follow(QQuickItem* list, QQuickItem* focused, bool isHorizontal) {
  if (!focused) return;
  focused->installEventFilter(this);  // Not the window: its own filters would lose their order, even during an event.
  if (!IsByTab(*focused->window())) return;
  auto& view = *qobject_cast<QQuickFlickable*>(list);
  const QQuickItem& rows = *view.contentItem();
  const QQuickItem* part = focused;
  while (part && part->parentItem() != &rows) part = part->parentItem();
  if (!part || view.isDragging()) return;                   // Somebody else's finger has it.
  QQuickWindowPrivate::get(list->window())->polishItems();  // New rows have yet to find their heights.
  if (isHorizontal ? part->width() > view.width() : part->height() > view.height()) part = focused;
  show(part->mapRectToItem(&rows, {{}, part->size()}), view, isHorizontal);
}

void RowFocus::ShowCaret(QQuickItem* editor) {
  QQuickWindowPrivate::get(editor->window())->polishItems();  // The editor may just have grown.
  const QRectF caret = editor->property("cursorRectangle").toRectF();
  for (QQuickItem* around = editor; around; around = around->parentItem()) {
    auto* const view = qobject_cast<QQuickFlickable*>(around);
    if (view && !view->isDragging()) show(editor->mapRectToItem(view->contentItem(), caret), *view, false);
  }
}

bool RowFocus::eventFilter(QObject* watched, QEvent* event) {
  const int key = event->type() == QEvent::KeyPress ? static_cast<QKeyEvent*>(event)->key() : 0;
  if (key != Qt::Key_Tab && key != Qt::Key_Backtab) return false;
  const auto* const focused = static_cast<QQuickItem*>(watched);
  Q_EMIT leaving();
  if (!focused->window()) return true;                         // That has taken the row away.
  QQuickWindowPrivate::get(focused->window())->polishItems();  // An answer may have brought new rows.
  for (const QQuickItem* item = focused; item; item = item->parentItem())
    if (const auto* const view = qobject_cast<const QQuickItemView*>(item)) putRowsInOrder(*view);
  return false;
}

}  // namespace Ivra::Framework::UI
