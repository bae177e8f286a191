#pragma once
#include <QtQml/qqmlregistration.h>
#include <QElapsedTimer>
#include <QPropertyAnimation>
#include <QQuickItem>
#include <list>

#include "Ivra.Framework/Core/Async/LatestRun.h"
#include "Ivra.Framework/Core/Async/Task.h"
#include "Ivra.Framework/Core/Clock.h"
#include "Ivra.Ink/Drawing/InkPicture.h"
#include "Ivra.Ink/Strokes/InkStrokeContainer.h"

namespace Ivra::Common {

class InkLayer;

/// A stroke that is not in its page's container yet.
struct LiveStroke {
  Ink::InkDrawingAttributes Attributes;
  std::vector<Ink::InkPoint> Points;
};

/// Shows a page's strokes, and above them those that are being drawn. Each frame costs what has changed in it.
///
/// The finished strokes are kept as pixels. A new one is laid on top; where one is erased, the pool draws that spot
/// again. A pinch only scales the pixels, and the pool sharpens them once it rests.
class InkCanvas : public QQuickItem {
  Q_OBJECT
  QML_ANONYMOUS

 public:
  explicit InkCanvas(QQuickItem* parent = nullptr);

  /// The previous strokes vanish at once. Null shows none.
  void SetStrokes(std::shared_ptr<Ink::InkStrokeContainer> strokes, bool fadesIn);
  /// The markup of the shape within which ink shows.
  void SetMask(const QString& markup);

  /// The next frame shows the stroke up to this point.
  void Extend(const std::shared_ptr<LiveStroke>& stroke, Ink::InkPoint point);
  void Drop(const std::shared_ptr<LiveStroke>& stroke);
  void DropAll();

  /// Ends when all strokes are drawn, at the size that the canvas now has in its scene.
  Task<> DrawAsync();

 private:
  void updatePolish() override;
  void geometryChange(const QRectF& geometry, const QRectF& previous) override;
  void itemChange(ItemChange change, const ItemChangeData& data) override;

  void keepFadeInTime();
  bool hasInk() const { return !_live.empty() || (_strokes && !_strokes->IsEmpty()); }
  QRectF page() const;
  QRectF visiblePart() const;
  double density() const;
  bool isStraight() const;
  double wantedScale() const;
  bool isSharpAt(double scale) const;
  /// Lays the ink's pixels onto those of the screen, so that an item between two pixels doesn't blur it.
  void alignPixels();
  void watchViewport();
  void dropViewport();
  void ensureViewport();

  void onStrokeAdded(const Ink::InkStroke& stroke);
  void markStale(const QRectF& units);
  void drawLive();
  void startDrawing();
  Task<> drawStaleAsync(std::stop_token run);

  std::shared_ptr<Ink::InkStrokeContainer> _strokes;
  Subscriptions _following;
  QString _mask;

  std::optional<Ink::InkViewport> _viewport;  // Chosen when there is ink to draw.
  double _lastWantedScale = 0;
  Timer _rest;
  QMetaObject::Connection _frames;

  InkLayer* _finishedLayer;
  QPropertyAnimation _fade;
  QElapsedTimer _sinceFadeBegan;
  std::vector<QRectF> _stale;
  std::vector<Ink::InkStroke> _addedWhileDrawing;
  Task<> _drawing = Framework::CompletedTask();
  LatestRun _latest;

  InkLayer* _liveLayer;
  std::list<std::shared_ptr<LiveStroke>> _live;
  std::map<const LiveStroke*, QRectF> _staleLive;  // Apart for each pen: two may be far from each other.
};

}  // namespace Ivra::Common

namespace Ivra {
using Common::InkCanvas, Common::LiveStroke;
}
