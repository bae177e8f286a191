#include "Ivra.Core.UI/Services/App/Importing.h"

#include <QMimeData>

#include "Ivra.Core.UI/Model/Import/ItemImportedSource.h"
#include "Ivra.Core/Items/EmptyItemExtension.h"
#include "Ivra.Core/Resources/Resource.h"
#include "Ivra.Core/Resources/UnknownFormats.h"
#include "Ivra.Framework/Core/Async/Safe.h"
#include "Ivra.Framework/Core/Web/WebAddress.h"
#include "Ivra.Framework/Imaging/Imaging.h"
#include "Ivra.Framework/Services/INoticeService.h"
#include "Ivra.Framework/Services/Res.h"
#include "Ivra.Framework/Storage/Disk/Disk.h"
#include "Ivra.Framework/Storage/IvraStoreService.h"
#include "Ivra.Framework/Storage/Streams/MemoryStream.h"
#include "Ivra.Framework/Storage/WriteDisk.h"
#include "Ivra.Platform/Clipboard.h"
#include "Ivra.Platform/Storage/DesktopFiles.h"
#include "Ivra.Sdk/Services/IRenderService.h"

namespace Ivra::Core::UI {
namespace {

constexpr Logger logger{"AppService"};

/// Bytes as they are where it has some: asking for the pixels would decode them on this thread.
std::optional<Task<QByteArray>> pictureOf(const QMimeData& package) {
  for (const char* type : {"image/png", "image/jpeg", "image/bmp"})
    if (QByteArray bytes = package.data(type); !bytes.isEmpty()) return TaskFromResult(std::move(bytes));
  if (const auto pixels = package.imageData().value<QImage>(); !pixels.isNull()) return ToPngAsync(pixels);
  return std::nullopt;
}

Task<> renderAsync(std::shared_ptr<IItemInstancePage> page, std::shared_ptr<ByteStream> target) {
  const QImage picture =
      co_await Resolve<IRenderService>()->RenderPageAsync(page, {.ClipToPage = true, .IncludeAttachedItems = true});
  if (picture.isNull()) throw InvalidOperationException("The item has nothing to draw.");
  co_await ToStreamAsync(picture, target, std::nullopt, /*png=*/false);
}

bool isOfKnownKind(const Item& item) { return item.TypeId() != UnknownItemKind()->Id; }

/// The camera's own file, which nobody needs any more. Where the import has failed, it is the only one.
Task<> deleteOnceImportedAsync(std::shared_ptr<Item> item, std::shared_ptr<IIvraFile> file) {
  co_await item->EnsureLoadedAsync();
  if (item->State() == Core::ItemState::Error) co_return;
  if (const auto copy = item->Resource()->File()->DiskPath())  // A cut of the power would take both.
    co_await WriteDisk({*copy}, [copy] { Disk::Flush(*copy); });
  co_await file->DeleteAsync();
}

constexpr auto nothingForBoard = "AppService.NothingForBoard", clipboardNoAnswer = "AppService.ClipboardNoAnswer";

/// From a program that hangs comes nothing either, but only after seconds. `begun` is when the package was first asked.
void tellOfNothing(Milliseconds begun) {
  const bool isSilent = Clock::Current().Elapsed() - begun >= 2s;
  TellNotice(Res::Get(isSilent ? clipboardNoAnswer : nothingForBoard));
}

}  // namespace

std::shared_ptr<Item> Importing::show(std::shared_ptr<Item> item, ShownFrom from, JsonObject data) const {
  if (item && isOfKnownKind(*item)) _board.ShowItem(item, from, std::move(data));
  return item;
}

void Importing::ImportStoreItem(const std::shared_ptr<IIvraStoreItem>& item, bool move, ShownFrom from) const {
  if (!item->AsFile()) throw ArgumentException("Cannot import folder");
  show(imported().CreateFileImportItem(item->AsFile(), move), from);
}

void Importing::fanOut(const std::vector<std::shared_ptr<IIvraFile>>& files, QStringList leftOut,
                       std::optional<QPointF> middle) const {
  const bool isOneAlone = files.size() + leftOut.size() == 1;
  Item::List items;
  QStringList unknown;
  for (const auto& file : files)
    if (auto item = imported().CreateFileImportItem(file); isOfKnownKind(*item))
      items.push_back(std::move(item));
    else
      unknown << file->Name();
  for (size_t i = 0; i < items.size(); ++i) show(items[i], ItemInstanceShowSource::InFan(i, items.size(), middle));

  leftOut += unknown;
  if (leftOut.isEmpty()) return;
  const QString formats = ExplainUnknownFormats(unknown);
  if (isOneAlone && !formats.isEmpty()) return TellNotice(formats);
  const QString names = Res::FormatWithEnumeration(leftOut, "AppService.LeftOutSeveral", "AppService.LeftOut");
  TellNotice(QString(names + ' ' + formats).trimmed());
}

void Importing::ImportStream(std::shared_ptr<ByteStream> stream, const QString& name, ShownFrom from,
                             const QUrl& origin) const {
  const auto download = origin.isEmpty() ? nullptr : ImportFileUrl(origin, name);  // Its metadata names the address.
  show(imported().CreateImportItem(name, StreamItemLoader(std::move(stream)),
                                   download ? &download->Metadata() : nullptr),
       from);
}

void Importing::ImportCameraCaptureFile(const std::shared_ptr<IIvraFile>& file) const {
  Safe::Forget("deleteOnceImportedAsync",
               deleteOnceImportedAsync(show(imported().CreateCameraCaptureItem(file)), file));
}

void Importing::ImportGraphicsCaptureItem(const Platform::GraphicsCaptureItem& capture) const {
  show(imported().CreateGraphicsCaptureImportItem(capture));
}

std::shared_ptr<Item> Importing::ImportFileUrl(const QUrl& url, const QString& name, std::optional<qint64> size,
                                               std::optional<Sdk::DownloadGuard> guard) const {
  return imported().GetOrCreateUriFileImportItem(url, name, size, guard);
}

std::shared_ptr<Item> Importing::ImportUrl(const QUrl& url, ShownFrom from) const {
  return show(imported().GetOrCreateUriImportItem(url), from);
}

// What is pasted or dropped.

Task<> Importing::ImportClipboardAsync() const {
  return ImportDataPackageAsync(Resolve<Platform::Clipboard>()->Content());
}

Task<> Importing::ImportDataPackageAsync(const QMimeData* package, std::optional<QPointF> droppedAt) const {
  if (const auto notices = TryResolve<INoticeService>())
    for (const char* const told : {nothingForBoard, clipboardNoAnswer})
      notices->TakeBack(Res::Get(told));  // It spoke of the last package.
  const Milliseconds begun = Clock::Current().Elapsed();
  // Where the program behind the clipboard hangs, each further question would take seconds.
  if (!package || package->formats().isEmpty()) co_return tellOfNothing(begun);
  const QList<QUrl> urls = package->urls();
  QList<QUrl> files;
  std::ranges::copy_if(urls, std::back_inserter(files), &Platform::IsFileAddress);
  if (!files.isEmpty()) co_return co_await importFilesAsync(std::move(files), droppedAt);

  const ShownFrom from = ItemInstanceShowSource::InFan(0, 1, droppedAt);
  if (const auto picture = pictureOf(*package)) co_return co_await importPictureAsync(*picture, from);
  const QUrl typed(CompleteAddress(package->text().trimmed()), QUrl::StrictMode);
  if (!importIfWebAddress(urls.isEmpty() ? typed : urls.first(), from)) tellOfNothing(begun);
}

Task<> Importing::importFilesAsync(QList<QUrl> addresses, std::optional<QPointF> middle) const {
  const auto life = _life.shared_from_this();
  const std::shared_ptr<Project> project = life->RequireProject();
  std::vector<std::shared_ptr<IIvraFile>> files;
  QStringList leftOut;
  for (const QUrl& address : addresses) {
    const FilePath path = co_await RunInBackground([address] { return Platform::FindFile(address); });
    if (const auto item = co_await AskForItemAsync(path); item && item->AsFile())
      files.push_back(item->AsFile());
    else
      leftOut << FilePath(address.path()).Name();
  }
  if (life->CurrentProject() != project) throw OperationCanceledException();
  fanOut(files, std::move(leftOut), middle);
}

Task<> Importing::importPictureAsync(Task<QByteArray> encoded, ShownFrom from) const {
  const auto life = _life.shared_from_this();
  const std::shared_ptr<Project> project = life->RequireProject();
  const auto bytes = std::make_shared<MemoryStream>(co_await encoded);
  if (life->CurrentProject() != project) throw OperationCanceledException();
  show(imported().CreateBitmapImportItem(bytes), from);
}

std::shared_ptr<Item> Importing::importIfWebAddress(const QUrl& address, ShownFrom from) const {
  return address.isValid() && IsWebAddress(address) ? show(imported().CreateUriImportItem(address), from) : nullptr;
}

// Captures.

void Importing::ImportCapture(const std::shared_ptr<IIvraFile>& file, const QString& baseName, ShownFrom from,
                              JsonObject data) const {
  show(_life.RequireProject()->Captures().CreateFileCaptureItem(file, baseName), from, std::move(data));
}

void Importing::Capture(const BoardItems::Shown& shown, ShownFrom from) const {
  logger.Info("Capturing item instance " + WorkspaceItemInstance::From(shown)->ToString());
  const auto render = std::bind_front(renderAsync, shown->CurrentPage());
  show(_life.RequireProject()->Captures().CreateItemViewCaptureItem(render, shown->Item()->Name()), from);
}

void Importing::RemoveImportedItem(const std::shared_ptr<Item>& item) const { imported().RemoveItem(item); }

}  // namespace Ivra::Core::UI
