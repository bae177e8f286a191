#include "Ivra.WebVisualizerPlugin/Package/WebExportPackager.h"

#include <QUuid>

#include "Ivra.Core/Items/ItemExtensions.h"
#include "Ivra.Core/Resources/Resource.h"
#include "Ivra.Framework/Core/Async/TaskExtensions.h"
#include "Ivra.Framework/Core/Ioc.h"
#include "Ivra.Framework/Core/Json/JsonText.h"
#include "Ivra.Framework/Core/Logger.h"
#include "Ivra.Framework/Core/Text/Format.h"
#include "Ivra.Framework/Imaging/Imaging.h"
#include "Ivra.Framework/Services/IUIService.h"
#include "Ivra.Framework/Storage/Disk/Disk.h"
#include "Ivra.Framework/Storage/Disk/OpenFile.h"
#include "Ivra.Framework/Storage/IIvraCloudItem.h"
#include "Ivra.Framework/Storage/IvraStoreService.h"
#include "Ivra.Framework/Storage/ReadDisk.h"
#include "Ivra.Framework/Storage/Tools.h"
#include "Ivra.Framework/Storage/Zip/ZipWriter.h"
#include "Ivra.Platform/Storage/ApplicationData.h"
#include "Ivra.Platform/Transfers/TransferJournal.h"
#include "Ivra.Sdk/Export/InstanceExportException.h"
#include "Ivra.Sdk/Project/IWorkspaceItemInstance.h"
#include "Ivra.WebVisualizerPlugin/Service/WebVisualizerExceptions.h"

