#include "Ivra.BasePlugin/VideoCapture/VideoDeviceSourceCollectionPlugin.h"

#include "Ivra.BasePlugin/VideoCapture/MediaCaptureDeviceMonitor.h"
#include "Ivra.BasePlugin/VideoCapture/VideoCapturePlugin.h"
#include "Ivra.Framework/Services/Res.h"
#include "Ivra.Sdk/Services/ISessionService.h"

namespace Ivra::BasePlugin {
namespace {

class VideoDeviceSource final : public Sdk::IImportSource {
 public:
  explicit VideoDeviceSource(DeviceInformation device) : _device(std::move(device)) {}

  QString TargetId() const override { return _device.Id; }
  QString ItemTypeName() const override { return "VideoSource"; }
  QString Name() const override { return _device.Name; }
  QString Icon() const override {
    return _device.IsBuiltInDevice() ? VideoCaptureExtension::BuiltInIcon : VideoCaptureExtension::Icon;
  }

  Task<> ImportAsync(std::shared_ptr<ISessionService> session) override {
    session->ShowItem(session->Project()->GetOrCreatePluginItem<VideoCaptureExtension>(_device.Name));
    co_return;
  }

 private:
  DeviceInformation _device;
};

}  // namespace

QString VideoDeviceSourceCollectionPlugin::Icon() const { return VideoCaptureExtension::Icon; }

QString VideoDeviceSourceCollectionPlugin::Name() const { return Res::Get("VideoCapture.ImportTarget.Name"); }

const ObservableCollection<std::shared_ptr<Sdk::IImportSource>>& VideoDeviceSourceCollectionPlugin::Sources() {
  if (_following) return _sources;
  const DeviceList& cameras = Resolve<MediaCaptureDeviceMonitor>()->VideoDevices();
  for (const DeviceInformation& camera : cameras) _sources.Add(std::make_shared<VideoDeviceSource>(camera));
  _following = cameras.CollectionChanged.Subscribe([this](const DeviceList::Change& change) {
    if (change.Action == CollectionAction::Remove) return _sources.RemoveAt(change.OldIndex);
    if (change.Action == CollectionAction::Move) return _sources.Move(change.OldIndex, change.NewIndex);
    _sources.Insert(change.NewIndex, std::make_shared<VideoDeviceSource>(change.NewItems.front()));
  });
  return _sources;
}

}  // namespace Ivra::BasePlugin
