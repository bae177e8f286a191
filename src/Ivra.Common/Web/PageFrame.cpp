#include "Ivra.Common/Web/PageFrame.h"

#include <private/qquickitem_p.h>
#include <QLineF>
#include <QQuickWindow>
#include <QScopedValueRollback>

#include "Ivra.Framework/Core/Async/TaskExtensions.h"

namespace Ivra::Common {
namespace {

constexpr auto LongestDrawing = 5s;
constexpr auto SharpFor = LongestDrawing + 4s;  // Longer than an export takes from here to its picture.
constexpr double LargestEnlargement = 4;
constexpr double SmallestZoom = 0.25, LargestZoom = 5;  // The engine's.
constexpr double MostPixels = 16e6;                     // More would slow everybody down.
constexpr double LongestTap = 15;                       // As the engine has it: beyond, it scrolls.

double sceneScaleOf(const QQuickItem& item) {
  const QTransform toScene = item.itemTransform(nullptr, nullptr);
  return std::hypot(toScene.m11(), toScene.m12());
}

}  // namespace

PageFrame::PageFrame(QQuickItem* parent) : QQuickItem(parent) {
  connect(this, &PageFrame::pageWidthChanged, this, &PageFrame::layPage);
  connect(this, &PageFrame::isPageStillChanged, this, &PageFrame::layPage);
}

void PageFrame::SetPage(QQuickItem* page) {
  if (_page == page) return;
  if (_page) _page->disconnect(this);
  _page = page;
  if (page) connect(page, &QQuickItem::childrenChanged, this, &PageFrame::watchParts);
  watchParts();
  layPage();
  Q_EMIT pageChanged();
}

void PageFrame::geometryChange(const QRectF& next, const QRectF& last) {
  QQuickItem::geometryChange(next, last);
  if (next.size() != last.size()) polish();  // Width and height come one after the other.
}

void PageFrame::layPage() {
  if (!_page || size().isEmpty()) return;
  const double pageWidth = _pageWidth > 0 ? _pageWidth : width();
  const double fit = width() / pageWidth;
  const double pageHeight = height() / fit;
  const double sharpest = std::min(fit * _enlargement, std::sqrt(MostPixels / (pageWidth * pageHeight)));
  const double wanted = _isPageStill ? std::clamp(sharpest, SmallestZoom, LargestZoom) : 1;
  const QSizeF pixels(std::round(pageWidth * wanted), std::round(pageHeight * wanted));
  const double zoom = std::clamp(pixels.width() / pageWidth, SmallestZoom, LargestZoom);
  // In this order, and the size at once: the engine passes on a zoom without waiting, and a size only once the page has
  // taken the last one. The page would see another width between them.
  _page->setProperty("zoomFactor", zoom);
  _page->setSize(pixels);
  _page->setScale(fit / zoom);
}

/// The engine draws in items of its own, which come and go as the page moves between sites.
void PageFrame::watchParts() {
  if (!_page) return;
  for (QQuickItem* part : _page->childItems()) {
    part->removeEventFilter(this);
    part->installEventFilter(this);
  }
}

bool PageFrame::eventFilter(QObject* part, QEvent* event) {
  switch (event->type()) {
    case QEvent::Wheel:
      if (_takesWheel) return false;
      event->ignore();
      return true;
    case QEvent::TouchCancel:
      _fingers.clear();
      _isDragged = false;
      return false;
    case QEvent::KeyPress:
    case QEvent::InputMethod:
      _lastUse = Clock::Current().Elapsed();
      return false;
    case QEvent::TouchBegin:
    case QEvent::TouchUpdate:
    case QEvent::TouchEnd:
    case QEvent::MouseButtonPress: {
      const auto& pointer = static_cast<QPointerEvent&>(*event);
      if (event->type() != QEvent::MouseButtonPress && isRepeated(pointer)) {
        event->accept();
        return true;
      }
      for (const QEventPoint& point : pointer.points()) {
        if (point.state() != QEventPoint::Pressed) continue;
        _lastTouch = point.scenePosition();
        _unusedTouch = _lastUse = Clock::Current().Elapsed();
        Q_EMIT touched();
      }
      return event->type() != QEvent::MouseButtonPress &&
             touchPart(static_cast<QQuickItem&>(*part), static_cast<QTouchEvent&>(*event));
    }
    default:
      return false;
  }
}

/// Qt Quick delivers a press twice while another finger is down, here or elsewhere, and the page would think of two.
bool PageFrame::isRepeated(const QPointerEvent& event) {
  bool hasNews = false;
  for (const QEventPoint& point : event.points()) {
    const std::pair finger(event.pointingDevice(), point.id());
    if (point.state() == QEventPoint::Pressed) {
      hasNews = hasNews || !_fingers.contains(finger);
      _fingers.insert(finger);
    } else if (point.state() != QEventPoint::Stationary) {
      hasNews = true;
      if (point.state() == QEventPoint::Released) _fingers.remove(finger);
    }
  }
  return !hasNews;
}

/// The engine takes the keyboard as soon as a finger goes down. It may only scroll, and what a colleague is typing
/// elsewhere would go on in this page. So the page gets the keyboard with a tap, just before it feels that.
bool PageFrame::touchPart(QQuickItem& part, QTouchEvent& touch) {
  for (const QEventPoint& point : touch.points())
    _isDragged |= QLineF(point.globalPressPosition(), point.globalPosition()).length() > LongestTap;
  if (touch.type() == QEvent::TouchEnd && !std::exchange(_isDragged, false)) {
    _lastTap = Clock::Current().Elapsed();
    if (!isTypedElsewhere()) part.forceActiveFocus();
  }
  if (touch.type() != QEvent::TouchBegin) return false;
  part.setFocus(true);  // Within the page, where somebody may have taken it. Without a parent, asking for it crashes.
  const QScopedValueRollback<QQuickItem*> alone(QQuickItemPrivate::get(&part)->parentItem, nullptr);
  QObject& receiver = part;
  receiver.event(&touch);  // Without a parent, it asks nobody for the keyboard.
  return true;
}

/// Then a tap on a mere button leaves the keyboard there. For a field, the page asks for it.
bool PageFrame::isTypedElsewhere() const {
  const QQuickItem* const typedOn = window()->activeFocusItem();
  return typedOn && !isAncestorOf(typedOn) && typedOn->inputMethodQuery(Qt::ImEnabled).toBool();
}

bool PageFrame::WasTouched() const {
  return _unusedTouch && Clock::Current().Elapsed() - *_unusedTouch < TouchCountsFor;
}

bool PageFrame::WasUsed(Milliseconds within) const {
  return _lastUse && Clock::Current().Elapsed() - *_lastUse < within;
}

bool PageFrame::TakeTouch(Milliseconds countsFor) {
  const std::optional<Milliseconds> touch = std::exchange(_unusedTouch, std::nullopt);
  return touch && Clock::Current().Elapsed() - *touch < countsFor;
}

void PageFrame::setEnlargement(double enlargement) {
  if (_enlargement == enlargement) return;
  _enlargement = enlargement;
  layPage();
}

Task<> PageFrame::SharpenAsync() {
  if (!_page) co_return;
  setEnlargement(std::clamp(sceneScaleOf(*this), 1.0, LargestEnlargement));
  _relaxing.Start(SharpFor, [this] { setEnlargement(1); });
  const TaskSource<> drawing;
  _drawing = drawing;
  Q_EMIT framesWanted();
  // A page that hangs, or that the window does not draw, is shown as it is.
  const auto alarm = Clock::Current().After(LongestDrawing, [drawing] { drawing.SetResult(); });
  co_await FailureOf(drawing.GetTask());
}

void PageFrame::OnFramesDrawn() {
  if (const auto drawing = std::exchange(_drawing, std::nullopt)) drawing->SetResult();
}

}  // namespace Ivra::Common
