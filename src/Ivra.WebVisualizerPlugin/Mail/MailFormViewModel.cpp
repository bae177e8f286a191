/*
 * Carries the form from its prefilled fields to the record that the mail is sent with. The
 * constructor takes recipients, subject and message from an unsent mail of the same project, or
 * else what it can from the project itself. FillInAsync() adds the sender and the stored signature
 * values, navigates to the page and waits until the send command completes `_sent`. Whether that
 * command can run is worked out afresh from the current fields, so changes to the recipient list
 * and the signature raise CanExecuteChanged.
 */
#include "Ivra.WebVisualizerPlugin/Mail/MailFormViewModel.h"

#include <QRegularExpression>

#include "Ivra.Core/Metadata/MetadataContainer.h"
#include "Ivra.Framework/Core/Async/Safe.h"
#include "Ivra.Framework/Core/Ioc.h"
#include "Ivra.Framework/Core/Text/Culture.h"
#include "Ivra.Framework/Core/Text/StringExtensions.h"
#include "Ivra.Framework/Services/Res.h"
#include "Ivra.Sdk/Accounts/IMicrosoftAccountsService.h"
#include "Ivra.Sdk/Services/IPlatformService.h"
#include "Ivra.Sdk/Settings/ISettings.h"
#include "Ivra.Sdk/Settings/Settings.h"
#include "Ivra.Sdk/Universes/IUniverseInfo.h"

