#include "Ivra.OutlookO365Plugin/Mail/MailService.h"

#include "Ivra.CloudPlugins.Core.MS/Authentication/SharePointBearerAuthentication.h"
#include "Ivra.CloudPlugins.Core.MS/Graph/GraphException.h"
#include "Ivra.Framework/Core/Async/Safe.h"
#include "Ivra.Framework/Core/Text/Culture.h"
#include "Ivra.Framework/Services/Res.h"
#include "Ivra.Sdk/Settings/Settings.h"

namespace Ivra::OutlookO365Plugin {
namespace {

using namespace Cloud::Core;

constexpr Logger logger{"MailService"};
constexpr int TooLarge = 413;
constexpr auto AroundNow = 15 * 60;  // Seconds.
/// A request takes 4 MiB, and Base64 makes 4 bytes of 3. The text needs room beside the attachments.
constexpr qint64 LargestInMail = 3'000'000;
/// What has fewer bytes goes in one request, as an upload takes no small file.
constexpr qint64 SmallestUpload = 3 << 20;
constexpr qint64 SliceSize = 12 * MS::SharePointClientRestV2Base::SliceSize;

struct Stored {
  QString Id;
  QString ParentFolderId;

  static void Fields(auto& field, auto& self) {
    field("id", self.Id);
    field("parentFolderId", self.ParentFolderId);
  }
};

class OutlookAuthentication final : public MS::SharePointBearerAuthentication {
 public:
  explicit OutlookAuthentication(std::shared_ptr<IMicrosoftAccountsService> accounts)
      : _accounts(std::move(accounts)) {}
  MS::SharePointAuthenticationProtocol Protocol() const override {
    return MS::SharePointAuthenticationProtocol::Custom;
  }

 private:
  QString LogInfo() const override { return "Outlook"; }
  Task<std::optional<MSAccountToken>> GetNewTokenAsync(QString resource, QString, MSAccountUIMode) override {
    return _accounts->RequestAccessTokenAsync({.Service = MSService::Outlook,
                                               .Scope = "user.read mail.readwrite calendars.read calendars.read.shared",
                                               .Resource = resource});
  }

