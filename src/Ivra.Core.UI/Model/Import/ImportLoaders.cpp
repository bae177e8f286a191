#include "Ivra.Core.UI/Model/Import/ImportLoaders.h"

#include <QStandardPaths>

#include "Ivra.Core.UI/Model/Import/DownloadBrokenException.h"
#include "Ivra.Core.UI/Model/Import/PrivateNetworks.h"
#include "Ivra.Framework/Core/Async/Safe.h"
#include "Ivra.Framework/Core/Web/HttpClientService.h"
#include "Ivra.Framework/Core/Web/HttpReply.h"
#include "Ivra.Framework/Core/Web/WebAddress.h"
#include "Ivra.Framework/Imaging/Imaging.h"
#include "Ivra.Framework/Services/Res.h"
#include "Ivra.Framework/Storage/Disk/Disk.h"
#include "Ivra.Framework/Storage/Disk/FreeSpace.h"
#include "Ivra.Framework/Storage/IvraStoreService.h"
#include "Ivra.Framework/Storage/ReadDisk.h"
#include "Ivra.Framework/Storage/WriteDisk.h"

namespace Ivra::Core::UI {
namespace {

using File = std::shared_ptr<IIvraFile>;
using Stream = std::shared_ptr<ByteStream>;

constexpr qint64 BufferSize = 81920;
constexpr qint64 RoomToSave = 1'000'000'000;
constexpr qint64 SizeBetweenLooks = 16 << 20;  // At the disk's free space.
constexpr Milliseconds ReadTimeOut = 60s;
constexpr Milliseconds FirstFrameTimeOut = 2s;

/// For the log. What follows the "?" of an address may be its key.
QString withoutSecrets(const QUrl& uri) {
  return uri.adjusted(QUrl::RemoveQuery | QUrl::RemoveFragment).toDisplayString();
}

// Files.

/// Lets `put` make the file of what lies at `from`, under a free name. Another import may take that name meanwhile.
Task<File> putOnDiskAsync(FilePath from, ImportTarget target, std::function<void(const FilePath&)> put) {
  const FilePath wanted = target.Folder->DiskPath()->Child(target.FileName);
  const FilePath path = co_await WriteDisk({wanted, from}, [wanted, put] {
    for (;;) {
      const FilePath free = Disk::UniquePath(wanted, false);
      try {
        put(free);
        return free;
      } catch (const Framework::AlreadyExistsException&) {
      }
    }
  });
  co_return co_await target.Folder->GetFileAsync(path.Name());
}

Task<File> copyAsync(File file, ImportTarget target) {
  const std::optional<FilePath> from = file->DiskPath();
  if (!from || !target.Folder->DiskPath()) {
    const auto copying = file->CopyAsync(target.Folder, target.FileName, NameCollisionOption::GenerateUniqueName);
    const std::exception_ptr failure = co_await FailureOf(copying);
    // Whoever cancels a save also ends what its cloud is being sent.
    const bool isGivenUp = target.Progress.CancellationToken.stop_requested();
    if (!failure || isGivenUp || !target.Shelter) co_return copying.Result();
    Logger("ImportLoader(Copy)").Warn(target.FileName + " stays on this computer until the next save", failure);
    co_return co_await copyAsync(file, {std::exchange(target.Shelter, {}), target.FileName, target.Progress});
  }

  // The receiver stays here; the pool only names it, and what arrives after the end is dropped.
  const auto progress = std::make_shared<ItemProgressInfo>(target.Progress);
  const auto onBytes = [weak = std::weak_ptr(progress)](qint64 copied, qint64 total) {
    Framework::PostHome([weak, fraction = total > 0 ? double(copied) / double(total) : 1] {
      if (const auto receiver = weak.lock()) receiver->Report(Res::Get("ImportLoader.Copying"), fraction);
    });
  };
  co_return co_await putOnDiskAsync(*from, target,
                                    [from, onBytes, token = progress->CancellationToken](const FilePath& to) {
                                      Disk::Copy(*from, to, Disk::IfTaken::Fail, token, {.OnBytes = onBytes});
                                    });
}

bool isUsersOwn(const IIvraFile& file) {
  const std::optional<FilePath> path = file.DiskPath();
  return path && !CanBeUnbrokered(*path);
}

Task<File> moveAsync(File file, ImportTarget target) {
  if (const std::optional<FilePath> from = file->DiskPath(); from && target.Folder->DiskPath() && !target.Shelter) {
    const std::stop_token token = target.Progress.CancellationToken;
    co_return co_await putOnDiskAsync(
        *from, target, [from, token](const FilePath& to) { Disk::Move(*from, to, Disk::IfTaken::Fail, token); });
  }
  if (isUsersOwn(*file)) co_return co_await copyAsync(file, target);
  co_return co_await MoveFileAsync(file, target.Folder, target.FileName);
}

// Whatever has to be written first goes through a temporary file, so that the project never holds half of one.

using WriteContent = std::function<Task<>(Stream output, ImportTarget target)>;

Task<File> writeAndPlaceAsync(File temporary, WriteContent write, ImportTarget target) {
  {
    const Stream output = co_await temporary->OpenAsync(FileAccessMode::ReadWrite);
    co_await write(output, target);
    co_await output->FlushAsync();
  }
  ThrowIfStopped(target.Progress.CancellationToken);
  target.Progress.Receiver = {};
  co_return co_await copyAsync(temporary, target);
}

ImportLoader throughTemporaryFile(Logger log, WriteContent write, bool isNamedHere = true) {
  const auto importAsync = [](WriteContent write, ImportTarget target) -> Task<File> {
    const File temporary = co_await FolderAt(ApplicationData::TemporaryFolder())
                               ->CreateFileAsync("tempImportFile" + ExtensionOf(target.FileName),
                                                 CreationCollisionOption::GenerateUniqueName);
    const Task<File> placing = writeAndPlaceAsync(temporary, write, target);
    co_await FailureOf(placing);
    co_await Safe::Check([temporary] { return temporary->DeleteAsync(); }, "ImportLoader").RunAsync();
    co_return co_await placing;
  };
  return {.Log = log, .ImportAsync = std::bind_front(importAsync, std::move(write)), .IsNamedHere = isNamedHere};
}

/// `read` gives the next bytes, and none at the end.
Task<> copyStreamAsync(Logger log, std::function<Task<QByteArray>()> read, Stream output,
                       std::optional<qint64> expectedSize, ItemProgressInfo progress) {
  log.Debug("Async stream copy started");
  for (qint64 total = 0;;) {
    const QByteArray bytes = co_await WithTimeout(WaitAsync(read(), progress.CancellationToken), ReadTimeOut,
                                                  Res::Get("ImportLoader.Silent"));
    if (bytes.isEmpty()) break;
    total += bytes.size();
    if (expectedSize > 0) progress.Report({}, std::min(1.0, double(total) / double(*expectedSize)));
    co_await output->WriteAsync(bytes);
    ThrowIfStopped(progress.CancellationToken);
  }
  log.Debug("Async stream copy completed");
}

// Downloads.

constexpr Logger downloadLog{"ImportLoader(UriFile)"};

using Http = std::shared_ptr<Framework::HttpClientService>;
using Guard = std::optional<Sdk::DownloadGuard>;

/// For the user. The log gets the reason.
QString refusalOf(const QUrl& uri, const QString& reason) {
  downloadLog.Info(Format("{0} is not downloaded: {1}", withoutSecrets(uri), reason));
  return Res::Format("ImportLoader.Refused", uri.fileName().isEmpty() ? uri.host() : uri.fileName());
}

/// Fails for an address that is less safe than the one that led there.
void ensureSafe(const QUrl& uri, const QUrl& from) {
  if (!IsWebAddress(uri) || (from.scheme() == u"https" && uri.scheme() != u"https"))
    throw NotSupportedException(refusalOf(uri, "it is not safe"));
}

/// The same, and for one by which a stranger would reach what only this computer can.
Task<> ensureAllowedAsync(QUrl uri, Sdk::DownloadGuard guard, QUrl from = {}) {
  ensureSafe(uri, from);
  if (co_await HasPrivateAddressAsync(uri.host()) && !co_await HasPrivateAddressAsync(guard.TrustedHost))
    throw UnauthorizedAccessException(refusalOf(uri, "it lies in a network of this computer"));
}

/// The server has too much to do, or is just being mended.
bool isBusy(int status) { return status == 408 || status == 429 || status >= 500; }

/// An answer that arrives bit by bit, in bounded memory.
class Download {
 public:
  Download(Http client, const QUrl& uri, const Guard& guard)
      : _client(std::move(client)), _reply(_client->Client().get(requestFor(uri, guard))) {
    _reply->setReadBufferSize(16 * BufferSize);
    if (guard) followRedirects(uri, *guard);
  }

