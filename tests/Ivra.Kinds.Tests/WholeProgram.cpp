#include "WholeProgram.h"

#include "Ivra.Core/Items/Item.h"
#include "Ivra.Core/Resources/Resource.h"
#include "Ivra.Framework/Storage/Zip/ZipWriter.h"
#include "Ivra.Framework/UI/VisualTreeExtensions.h"
#include "Ivra.Sdk/Universes/IOneDriveTutorialService.h"
#include "Ivra.UI.SideloadedApp/Plugins.h"

namespace Ivra::Testing {

void WholeProgram::Start() {
  const JsonObject workspace{{"enableItemRotation", true},
                             {"disableBackgroundItemsPreparation", true}};  // Documents would start LibreOffice.
  Org.WriteSettings({{"kova", JsonObject{{"workspace", workspace}}}});
  Org.Install();
  Media = FakeLiveMedia::Install();
  App.emplace(AppOptions{.Plugins = UI::ProgramPlugins(), .Size = {1920, 1080}});
  QObject::connect(&App->Window(), &QQuickWindow::frameSwapped, &App->Window(), [this] { ++_frames; });
}

void WholeProgram::AwaitStillness() {
  WaitUntil([this] {
    const int before = _frames;
    WaitFor(Delay(300ms));
    return _frames == before;
  });
}

QPointF WholeProgram::CentreOfTile(QQuickItem& root, const QString& name) {
  std::optional<QPointF> centre;
  const auto find = [&] {
    for (const QQuickItem* item : FindChildrenImplementing<QQuickItem>(&root)) {
      const QPointF place = item->mapToItem(&root, item->boundingRect().center());
      // Lists also make the tiles next to those that are in view.
      if (item->isVisible() && item->property("accessibleName") == name && root.contains(place))
        centre = root.mapToScene(place);
    }
    return centre.has_value();
  };
  WaitUntil([&] {
    for (QQuickItem* list : FindChildrenImplementing<QQuickItem>(&root))
      for (int i = 0; list->objectName() == "tiles" && i < list->property("count").toInt() && !find(); ++i)
        QMetaObject::invokeMethod(list, "positionViewAtIndex", Q_ARG(int, i), Q_ARG(int, 1));
    return centre.has_value();
  });
  Settle();
  find();
  return *centre;
}

QStringList WholeProgram::TextsOn(QQuickItem& root) {
  QStringList texts;
  for (const QQuickItem* item : FindChildrenImplementing<QQuickItem>(&root))
    if (const QString text = item->property("text").toString(); item->isVisible() && !text.isEmpty()) texts << text;
  return texts;
}

QStringList WholeProgram::FilesBelow(const FilePath& folder) {
  QStringList files;
  for (const Disk::Entry& entry : Disk::ListDeep(folder))
    files << QString("%1 %2 %3").arg(entry.Path.ToString()).arg(entry.Size).arg(entry.ModifiedMs);
  return files;
}

bool WholeProgram::Damage(const FilePath& content) {
  std::vector<Disk::Entry> entries{*Disk::Stat(content)};
  if (entries[0].IsFolder) entries = Disk::ListDeep(content);
  bool hasContent = false;
  for (const Disk::Entry& entry : entries) {
    if (entry.IsFolder) continue;
    Disk::WriteSafely(entry.Path, QByteArray(1000, '<'));
    hasContent |= !entry.Path.Name().startsWith("_meta.") && !entry.Path.Name().startsWith("_preview.");
  }
  return hasContent;
}

FilePath WholeProgram::Pack(const FilePath& content) {
  constexpr auto stored = CompressionLevel::NoCompression;  // It is read in place.
  ZipWriter zip;
  const bool isFolder = Disk::Stat(content)->IsFolder;
  if (!isFolder) zip.CreateEntryFromFile(content, "Packed/" + content.Name(), stored);
  if (isFolder)
    for (const Disk::Entry& entry : Disk::ListDeep(content))
      if (!entry.IsFolder) zip.CreateEntryFromFile(entry.Path, *entry.Path.RelativeTo(content.Parent()), stored);
  const QString extension = isFolder ? content.Extension().mid(1) : QString();
  const FilePath package = content.Parent() / ("Packed.kv" + (extension.isEmpty() ? "folder" : extension));
  zip.Save(package);
  return package;
}

std::shared_ptr<Core::Item> WholeProgram::ItemIn(const FilePath& package, bool isOneFile) const {
  for (const auto& item : App->Project->UniverseRootItem()->AllContentItems()) {
    const auto& resource = item->Resource();
    if (!resource || !resource->StandIn || resource->StandIn->Path() != package) continue;
    return isOneFile ? item->Content()[0] : item;
  }
  throw InvalidOperationException("The universe doesn't show " + package.ToString());
}

std::shared_ptr<IUniverseInfo> WholeProgram::SignInAndFind(const QString& universe) const {
  WaitFor(Resolve<Sdk::IOneDriveTutorialService>()->TutorialUIAsync());
  for (const auto& source : Resolve<UniverseService>()->Sources().Snapshot())
    if (std::dynamic_pointer_cast<ICloudUniverseSource>(source)) return WaitFor(source->GetUniverseAsync(universe));
  throw InvalidOperationException("Signing in has brought no source.");
}

}  // namespace Ivra::Testing
