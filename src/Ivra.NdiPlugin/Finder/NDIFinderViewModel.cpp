#include "Ivra.NdiPlugin/Finder/NDIFinderViewModel.h"

#include "Ivra.Core/Items/Item.h"
#include "Ivra.Framework/Core/Ioc.h"
#include "Ivra.NdiPlugin/Viewer/NDIViewerPlugin.h"

namespace Ivra::NdiPlugin {

void NDIFinderViewModel::OnInitialize() {
  SetName(Instance().Item()->Name());
  const MetadataContainer& settings = Instance().Metadata();
  try {
    _finder.emplace(*Resolve<NdiRuntime>(),
                    FindOptions{.ShowLocalSources = settings.GetValue("ndi.showLocalSources", true),
                                .Groups = settings.TryGetValue<QStringList>("ndi.groups"),
                                .ExtraIps = settings.TryGetValue<QStringList>("ndi.extraIps")});
    Listening += _finder->Sources().CollectionChanged.Subscribe(
        [this](const CollectionChange<Source>& change) { onSourceFound(change.NewItems.front()); });
  } catch (const Exception& failure) {
    ClassLogger().Error("Failed to initialize finder", std::current_exception());
    SetErrorMessage(failure.what());
  }
}

RelayCommand* NDIFinderViewModel::ShowCommand() {
  return GetCheckCommand<QQuickItem*>("NDI.Finder.Show", [this](QQuickItem* tile) {
    Session()->ShowItem(_viewers.at(tile->property("index").toUInt()), ShowSourceOf(tile));
  });
}

void NDIFinderViewModel::onSourceFound(const Source& source) {
  const auto project = Instance().Project();
  if (!project) return;
  const MetadataContainer& settings = Instance().Metadata();
  const MetadataContainer forViewer(JsonObject{
      {"name", source.Name},
      {"tallyIndicatorOnPreview", settings.GetValue("ndi.previewTallyIndicator", false)},
      {"tallyIndicatorOnProgram", settings.GetValue("ndi.programTallyIndicator", true)},
  });
  _viewers.push_back(Instance().GetOrCreatePluginItem<NDIViewerExtension>(source.Name, &forViewer));

  constexpr int tileWidth = 150;
  const int columns = static_cast<int>(std::ceil(std::sqrt(_viewers.size()) * 1.15));
  SetMaxWidth(std::max(600, columns * tileWidth) + 10);
  SetSources(Sources() + QVariantList{QVariantMap{{"name", source.SourceName()}, {"subname", source.HostName()}}});

  QStringList names;
  for (const Source& known : _finder->Sources()) names.append(known.Name);
  project->Data().ChangeValue("ndi.sources", names);
}

}  // namespace Ivra::NdiPlugin