  /// Ends when there are bytes to read, or the end has come.
  Task<> ArrivalAsync() { return _reply.ArrivalAsync(); }

  std::optional<qint64> Length() const {
    const QVariant length = _reply->header(QNetworkRequest::ContentLengthHeader);
    return length.isValid() ? std::optional(length.toLongLong()) : std::nullopt;
  }

  /// What has come; nothing at the end. Fails for an answer that is no success, or was cut short.
  QByteArray Read() {
    if (*_refusal) std::rethrow_exception(*_refusal);
    const int status = _reply.Status();
    if (status >= 400) {
      const QString refusal = refusalOf(_reply->url(), QString("status %1").arg(status));
      if (isBusy(status)) throw DownloadBrokenException(refusal);
      throw Exception(refusal);
    }
    const QNetworkReply::NetworkError error = _reply->error();
    if (error != QNetworkReply::NoError || status / 100 != 2) {
      // The reply's own words quote the whole address, which may hold a secret.
      downloadLog.Warn("The download ended with " + QVariant::fromValue(error).toString());
      const bool isCut = error != QNetworkReply::NoError && error <= QNetworkReply::UnknownNetworkError;
      if (isCut) throw DownloadBrokenException(Res::Get("ImportLoader.Failed"));
      throw Exception(Res::Get("ImportLoader.Failed"));
    }
    return _reply->read(BufferSize);
  }

