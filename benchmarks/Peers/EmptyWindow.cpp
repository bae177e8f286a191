// An empty window of Qt Quick Controls, as large as ours. It says when its first frame is on the screen.
#include <QGuiApplication>
#include <QQmlApplicationEngine>
#include <QQuickWindow>

int main(int argc, char** argv) {
  const QGuiApplication application(argc, argv);
  QQmlApplicationEngine engine;
  engine.loadData(
      "import QtQuick; import QtQuick.Controls;"
      "ApplicationWindow { width: Screen.desktopAvailableWidth; height: Screen.desktopAvailableHeight; visible: true "
      "}");
  const auto* window = qobject_cast<QQuickWindow*>(engine.rootObjects().value(0));
  if (!window) return EXIT_FAILURE;
  QObject::connect(window, &QQuickWindow::frameSwapped, window, [] { qInfo("on the screen"); });
  return QGuiApplication::exec();
}
