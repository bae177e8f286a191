#include "Ivra.CloudPlugins.Core.MS/Graph/SharePointClientRestV2Base.h"

#include <QUrlQuery>
#include <QUuid>

#include "Ivra.CloudPlugins.Core.MS/Graph/GraphException.h"
#include "Ivra.CloudPlugins.Core/NetworkFailure.h"
#include "Ivra.Framework/Core/Async/UserAction.h"
#include "Ivra.Framework/Core/Collections/Sequences.h"
#include "Ivra.Framework/Core/Ioc.h"
#include "Ivra.Framework/Core/Text/Format.h"
#include "Ivra.Framework/Core/Web/HttpClientService.h"
#include "Ivra.Framework/Core/Web/HttpRetry.h"
#include "Ivra.Framework/Core/Web/WebAddress.h"
#include "Ivra.Framework/Storage/Disk/Disk.h"
#include "Ivra.Framework/Storage/Streams/FileStream.h"
#include "Ivra.Platform/Storage/ApplicationData.h"

namespace Ivra::Cloud::Core::MS {
namespace {

using Framework::Contains;

constexpr int MaxRetries = 5, MaxRedirects = 10, TriesForEachSlice = 3;
constexpr auto RetryDelay = 3s, PollingInterval = 5s;
constexpr int Accepted = 202, Unauthorized = 401, NotFound = 404, Conflict = 409, RangeNotSatisfiable = 416,
              DriveFull = 507;

/// Of what asks for patience only.
bool isTransient(int status) { return status == 429 || status == 503 || status == 504; }

/// Where the answer itself cannot be read.
QString codeOf(int status) {
  switch (status) {
    case Unauthorized:
      return "unauthenticated";
    case 403:
      return GraphExceptionErrorCodes::AccessDenied;
    case NotFound:
      return GraphExceptionErrorCodes::ItemNotFound;
    default:
      return "generalException";
  }
}

/// What tidies up after a cancelled save still has to go out.
std::stop_token cancellationOf(const UserAction& user) {
  return user.Canceled.stop_requested() ? std::stop_token() : user.Canceled;
}

/// A service that falls silent uses up the user's patience as one does that asks for it.
Task<HttpAnswer> sendForAsync(std::shared_ptr<UserAction> user, HttpQuestion question, std::stop_token token) {
  constexpr Milliseconds shortest = 5s;
  const Milliseconds patience = user->Patience;
  question.LongestSilence = std::clamp(patience, shortest, question.LongestSilence);
  const Milliseconds start = Clock::Current().Elapsed();
  const Task<HttpAnswer> sending = SendAsync(question, token);
  if (co_await Framework::FailureOf(sending))
    user->HasWaited(std::min(Clock::Current().Elapsed() - start, question.LongestSilence), patience);
  co_return sending.Result();
}

/// The service refuses an option that is given twice.
QUrl withMissingOptions(QUrl next, const QUrl& first) {
  QUrlQuery query(next);
  const auto names = [](const QUrlQuery& options) {
    QStringList found;
    for (const auto& [name, value] : options.queryItems(QUrl::FullyDecoded)) found.append(name.toLower());
    return found;
  };
  const QStringList known = names(query);
  for (const auto& [name, value] : QUrlQuery(first).queryItems(QUrl::FullyEncoded))
    if (!known.contains(QUrl::fromPercentEncoding(name.toUtf8()).toLower())) query.addQueryItem(name, value);
  if (!query.isEmpty()) next.setQuery(query);
  return next;
}

QString withoutDots(QString text) {
  while (text.startsWith('.')) text.remove(0, 1);
  while (text.endsWith('.')) text.chop(1);
  return text.toLower();
}

/// Guards a walk over pages against links that lead back.
class PageTrail {
 public:
  void Enter(const QString& link) {
    if (_seen.contains(link)) throw CloudException("The cloud's list has no end.");
    _seen.insert(link);
  }

