#pragma once
#include <QtQml/qqmlregistration.h>
#include <QPointer>
#include <QQuickItem>
#include <QSet>

#include "Ivra.Framework/Core/Async/TaskSource.h"
#include "Ivra.Framework/Core/Clock.h"
#include "Ivra.Framework/UI/Controls/Board/IDrawnForSize.h"

namespace Ivra::Common {

/// Holds a `WebPage` in a board item, and gives it as many pixels as it covers, while the page itself always has the
/// same width. It says which input the page gets, remembers the last touch on it, and lets exports wait until the page
/// is drawn in full sharpness.
class PageFrame : public QQuickItem, public IDrawnForSize {
  Q_OBJECT
  QML_ELEMENT
  Q_PROPERTY(QQuickItem* page READ Page WRITE SetPage NOTIFY pageChanged)
  /// The board reads it: all fingers stay with the page, and none moves the item.
  Q_PROPERTY(bool keepsTouch MEMBER _keepsTouch NOTIFY keepsTouchChanged)
  /// Otherwise the wheel zooms the item.
  Q_PROPERTY(bool takesWheel MEMBER _takesWheel NOTIFY takesWheelChanged)
  /// In the page's own pixels; 0 for as wide as this.
  Q_PROPERTY(double pageWidth MEMBER _pageWidth NOTIFY pageWidthChanged)
  /// While it loads, the page isn't zoomed: the engine gives a new page its zoom late, and the page would take another
  /// width for its own.
  Q_PROPERTY(bool isPageStill MEMBER _isPageStill NOTIFY isPageStillChanged)

 public:
  explicit PageFrame(QQuickItem* parent = nullptr);

  QQuickItem* Page() const { return _page; }
  void SetPage(QQuickItem* page);

  Task<> SharpenAsync() override;
  /// The answer to `framesWanted`, once the page has drawn anew.
  Q_INVOKABLE void OnFramesDrawn();

  static constexpr Milliseconds TouchCountsFor = 3s;
  /// Whether somebody has touched the page just now. Each touch counts for one answer.
  bool TakeTouch(Milliseconds countsFor = TouchCountsFor);
  /// The same, without taking it.
  bool WasTouched() const;
  /// Whether somebody has touched the page or typed on it in that time.
  bool WasUsed(Milliseconds within) const;
  /// Where the page was touched last, in the window. Null before.
  std::optional<QPointF> LastTouch() const { return _lastTouch; }
  /// When a finger tapped the page last, on the clock; below 0 before.
  Milliseconds LastTap() const { return _lastTap; }

 Q_SIGNALS:
  void pageChanged();
  void keepsTouchChanged();
  void takesWheelChanged();
  void pageWidthChanged();
  void isPageStillChanged();
  /// An export wants the page to draw itself, and to hear when it has.
  void framesWanted();
  void touched();

 private:
  void geometryChange(const QRectF& next, const QRectF& last) override;
  void updatePolish() override { layPage(); }
  void layPage();
  bool eventFilter(QObject* part, QEvent* event) override;
  void watchParts();
  bool isRepeated(const QPointerEvent& event);
  bool touchPart(QQuickItem& part, QTouchEvent& touch);
  bool isTypedElsewhere() const;
  void setEnlargement(double enlargement);

  QPointer<QQuickItem> _page;
  bool _keepsTouch = false;
  bool _takesWheel = false;
  double _pageWidth = 0;
  bool _isPageStill = false;
  double _enlargement = 1;  // How many times as many pixels as usual an export wants the page to have.
  Timer _relaxing;
  std::optional<TaskSource<>> _drawing;
  QSet<std::pair<const QPointingDevice*, int>> _fingers;
  bool _isDragged = false;  // Since its first finger went down.
  std::optional<QPointF> _lastTouch;
  std::optional<Milliseconds> _unusedTouch, _lastUse;
  Milliseconds _lastTap{-1};
};

}  // namespace Ivra::Common