 private:
  static QNetworkRequest requestFor(const QUrl& uri, const Guard& guard) {
    QNetworkRequest request(uri);
    if (guard)
      request.setAttribute(QNetworkRequest::RedirectPolicyAttribute, QNetworkRequest::UserVerifiedRedirectPolicy);
    return request;
  }

  void followRedirects(const QUrl& uri, const Sdk::DownloadGuard& guard) {
    QNetworkReply* const reply = _reply.operator->();
    QObject::connect(reply, &QNetworkReply::redirected, reply,
                     [reply = QPointer(reply), refusal = _refusal, guard, uri](const QUrl& target) {
                       const Task<> asking = ensureAllowedAsync(target, guard, uri);
                       asking.WhenDone([=] {
                         *refusal = asking.Failure();
                         if (reply) *refusal ? reply->abort() : reply->redirectAllowed();
                       });
                     });
  }

  Http _client;
  Framework::HttpReply _reply;
  const std::shared_ptr<std::exception_ptr> _refusal = std::make_shared<std::exception_ptr>();  // Of a redirect.
};

Task<QByteArray> readNextAsync(std::weak_ptr<Download> weak) {
  const Task<> arrival = std::shared_ptr(weak)->ArrivalAsync();
  co_await arrival;
  const auto download = weak.lock();
  if (!download) throw OperationCanceledException();
  co_return download->Read();
}

void ensureFits(qint64 size, const Guard& guard) {
  if (guard && size > guard->MaxSize) throw InvalidDataException(Res::Get("ImportLoader.TooLarge"));
}

/// What strangers send must leave the presenter the room to save. It lies on the disk twice before it is in its place.
void ensureRoom(const QList<FilePath>& folders, qint64 size) {
  for (const FilePath& folder : folders)
    if (const auto free = Disk::FreeSpace(folder); free && *free - size < RoomToSave)
      throw DiskFullException(Res::Get("ImportLoader.NoRoom"));
}

/// `folder` is where the file will be in the end.
Task<> receiveAsync(std::weak_ptr<Download> download, std::optional<qint64> expectedSize, Guard guard, Stream output,
                    std::shared_ptr<IIvraFolder> folder, ItemProgressInfo progress) {
  const Task<> headers = download.lock()->ArrivalAsync();
  co_await WithTimeout(WaitAsync(headers, progress.CancellationToken), ReadTimeOut, Res::Get("ImportLoader.Silent"));
  const std::optional<qint64> length = download.lock()->Length();
  if (length) {
    expectedSize = length;
    ensureFits(*length, guard);
  }
  QList<FilePath> folders{ApplicationData::TemporaryFolder()};
  if (const std::optional<FilePath> path = folder->DiskPath()) folders.append(*path);
  struct Received {
    qint64 Size = 0;
    qint64 HasRoom = 0;  // How large it may become before the disk is asked again.
  };
  const auto received = std::make_shared<Received>();
  const auto read = [=]() -> Task<QByteArray> {
    const QByteArray bytes = co_await readNextAsync(download);
    ensureFits(received->Size += bytes.size(), guard);
    if (guard && received->Size > received->HasRoom) {
      const qint64 next = received->HasRoom = received->Size + SizeBetweenLooks;
      co_await ReadDisk(folders.last(), [folders, next] { ensureRoom(folders, next); });
    }
    co_return bytes;
  };
  co_await copyStreamAsync(downloadLog, read, output, expectedSize, progress);
  // Qt sometimes takes a line that was cut for the end.
  if (length && received->Size < *length) throw DownloadBrokenException(Res::Get("ImportLoader.Failed"));
}

Task<> downloadAsync(Http http, QUrl uri, std::optional<qint64> expectedSize, Guard guard, Stream output,
                     ImportTarget target) {
  const QString address = withoutSecrets(uri);
  // Any other could read this computer's files.
  if (!IsWebAddress(uri)) throw NotSupportedException(refusalOf(uri, "it is no web address"));
  if (guard) co_await ensureAllowedAsync(uri, *guard);

  target.Progress.OnProgress(Res::Get("ImportLoader.Downloading"));
  downloadLog.Info("Dowloading document at " + address);
  const auto download = std::make_shared<Download>(http, uri, guard);  // Aborted on every way out.
  const std::exception_ptr failure =
      co_await FailureOf(receiveAsync(download, expectedSize, guard, output, target.Folder, target.Progress));
  if (failure && !IsCancellation(failure)) {
    downloadLog.Info(Format("{0} || {1}", MessageOf(failure), Framework::Describe(failure)));
    downloadLog.Error(Format("The resource at {0} is not available.", address));
  }
  if (Framework::Is<TimeoutException>(failure)) throw DownloadBrokenException(MessageOf(failure));
  if (failure) std::rethrow_exception(failure);
  downloadLog.Info("Dowload successful " + address);
}

// Pictures.

Task<> encodeBitmapAsync(Stream bitmap, Stream output, ImportTarget target) {
  target.Progress.OnProgress(Res::Get("ImportLoader.ImportImage"));
  co_await ToStreamAsync(co_await DecodeImageAsync(bitmap), output, {}, target.FileName.endsWith(u"png"));
}

constexpr Logger captureLog{"ImportLoader(GraphicsCapture)"};

Task<> takeScreenshotAsync(Platform::GraphicsCaptureItem item, Stream output, ImportTarget target) {
  captureLog.Info(Format("Trying to take screenshot of \"{0}\".", item.DisplayName));
  target.Progress.OnProgress(Res::Get("ImportLoader.Capture"));
  try {
    const TaskSource<QImage> frame;
    item.TakePicture([frame](QImage picture) { frame.SetResult(std::move(picture)); });
    const QImage picture = co_await WithTimeout(WaitAsync(frame.GetTask(), target.Progress.CancellationToken),
                                                FirstFrameTimeOut, Res::Get("ImportLoader.Capture.TooSlow"));
    if (picture.isNull()) throw Exception(Res::Format("ImportLoader.Capture.Failed", item.DisplayName));

    captureLog.Info(Format("Screenshot {0} taken, saving", item.DisplayName));
    target.Progress.OnProgress(Res::Get("ImportLoader.ImportImage"));
    co_await ToStreamAsync(picture, output, {}, false);
  } catch (const TimeoutException&) {
    captureLog.Error(Format("Timeout when taking screenshot of \"{0}\".", item.DisplayName), std::current_exception());
    throw;
  } catch (const Exception&) {
    captureLog.Error(Format("Error when taking screenshot of \"{0}\".", item.DisplayName), std::current_exception());
    throw;
  }
}

}  // namespace

ImportLoader CopyFileImportLoader(std::shared_ptr<IIvraFile> file) {
  return {.Log = Logger("ImportLoader(Copy)"),
          .ImportAsync =
              [file](ImportTarget target) {
                target.Progress.OnProgress(Res::Get("ImportLoader.Copying"));
                return copyAsync(file, target);
              },
          .Original = file};
}

ImportLoader MoveFileImportLoader(std::shared_ptr<IIvraFile> file) {
  ImportLoader loader{Logger("ImportLoader(Move)"), [file](ImportTarget target) {
                        target.Progress.OnProgress(Res::Get("ImportLoader.Moving"));
                        return moveAsync(file, target);
                      }};
  if (isUsersOwn(*file)) loader.TakenFrom = file->DiskPath();
  return loader;
}

Task<std::shared_ptr<IIvraFile>> MoveFileAsync(std::shared_ptr<IIvraFile> file, std::shared_ptr<IIvraFolder> folder,
                                               QString name) {
  const auto option = NameCollisionOption::GenerateUniqueName;
  if (file->DiskPath() && folder->DiskPath()) {
    co_await file->MoveAsync(folder, name, option);
    co_return file;
  }
  const std::shared_ptr<IIvraFile> moved = co_await file->CopyAsync(folder, name, option);
  if (const auto failure = co_await FailureOf(file->DeleteAsync()))
    Logger("ImportLoader(Move)").Warn(file->Path().ToString() + " was copied, and stays", failure);
  co_return moved;
}

void GiveBack(const FilePath& file, const FilePath& takenFrom) {
  const auto moveTo = [&](const FilePath& folder) {
    Disk::Move(file, Disk::UniquePath(folder.Child(takenFrom.Name()), /*isFolder=*/false), Disk::IfTaken::Fail);
  };
  try {
    moveTo(takenFrom.Parent());
  } catch (const Exception&) {
    const FilePath documents(QStandardPaths::writableLocation(QStandardPaths::DocumentsLocation));
    Logger("ItemImportSource")
        .Warn(Format("{0} goes to {1} instead", takenFrom.ToString(), documents.ToString()), std::current_exception());
    Disk::CreateFolder(documents);
    moveTo(documents);
  }
}

ImportLoader StreamItemLoader(std::shared_ptr<ByteStream> stream) {
  static constexpr Logger log{"ImportLoader(Stream)"};
  const auto write = [stream, start = stream->Position()](Stream output, ImportTarget target) {
    log.Info("Writing stream to temp file");
    stream->Seek(start);  // A run that was cancelled may have read some.
    const auto read = [stream, token = target.Progress.CancellationToken] {
      return stream->ReadAsync(BufferSize, token);
    };
    return copyStreamAsync(log, read, output, {}, target.Progress);
  };
  return throughTemporaryFile(log, write, /*isNamedHere=*/false);
}

ImportLoader BitmapImportLoader(std::shared_ptr<ByteStream> bitmap) {
  return throughTemporaryFile(Logger("ImportLoader(Bitmap)"), std::bind_front(encodeBitmapAsync, std::move(bitmap)));
}

ImportLoader UriLinkImportLoader(QUrl uri) {
  static constexpr Logger log{"ImportLoader(UriLink)"};
  return throughTemporaryFile(log, [uri](Stream output, ImportTarget target) {
    target.Progress.OnProgress(Res::Get("ImportLoader.CreatingLink"));
    log.Info("Creating link to " + withoutSecrets(uri));
    return output->WriteAsync("uri=" + uri.toEncoded());
  });
}

ImportLoader UriFileImportLoader(std::shared_ptr<Framework::HttpClientService> http, QUrl uri,
                                 std::optional<qint64> expectedSize, Guard guard) {
  return throughTemporaryFile(downloadLog, std::bind_front(downloadAsync, http, uri, expectedSize, guard),
                              /*isNamedHere=*/false);
}

ImportLoader CaptureItemViewLoader(RenderItemView render) {
  return throughTemporaryFile(Logger("ImportLoader(ItemCapture)"), [render](Stream output, ImportTarget target) {
    target.Progress.OnProgress(Res::Get("ImportLoader.ImportImage"));
    return WaitAsync(InvokeAsync(render, output), target.Progress.CancellationToken);
  });
}

ImportLoader GraphicsCaptureItemLoader(Platform::GraphicsCaptureItem item) {
  return throughTemporaryFile(captureLog, std::bind_front(takeScreenshotAsync, std::move(item)));
}

}  // namespace Ivra::Core::UI