 private:
  QSet<QString> _seen;
};

}  // namespace

QString Escaped(const QString& text) {
  if (text == "." || text == "..") throw ArgumentException("\"" + text + "\" is no name.");
  return QString::fromLatin1(QUrl::toPercentEncoding(text));
}

QString ItemPath(const QString& driveId, const QString& itemId) {
  return "/drives/" + Escaped(driveId) + "/items/" + Escaped(itemId);
}

QString ChildPath(const QString& driveId, const QString& folderId, const QString& name) {
  return ItemPath(driveId, folderId) + ":/" + Escaped(name);
}

SharePointClientRestV2Base::SharePointClientRestV2Base(QString baseAddress,
                                                       std::shared_ptr<SharePointAuthenticationBase> authenticator,
                                                       QString serviceLabel, Logger logger,
                                                       std::shared_ptr<Platform::INetworkStatus> network)
    : CloudClientBase(logger, std::move(network)),
      _baseAddress(std::move(baseAddress)),
      _authenticator(std::move(authenticator)),
      _serviceLabel(std::move(serviceLabel)) {
  while (_baseAddress.endsWith('/')) _baseAddress.chop(1);
}

QUrl SharePointClientRestV2Base::addressOf(const QString& path) const {
  return QUrl::fromEncoded((path.startsWith('/') ? _baseAddress + path : path).toUtf8());
}

void SharePointClientRestV2Base::LogRemoteCall(QString callerName, const QString& description,
                                               const GraphRequest& request) const {
  if (!LogRequests) return;
  Log().Debug(callerName.remove("Async") + (description.isEmpty() ? "" : " - " + description) + "\n\t\t-> " +
              request.Method + ' ' + addressOf(request.Path).toString(QUrl::FullyEncoded));
}

bool SharePointClientRestV2Base::OnException(const std::exception_ptr& failure, bool canRetry) {
  if (!canRetry) return false;
  try {
    std::rethrow_exception(failure);
  } catch (const GraphException& refusal) {
    // The service stumbles over itself now and then. To an `If-Match`, it says 412 where somebody else has written.
    if (refusal.Status == Conflict && refusal.Code == "resourceModified") return true;
    const auto isAboutCredentials = [](const QString& code) {
      return code.compare("InvalidAuthenticationToken", Qt::CaseInsensitive) == 0 ||
             code.compare("unauthenticated", Qt::CaseInsensitive) == 0;
    };
    if (refusal.Status != Unauthorized && !isAboutCredentials(refusal.Code) &&
        std::ranges::none_of(refusal.InnerCodes, isAboutCredentials))
      return false;
  } catch (...) {
    return false;
  }
  _authenticator->Invalidate();
  return true;
}

Task<HttpAnswer> SharePointClientRestV2Base::sendPatientlyAsync(HttpQuestion question, std::stop_token token) {
  const auto self = shared_from_this();
  const auto user = token.stop_possible() ? nullptr : UserAction::Current();
  if (user) token = cancellationOf(*user);
  const Framework::RetryPolicy policy{RetryDelay, MaxRetries};
  for (int attempt = 1;; ++attempt) {
    const Milliseconds patience = user ? user->Patience : 0ms;
    HttpAnswer answer = co_await (user ? sendForAsync(user, question, token) : MS::SendAsync(question, token));
    if (!isTransient(answer.Status) || attempt > MaxRetries) co_return answer;
    const Framework::HttpFailure failure{answer.Status, answer.RetryAfter};
    if (user && !user->MayWait(Framework::WaitBeforeRetry(failure, policy), patience)) co_return answer;
    co_await Framework::HandleErrorAsync(failure, attempt, policy, Log(), token);
  }
}

Task<HttpAnswer> SharePointClientRestV2Base::SendAsync(GraphRequest request, std::stop_token token) {
  const auto self = shared_from_this();
  QUrl address = addressOf(request.Path);
  for (int redirects = 0; redirects <= MaxRedirects; ++redirects) {
    HttpQuestion question{.Method = request.Method, .Url = address, .Body = request.Body, .SendOnce = request.SendOnce};
    if (HaveSameOrigin(address, QUrl(_baseAddress)))
      question.Headers = co_await WaitAsync(_authenticator->ApplyAsync(address, /*forceRefresh=*/false), token);
    if (!request.Body.isEmpty()) question.Headers["Content-Type"] = request.ContentType;
    if (!request.ContentRange.isEmpty()) question.Headers["Content-Range"] = request.ContentRange;
    if (!request.IfMatch.isEmpty()) question.Headers["If-Match"] = request.IfMatch.toUtf8();
    const HttpAnswer answer = co_await sendPatientlyAsync(question, token);
    if (answer.Status / 100 == 2) co_return answer;
    const bool isRedirect = answer.Status / 100 == 3 && !answer.Location.isEmpty() && request.Method == "GET";
    if (!isRedirect) throw GraphException::Of(answer.Status, answer.Body);
    if (address.scheme() == "https" && answer.Location.scheme() != "https")
      throw CloudException("The cloud redirects to an insecure address.");
    address = answer.Location;
  }
  throw CloudException("The cloud redirects in a circle.");
}

Task<DriveItem> SharePointClientRestV2Base::withAllChildrenAsync(DriveItem item, std::stop_token token) {
  const auto self = shared_from_this();
  PageTrail trail;
  for (QString next = item.ChildrenNextLink; !next.isEmpty();) {
    trail.Enter(next);
    auto page = co_await parseAsync<GraphPage<DriveItem>>((co_await SendAsync({.Path = next}, token)).Body);
    if (!item.Children) item.Children.emplace();
    std::ranges::move(page.Value, std::back_inserter(*item.Children));
    next = page.NextLink;
  }
  co_return item;
}

QString SharePointClientRestV2Base::DeltaCall(const QString& deltaToken) const {
  return deltaToken.isEmpty() ? "/delta" : "/delta(token='" + Escaped(deltaToken) + "')";
}

Task<CloudResult<DriveItemDeltaPage>> SharePointClientRestV2Base::GetDriveItemDeltaAsync(QString driveId,
                                                                                         QString itemId,
                                                                                         QString deltaToken,
                                                                                         std::stop_token token) {
  const auto self = shared_from_this();
  const QString description = "Drive " + driveId + " > Get drive item delta for " + itemId;
  co_return co_await WrapGenericCallAsync(
      [=, this] {
        return gatherDeltaAsync({.Path = ItemPath(driveId, itemId) + DeltaCall(deltaToken)}, description, token);
      },
      description, "GetDriveItemDeltaAsync");
}

Task<DriveItemDeltaPage> SharePointClientRestV2Base::gatherDeltaAsync(GraphRequest request, QString description,
                                                                      std::stop_token token) {
  const auto self = shared_from_this();
  const QUrl first = addressOf(request.Path);
  DriveItemDeltaPage all;
  for (PageTrail trail;;) {
    LogRemoteCall("GetDriveItemDelta", description, request);
    const QByteArray body = (co_await SendAsync(request, token)).Body;
    // A whole drive may come by: the home thread only hands its items on.
    auto append = [all = std::move(all), body]() mutable {
      auto page = FromJson<DriveItemDeltaPage>(ParseJson(body));
      std::ranges::move(page.Value, std::back_inserter(all.Value));
      all.NextLink = page.NextLink;
      all.DeltaLink = page.DeltaLink;
      return std::move(all);
    };
    all = co_await RunInBackground(std::move(append));
    if (all.NextLink.isEmpty()) co_return all;
    trail.Enter(all.NextLink);
    request.Path = QString::fromLatin1(withMissingOptions(addressOf(all.NextLink), first).toEncoded());
    if (!description.endsWith(" continued")) description += " continued";
  }
}

QUrl SharePointClientRestV2Base::GetContentRequestUri(const QString& driveId, const QString& itemId,
                                                      const QString& format) const {
  const QString option = format.isEmpty() ? QString() : "?format=" + Escaped(format);
  return addressOf(ItemPath(driveId, itemId) + "/content" + option);
}

Task<CloudResult<QUrl>> SharePointClientRestV2Base::GetPublicContentDownloadUriAsync(QString driveId, QString itemId,
                                                                                     QString format) {
  const auto self = shared_from_this();
  const QUrl address = GetContentRequestUri(driveId, itemId, format);
  co_return co_await WrapGenericCallAsync(
      [=, this]() -> Task<QUrl> {
        const auto headers = co_await _authenticator->ApplyAsync(address, /*forceRefresh=*/false);
        HttpAnswer answer = co_await sendPatientlyAsync({.Url = address, .Headers = headers, .HeadersOnly = true});
        if (answer.Status / 100 == 3 && !answer.Location.isEmpty()) co_return answer.Location;
        if (answer.Status / 100 == 2) co_return address;
        throw GraphException(answer.Status, codeOf(answer.Status), TextOfRefusal(answer.Status));
      },
      "Container " + driveId + " > Get public content download uri for " + itemId, "GetPublicContentDownloadUriAsync");
}

Task<CloudResult<std::shared_ptr<ByteStream>>> SharePointClientRestV2Base::DownloadAsync(GraphRequest request,
                                                                                         QString description,
                                                                                         QString callerName,
                                                                                         std::stop_token token) {
  const auto self = shared_from_this();
  co_return co_await WrapGenericCallAsync(
      [=, this] {
        LogRemoteCall(callerName, description, request);
        return downloadAsync(request, token);
      },
      description, callerName);
}

Task<std::shared_ptr<ByteStream>> SharePointClientRestV2Base::downloadAsync(GraphRequest request,
                                                                            std::stop_token token) {
  using namespace Platform;
  const auto self = shared_from_this();
  const auto http = Resolve<Framework::HttpClientService>();
  const QUrl address = addressOf(request.Path);
  const FilePath file = ApplicationData::TemporaryFolder() / QUuid::createUuid().toString(QUuid::WithoutBraces);
  const auto deletion = qScopeGuard([file] { Disk::Delete(file); });  // A stream that is open still reads it.
  for (int attempt = 1;; ++attempt) {
    TransferRequest question{.What = TransferRequest::Kind::Download, .Url = address, .File = file};
    question.Headers = co_await WaitAsync(_authenticator->ApplyAsync(address, /*forceRefresh=*/false), token);
    HttpTransfer transfer(http->Client(), question);
    const TaskSource<TransferOutcome> end;
    QObject::connect(&transfer, &HttpTransfer::Finished, [end](const auto& outcome) { end.SetResult(outcome); });
    const TransferOutcome outcome = co_await WaitAsync(end.GetTask(), token);
    if (outcome.Succeeded()) break;
    const int status = outcome.HttpStatus;
    if (status < 300) std::rethrow_exception(NetworkFailureOf(outcome));
    if (!isTransient(status) || attempt > MaxRetries) throw GraphException(status, codeOf(status), outcome.Message);
    co_await Framework::HandleErrorAsync({status, outcome.RetryAfter}, attempt, {RetryDelay, MaxRetries}, Log(), token);
  }
  co_return co_await Framework::FileStream::OpenAsync(file, Disk::OpenFile::Mode::Read);
}

Task<CloudResult<DriveItem>> SharePointClientRestV2Base::UploadLargeFileAsync(UploadSession session,
                                                                              std::shared_ptr<ByteStream> content) {
  const Task<DriveItem> upload = uploadAsync(std::move(session), std::move(content));
  if (const auto failure = co_await Framework::FailureOf(upload)) co_return CloudResult<DriveItem>::Ko(failure);
  co_return CloudResult<DriveItem>::Ok(upload.Result());
}

// The session's address is signed by itself, and other credentials would be refused there.
Task<DriveItem> SharePointClientRestV2Base::uploadAsync(UploadSession session, std::shared_ptr<ByteStream> content) {
  const auto self = shared_from_this();
  const QUrl address(session.UploadUrl);
  const qint64 size = content->Size();
  if (size == 0) throw ArgumentException("An empty file cannot be uploaded in slices.");
  // What has begun in the background goes on there, also when somebody saves meanwhile and cancels that.
  const std::stop_source background;
  const std::stop_token token = UserAction::Current() ? std::stop_token() : background.get_token();
  int failures = 0;
  // Small ones on a fast line would mostly wait for the service, which answers each. A shaky line gets them.
  qint64 sliceSize = SliceSize;
  qint64 readingAt = 0;
  Task<QByteArray> reading = content->ReadAtAsync(readingAt, sliceSize);
  for (qint64 position = 0;;) {
    QByteArray slice = co_await reading;
    if (readingAt != position) slice = co_await content->ReadAtAsync(position, sliceSize);
    if (slice.isEmpty()) throw CloudException("The file has become shorter while it was uploaded.");
    HttpQuestion question{.Method = "PUT", .Url = address, .Body = slice};
    question.Headers["Content-Type"] = "application/octet-stream";
    question.Headers["Content-Range"] =
        FormatInvariant("bytes {0}-{1}/{2}", position, position + slice.size() - 1, size).toUtf8();
    const Milliseconds start = Clock::Current().Elapsed();
    const Task<HttpAnswer> sending = sendPatientlyAsync(question, token);
    readingAt = position + slice.size();
    reading = content->ReadAtAsync(readingAt, sliceSize);  // While this one is on its way.
    std::exception_ptr failure = co_await Framework::FailureOf(sending);
    if (IsCancellation(failure)) std::rethrow_exception(failure);
    if (!failure) {
      const HttpAnswer answer = sending.Result();
      if (answer.Status == Accepted) {
        position += slice.size();
        failures = 0;
        if (Clock::Current().Elapsed() - start < 4s) sliceSize = std::min(2 * slice.size(), 16 * SliceSize);
        continue;
      }
      if (answer.Status / 100 == 2) {
        const Task<DriveItem> item = parseAsync<DriveItem>(answer.Body);
        failure = co_await Framework::FailureOf(item);
        if (!failure) co_return item.Result();  // Else the answer was cut.
      } else {
        failure = std::make_exception_ptr(GraphException::Of(answer.Status, answer.Body));
        const bool mayHaveArrived = answer.Status == RangeNotSatisfiable || answer.Status == NotFound;
        const bool mayPass = answer.Status >= 500 && answer.Status != DriveFull;
        if (!mayHaveArrived && !mayPass) std::rethrow_exception(failure);
      }
    }

    if (++failures == TriesForEachSlice) std::rethrow_exception(failure);
    sliceSize = SliceSize;
    co_await Delay(failures * 1s);
    const Task<std::optional<qint64>> asking = nextByteAsync(address);
    if (co_await Framework::FailureOf(asking)) continue;
    if (const std::optional<qint64> next = asking.Result()) {
      if (*next > position) failures = 0;
      position = *next;
      continue;
    }
    // The session has ended. If the file is there, only its last answer was lost.
    if (session.ItemPath.isEmpty()) std::rethrow_exception(failure);
    const auto item = co_await parseAsync<DriveItem>((co_await SendAsync({.Path = session.ItemPath}, token)).Body);
    const bool isOld = !session.ReplacedETag.isEmpty() && item.ETag == session.ReplacedETag;
    if (isOld || item.Size != size) std::rethrow_exception(failure);
    co_return item;
  }
}

/// Nothing where the session misses none, or is no more.
Task<std::optional<qint64>> SharePointClientRestV2Base::nextByteAsync(QUrl session) {
  const HttpAnswer answer = co_await sendPatientlyAsync({.Url = session});
  if (answer.Status == NotFound) co_return std::nullopt;
  if (answer.Status / 100 != 2) throw GraphException::Of(answer.Status, answer.Body);
  const auto ranges = TryFromJson<QStringList>(TryParseJson(answer.Body).value_or(Json())["nextExpectedRanges"]);
  if (!ranges || ranges->isEmpty()) co_return std::nullopt;
  co_return ranges->first().section('-', 0, 0).toLongLong();
}

Task<CloudResult<AsyncOperationStatus>> SharePointClientRestV2Base::PollForOperationCompletionAsync(
    QUrl monitorAddress) {
  using Result = CloudResult<AsyncOperationStatus>;
  const auto self = shared_from_this();
  try {
    const auto user = UserAction::Current();
    for (;; co_await Delay(PollingInterval, user ? cancellationOf(*user) : std::stop_token())) {
      const HttpAnswer answer = co_await sendPatientlyAsync({.Url = monitorAddress});
      const auto status = TryFromJson<AsyncOperationStatus>(TryParseJson(answer.Body).value_or(Json()));
      if (!status || status->Status.isEmpty())
        throw GraphException(answer.Status, "generalException", "Error retrieving monitor status.");
      const QString word = status->Status.toLower();
      if (word == "cancelled" || word == "failed" || word == "deletefailed") {
        const QString* message = status->Message.AsString();
        throw GraphException(0, "generalException", message ? *message : "The cloud could not copy: " + status->Status);
      }
      if (word == "completed") co_return Result::Ok(*status);
    }
  } catch (const std::exception&) {
    co_return Result::Ko(std::current_exception());
  }
}

bool SharePointClientRestV2Base::SupportFormat(const QString& fileType, const QString& format) {
  static const QStringList convertible{"csv", "doc",  "docx",  "odp", "ods",  "odt",  "pot", "potm", "potx", "pdf",
                                       "pps", "ppsx", "ppsxm", "ppt", "pptm", "pptx", "rtf", "xls",  "xlsx"};
  return withoutDots(format) == "pdf" && convertible.contains(withoutDots(fileType));
}

}  // namespace Ivra::Cloud::Core::MS
