#pragma once
#include <QtQml/qqmlregistration.h>
#include <QQuickPaintedItem>

#include "Ivra.Framework/Core/Async/LatestRun.h"
#include "Ivra.Framework/Core/Async/Task.h"
#include "Ivra.Framework/Imaging/PictureSource.h"

namespace Ivra::UI {

/// Repeats a picture at its own size, from the top left corner.
class TiledBackground : public QQuickPaintedItem {
  Q_OBJECT
  QML_ELEMENT
  /// One that is empty or cannot be read leaves the tile as it was.
  Q_PROPERTY(Ivra::Framework::PictureSource backgroundFile READ BackgroundFile WRITE SetBackgroundFile NOTIFY
                 backgroundFileChanged)

 public:
  explicit TiledBackground(QQuickItem* parent = nullptr);

  PictureSource BackgroundFile() const { return _file; }
  void SetBackgroundFile(const PictureSource& file);

  void paint(QPainter* painter) override;

 Q_SIGNALS:
  void backgroundFileChanged();

 private:
  Task<> readTileAsync(std::stop_token run);

  PictureSource _file;
  QImage _tile;
  LatestRun _reading;
};

}  // namespace Ivra::UI
