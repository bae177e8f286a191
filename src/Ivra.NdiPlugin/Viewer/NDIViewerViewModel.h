#pragma once
#include "Ivra.Common/UI/ItemViewModelBase.h"
#include "Ivra.Framework/UI/Controls/Pictures/FrameStream.h"
#include "Ivra.NdiPlugin/Runtime/NDIRenderer.h"

namespace Ivra::NdiPlugin {

class NDIViewerViewModel : public Ivra::Common::ItemViewModelBase {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("")
  Q_PROPERTY(Ivra::Framework::UI::FrameStream* frames READ Frames CONSTANT)
  IVRA_READONLY_PROPERTY(QString, Title, title)
  IVRA_READONLY_PROPERTY(bool, DisplayTitle, displayTitle)
  /// Why there will be no picture.
  IVRA_READONLY_PROPERTY(QString, ErrorMessage, errorMessage)

 public:
  FrameStream* Frames() { return &_frames; }

  Q_INVOKABLE void AttachOverlay(QQuickItem* overlay);

 private:
  void OnInitialize() override;
  void OnCleanup() override { _renderer.reset(); }
  void connectTo(const QString& source);
  void show(const QImage& frame, double ratio);

  FrameStream _frames;
  std::optional<NDIRenderer> _renderer;
  double _ratio = 0;
};

}  // namespace Ivra::NdiPlugin
