#include "Ivra.Common/Web/WebEngine.h"

#include <QtGui/private/qopenglcontext_p.h>
#include <unistd.h>
#include <QCoreApplication>

#include "Ivra.Common/Web/LocalSites.h"
#include "Ivra.Platform/Engines.h"

namespace Ivra::Common {

void PrepareWebEngine() {
  if (qt_gl_global_share_context()) return;
  // The engine crashes without a shared OpenGL context. Qt would make one before the first window, at every start.
  auto* context = new QOpenGLContext(QCoreApplication::instance());
  const bool hasOpenGL = context->create();
  qt_gl_set_global_share_context(context);
  QObject::connect(context, &QObject::destroyed, [] { qt_gl_set_global_share_context(nullptr); });
  // The window is older than that context and can't use its textures: pages come as plain pictures.
  const QByteArray drawing = hasOpenGL ? " --ignore-gpu-blocklist --disable-gpu-compositing" : " --disable-gpu";
  const QByteArray sites = " --host-resolver-rules=\"MAP " + LocalSites::Prefix.toLatin1() + '*' +
                           LocalSites::Domain.toLatin1() +
                           " 127.0.0.1:" + QByteArray::number(LocalSites::Instance().Port()) + '"';
  qputenv("QTWEBENGINE_CHROMIUM_FLAGS", qgetenv("QTWEBENGINE_CHROMIUM_FLAGS") + drawing + sites);
  // Root can have no sandbox, and the engine would end the whole program over that.
  if (geteuid() == 0) qputenv("QTWEBENGINE_DISABLE_SANDBOX", "1");
}

const WebEngineModule& GetWebEngine() {
  PrepareWebEngine();
  static const auto& module = *static_cast<const WebEngineModule*>(Platform::LoadEngine("QtWebEngine"));
  return module;
}

}  // namespace Ivra::Common
