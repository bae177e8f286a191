/*
 * Finds the picture files that a model names. `FolderOf` climbs from an item through its parents
 * to get the nearest folder and the outermost one allowed, and `LoadTextureFileAsync` walks a name
 * step by step from the first without leaving the second.
 */
#include "Ivra.HelixPlugin3D/Obj3D/Readers/TextureHelper.h"

#include "Ivra.Core/Resources/Resource.h"
#include "Ivra.Framework/Services/Res.h"

namespace Ivra::HelixPlugin3D {
namespace {

bool isAbsolute(const QString& path) {
  const bool hasDrive = path.size() > 1 && path[0].isLetter() && path[1] == ':';
  return hasDrive || path.startsWith('/') || path.startsWith('\\');
}

}  // namespace

ModelFolder FolderOf(const Item& item) {
  ModelFolder result;
  for (auto each = item.shared_from_this(); each && each->Resource(); each = each->Parent()) {
    const auto folder = each->Resource()->Folder();
    // The first folder met stays `Folder`, while `Root` moves outwards with each further one.
    if (folder && !result.Folder) result.Folder = folder;
    if (folder) result.Root = folder;
    if (folder && each->Resource()->StandIn) break;  // A package's root.
  }
  return result;
}

Task<std::shared_ptr<IIvraFile>> TextureHelper::LoadTextureFileAsync(QString name, ModelFolder folder) {
  QStringList names = SplitPath(name.trimmed());
  names.removeAll(".");
  if (names.isEmpty() || !folder.Folder) co_return nullptr;
  // Only the last name is left, so the file is sought directly in the model's folder.
  if (isAbsolute(name.trimmed())) names = {names.last()};

  std::shared_ptr<IIvraFolder> place = folder.Folder;
  const QString last = names.takeLast();
  for (const QString& step : names) {
    // Checked at each step: "../a/../../b.png" may climb, descend and climb again.
    if (step == ".." && place->Path() == folder.Root->Path()) co_return nullptr;
    const auto next =
        step == ".." ? co_await place->GetParentFolderAsync() : co_await place->TryGetWrittenItemAsync(step);
    // A file in the middle of a path is no folder, so the search ends with null.
    place = next ? next->AsFolder() : nullptr;
    if (!place) co_return nullptr;
  }
  if (last == "..") co_return nullptr;
  const std::shared_ptr<IIvraStoreItem> found = co_await place->TryGetWrittenItemAsync(last);
  if (found && !found->AsFile()) throw InvalidDataException(Res::Format("3D.File.FolderAsPicture", last));
  co_return found ? found->AsFile() : nullptr;
}

}  // namespace Ivra::HelixPlugin3D
