#include "Ivra.NdiPlugin/Import/NDIImportSourceCollectionPlugin.h"

#include "Ivra.Framework/Core/Async/Safe.h"
#include "Ivra.Framework/Core/Ioc.h"
#include "Ivra.Framework/Services/Res.h"
#include "Ivra.NdiPlugin/Viewer/NDIViewerPlugin.h"
#include "Ivra.Sdk/Services/ISessionService.h"

namespace Ivra::NdiPlugin {
namespace {

class NDIImportSource final : public Sdk::IImportSource {
 public:
  explicit NDIImportSource(Source source) : _source(std::move(source)) {}

  QString TargetId() const override { return "NDISource"; }
  QString ItemTypeName() const override { return "NDI"; }
  QString Icon() const override { return NDIViewerExtension::Icon; }
  QString Name() const override { return "NDI " + _source.Name; }

  Task<> ImportAsync(std::shared_ptr<ISessionService> session) override {
    session->ShowItem(session->Project()->GetOrCreatePluginItem<NDIViewerExtension>(_source.Name));
    co_return;
  }

 private:
  Source _source;
};

}  // namespace

QString NDIImportSourceCollectionPlugin::Icon() const { return NDIViewerExtension::Icon; }

QString NDIImportSourceCollectionPlugin::Name() const { return Res::Get("Ndi.ImportSource.Name"); }

bool NDIImportSourceCollectionPlugin::IsAvailable() const { return Resolve<NdiRuntime>()->IsUsable(); }

const ObservableCollection<std::shared_ptr<Sdk::IImportSource>>& NDIImportSourceCollectionPlugin::Sources() {
  if (_finder || !IsAvailable()) return _sources;
  Safe::Run("Ndi Finder start failed", [this] {
    _finder.emplace(*Resolve<NdiRuntime>(), FindOptions());
    _following = _finder->Sources().CollectionChanged.Subscribe([this](const CollectionChange<Source>& change) {
      _sources.Add(std::make_shared<NDIImportSource>(change.NewItems.front()));
    });
  });
  return _sources;
}

}  // namespace Ivra::NdiPlugin