namespace Ivra::WebVisualizerPlugin {
namespace {

constexpr Logger logger{"WebExportPackager"};
constexpr auto Package = "export.zip";
constexpr auto Preview = "_thumb.jpg";

FilePath workingFolders() { return ApplicationData::TemporaryFolder() / "webExport"; }

void removeLeftovers() {
  if (!Disk::Exists(workingFolders())) return;
  const auto unsent = Platform::TransferJournal(Platform::TransferJournal::UploadGroup).Read();
  for (const Disk::Entry& folder : Disk::List(workingFolders()))
    if (std::ranges::none_of(unsent, [&](const auto& upload) { return upload.File.IsInside(folder.Path); }))
      Disk::Delete(folder.Path);
}

void writeNew(const FilePath& file, const QByteArray& contents) {
  Disk::WriteNew(file, [&](Disk::OpenFile& open) { open.Append(contents); });
}

bool canExport(const std::shared_ptr<IItemInstance>& instance) { return instance->Item()->CanExport(); }

/// Of the project, or else of the application. Null where neither has one.
Task<std::shared_ptr<IIvraFile>> backgroundOfAsync(std::shared_ptr<IProject> project) {
  if (const auto shown = project->BackgroundItemInstance())
    if (const auto provider = shown->Instance()->Item()->Extension<Sdk::IBackgroundImageProvider>())
      if (const auto picture = co_await provider->GetBackgroundImageSourceAsync()) co_return picture;
  for (const auto& resource : project->BackgroundResources())
    if (resource->Type == ResourceType::Metadata)
      if (const auto file = resource->File()) co_return file;
  if (const auto source = project->SourceBackground())
    if (const auto file = source->File()) co_return file;
  logger.Info("Background export: no image backround resource found in current project, using app background.");
  co_return Resolve<IUIService>()->AppBackground();
}

/// The viewer expects paths inside the package as they are on the machines for which it was made.
QString pathOf(const QString& folder, const QString& name) { return '\\' + folder + '\\' + name; }

QHash<QString, QString> pathsOf(const QString& folder, const auto& files) {
  QHash<QString, QString> paths;
  for (const auto& file : files) paths.insert(file.InstanceId, pathOf(folder, file.Name));
  return paths;
}

/// Whoever follows a link signs in as themselves. A page's address is also its id, and stands in what its item stores.
Json withoutSignIns(Json json) {
  if (JsonArray* const entries = json.AsArray())
    for (Json& entry : *entries) entry = withoutSignIns(entry);
  if (JsonObject* const object = json.AsObject())
    for (const QString& name : object->Names()) object->Set(name, withoutSignIns((*object)[name]));
  const QString* const text = json.AsString();
  const QUrl address(text && text->startsWith("http", Qt::CaseInsensitive) ? *text : QString());
  return address.userInfo().isEmpty() ? json : address.toString(QUrl::RemoveUserInfo | QUrl::FullyEncoded);
}

}  // namespace

WebExportPackager::WebExportPackager(std::shared_ptr<IExportContext> context, WebVisualizerConfig config)
    : _context(std::move(context)),
      _config(std::move(config)),
      _folder(workingFolders() / QUuid::createUuid().toString(QUuid::Id128)) {}

Task<> WebExportPackager::RemoveLeftoversAsync() {
  if (const auto failure = co_await FailureOf(RunInBackground(removeLeftovers)))
    logger.Error("Failed to delete temp web export data", failure);
}

Task<> WebExportPackager::PrepareAsync(UIProgress progress) {
  const std::exception_ptr failure = co_await FailureOf(prepareAsync(std::move(progress)));
  if (!failure) co_return;
  if (IsCancellation(failure)) std::rethrow_exception(failure);
  logger.Error("Error during web export package preparation", failure);
  if (Framework::Is<Sdk::InstanceExportException>(failure)) std::rethrow_exception(failure);
  throw PackagePreparationErrorException(failure);
}

Task<> WebExportPackager::prepareAsync(UIProgress progress) {
  ItemInstances instances = _context->Info()->ItemInstances;
  std::erase_if(instances, std::not_fn(canExport));
  logger.Info(Format("Prepare {0} instances", instances.size()));
  co_await RunInBackground([folder = _folder] {
    Disk::CreateFolder(folder / "thumbnails");
    Disk::CreateFolder(folder / "instances");
  });
  co_await exportBackgroundAsync();
  co_await exportWorkspacePreviewAsync();
  for (const auto& instance : instances) co_await Sdk::BlameAsync(instance, generateThumbnailsAsync(instance));
  co_await exportInstancesAsync(std::move(instances), std::move(progress));
}

Task<> WebExportPackager::exportBackgroundAsync() {
  const std::shared_ptr<IIvraFile> source = co_await backgroundOfAsync(_context->Info()->Project);
  if (!source) co_return;
  _measuredFiles.push_back(source);
  const auto cloud = std::dynamic_pointer_cast<Framework::IIvraCloudFile>(source);
  if (cloud && !_config.DisableAuthenticatedDownload && cloud->CanProvideAuthenticatedDownloadUri()) {
    _background = "background.url";
    const QUrl address = co_await cloud->GetAuthenticatedDownloadUriAsync();
    co_await RunInBackground([file = _folder / *_background, text = address.toEncoded()] { writeNew(file, text); });
  } else {
    _background = "background" + ExtensionOf(source->Name());
    co_await source->CopyAsync(FolderAt(_folder), *_background, NameCollisionOption::ReplaceExisting);
  }
}

Task<> WebExportPackager::exportWorkspacePreviewAsync() {
  if (!_context->Info()->IncludeWorkspaceCapture) co_return;  // It shows also what isn't shared.
  const QImage capture = _context->Info()->WorkspaceCapture;
  if (capture.isNull()) {
    logger.Warn("Failed to get current workspace rendering, ignore thumb.");
    co_return;
  }
  co_await RunInBackground([capture, file = _folder / Preview, width = _config.WorkspaceRenderWidth] {
    writeNew(file, EncodeJpeg(capture, width));
  });
  _hasPreview = true;
  _measuredFiles.push_back(FileAt(_folder / Preview));
}

/// Of the instance, and of all that is attached to it. One that was chosen itself may also lie on another.
Task<> WebExportPackager::generateThumbnailsAsync(std::shared_ptr<IItemInstance> instance) {
  throwIfCancelled();
  if (_drawn.contains(instance->Id())) co_return;
  _drawn.insert(instance->Id());
  const auto helper = _context->ExportHelper();
  if (const QImage picture = co_await helper->RenderPageAsync(instance); !picture.isNull()) {
    const bool png = helper->GetExportExtension(instance).compare("png", Qt::CaseInsensitive) == 0;
    // The id comes from a project's file, which may be a stranger's.
    const QString wanted = Framework::Tools::GetSafeFilename(instance->Id()) + (png ? ".png" : ".jpg");
    const QString name = co_await RunInBackground([picture, png, folder = _folder / "thumbnails", wanted] {
      const FilePath file = Disk::UniquePath(folder.Child(wanted), /*isFolder=*/false);
      writeNew(file, png ? EncodePng(picture) : EncodeJpeg(picture));
      return file.Name();
    });
    _thumbnails.push_back({instance->Id(), name});
  }
  for (const auto& page : instance->Pages())
    for (const auto& attached : page->Instances())
      if (canExport(attached)) co_await generateThumbnailsAsync(attached);
}

Task<> WebExportPackager::exportInstancesAsync(ItemInstances instances, UIProgress progress) {
  const auto helper = _context->ExportHelper();
  ItemInstances files;
  for (const auto& instance : instances) {
    const Item& item = *instance->Item();
    if (shouldExportAsFile(*instance))
      files.push_back(instance);
    else if (const auto online = OnlineFileOf(item, _config); online && !Core::HasPublicWebUrl(item))
      _measuredFiles.push_back(online);
  }
  const int total = static_cast<int>(files.size()), online = static_cast<int>(instances.size()) - total;
  logger.Info(Format("Create embedded files for {0} instance(s).", total) +
              (online == 0 ? QString() : Format("{0} instance(s) have a web uri", online)));

  const auto folder = FolderAt(_folder / "instances");
  int done = 0;
  const auto report = [&] {
    if (total == 0) return;
    const QString documents =
        Res::FormatWithCount(total, "ExportTarget.WebShare.Document.Many", "ExportTarget.WebShare.Document.One",
                             "ExportTarget.WebShare.Document.None");
    progress->Report(Res::Get("ExportTarget.WebShare.Prepare"), static_cast<double>(done) / total,
                     Format("{0}/{1}", done, documents));
  };
  report();
  for (const auto& instance : files) {
    throwIfCancelled();
    const QString name = Framework::Tools::GetSafeFilename(helper->GetExportFilename(instance));
    const auto file = co_await folder->CreateFileAsync(name, CreationCollisionOption::GenerateUniqueName);
    co_await Sdk::BlameAsync(instance, helper->ExportInstanceToFileAsync(instance, file));
    _instanceFiles.push_back({instance->Id(), file->Name()});
    _measuredFiles.push_back(file);
    ++done;
    report();
  }
}

/// The viewer gets the others where they are already.
bool WebExportPackager::shouldExportAsFile(const IItemInstance& instance) const {
  if (instance.HasAnnotation() || instance.HasAttachedItems()) return true;
  const bool isPublic = Core::HasPublicWebUrl(*instance.Item()) && PublicAddressOf(instance);
  return !isPublic && !OnlineFileOf(*instance.Item(), _config);
}

Task<qint64> WebExportPackager::GetExportFilesSizeAsync() const {
  qint64 sum = 0;
  for (const auto& file : _measuredFiles) {
    if (const std::optional<FilePath> path = file->DiskPath())  // The object may remember the empty file.
      sum += co_await ReadDisk(*path, [path = *path] { return Disk::Stat(path).value_or(Disk::Entry()).Size; });
    else
      sum += (co_await file->GetBasicPropertiesAsync()).Size;
  }
  co_return sum;
}

Task<FilePath> WebExportPackager::GeneratePackageAsync(SharingInfo sharing, UIProgress progress) {
  throwIfCancelled();
  logger.Info("Create export project state data");
  ExportProjectStateData state = co_await CreateExportProjectStateDataAsync(_context, _config, std::move(sharing));
  throwIfCancelled();
  logger.Info(Format("Create web export package {0} with {1} thumbnails, {2} instances", (_folder / Package).ToString(),
                     _thumbnails.size(), _instanceFiles.size()));
  if (_background) state.BackgroundPath = '\\' + *_background;
  const auto pack = [state = std::move(state), thumbnails = _thumbnails, files = _instanceFiles, folder = _folder,
                     background = _background, hasPreview = _hasPreview, progress,
                     token = _context->CancellationToken()]() mutable {
    const auto thumbnailPaths = pathsOf("thumbnails", thumbnails), sourcePaths = pathsOf("instances", files);
    ForEachInstance(state.Instances, [&](ExportItemInstanceData& instance) {
      if (const auto path = thumbnailPaths.constFind(*instance.Id); path != thumbnailPaths.cend())
        instance.ThumbnailUrl = *path;
      if (const auto path = sourcePaths.constFind(*instance.Id); path != sourcePaths.cend()) instance.SourceUrl = *path;
    });

    ZipWriter zip;
    const auto add = [&](const QString& name) {
      zip.CreateEntryFromFile(folder / name, name, CompressionLevel::Fastest);
    };
    for (const PackedFile& file : thumbnails) add("thumbnails/" + file.Name);
    for (const PackedFile& file : files) add("instances/" + file.Name);
    if (background) add(*background);
    zip.CreateEntryFromBytes(
        PrintJson(withoutSignIns(ToJson(state, {.Omit = JsonOmit::Defaults})), JsonFormat::Indented),
        "exportState.json", CompressionLevel::Fastest);
    zip.CreateEntryFromBytes({}, "meta.json", CompressionLevel::Fastest);
    if (hasPreview) add(Preview);
    zip.Save(folder / Package, token, [&](double done) { progress->Report({}, done); });

    for (const Disk::Entry& entry : Disk::List(folder))
      if (entry.Path.Name() != Package) Disk::Delete(entry.Path);
    return folder / Package;
  };
  co_return co_await RunInBackground(pack);
}

Task<> WebExportPackager::CleanupBackupFilesAsync() const {
  const auto remove = [folder = _folder] { Disk::Delete(folder); };
  if (const auto failure = co_await FailureOf(RunInBackground(remove)))
    logger.Error("Failed to delete temp web export data", failure);
}

}  // namespace Ivra::WebVisualizerPlugin
