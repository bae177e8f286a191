#include "Ivra.Common/Web/WebEngine.h"

#include <QtGui/private/qopenglcontext_p.h>
#include <unistd.h>
#include <QCoreApplication>

namespace Ivra::Common {

void PrepareWebEngine() {
  if (qt_gl_global_share_context()) return;
  // The engine crashes without a shared OpenGL context. Qt would make one before the first window, at every start.
  auto* context = new QOpenGLContext(QCoreApplication::instance());
  context->create();
  qt_gl_set_global_share_context(context);
  QObject::connect(context, &QObject::destroyed, [] { qt_gl_set_global_share_context(nullptr); });
  // The window is older than that context and can't use its textures: pages come as plain pictures.
  qputenv("QTWEBENGINE_CHROMIUM_FLAGS", qgetenv("QTWEBENGINE_CHROMIUM_FLAGS") + " --disable-gpu");
  // Root can have no sandbox, and the engine would end the whole program over that.
  if (geteuid() == 0) qputenv("QTWEBENGINE_DISABLE_SANDBOX", "1");
}

}  // namespace Ivra::Common
