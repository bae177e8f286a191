#pragma once
#include "Ivra.BasePlugin/Image/ImagePlugin.h"
#include "Ivra.Core.UI/Services/Settings/SettingsService.h"
#include "Ivra.Framework/Imaging/Imaging.h"
#include "Ivra.UI/Pages/Start/StartPageViewModel.h"
#include "Support/App/PresentedProject.h"

namespace Ivra::UI {

/// A universe with the pictures "Harbour" and "Tower".
class ProjectPageTest : public testing::Test {
 protected:
  ProjectPageTest() {
    _app.Project.Register<BasePlugin::ImagePlugin>();
    _app.Project.Write("Harbour.png", picture(Qt::darkCyan));
    _app.Project.Write("Tower.png", picture(Qt::darkYellow));
  }

  static QByteArray picture(QColor color) {
    QImage image(160, 100, QImage::Format_RGB32);
    image.fill(color);
    return Testing::WaitFor(ToPngAsync(image));
  }
  /// The content of "kova.workspace".
  static void setWorkspaceSettings(const QString& json) {
    MetadataContainer layer;
    layer.SetJsonObject(R"({"kova": {"workspace": )" + json + "}}");
    Resolve<SettingsService>()->SetCurrentSource(&layer);
  }

  /// With a picture on its board, and so with something to save.
  void openAndChange() {
    _app.Open();
    _app.Show("Harbour.png");
  }
  /// Its centre, once dialogs have come and the bar has moved.
  QPointF atRest(const QString& name) {
    QPointF place;
    Testing::WaitUntil([&] {
      Testing::WaitFor(_app.Shell().NextFrameAsync());
      return std::exchange(place, _app.CentreOf(name)) == _app.CentreOf(name);
    });
    return place;
  }
  void tap(const QString& name) {
    _app.Tap(atRest(name));
    Testing::Settle();
  }
  AppService& service() { return _app.Project.App(); }
  bool hasLogged(const QString& text) { return !_app.Log().filter(text).isEmpty(); }

  Testing::PresentedProject _app;
};

}  // namespace Ivra::UI
