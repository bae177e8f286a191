#pragma once
#include "Ivra.Common/UI/ItemViewModelBase.h"
#include "Ivra.Framework/Imaging/PictureSource.h"
#include "Ivra.NdiPlugin/Runtime/NDIRenderer.h"

namespace Ivra::NdiPlugin {

class NDIViewerViewModel : public Ivra::Common::ItemViewModelBase {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("")
  IVRA_READONLY_PROPERTY(Ivra::Framework::PictureSource, Frame, frame)
  IVRA_READONLY_PROPERTY(QString, Title, title)
  IVRA_READONLY_PROPERTY(bool, DisplayTitle, displayTitle)
  /// Why there will be no picture.
  IVRA_READONLY_PROPERTY(QString, ErrorMessage, errorMessage)

 public:
  Q_INVOKABLE void AttachOverlay(QQuickItem* overlay);

 private:
  void OnInitialize() override;
  void OnCleanup() override { _renderer.reset(); }
  void connectTo(const QString& source);
  void show(const QImage& frame, double ratio);

  std::optional<NDIRenderer> _renderer;
  double _ratio = 0;
};

}  // namespace Ivra::NdiPlugin
