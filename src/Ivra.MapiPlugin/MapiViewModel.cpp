/*
 * Takes one export from the making of its files to the launch of the mail helper. `ShowAsync`
 * prepares the files, then either sends at once or shows a page and waits for `_end`. `sendAsync`,
 * run directly or by the page's command, keeps the files, composes the mail, hands it to
 * `MapiExternalService` and sets `_end`. `_mailFiles` carries the files from step to step.
 */
#include "Ivra.MapiPlugin/MapiViewModel.h"

#include "Ivra.Core/Metadata/MetadataContainer.h"
#include "Ivra.Framework/Core/Ioc.h"
#include "Ivra.Framework/Core/Text/Culture.h"
#include "Ivra.Framework/Services/IUIService.h"
#include "Ivra.Framework/Services/Res.h"
#include "Ivra.Framework/Storage/Disk/Disk.h"
#include "Ivra.MapiPlugin/MapiExternalService.h"
#include "Ivra.Platform/MailComposer.h"
#include "Ivra.Sdk/Export/ExportedFiles.h"

namespace Ivra::MapiPlugin {
namespace {

constexpr auto View = "qrc:/Ivra/MapiPlugin/ConfirmPage.qml";

}  // namespace

Task<> MapiViewModel::ShowAsync() {
  // Keeps this object alive while the coroutine is suspended.
  const auto self = SharedFrom(this);
  // Asked first, so that no files are made in vain.
  if (!Resolve<Platform::MailComposer>()->IsAvailable()) co_return showFailure("ExportTarget.Mapi.SendError", {});

  // The exception comes as a value, which lets a cancellation end quietly while other failures are
  // logged and shown.
  const auto failure = co_await FailureOf(prepareAttachmentsAsync());
  if (IsCancellation(failure) || _context->CancellationToken().stop_requested()) co_return;
  if (failure) {
    ClassLogger().Error("An error occured during preparation of attachements", failure);
    co_return showFailure("ExportTarget.Mapi.PrepareError", failure);
  }
  // Where no page can be shown, the mail goes out without confirmation.
  if (!_context->UiContext().CanNavigate()) co_return co_await sendAsync();
  _context->UiContext().Navigate(Framework::Page::On(View, self));
  // Waits for `sendAsync` to finish or for the export to be cancelled; neither is a failure to the
  // caller.
  co_await FailureOf(WaitAsync(_end.GetTask(), _context->CancellationToken()));
}

Task<> MapiViewModel::prepareAttachmentsAsync() {
  const UIProgress progress =
      _context->UiContext().GetDefaultProgressUI(Res::Get("ExportTarget.Mapi.Preparing"), false);
  const std::optional<DataPackage> package = _context->ExportToDataPackage("MapiExportTarget");
  if (!package) throw Exception(Res::Get("ExportTarget.Mapi.Document.None"));
  _mailFiles = co_await package->GetStorageItemsAsync(progress);
  // The lambda gets its own copy of the list, since it runs on another thread. A file that cannot
  // be examined counts as 0 bytes.
  const qint64 size = co_await RunInBackground([files = _mailFiles] {
    qint64 sum = 0;
    for (const FilePath& file : files) sum += Disk::Stat(file).value_or(Disk::Entry()).Size;
    return sum;
  });
  SetReadableSize(Framework::GetBytesReadable(size));
  SetFilesCountString(Res::FormatWithCount(std::ssize(_mailFiles), "ExportTarget.Mapi.Document.Many",
                                           "ExportTarget.Mapi.Document.One", "ExportTarget.Mapi.Document.None"));
}

RelayCommand* MapiViewModel::SendCommand() {
  // Once `_end` is set, the mail cannot be sent again from this page.
  return GetCheckCommand("Share.Mapi.Send", [this] { return sendAsync(); },
                         {.CanExecute = [this] { return !_end.IsDone(); }});
}

Task<> MapiViewModel::sendAsync() {
  const auto self = SharedFrom(this);
  if (_context->CancellationToken().stop_requested()) co_return;
  // This has to come before `compose`, which attaches the paths that are in `_mailFiles` by then.
  _mailFiles = co_await RunInBackground([files = _mailFiles] { return ExportedFiles::KeepForMail(files); });
  const Mail mail = compose();
  // The result tells the service whether there is a fullscreen to return to.
  const bool leftFullscreen = Resolve<IUIService>()->LeaveFullscreen();
  const auto failure = co_await FailureOf(Resolve<MapiExternalService>()->SendMailAsync(mail, leftFullscreen));
  if (failure) {
    ClassLogger().Error("An error occured during MapiExternalService mail sending", failure);
    showFailure("ExportTarget.Mapi.SendError", failure);
  }
  // Set after a failure too, or `ShowAsync` would go on waiting behind the page.
  _end.SetResult();
}

Mail MapiViewModel::compose() const {
  Mail mail{.To = expandValue(_config.Recipient),
            .Subject = expandValue(_config.Subject),
            .Body = expandValue(_config.Template.Body)};
  // With "name" in `DynamicData` and the value "Ann", "Dear {name}" becomes "Dear Ann". A key that
  // has no value, or is not listed, keeps its braces. The keys are filled in one after another, so
  // a value that contains a later key in braces is expanded as well.
  if (mail.Body)
    for (const QString& key : _config.Template.DynamicData)
      if (const auto value = projectValue(key)) mail.Body->replace('{' + key + '}', *value);
  for (const FilePath& file : _mailFiles) mail.Attachments << file.ToString();
  return mail;
}

std::optional<QString> MapiViewModel::expandValue(const QString& value) const {
  // A null text leaves the field out of the mail, while an empty one is passed on as it is.
  if (value.isNull()) return std::nullopt;
  if (!value.startsWith('@')) return value;
  // All leading signs are dropped, so "@@email" looks up "email" just as "@email" does.
  QString key = value;
  while (key.startsWith('@')) key.remove(0, 1);
  return projectValue(key);
}

std::optional<QString> MapiViewModel::projectValue(const QString& key) const {
  const auto& project = _context->Info()->Project;
  // Without a project each key counts as having no value.
  return project ? project->FindData<QString>(key) : std::nullopt;
}

void MapiViewModel::showFailure(const QString& key, const std::exception_ptr& failure) {
  const QString reason = failure ? "\n\n" + MessageOf(failure) : QString();
  _context->UiContext().OnError(Res::Get(key) + reason, failure);
}

}  // namespace Ivra::MapiPlugin
