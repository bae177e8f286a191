#include "Ivra.OutlookO365Plugin/Mail/MailBuilder.h"

#include <QMimeDatabase>
#include <QUuid>

#include "Ivra.Core/Items/Item.h"
#include "Ivra.Framework/Core/Async/Safe.h"
#include "Ivra.Framework/Core/Ioc.h"
#include "Ivra.Framework/Core/Logger.h"
#include "Ivra.Framework/Core/Text/Culture.h"
#include "Ivra.Framework/Imaging/Imaging.h"
#include "Ivra.Framework/Services/IDialogService.h"
#include "Ivra.Framework/Services/Res.h"
#include "Ivra.Framework/Storage/Disk/Disk.h"
#include "Ivra.Framework/Storage/IvraStoreService.h"
#include "Ivra.Sdk/Export/InstanceExportException.h"

namespace Ivra::OutlookO365Plugin {
namespace {

constexpr Logger logger{"MailBuilder"};
constexpr double CaptureQuality = 0.75;
constexpr int InlineCaptureSize = 350;
constexpr auto CaptureId = "thumbnail";

struct ExportedFile {
  QString Name;  ///< Several files may want the same.
  FilePath Path;
};

/// An instance, and the file for it, which the disk is still making.
struct Place {
  std::shared_ptr<IItemInstance> Instance;
  QString Name;
  Task<std::shared_ptr<IIvraFile>> File;
};

void setBody(Message& message, const QString& text) {
  const bool isHtml = text.isEmpty() || text.trimmed().endsWith("</html>", Qt::CaseInsensitive);
  message.Body = text;
  message.ContentType = isHtml ? Message::BodyType::html : Message::BodyType::text;
}

Task<std::vector<ExportedFile>> exportAsync(std::shared_ptr<IExportContext> context, FilePath folder) {
  const std::stop_token token = context->CancellationToken();
  const auto helper = context->ExportHelper();
  std::vector<Place> places;  // The disk makes room for all while the first are drawn.
  for (const auto& instance : Sdk::ItemInstances(context->Info()->ItemInstances)) {
    ThrowIfStopped(token);
    co_await instance->Item()->EnsurePreparedAsync({.CancellationToken = token});  // Only then it knows its format.
    if (!instance->Item()->CanExportAsFile) continue;
    const QString name = helper->GetExportFilename(instance);
    places.push_back(
        {instance, name, FolderAt(folder)->CreateFileAsync(name, CreationCollisionOption::GenerateUniqueName)});
  }
  std::vector<ExportedFile> files;
  const auto leftOut = std::make_shared<QStringList>();
  for (const Place& place : places) {
    ThrowIfStopped(token);
    const auto file = co_await place.File;
    const auto exporting =
        helper->ExportInstanceToFileAsync(place.Instance, file, [leftOut](const QString& why) { *leftOut << why; });
    co_await Sdk::BlameAsync(place.Instance, exporting);
    files.push_back({place.Name, file->Path()});
  }
  ThrowIfStopped(token);
  if (!leftOut->isEmpty())
    co_await Resolve<IDialogService>()->ShowMessageAsync(leftOut->join('\n'), Res::Get("Export.LeftOut"));
  co_return files;
}

/// On the pool.
std::vector<FileAttachment> read(const std::vector<ExportedFile>& files) {
  qint64 size = 0;
  for (const ExportedFile& file : files) size += Disk::Stat(file.Path).value_or(Disk::Entry()).Size;
  if (size > LargestMail)
    throw Exception(Res::Format("ExportTarget.Outlook.TooLarge", Framework::GetBytesReadable(size)));
  std::vector<FileAttachment> attachments;
  for (const ExportedFile& file : files)
    attachments.push_back({.Name = file.Name,
                           .ContentType = QMimeDatabase().mimeTypeForFile(file.Path.ToString()).name(),
                           .Bytes = Disk::ReadAll(file.Path)});
  return attachments;
}

Task<FileAttachment> captureAsync(QImage board, const Message& message) {
  FileAttachment capture{.Name = "thumbnail.jpg", .ContentType = "image/jpeg", .ContentId = CaptureId};
  capture.IsInline = message.ContentType == Message::BodyType::html &&
                     message.Body.contains(QString("cid:") + CaptureId, Qt::CaseInsensitive);
  const auto maxSize = capture.IsInline ? std::optional(InlineCaptureSize) : std::nullopt;
  capture.Bytes = co_await ToJpegAsync(board, maxSize, CaptureQuality);
  co_return capture;
}

}  // namespace

Task<Message> BuildMailAsync(std::shared_ptr<IExportContext> context) {
  Message message;
  setBody(message, context->Info()->MessageBody);

  // A folder of its own: another mail may be in the making.
  const FilePath folder =
      ApplicationData::TemporaryFolder() / "outlookExport" / QUuid::createUuid().toString(QUuid::Id128);
  const Subscription cleaning(
      [folder] { Safe::Forget("Delete the exported files", RunInBackground([folder] { Disk::Delete(folder); })); });
  co_await RunInBackground([folder] { Disk::CreateFolder(folder); });
  const std::vector<ExportedFile> files = co_await exportAsync(context, folder);
  message.Attachments = co_await RunInBackground([files] { return read(files); });
  logger.Info(Format("The mail has {0} files", files.size()));

  const auto& info = *context->Info();
  if (info.IncludeWorkspaceCapture && !info.WorkspaceCapture.isNull())
    message.Attachments.push_back(co_await captureAsync(info.WorkspaceCapture, message));
  ThrowIfStopped(context->CancellationToken());
  co_return message;
}

}  // namespace Ivra::OutlookO365Plugin
