#include "Samples.h"

#include <QCoreApplication>
#include <deque>

#include "Ivra.Framework/Core/Ioc.h"
#include "Ivra.Framework/Storage/Disk/Disk.h"
#include "Ivra.Framework/Storage/IvraStoreService.h"
#include "Ivra.UI.SideloadedApp/Plugins.h"
#include "Support/Waiting.h"

namespace Ivra::Testing {

std::vector<QString> KindPlugins() {
  struct Names final : Sdk::IPluginRegisterizer {
    std::vector<QString> Found;

   private:
    void registerPlugin(const QString& id, std::type_index sort, const Describe&) override {
      if (sort == typeid(Sdk::ItemExtensionInfo)) Found.push_back(id);
    }
  };
  Names names;
  const UI::SetupHandler plugins = UI::ProgramPlugins();
  for (const auto& stage : {plugins.BackgroundPlugins, plugins.ShellPlugins, plugins.OtherPlugins})
    for (const UI::PluginAssembly& library : stage) library.Register(names);
  Ioc::Instance().Clear();  // Some libraries have services of their own.
  return names.Found;
}

ResourceService::Kind KindOf(const QString& pluginId) {
  for (const auto& kind : Resolve<ResourceService>()->TypeExtensionsInfos())
    if (kind->Name == pluginId.section('.', -1)) return kind;
  throw ArgumentException("The program has not taken in " + pluginId);
}

std::optional<Sample> FindSample(const ResourceService::Kind& kind) {
  const auto resources = Resolve<ResourceService>();
  const FilePath samples = FilePath(QCoreApplication::applicationDirPath()).Parent().Parent() / "samples";
  std::deque<std::pair<FilePath, std::shared_ptr<Resource>>> waiting;
  for (const Disk::Entry& universe : Disk::List(samples))
    if (universe.IsFolder && !universe.Path.Name().startsWith('_'))
      waiting.emplace_back(universe.Path, WaitFor(resources->CreateResourceAsync(FolderAt(universe.Path))));
  for (; !waiting.empty(); waiting.pop_front()) {
    const auto [universe, folder] = waiting.front();
    WaitFor(resources->EnsureChildrenLoadedAsync(folder));
    for (const auto& child : folder->Children) {
      if (child->ItemExtensionInfo == kind && !child->StandIn)
        return Sample{universe, *child->StoreItem->Path().RelativeTo(universe)};
      if (child->Folder()) waiting.emplace_back(universe, child);
    }
  }
  return std::nullopt;
}

}  // namespace Ivra::Testing