  std::shared_ptr<IMicrosoftAccountsService> _accounts;
};

QString utc(const QDateTime& time) { return time.toUTC().toString("yyyy-MM-dd HH:mm:ss'Z'"); }

}  // namespace

MailService::MailService(std::shared_ptr<IMicrosoftAccountsService> accounts,
                         std::shared_ptr<Platform::INetworkStatus> network)
    : _accounts(accounts),
      _graph(std::make_shared<MS::SharePointClientRestV2Base>(
          Resolve<ISettings>()->Get(Settings::Accounts::Microsoft::Graph) + "/v1.0",
          std::make_shared<OutlookAuthentication>(accounts), "Outlook", logger, std::move(network))) {}

QString MailService::Sender() const {
  const auto account = _accounts->CurrentOrganizationAccount();
  return account ? account->UserName : QString();
}

Task<bool> MailService::EnsureConnectedAsync() {
  if (_accounts->GetMsServiceClientAppId(MSService::Outlook).isEmpty())
    throw Exception(Res::Get("ExportTarget.Outlook.NoClientId"));
  if (!co_await _accounts->CheckOrganizationAccountAsync()) co_await _accounts->ManageAccountsAsync();
  if (!_accounts->CurrentOrganizationAccount()) co_return false;
  _graph->Authenticator()->Invalidate();  // Somebody else may have signed in since.
  const QUrl service(Resolve<ISettings>()->Get(Settings::Accounts::Microsoft::Graph));
  try {
    co_await _graph->Authenticator()->ApplyAsync(service, /*forceRefresh=*/false);
  } catch (const CloudException&) {
    co_return false;  // The user has declined.
  }
  co_return true;
}

Task<std::vector<Event>> MailService::TryRetrieveCurrentEventAsync(std::stop_token token) {
  const QDateTime now = Clock::Current().Now();
  const QString range = "startDateTime=" + MS::Escaped(utc(now.addSecs(-AroundNow))) +
                        "&endDateTime=" + MS::Escaped(utc(now.addSecs(AroundNow)));
  const auto page = co_await _graph->CallAsync<MS::GraphPage<Event>>({.Path = "/me/calendarView?" + range}, {},
                                                                     "TryRetrieveCurrentEventAsync", token);
  ThrowIfStopped(token);
  if (!page.IsSuccess()) {
    logger.Error("Failed to retrieve current events", page.Exception);
    co_return {};
  }
  std::vector<Event> events = page.Result->Value;
  std::erase_if(events, [user = Sender()](const Event& event) {
    const bool isAlone = event.Invited.size() == 1 && event.Attendees(user).empty();
    return isAlone || event.Attendees({}).empty();
  });
  co_return events;
}

Task<Message> MailService::SendDraftAsync(Message message, std::stop_token token) {
  const qint64 size = message.Size();
  try {
    co_return co_await storeAsync(std::move(message), token);
  } catch (const GraphException& refusal) {
    if (refusal.Status != TooLarge) throw;
    throw Exception(Res::Format("ExportTarget.Outlook.TooLarge", Framework::GetBytesReadable(size)));
  }
}

Task<Message> MailService::storeAsync(Message message, std::stop_token token) {
  if (const auto account = _accounts->CurrentOrganizationAccount())
    message.From = EmailAddress{account->UserName, account->DisplayName};
  std::vector<FileAttachment> apart;
  if (message.Size() > LargestInMail) apart = std::exchange(message.Attachments, {});
  MS::GraphRequest request{.Method = "POST", .Path = "/me/mailFolders/Drafts/messages", .SendOnce = true};
  request.Body = co_await RunInBackground([message] { return ToRequest(message); });
  // Without the token: a draft that is stored after all must be known, to be deleted.
  const Stored ids = (co_await _graph->CallAsync<Stored>(request, {}, "SendDraftAsync")).GetResultOrThrow();
  const Message stored{.Id = ids.Id, .ParentFolderId = ids.ParentFolderId, .Subject = message.Subject};
  try {
    for (const FileAttachment& file : apart) co_await attachAsync(stored.Id, file, token);
    ThrowIfStopped(token);
  } catch (...) {
    Safe::Forget("Delete the unfinished draft", DeleteMessageAsync(stored));  // Nobody shall send it without its files.
    throw;
  }
  co_return stored;
}

Task<> MailService::attachAsync(QString messageId, FileAttachment file, std::stop_token token) {
  const QString attachments = "/me/messages/" + MS::Escaped(messageId) + "/attachments";
  const qint64 size = file.Bytes.size();
  if (size < SmallestUpload) {
    const QByteArray body = co_await RunInBackground([file] { return ToRequest(file); });
    co_await _graph->SendAsync({.Method = "POST", .Path = attachments, .Body = body, .SendOnce = true}, token);
    co_return;
  }
  JsonObject item{{"attachmentType", "file"}};
  item.Merge(file.Description());
  const auto session =
      co_await _graph->CallAsync<MS::UploadSession>({.Method = "POST",
                                                     .Path = attachments + "/createUploadSession",
                                                     .Body = PrintJson(JsonObject{{"AttachmentItem", item}})},
                                                    {}, "attachAsync", token);
  const QString address = session.GetResultOrThrow().UploadUrl;
  for (qint64 start = 0; start < size; start += SliceSize) {
    const QByteArray slice = file.Bytes.mid(start, SliceSize);
    const QString range = FormatInvariant("bytes {0}-{1}/{2}", start, start + slice.size() - 1, size);
    co_await _graph->SendAsync({.Method = "PUT",
                                .Path = address,
                                .Body = slice,
                                .ContentType = "application/octet-stream",
                                .ContentRange = range.toLatin1()},
                               token);
  }
}

Task<> MailService::DeleteMessageAsync(Message message) {
  if (message.Id.isEmpty() || message.ParentFolderId.isEmpty()) co_return;
  logger.Info("Deleting message " + message.Id);
  co_await _graph->SendAsync({.Method = "DELETE", .Path = "/me/messages/" + MS::Escaped(message.Id)}, {});
}

}  // namespace Ivra::OutlookO365Plugin