namespace Ivra::WebVisualizerPlugin {
namespace {

// A project name of blanks counts as none. Then comes the universe's name, and a text from the
// resources if that is empty too, so that the subject starts out filled.
QString subjectFor(const IProject& project) {
  if (!project.Name().trimmed().isEmpty()) return project.Name();
  const auto& universe = project.UniverseInfo();
  const QString name = universe->IsEmpty() ? QString() : universe->FriendlyName();
  return name.isEmpty() ? Res::Get("ExportTarget.WebShare.Name") : name;
}

}  // namespace

// Email is declared before IsValid and so is set first: the check reads the trimmed text.
EmailViewModel::EmailViewModel(const QString& text) : Email(text.trimmed()), IsValid(Framework::IsValidEmail(Email)) {}

// DocumentsCount is declared before `_context`, so it reads `context` before that is moved away.
// Keep this order.
MailFormViewModel::MailFormViewModel(std::shared_ptr<IExportContext> context, WebVisualizerConfig config,
                                     qint64 packageSize, const UnsentMail& unsent)
    : DocumentsCount(Res::FormatWithCount(std::ssize(context->Info()->ItemInstances),
                                          "ExportTarget.WebShare.Document.Many", "ExportTarget.WebShare.Document.One",
                                          "ExportTarget.WebShare.Document.None")),
      Size(Framework::GetBytesReadable(packageSize)),
      _context(std::move(context)),
      _config(std::move(config)) {
  const auto& project = _context->Info()->Project;
  const bool isVisitors = Resolve<ISettings>()->Get(Settings::Kiosk);  // The next one comes to the same board.
  // A project that is gone locks to null and does not match. On a match, Recipients, Subject and
  // Message must be set, since they are dereferenced; sharingInfo() sets all three.
  if (!isVisitors && unsent.Project.lock() == project) {
    for (const QString& recipient : *unsent.Sharing.Recipients) addRecipient(recipient);
    SetSubject(*unsent.Sharing.Subject);
    // The form keeps plain '\n', and sharingInfo() writes "\r\n". Without the removal, "a\r\nb"
    // would go out as "a\r\r\nb" the next time.
    SetMessage(QString(*unsent.Sharing.Message).remove('\r'));
  } else {
    SetSubject(subjectFor(*project));
    // A recipient that is not valid would block sending, so a bad address from the project is not
    // taken over.
    if (const auto known = project->FindData<QString>("email"); known && Framework::IsValidEmail(*known))
      addRecipient(*known);
  }
  // IsSenderWrong is computed from the sender, so a change of the sender has to be announced as a
  // change of it too.
  _subscriptions += RegisterPropertyChanged(&MailFormViewModel::senderChanged,
                                            [this] { RaisePropertyChanged(&MailFormViewModel::isSenderWrongChanged); });

  // From here on a null `_signature` means that none is asked for; the send check, sharingInfo()
  // and saveData() rely on that.
  if (!_config.Signature || !_config.Signature->IsValid() || _context->Info()->IsSharedMode) return;
  _signature = MakeShared<SignatureViewModel>(*_config.Signature);
  _subscriptions += _signature->RegisterPropertyChanged(&SignatureViewModel::isValidChanged,
                                                        [this] { SendCommand()->RaiseCanExecuteChanged(); });
  _subscriptions += _signature->BackRequested.Subscribe([this] { _context->UiContext().Back(); });
  // Leaving the signature page stores its values even if the mail is never sent, provided that
  // there is a sender.
  _subscriptions += _signature->Left.Subscribe([this] { saveData(); });
}

Task<SharingInfo> MailFormViewModel::FillInAsync(std::stop_token token) {
  // Keeps the form alive while the coroutine is suspended, as the code after each wait still uses
  // `this`.
  const auto self = SharedFrom(this);
  const WebVisualizerData stored = co_await WebVisualizerDataStore::GetDataAsync();
  // A stop during the read ends the call before the page is shown.
  ThrowIfStopped(token);
  const QString last = stored.Email.value_or("");
  // The sender that was stored last wins over the one that the accounts suggest.
  SetSender(last.isEmpty() ? knownSender() : last);
  if (_signature && stored.SignatureData) _signature->Initialize(*stored.SignatureData);

  _context->UiContext().Navigate(Framework::Page::On(View, self));
  co_await WaitAsync(_sent.GetTask(), token);
  saveData();
  co_return sharingInfo();
}

// An organization account comes first, in shared mode too; the Windows user's address is asked for
// only outside it.
QString MailFormViewModel::knownSender() const {
  if (const auto account = Resolve<IMicrosoftAccountsService>()->CurrentOrganizationAccount()) return account->UserName;
  // On a shared computer it is somebody else's.
  return _context->Info()->IsSharedMode ? QString() : Resolve<IPlatformService>()->WindowsCurrentUserEmail();
}

// An empty sender is not marked as wrong, yet sharingInfoAreOk() still refuses it.
bool MailFormViewModel::IsSenderWrong() const { return !Sender().isEmpty() && !EmailViewModel(Sender()).IsValid; }

// The text after the last separator stays in the box: "ann;bob,c" adds "ann" and "bob" and leaves
// "c", while "ann;" leaves nothing. The empty part inside "\r\n" is dropped by addRecipient().
void MailFormViewModel::TypeRecipient(const QString& text) {
  static const QRegularExpression separators("[,;\\r\\n]");
  QStringList parts = text.split(separators);
  const QString last = parts.takeLast();
  for (const QString& part : parts) addRecipient(part);
  SetLastRecipientEmail(text);  // The box shows that, and has to hear of what is left.
  SetLastRecipientEmail(last);
}

void MailFormViewModel::TryAddLastRecipient() {
  addRecipient(LastRecipientEmail());
  SetLastRecipientEmail({});
}

// Taking out an entry can allow sending, if it was the one that is not valid, or prevent it, if it
// was the last.
void MailFormViewModel::RemoveRecipient(int index) {
  _recipientEmails.RemoveAt(index);
  SendCommand()->RaiseCanExecuteChanged();
}

// Blank text is ignored. Text that is no valid address is still added, and keeps the mail from
// being sent until it is removed.
void MailFormViewModel::addRecipient(const QString& text) {
  if (text.trimmed().isEmpty()) return;
  _recipientEmails.Add(MakeShared<EmailViewModel>(text));
  SendCommand()->RaiseCanExecuteChanged();
}

RelayCommand* MailFormViewModel::SendCommand() {
  return GetCheckCommand("Share.Web.Send",
                         [this] {
                           // sharingInfo() reads only the list, so the text still in the box must
                           // become a recipient before FillInAsync() goes on. Once `_sent` is
                           // done, CanExecute refuses a second run.
                           TryAddLastRecipient();
                           _sent.SetResult();
                         },
                         {.CanExecute = [this] { return !_sent.IsDone() && sharingInfoAreOk(); }});
}

RelayCommand* MailFormViewModel::EditSignatureCommand() {
  return GetCheckCommand("Share.Web.EditSignature", [this] {
    _context->UiContext().Navigate(Framework::Page::On(SignatureViewModel::View, _signature));
  });
}

// With an empty list, one valid address in the box is enough. One bad entry, in the list or in the
// box, refuses the whole form.
bool MailFormViewModel::sharingInfoAreOk() const {
  const auto recipients = _recipientEmails.Snapshot();
  const bool isTyping = !LastRecipientEmail().trimmed().isEmpty();
  return EmailViewModel(Sender()).IsValid && (isTyping || !recipients.empty()) &&
         std::ranges::all_of(recipients, [](const auto& recipient) { return recipient->IsValid; }) &&
         (!isTyping || EmailViewModel(LastRecipientEmail()).IsValid) && (!_signature || _signature->IsValid()) &&
         !Subject().isEmpty();
}

// Expects the box to have been emptied into the list. Recipients starts as an empty list, not as a
// missing value, because the loop below dereferences it.
SharingInfo MailFormViewModel::sharingInfo() const {
  SharingInfo info{.From = EmailViewModel(Sender()).Email,
                   .CcRecipients = _config.CcRecipients,
                   .CciRecipients = _config.CciRecipients,
                   .Recipients = QStringList(),
                   .Subject = Subject(),
                   .Message = QString(Message()).replace('\n', "\r\n"),
                   .Date = QDateTime::currentDateTime()};
  for (const auto& recipient : _recipientEmails.Snapshot()) *info.Recipients << recipient->Email;
  if (_signature) info.SignatureFields = _signature->ToDictionary();
  return info;
}

// A blank sender is passed as missing, and then the signature values are not stored either.
// Nothing here waits for the write.
void MailFormViewModel::saveData() const {
  const QString sender = Sender().trimmed();
  Safe::Forget("SaveData", WebVisualizerDataStore::SaveDataAsync(
                               {.Email = sender.isEmpty() ? std::nullopt : std::optional(sender),
                                .SignatureData = _signature ? _signature->ToData() : std::nullopt}));
}

}  // namespace Ivra::WebVisualizerPlugin
