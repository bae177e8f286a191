#include "Ivra.UI/Controls/Board/Annotation/EarlyInk.h"

namespace Ivra::UI {

EarlyInk& EarlyInk::Of(QQuickWindow& window) {
  auto* const ink = window.findChild<EarlyInk*>({}, Qt::FindDirectChildrenOnly);
  return ink ? *ink : *new EarlyInk(window);
}

EarlyInk::EarlyInk(QQuickWindow& window) : QObject(&window), _pen(window.winId()) {
  const auto onFrameBegun = [this] {
    const std::scoped_lock lock(_mutex);
    _isFrameComing = true;
    _lines.clear();
  };
  const auto onFrameShown = [this] {
    const std::scoped_lock lock(_mutex);
    _isFrameComing = false;
    _pen.Draw(_lines);
  };
  connect(&window, &QQuickWindow::afterSynchronizing, this, onFrameBegun, Qt::DirectConnection);
  connect(&window, &QQuickWindow::frameSwapped, this, onFrameShown, Qt::DirectConnection);
}

void EarlyInk::Draw(const Line& line) {
  const std::scoped_lock lock(_mutex);
  if (_isFrameComing)
    _lines.push_back(line);
  else
    _pen.Draw({&line, 1});
}

}  // namespace Ivra::UI
