#include "Ivra.Platform/Clipboard.h"

#include <QClipboard>
#include <QGuiApplication>
#include <QMimeData>

namespace Ivra::Platform {
namespace {

QGuiApplication* guiApplication() { return qobject_cast<QGuiApplication*>(QCoreApplication::instance()); }

}  // namespace

Clipboard::Clipboard() {
  if (!guiApplication()) return;
  connect(QGuiApplication::clipboard(), &QClipboard::dataChanged, this, &Clipboard::changed);
  connect(guiApplication(), &QGuiApplication::applicationStateChanged, this, &Clipboard::changed);
}

const QMimeData* Clipboard::Content() const {
  return guiApplication() ? QGuiApplication::clipboard()->mimeData() : nullptr;
}

void Clipboard::SetContent(std::unique_ptr<QMimeData> content) {
  if (guiApplication()) QGuiApplication::clipboard()->setMimeData(content.release());
}

bool Clipboard::IsOwn() const { return guiApplication() && QGuiApplication::clipboard()->ownsClipboard(); }

void Clipboard::Clear() {
  if (!guiApplication()) return;
  QClipboard& clipboard = *QGuiApplication::clipboard();
  clipboard.setMimeData(new QMimeData);
  if (clipboard.supportsSelection()) clipboard.setMimeData(new QMimeData, QClipboard::Selection);
}

bool Clipboard::IsProgramInForeground() const {
  return guiApplication() && QGuiApplication::applicationState() == Qt::ApplicationActive;
}

}  // namespace Ivra::Platform
