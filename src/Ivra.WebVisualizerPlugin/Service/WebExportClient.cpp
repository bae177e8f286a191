#include "Ivra.WebVisualizerPlugin/Service/WebExportClient.h"

#include "Ivra.Framework/Core/Async/TaskExtensions.h"
#include "Ivra.Framework/Core/Ioc.h"
#include "Ivra.Framework/Core/Json/JsonText.h"
#include "Ivra.Framework/Core/Logger.h"
#include "Ivra.Framework/Core/Text/Format.h"
#include "Ivra.Framework/Core/Web/HttpAnswer.h"
#include "Ivra.Framework/Core/Web/HttpClientService.h"
#include "Ivra.Framework/Core/Web/WebAddress.h"
#include "Ivra.Framework/Storage/IvraStoreService.h"
#include "Ivra.WebVisualizerPlugin/Service/WebVisualizerExceptions.h"

namespace Ivra::WebVisualizerPlugin {
namespace {

constexpr Logger logger{"WebExportClient"};
constexpr auto LongestCall = 100s;

struct Question {
  QByteArray Method;
  QUrl Url;
  ExportProjectMessage Message;
  Sdk::HttpHeaders Headers = {};
  const char* Purpose;  // For the log: "get project link".
};

template <class Answer>
Task<Answer> exchangeAsync(Question question, std::stop_token token) {
  QNetworkRequest request(question.Url);
  request.setHeader(QNetworkRequest::ContentTypeHeader, "text/plain; charset=utf-8");
  for (const auto& [name, value] : question.Headers.asKeyValueRange()) request.setRawHeader(name, value);
  question.Message.Culture = Res::GetCurrentCulture().name().replace('_', '-');
  const QByteArray body = PrintJson(ToJson(question.Message, {.Omit = JsonOmit::Nulls, .EnumsAsNumbers = true}));

  const auto http = Resolve<Framework::HttpClientService>();
  const HttpAnswer said = co_await CompleteAsync(
      http->Client().sendCustomRequest(request, question.Method, body),
      {.Limit = LongestCall, .TooLate = Res::Get("ExportTarget.WebShare.NoAnswer")}, std::move(token));
  if (!said.IsWhole()) throw Exception(said.Outcome());
  Answer answer;
  if (!said.Success()) {
    logger.Error(Format("Unable to {0} - Status Code :'{1}' - Request  Uri : '{2}'", question.Purpose, said.Status,
                        question.Url.toString()));
    answer.Error = Format("{0} - {1}", said.Status, said.Reason);
    answer.IsBusy = said.Status == 429 || said.Status >= 500;
    co_return answer;
  }
  const Json json = said.Body.trimmed().isEmpty() ? Json() : ParseJson(said.Body);
  if (!json.IsNull()) co_return FromJson<Answer>(json);
  answer.Error = Res::Get("ExportTarget.WebShare.ResultNull");
  co_return answer;
}

/// Any failure but a cancellation is one of the connection.
template <class Answer>
Task<Answer> askAsync(Question question, std::stop_token token) {
  const char* const purpose = question.Purpose;
  const Task<Answer> exchange = exchangeAsync<Answer>(std::move(question), std::move(token));
  const std::exception_ptr failure = co_await FailureOf(exchange);
  if (failure && !IsCancellation(failure)) {
    logger.Error(Format("Error occured during the request to {0}", purpose), failure);
    throw ServerConnectionException(failure);
  }
  co_return co_await exchange;
}

}  // namespace

Task<ExportProjectResponse> WebExportClient::GetUploadTokenAsync(ExportProjectMessage message,
                                                                 std::stop_token token) const {
  logger.Info(Format("Trying to get an upload token - msAccountEmail - {0}, msAccountUserName - {1}, hostName - {2}",
                     message.MsAccountUserEmail.value_or(""), message.MsAccountUserName.value_or(""),
                     message.HostName.value_or("")));
  const ExportProjectResponse answer =
      co_await askAsync<ExportProjectResponse>({.Method = "POST",
                                                .Url = _serviceAddress.resolved(QUrl("api/GetProjectUploadStore")),
                                                .Message = std::move(message),
                                                .Purpose = "get upload token"},
                                               std::move(token));
  if (answer.Error.isEmpty())
    logger.Info("UploadToken retrieved - " + QUrl(answer.SasUri).toString(QUrl::RemoveQuery | QUrl::RemoveUserInfo));
  co_return answer;
}

Task<ExportProjectLink> WebExportClient::GetExportProjectLinkAsync(QString keepsakeId, std::stop_token token) const {
  return askAsync<ExportProjectLink>({.Method = "GET",
                                      .Url = _serviceAddress.resolved(QUrl("api/GetProjectLink")),
                                      .Message = {},
                                      .Headers = {{"KeepsakeId", keepsakeId.toUtf8()}},
                                      .Purpose = "get project link"},
                                     std::move(token));
}

QUrl WebExportClient::UploadAddressOf(const ExportProjectResponse& response) const {
  const QUrl address(response.SasUri);
  const bool isSafe = address.scheme() == "https" || _serviceAddress.scheme() == "http";
  return IsWebAddress(address) && isSafe ? address : QUrl();
}

std::shared_ptr<IBackgroundTransfer> WebExportClient::CreateUpload(const QUrl& address, const FilePath& package,
                                                                   qint64 size, bool notify) {
  const auto notification = [notify](const char* text) {
    return notify ? Platform::DesktopNotification{.Title = Res::Get("ExportTarget.WebShare.Notify.UploadSuccessTitle"),
                                                  .Text = Res::Get(text)}
                  : Platform::DesktopNotification();
  };
  const Sdk::HttpHeaders headers{{"x-ms-blob-type", "BlockBlob"}, {"content-type", "application/zip"}};
  return Resolve<IBackgroundSyncService>()
      ->GetOrCreateUpload(address, FileAt(package), size, nullptr,
                          notification("ExportTarget.WebShare.Notify.UploadSuccessCaption"),
                          notification("ExportTarget.WebShare.Notify.UploadErrorCaption"), headers)
      .Transfer;
}

}  // namespace Ivra::WebVisualizerPlugin
