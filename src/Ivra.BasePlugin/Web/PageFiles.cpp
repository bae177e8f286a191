#include "Ivra.BasePlugin/Web/PageFiles.h"

#include <QMimeDatabase>
#include <QQmlEngine>
#include <QUuid>

#include "Ivra.Framework/Core/Async/TaskExtensions.h"
#include "Ivra.Framework/Core/Ioc.h"
#include "Ivra.Framework/Services/Res.h"
#include "Ivra.Framework/Storage/Disk/FreeSpace.h"
#include "Ivra.Framework/Storage/IvraStoreService.h"
#include "Ivra.Framework/Storage/StorageItemExtensions.h"
#include "Ivra.Framework/UI/NextSignal.h"
#include "Ivra.Platform/Storage/ApplicationData.h"
#include "Ivra.Sdk/Services/IPickerService.h"
#include "Ivra.Sdk/Services/ISessionService.h"

namespace Ivra::BasePlugin {
namespace {

constexpr qint64 RoomToSave = 1'000'000'000;
constexpr qint64 SizeBetweenLooks = 64'000'000;

// The engine's numbers.
enum class FileQuestion { OneFile, SeveralFiles, Folder, NewFile };
constexpr int DownloadCompleted = 2;
constexpr int ServerFailed = 30;  // The first of the reasons for which a server has sent something else.

/// With their dot. None where a page takes what nobody here knows: then all files are offered.
QStringList extensionsOf(const QStringList& accepted) {
  const QMimeDatabase types;
  QStringList extensions;
  for (const QString& each : accepted) {
    QStringList suffixes;
    if (each.startsWith(u'.')) {
      suffixes = {each.mid(1)};
    } else if (each.endsWith(u"/*")) {
      for (const QMimeType& type : types.allMimeTypes())
        if (type.name().startsWith(each.chopped(1))) suffixes += type.suffixes();
    } else {
      suffixes = types.mimeTypeForName(each).suffixes();
    }
    if (suffixes.isEmpty()) return {};
    for (const QString& suffix : suffixes) extensions.append('.' + suffix);
  }
  extensions.removeDuplicates();
  return extensions;
}

Task<QStringList> chooseAsync(FileQuestion question, QStringList accepted) {
  const auto pickers = Resolve<IPickerService>();
  std::vector<FilePath> chosen;
  if (question == FileQuestion::Folder) {
    if (const auto folder = co_await pickers->PickSingleFolderAsync()) chosen.push_back(*folder);
  } else if (question != FileQuestion::NewFile) {
    chosen = co_await pickers->PickFilesAsync(extensionsOf(accepted), question == FileQuestion::SeveralFiles);
  }
  QStringList paths;
  for (const FilePath& path : chosen) paths.append(path.ToString());
  co_return paths;
}

/// Ends with the download. A page must leave the room that a save needs.
Task<> finishAsync(std::shared_ptr<QObject> download, FilePath folder, std::stop_token token) {
  for (qint64 seen = 0; download->property("state").toInt() != DownloadCompleted;) {
    // The engine doesn't call a download finished whose line was cut.
    if (download->property("isFinished").toBool() || download->property("interruptReason").toInt() != 0)
      throw Exception(Res::Get("Web.File.Cut"));
    NextSignal news;
    for (const char* each : {"state", "interruptReason", "receivedBytes"}) news.Watch(download.get(), each);
    if (const qint64 size = download->property("receivedBytes").toLongLong(); size >= seen) {
      seen = size + SizeBetweenLooks;
      const auto free = co_await RunInBackground([folder] { return Framework::Disk::FreeSpace(folder); });
      if (free && *free < RoomToSave) throw Exception(Res::Get("Web.File.NoRoom"));
    }
    co_await news.WaitAsync(token);
  }
}

}  // namespace

std::shared_ptr<QObject> KeepRequest(QObject* request) {
  QQmlEngine::setObjectOwnership(request, QQmlEngine::CppOwnership);
  return {request, [request = QPointer(request)](QObject*) {
            if (request) request->deleteLater();
          }};
}

Task<> ChooseFilesAsync(std::shared_ptr<QObject> request) {
  const Task<QStringList> choice = chooseAsync(static_cast<FileQuestion>(request->property("mode").toInt()),
                                               request->property("acceptedMimeTypes").toStringList());
  const std::exception_ptr failure = co_await FailureOf(choice);
  if (failure || choice.Result().isEmpty())
    QMetaObject::invokeMethod(request.get(), "dialogReject");
  else
    QMetaObject::invokeMethod(request.get(), "dialogAccept", Q_ARG(QStringList, choice.Result()));
  if (failure) std::rethrow_exception(failure);
}

std::optional<QString> NameOnBoard(const QObject& download) {
  const QString name = download.property("suggestedFileName").toString();
  const auto session = Resolve<ISessionService>();
  if (session->IsFileTypeHandled(ExtensionOf(name).mid(1))) return name;
  for (const QString& suffix : QMimeDatabase().mimeTypeForName(download.property("mimeType").toString()).suffixes())
    if (session->IsFileTypeHandled(suffix)) return name + '.' + suffix;
  return std::nullopt;
}

Task<std::shared_ptr<ByteStream>> DownloadAsync(std::shared_ptr<QObject> download, std::stop_token token) {
  const FilePath path = ApplicationData::TemporaryFolder() / QUuid::createUuid().toString(QUuid::Id128);
  download->setProperty("downloadDirectory", path.Parent().ToString());
  download->setProperty("downloadFileName", path.Name());
  QMetaObject::invokeMethod(download.get(), "accept");
  if (const std::exception_ptr failure = co_await FailureOf(finishAsync(download, path.Parent(), token))) {
    QMetaObject::invokeMethod(download.get(), "cancel");
    std::rethrow_exception(failure);
  }

  const auto file = FileAt(path);
  const auto content = co_await file->OpenStreamForReadAsync();
  co_await file->DeleteAsync();  // It stays until the stream has gone.
  ThrowIfStopped(token);
  co_return content;
}

Task<bool> IsPageAsync(std::shared_ptr<QObject> download, std::shared_ptr<ByteStream> content) {
  if (!content) co_return download->property("interruptReason").toInt() >= ServerFailed;
  if (download->property("mimeType").toString() != u"text/html") co_return false;
  const QByteArray start = co_await content->ReadAtAsync(0, 4096);  // Some servers call every file a page.
  co_return start.isEmpty() || QMimeDatabase().mimeTypeForData(start).inherits("text/plain");
}

}  // namespace Ivra::BasePlugin
