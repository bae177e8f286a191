#include "Ivra.UI/Services/Export/Internal/Delivery.h"

#include <QMimeData>

#include "Ivra.Core.UI/Services/App/NativeOpening.h"
#include "Ivra.Framework/Core/Async/TaskExtensions.h"
#include "Ivra.Framework/Core/Async/TaskSource.h"
#include "Ivra.Framework/Core/Ioc.h"
#include "Ivra.Framework/Services/IDialogService.h"
#include "Ivra.Framework/Services/INoticeService.h"
#include "Ivra.Framework/Services/Res.h"
#include "Ivra.Framework/Storage/Disk/Disk.h"
#include "Ivra.Framework/Storage/WriteDisk.h"
#include "Ivra.Platform/Clipboard.h"
#include "Ivra.Platform/Launcher.h"
#include "Ivra.Sdk/Export/ExportedFiles.h"
#include "Ivra.Sdk/Services/IPickerService.h"
#include "Ivra.Sdk/Settings/ISettings.h"

namespace Ivra::UI::Export {
namespace {

/// A name for one file, or a folder for several.
Task<std::optional<FilePath>> pickPlaceAsync(Files files) {
  const auto pickers = Resolve<IPickerService>();
  return files.size() == 1 ? pickers->PickSaveFileAsync(files.front().Name()) : pickers->PickSingleFolderAsync();
}

Task<bool> wantsAnotherPlaceAsync(std::exception_ptr failure) {
  const Question question{.Title = Res::Get("TaskService.Failure.Title"),
                          .Text = MessageOf(failure),
                          .Hint = Res::Get("Export.StillReady"),
                          .Primary = Res::Get("Export.AnotherPlace"),
                          .IsFailure = true};
  co_return co_await Resolve<IDialogService>()->AskAsync(question) == DialogResult::Primary;
}

void tellSaved(const std::vector<FilePath>& copies) {
  if (copies.empty()) return;
  QString folder = copies.front().Parent().ToString();
  folder.insert(1, QChar(0x2060));  // No line ends behind its first "/".
  TellNotice(copies.size() == 1 ? Res::Format("Export.SavedFile", copies.front().Name(), folder)
                                : Res::Format("Export.SavedFiles", copies.size(), folder));
}

}  // namespace

Task<> SaveAsync(Files files, std::shared_ptr<IExportContext> context) {
  if (files.empty()) co_return;
  const bool isSingle = files.size() == 1;
  std::optional<FilePath> place = co_await pickPlaceAsync(files);
  if (!place) co_return context->UiContext().UserCancel();  // Back to the choice of what goes where.
  // The board may have been closed behind the picker. What leaves it is ready all the same.
  const bool isClosed = context->CancellationToken().stop_requested();
  const std::stop_token token = isClosed ? std::stop_token() : context->CancellationToken();

  const UIProgress progress = context->UiContext().GetDefaultProgressUI(Res::Get("Export.Saving"), false);
  std::vector<FilePath> saved;  // In that place.
  for (int done = 0, count = static_cast<int>(files.size()); done < count;) {
    progress->Report({}, 1.0 * done / count, files[done].Name());
    const auto copying = WriteDisk({*place}, [file = files[done], place = *place, isSingle, token] {
      const FilePath copy = isSingle ? place : Disk::UniquePath(place.Child(file.Name()), false);
      Disk::Copy(file, copy, isSingle ? Disk::IfTaken::Replace : Disk::IfTaken::Fail, token);
      Disk::Flush(copy);  // It may be on a stick that is pulled at once.
      return copy;
    });
    const std::exception_ptr failure = co_await FailureOf(EndSoonAsync(copying, token));
    if (!failure) {
      saved.push_back(copying.Result());
      ++done;
      continue;
    }
    if (IsCancellation(failure)) std::rethrow_exception(failure);
    tellSaved(std::exchange(saved, {}));
    place = co_await wantsAnotherPlaceAsync(failure) ? co_await pickPlaceAsync(files) : std::nullopt;
    if (!place) co_return context->UiContext().UserCancel();
  }
  tellSaved(saved);
}

Task<> OpenAsync(Files files) {
  co_await RunInBackground([files] { ExportedFiles::KeepReadOnly(files); });
  QStringList refused;
  for (const FilePath& file : files) {
    const bool isProgram = co_await RunInBackground([file] { return Platform::IsRunnable(file); });
    if (isProgram || !co_await LaunchAsync(file.ToUrl())) refused << file.Name();
  }
  if (!refused.isEmpty()) throw Exception(Res::Format("Export.CannotOpen", refused.join(", ")));
}

bool CanMail() { return !Resolve<ISettings>()->IsSharedMode() && Resolve<Platform::MailComposer>()->IsAvailable(); }

Task<> MailAsync(Platform::MailDraft draft) {
  draft.Attachments =
      co_await RunInBackground([files = draft.Attachments] { return ExportedFiles::KeepForMail(files); });
  const TaskSource<bool> taken;
  Resolve<Platform::MailComposer>()->Compose(
      draft, [taken](bool isTaken) { taken.SetResult(isTaken); }, [] { TellNotice(Res::Get("Export.CannotMail")); });
  if (!co_await taken.GetTask()) throw Exception(Res::Get("Export.CannotMail"));
}

Task<> CopyToClipboardAsync(Files files) {
  co_await RunInBackground([files] { ExportedFiles::Keep(files); });
  QList<QUrl> addresses;
  for (const FilePath& file : files) addresses << file.ToUrl();
  auto content = std::make_unique<QMimeData>();
  content->setUrls(addresses);
  // Some file managers paste only this.
  content->setData("x-special/gnome-copied-files",
                   "copy\n" + QUrl::toStringList(addresses, QUrl::FullyEncoded).join('\n').toUtf8());
  Resolve<Platform::Clipboard>()->SetContent(std::move(content));
}

void CopyToClipboard(const QUrl& link) {
  auto content = std::make_unique<QMimeData>();
  content->setText(link.toString(QUrl::FullyEncoded));
  Resolve<Platform::Clipboard>()->SetContent(std::move(content));
}

}  // namespace Ivra::UI::Export
