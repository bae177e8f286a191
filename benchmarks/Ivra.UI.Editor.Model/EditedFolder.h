/*
 * Gives the editor benchmarks two ways into a folder of test files: as a universe opened for
 * editing, and as a source that is just read. Both first make sure that the item kinds they need
 * are registered, and both return when loading is complete. The kinds live in the global container
 * and are shared by all benchmarks of the program.
 */
#pragma once
#include "Ivra.Core.UI/Storage/Universes/UniverseInfo.h"
#include "Ivra.Core.UI/Storage/Universes/UniverseSource.h"
#include "Ivra.Core/Resources/ResourceService.h"
#include "Ivra.Core/Sources/ItemUniverseSource.h"
#include "Ivra.Framework/Core/Ioc.h"
#include "Ivra.UI.Editor.Model/Items/ItemEditor.h"
#include "Ivra.UI.Editor.Model/UniverseEditor.h"
#include "Support/Promise.h"
#include "Support/TempFolder.h"
#include "Support/Waiting.h"

namespace Ivra::Benchmarking {

using Testing::TempFolder, UI::Editor::ItemEditor, UI::Editor::UniverseEditor;

/// Films, and folders whose files are numbered.
inline void RegisterKinds() {
  // Makes further calls harmless: the kinds are registered once, however many benchmarks open a
  // folder.
  if (Ioc::Instance().IsRegistered<Core::ResourceService>()) return;
  Ioc::Instance().Register<Core::ResourceService>();
  for (const bool isFolder : {true, false}) {
    const auto kind = std::make_shared<Sdk::ItemExtensionInfo>();
    kind->Id = isFolder ? Sdk::CoreItemExtensionInfos::Folder : "Film";
    // Folders number their children, films don't. This is what makes reordering the files in a
    // folder a matter of renaming them.
    kind->NumbersChildren = isFolder;
    kind->SetExtension<Sdk::IItemExtension>();
    if (!isFolder) kind->AddIdentifier(ResourceStoreType::File, {"mp4"});
    Resolve<Core::ResourceService>()->RegisterItemExtension(kind);
  }
}

// The folder of files has to outlive the editor. The benchmarks wait for the editor's
// CleanupAsync() before they let go of both.
inline std::shared_ptr<UniverseEditor> Edit(const TempFolder& files, const QString& universe) {
  RegisterKinds();
  const auto source = MakeShared<LocalUniverseSource>(nullptr, files.Folder(), UniverseOrigin::Local,
                                                      UniverseSourceNames{.Name = "Source"});
  const auto editor = MakeShared<UniverseEditor>(MakeShared<UniverseInfo>(source, files.Folder(universe)));
  WaitFor(editor->EnsureRootLoadedAsync());
  return editor;
}

/// As a project does.
inline std::shared_ptr<Core::ItemUniverseSource> Read(const TempFolder& files, const QString& folder) {
  RegisterKinds();
  const auto source = std::make_shared<Core::ItemUniverseSource>("Show", files.Folder(folder));
  WaitFor(source->EnsureInitializedAsync());
  return source;
}

}  // namespace Ivra::Benchmarking
