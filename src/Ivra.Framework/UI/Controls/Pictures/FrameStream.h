#pragma once
#include <QtQml/qqmlregistration.h>
#include <QImage>

#include "Ivra.Framework/Core/Event.h"
#include "Ivra.Framework/Core/Ownership.h"

namespace Ivra::Framework::UI {

/// Brings the frames of a film or a camera to every `ImageEx` that has it as its `source`; a view that is made later
/// starts with the newest. No property may carry frames: QML keeps each that it has seen, whole, until it next collects
/// its garbage, and that can be a thousand frames later.
class FrameStream : public QObject {
  Q_OBJECT
  QML_ANONYMOUS

 public:
  FrameStream() { KeepCppOwnership(this); }

  /// Null before the first.
  const QImage& Newest() const { return _newest; }
  /// A null image leaves the views empty.
  void Show(const QImage& frame) {
    _newest = frame;
    NewestChanged.Raise();
  }

  Event<> NewestChanged;

 private:
  QImage _newest;
};

}  // namespace Ivra::Framework::UI

namespace Ivra {
using Framework::UI::FrameStream;
}
