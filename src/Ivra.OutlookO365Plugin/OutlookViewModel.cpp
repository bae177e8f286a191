#include "Ivra.OutlookO365Plugin/OutlookViewModel.h"

#include "Ivra.CloudPlugins.Core.MS/Graph/GraphException.h"
#include "Ivra.CloudPlugins.Core.MS/Graph/GraphHttp.h"
#include "Ivra.Common/Web/WebEngine.h"
#include "Ivra.Core/Metadata/MetadataContainer.h"
#include "Ivra.Core/Metadata/ProjectDataKeys.h"
#include "Ivra.Framework/Core/Async/Safe.h"
#include "Ivra.Framework/Core/Web/WebAddress.h"
#include "Ivra.Framework/Services/Res.h"
#include "Ivra.OutlookO365Plugin/Mail/MailBuilder.h"
#include "Ivra.Sdk/Settings/Settings.h"

namespace Ivra::OutlookO365Plugin {
namespace {

constexpr auto View = "qrc:/Ivra/OutlookO365Plugin/EditingMail.qml";
constexpr auto Saved = "saved";

constexpr auto ComposePath = "/mail/deeplink/compose/";

/// Under this, Outlook on the web opens one mail for editing.
QString composeAddress() { return Resolve<ISettings>()->Get(Settings::Accounts::Microsoft::OutlookWeb) + ComposePath; }

QUrl linkTo(const Message& draft) {
  const QString id = QString::fromLatin1(QUrl::toPercentEncoding(draft.Id)).replace('-', "%2F");
  return QUrl::fromEncoded((composeAddress() + id + "?ItemID=" + id + "&exvsurl=1").toUtf8());
}

/// What the cloud layer says by itself is of its connection.
QString reasonOf(const std::exception_ptr& failure) {
  const bool isOfConnection = Framework::Is<CloudException>(failure) && !Framework::Is<GraphException>(failure);
  return isOfConnection ? Res::Get("ExportTarget.Outlook.Offline") : MessageOf(failure);
}

/// False where the project names a customer who is not invited: their documents are nothing for those who are.
bool mayConcern(const std::shared_ptr<Sdk::IProject>& project, const Event& event) {
  const auto customer = project ? project->FindData<QString>(Core::ProjectDataKeys::Email) : std::nullopt;
  if (!customer || customer->trimmed().isEmpty()) return true;
  return std::ranges::any_of(event.Invited, [&](const Event::Attendee& invited) {
    return invited.EmailAddress.Address.compare(customer->trimmed(), Qt::CaseInsensitive) == 0;
  });
}

}  // namespace

Task<bool> OutlookViewModel::ShowAsync() {
  const auto self = SharedFrom(this);
  if (!_context->UiContext().CanNavigate()) throw Exception(Res::Get("ExportTarget.Outlook.NeedsDialog"));
  Message draft;
  try {
    draft = co_await prepareDraftAsync();
    SetWebLink(linkTo(draft));
    Common::PrepareWebEngine();
    _context->UiContext().Navigate(Framework::Page::On(View, self));
    co_return co_await WaitAsync(_isSaved.GetTask(), _context->CancellationToken());
  } catch (const OperationCanceledException&) {
    if (_isSaved.IsDone()) co_return _isSaved.GetTask().Result();  // Both came at once: what is saved stays.
    ClassLogger().Info("Task has been cancelled, deleting draft and ending task.");
    Safe::Forget("Silent delete of cancelled draft", _mail->DeleteMessageAsync(draft));
  } catch (const Exception&) {
    showFailure("ExportTarget.Outlook.NotPrepared", std::current_exception());
  }
  co_return false;
}

Task<Message> OutlookViewModel::prepareDraftAsync() {
  const std::stop_token token = _context->CancellationToken();
  const UIProgress progress =
      _context->UiContext().GetDefaultProgressUI(Res::Get("ExportTarget.Outlook.Preparing"), false);
  const Subscription goingBack =
      _context->UiContext().BackRequested.Subscribe([this] { _context->UiContext().UserCancel(); });

  if (!co_await _mail->EnsureConnectedAsync()) throw Exception(Res::Get("ExportTarget.Outlook.NoAccount"));
  const std::vector<Event> events = co_await _mail->TryRetrieveCurrentEventAsync(token);
  Message message = co_await BuildMailAsync(_context);
  // Of several, nobody knows which this is.
  if (events.size() == 1 && mayConcern(_context->Info()->Project, events.front())) {
    message.Subject = events.front().Subject;
    message.ToRecipients = events.front().Attendees(_mail->Sender());
  }
  progress->Report(Res::Get("ExportTarget.Outlook.SendingDraft"));
  Message draft = co_await _mail->SendDraftAsync(std::move(message), token);
  if (draft.Id.isEmpty()) throw Exception("Failed to retrieve mail link");
  co_return draft;
}

QObject* OutlookViewModel::Profile() {
  if (!_profile && Common::WebProfile::IsForVisitors()) _profile = Common::WebProfile::Get({});
  return _profile ? _profile->Object() : nullptr;
}

QString OutlookViewModel::Script() const {
  return QString(R"(
    const tell = (method, status) => { if (String(method).toUpperCase() === 'PATCH' && status >= 200 && status < 300) send('%1', '') }
    const ask = window.fetch
    window.fetch = function(input, options) {
      const method = options?.method ?? input?.method
      return ask.apply(this, arguments).then(answer => { tell(method, answer.status); return answer })
    }
    const open = XMLHttpRequest.prototype.open
    XMLHttpRequest.prototype.open = function(method) {
      this.addEventListener('load', () => tell(method, this.status))
      return open.apply(this, arguments)
    })")
      .arg(Saved);
}

bool OutlookViewModel::IsOtherDraft(const QUrl& address) {
  const QString text = address.toString(QUrl::FullyEncoded), draft = WebLink().fileName(QUrl::FullyEncoded);
  // Outlook has several hosts. A page that a link in the mail leads to doesn't know the draft.
  if (address.path().startsWith(ComposePath, Qt::CaseInsensitive) && text.contains(draft, Qt::CaseInsensitive))
    _page = address;
  return text.startsWith(composeAddress(), Qt::CaseInsensitive) &&
         !text.contains(WebLink().toString(QUrl::FullyEncoded), Qt::CaseInsensitive);
}

void OutlookViewModel::OnMessage(const QUrl& origin, const QString& name) {
  const bool isOutlook = HaveSameOrigin(origin, WebLink()) || HaveSameOrigin(origin, _page);
  if (name == Saved && isOutlook) _isSaved.SetResult(true);
}

void OutlookViewModel::OnNavigationFailed(const QString& reason) {
  ClassLogger().Warn("The draft's page failed: " + reason);
  if (_isSaved.SetResult(false)) showFailure("ExportTarget.Outlook.NotSent", {});
}

void OutlookViewModel::showFailure(const QString& key, const std::exception_ptr& failure) {
  const QString reason = failure ? "\n\n" + reasonOf(failure) : QString();
  _context->UiContext().OnError(Res::Get(key) + reason, failure);
}

}  // namespace Ivra::OutlookO365Plugin
