/*
 * Connects the Miracast receiver to the host, as a kind of item and as a source to import from.
 * Both rely on the shared MiracastService: the collection initializes it and offers its one source
 * only if that succeeded. Importing merely asks the service to show the item that waits for a
 * transmitter.
 */
#include "Ivra.BasePlugin/Miracast/MiracastPlugin.h"

#include "Ivra.BasePlugin/Miracast/MiracastViewModel.h"
#include "Ivra.Core/Items/Item.h"
#include "Ivra.Framework/Core/Text/Glyphs.h"
#include "Ivra.Framework/Services/Res.h"

namespace Ivra::BasePlugin {
namespace {

class MiracastSource final : public Sdk::IImportSource {
 public:
  QString TargetId() const override { return MiracastExtension::Name; }
  QString Icon() const override { return Glyphs::ReceiveScreen; }
  QString Name() const override { return Res::Get("Miracast.SourceName"); }

  // There is nothing to wait for, and the service has its own session service, so the argument is
  // not needed.
  Task<> ImportAsync(std::shared_ptr<ISessionService>) override {
    Resolve<MiracastService>()->ShowOpenSession();
    co_return;
  }
};

}  // namespace

void MiracastPlugin::Initialize(Sdk::ItemExtensionInfo& kind) {
  kind.ItemTypeName = MiracastExtension::Name;
  kind.Icon = MiracastExtension::Icon;
  kind.Preview = "qrc:/Ivra/BasePlugin/Assets/img/VideoCapturePreview.svg";
  kind.SetExtension<MiracastExtension, MiracastViewModel>("qrc:/Ivra/BasePlugin/Miracast/MiracastView.qml");
}

void MiracastExtension::Setup(Core::Item& item) {
  item.SetName(Name);
  item.CanCapture = true;
  item.CanDuplicate = false;
  item.CanBelongToSelection = false;
  item.NoHistory = true;
  item.InitialAspectRatio = 16.0 / 9;
}

void MiracastSourceCollectionPlugin::Initialize(Info&) {
  const auto service = Resolve<MiracastService>();
  service->Initialize();
  // IsAvailable looks only at this list, so without a working receiver the whole collection
  // reports itself as unavailable.
  if (service->IsInitialized()) _sources.Add(std::make_shared<MiracastSource>());
}

QString MiracastSourceCollectionPlugin::Name() const { return Res::Get("Miracast.SourceCollectionName"); }

}  // namespace Ivra::BasePlugin
