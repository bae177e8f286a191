#include "Ivra.NdiPlugin/Viewer/NDIViewerViewModel.h"

#include "Ivra.Core/Items/Item.h"
#include "Ivra.Framework/Core/Ioc.h"
#include "Ivra.Framework/Services/Res.h"
#include "Ivra.NdiPlugin/Viewer/NDIViewerPlugin.h"

namespace Ivra::NdiPlugin {

void NDIViewerViewModel::OnInitialize() {
  const auto viewer = Instance().Item()->Extension<NDIViewerExtension>();
  SetTitle(Instance().Metadata().GetValue("name", viewer->Source.SourceName()));
  SetDisplayTitle(!viewer->HideName);
  try {
    if (!viewer->Source.IsUsable()) throw Exception(Res::Get("Ndi.Viewer.NoSource"));
    if (!Instance().RenderOnly()) connectTo(viewer->Source.Name);
  } catch (const Exception& failure) {
    ClassLogger().Error("Failed to initialize viewer", std::current_exception());
    SetErrorMessage(failure.what());
  }
}

void NDIViewerViewModel::AttachOverlay(QQuickItem* overlay) {
  Instance().SetVisualBehavior(overlay, VisualBehavior::Default | VisualBehavior::HideWhenInactive);
}

void NDIViewerViewModel::connectTo(const QString& source) {
  static int receivers = 0;
  _renderer.emplace(*Resolve<NdiRuntime>(), *Resolve<Platform::ILiveMedia>(), source,
                    Format("{0}|{1}|{2}", source, Instance().Id(), receivers++));
  Listening +=
      _renderer->VideoFrameReceived.Subscribe([this](const QImage& frame, double ratio) { show(frame, ratio); });
}

void NDIViewerViewModel::show(const QImage& frame, double ratio) {
  _frames.Show(frame);
  if (std::exchange(_ratio, ratio) == ratio || ratio == Instance().AspectRatio()) return;
  ClassLogger().Info(Format("Set new ratio. From {0} - To {1}", Instance().Item()->InitialAspectRatio, ratio));
  Instance().SetAspectRatio(ratio);
}

}  // namespace Ivra::NdiPlugin
