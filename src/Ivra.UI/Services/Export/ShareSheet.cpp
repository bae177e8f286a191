#include "Ivra.UI/Services/Export/ShareSheet.h"

#include "Ivra.Framework/Core/Ioc.h"
#include "Ivra.Framework/Services/IDialogService.h"
#include "Ivra.Framework/Services/Res.h"
#include "Ivra.Sdk/Settings/Settings.h"
#include "Ivra.UI/Services/Export/Internal/Delivery.h"

namespace Ivra::UI {
namespace {

constexpr auto PageView = "qrc:/Ivra/UI/Services/Export/ShareSheetPage.qml";
constexpr auto DialogView = "qrc:/Ivra/UI/Services/Export/ShareSheetDialog.qml";

struct Look {
  const char* Icon;
  const char* Key;
};
constexpr std::array<Look, 4> Looks{{{"mail_outline", "ShareSheet.Mail"},
                                     {"content_copy", "ShareSheet.Copy"},
                                     {"save_alt", "ShareSheet.Save"},
                                     {"open_in_new", "ShareSheet.Open"}}};

std::vector<ShareWay> allowedWays(bool areFiles) {
  namespace Workspace = Settings::Workspace;
  const auto settings = Resolve<ISettings>();
  std::vector<ShareWay> ways;
  if (Export::CanMail()) ways.push_back(ShareWay::Mail);
  ways.push_back(ShareWay::Copy);
  if (areFiles && !settings->Get(Workspace::Share::DisableSaveAsAction) && !settings->Get(Workspace::Ui::DisableSaveAs))
    ways.push_back(ShareWay::Save);
  if (areFiles && !settings->Get(Workspace::Ui::DisableOpenExternal)) ways.push_back(ShareWay::Open);
  return ways;
}

}  // namespace

Task<std::optional<ShareWay>> ShareSheet::AskForFilesAsync(QString title, std::shared_ptr<IExportContext> context) {
  const auto sheet = MakeShared<ShareSheet>(title, allowedWays(true));
  const std::stop_callback onStop(context->CancellationToken(), [&] { sheet->Close(); });
  if (!context->UiContext().CanNavigate())
    co_await Resolve<IDialogService>()->ShowAsync(DialogView, sheet);
  else if (context->UiContext().Navigate(Framework::Page::On(PageView, sheet), {.RemoveFromHistoryWhenLeft = true}))
    co_await sheet->ClosedAsync();
  co_return sheet->_chosen;
}

Task<> ShareSheet::ShareLinkAsync(QString title, QString description, QUrl link) {
  const auto sheet = MakeShared<ShareSheet>(title, allowedWays(false));
  co_await Resolve<IDialogService>()->ShowAsync(DialogView, sheet);
  if (sheet->_chosen == ShareWay::Copy) Export::CopyToClipboard(link);
  if (sheet->_chosen == ShareWay::Mail)
    co_await Export::MailAsync({.Subject = title, .Body = description + '\n' + link.toString(QUrl::FullyEncoded)});
}

ShareSheet::ShareSheet(const QString& title, std::vector<ShareWay> ways) : _offered(std::move(ways)) {
  QVariantList shown;
  for (const ShareWay way : _offered) {
    const auto [icon, key] = Looks[static_cast<size_t>(way)];
    shown << QVariantMap{{"icon", icon}, {"name", Res::Get(key)}, {"details", Res::Get(key + QString(".Details"))}};
  }
  SetTitle(title);
  SetWays(shown);
}

void ShareSheet::Choose(int index) {
  if (ClosedAsync().IsDone()) return;
  _chosen = _offered.at(index);
  Close(DialogResult::Primary);
}

}  // namespace Ivra::UI
