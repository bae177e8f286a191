// What the audience is shown: files that the service keeps.
#include "Ivra.Core.Activities/Session/ActivitiesSession.h"
#include "Ivra.Framework/Core/Logger.h"
#include "Ivra.Framework/Imaging/Imaging.h"

namespace Ivra::Core::Activities {
namespace {

constexpr double JpegQuality = 0.75;

}  // namespace

Task<ActivitiesSession::RemoteFile> ActivitiesSession::UploadAsync(std::shared_ptr<ByteStream> content,
                                                                   std::optional<QString> fileName,
                                                                   QString contentType) {
  const auto self = SharedFrom(this);
  if (contentType.isEmpty()) contentType = "application/octet";
  const auto place =
      co_await askForFileAsync("GetUploadUri", {.ContentType = contentType}, "Failed to retrieve upload uri.");
  if (!place || !place->Success()) co_return place;
  const QByteArray bytes = co_await content->ReadAsync(content->Size() - content->Position(), _closing.get_token());
  co_return co_await sendAsync(place, bytes, fileName.value_or("kova-file"), contentType);
}

Task<ActivitiesSession::RemoteFile> ActivitiesSession::UploadImageAsync(QImage image, QString fileName, int size,
                                                                        bool asPng) {
  const auto self = SharedFrom(this);
  const QString contentType = asPng ? "image/png" : "image/jpg";
  const auto place =
      co_await askForFileAsync("GetUploadUri", {.ContentType = contentType}, "Failed to retrieve upload uri.");
  if (!place || !place->Success()) co_return place;
  const QByteArray bytes = co_await (asPng ? ToPngAsync(image, size) : ToJpegAsync(image, size, JpegQuality));
  if (fileName.isEmpty()) fileName = asPng ? "image.png" : "image.jpg";
  co_return co_await sendAsync(place, bytes, fileName, contentType);
}

Task<ActivitiesSession::RemoteFile> ActivitiesSession::sendAsync(std::shared_ptr<FileResult> place, QByteArray content,
                                                                 QString name, QString contentType) {
  const auto self = SharedFrom(this);
  const QString address = co_await place->GetUriAsync();
  const bool isTaken = !address.isEmpty() && co_await _line->Http().UploadAsync(address, std::move(content), name,
                                                                                contentType, _closing.get_token());
  if (isTaken) co_return co_await GetDownloadUriAsync(place->FileId());
  co_return std::make_shared<FileResult>(
      FileAnswer{.ErrorMessage = "Failed to updload file " + place->FileId(), .FileId = place->FileId()},
      weak_from_this());
}

Task<ActivitiesSession::RemoteFile> ActivitiesSession::GetDownloadUriAsync(QString fileId) {
  const auto self = SharedFrom(this);
  co_return co_await askForFileAsync("GetDownloadUri", {.FileId = fileId},
                                     "Failed to retrieve download uri for " + fileId);
}

/// Null where the hub does not answer: that is recorded.
Task<std::shared_ptr<FileResult>> ActivitiesSession::askForFileAsync(QString method, FileRequest request,
                                                                     QString failureText) {
  const auto self = SharedFrom(this);
  _lastFailure.reset();
  try {
    const Json answer = co_await _line->InvokeAsync(method, {ToJson(request, Sdk::AudienceFormat)});
    co_return std::make_shared<FileResult>(FromJson<FileAnswer>(answer), weak_from_this());
  } catch (const Exception&) {
    update(std::current_exception(), failureText);
    co_return nullptr;
  }
}

Task<> ActivitiesSession::DeleteFileAsync(QString fileId) {
  const auto self = SharedFrom(this);
  co_await _line->InvokeAsync("DeleteFile", {ToJson(FileRequest{.FileId = fileId}, Sdk::AudienceFormat)});
}

Sdk::SerializedVennicRemoteFile ActivitiesSession::SerializeFile(const RemoteFile& file) const {
  const auto result = std::dynamic_pointer_cast<FileResult>(file);
  if (!result || !result->Success()) return {};
  const FileAnswer& answer = result->Answer();
  if (result->HasExpired()) return {.FileId = answer.FileId};
  return {answer.FileId, answer.Uri, answer.ExpirationDate};
}

ActivitiesSession::RemoteFile ActivitiesSession::DeserializeFile(const Sdk::SerializedVennicRemoteFile& record) {
  const bool isKnown = !record.FileId.isEmpty();
  return std::make_shared<FileResult>(isKnown ? FileAnswer{{}, record.FileId, record.Uri, record.ExpirationDate}
                                              : FileAnswer{.ErrorMessage = "No file id found"},
                                      weak_from_this());
}

}  // namespace Ivra::Core::Activities
