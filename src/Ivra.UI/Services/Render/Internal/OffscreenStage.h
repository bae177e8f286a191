#pragma once
#include <QQmlEngine>
#include <QQuickItem>
#include <QQuickRenderControl>
#include <QQuickWindow>

#include "Ivra.Sdk/Export/IExportHelper.h"

namespace Ivra::UI::Render {

/// A window that is never shown, in which a page gets a view of its own for one picture. It draws on demand, and so
/// whether or not the program's window does. Renders must not overlap.
class OffscreenStage {
 public:
  OffscreenStage();

  /// Without ink and attached items. The item is prepared. Null where its view cannot be made.
  Task<QImage> RenderAsync(InstancePage page, QSize pixels, std::stop_token token);

 private:
  QImage drawFrame(QSize pixels);
  QImage draw(QSize pixels);
  QImage drawInSoftware(QSize pixels);

  QQmlEngine _engine;
  std::unique_ptr<QQuickWindow> _window;
  QQuickRenderControl _control;  // Ends before its window.
  std::unique_ptr<QQuickItem> _root;
};

}  // namespace Ivra::UI::Render
