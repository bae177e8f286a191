#include "Ivra.WebVisualizerPlugin/WebVisualizerViewModel.h"

#include "Ivra.Core/Items/Item.h"
#include "Ivra.Framework/Core/Async/TaskExtensions.h"
#include "Ivra.Framework/Core/Ioc.h"
#include "Ivra.Framework/Core/Web/WebAddress.h"
#include "Ivra.Framework/Storage/Disk/Disk.h"
#include "Ivra.Sdk/Accounts/IMicrosoftAccountsService.h"
#include "Ivra.Sdk/Services/IPlatformService.h"
#include "Ivra.Sdk/Settings/MissingSetting.h"
#include "Ivra.WebVisualizerPlugin/Link/KeepsakeLinkViewModel.h"
#include "Ivra.WebVisualizerPlugin/Mail/MailFormViewModel.h"
#include "Ivra.WebVisualizerPlugin/Service/OpenInBrowser.h"
#include "Ivra.WebVisualizerPlugin/Service/WebVisualizerExceptions.h"

namespace Ivra::WebVisualizerPlugin {
namespace {

constexpr auto LoadingPage = "qrc:/Ivra/WebVisualizerPlugin/LoadingPage.qml";
constexpr auto ExportFinishedPage = "qrc:/Ivra/WebVisualizerPlugin/ExportFinishedPage.qml";
constexpr auto PollingInterval = 5s;
/// From its last answer to our last question. The package has arrived, and it is mostly away for a moment. A silent one
/// is asked twice, as each question takes minutes.
constexpr auto LongestAbsence = 30s;
constexpr qint64 Megabyte = 1'000'000;
/// Above this the service takes its time, and the page says how far it has come.
constexpr qint64 LargePackage = 50 * Megabyte;

QUrl addressIn(const Sdk::Setting<QString>& setting) { return QUrl(Resolve<ISettings>()->Get(setting)); }

/// Unless the settings say: on a shared computer where nobody has signed in, the link goes by mail.
KeepsakeResultMode resultModeOf(const WebVisualizerConfig& config, const ExportTargetContextInfo& info) {
  using enum KeepsakeResultMode;
  if (config.ResultMode != Auto) return config.ResultMode;
  return info.IsSharedMode && !Resolve<IMicrosoftAccountsService>()->CurrentOrganizationAccount() ? Email : Link;
}

/// The package belongs to its upload until that ends, also when nobody looks any more. If the program ends first, it
/// stays for the next start. Its mail is unsent again if the upload fails.
Task<> sendAsync(std::shared_ptr<IBackgroundTransfer> upload, FilePath folder, IBackgroundTransfer::Progress progress,
                 std::shared_ptr<UnsentMail> unsentMail) {
  UnsentMail mail = std::exchange(*unsentMail, {});
  co_await upload->StartOrResumeAsync(std::move(progress));
  if (upload->Info().EndStatus != BackgroundTransferEndStatus::Success) *unsentMail = std::move(mail);
  co_await RunInBackground([folder] { Disk::Delete(folder); });
}

}  // namespace

WebVisualizerViewModel::WebVisualizerViewModel(std::shared_ptr<IExportContext> context, WebVisualizerConfig config,
                                               std::shared_ptr<UnsentMail> unsentMail)
    : _context(std::move(context)),
      _config(std::move(config)),
      _resultMode(resultModeOf(_config, *_context->Info())),
      _unsentMail(std::move(unsentMail)),
      _packager(_context, _config),
      _client(addressIn(ServiceSettings::ServiceAddress)) {}

Task<> WebVisualizerViewModel::ExportAsync() {
  const auto self = SharedFrom(this);
  const std::stop_callback following(_context->CancellationToken(), [this] { _end.request_stop(); });
  const std::exception_ptr failure = co_await FailureOf(shareAsync());
  if (!_upload)
    co_await _packager.CleanupBackupFilesAsync();
  else if (!_isHidden)
    _upload->Cancel();
  if (failure && !IsCancellation(failure)) std::rethrow_exception(failure);
}

Task<> WebVisualizerViewModel::shareAsync() {
  if (!IsWebAddress(addressIn(ServiceSettings::ServiceAddress))) {
    Sdk::LogMissingSetting(ServiceSettings::ServiceAddress.Key);
    throw WebVisualizerException("ExportTarget.WebShare.NoService");
  }
  if (!_context->UiContext().CanNavigate()) throw WebVisualizerException("ExportTarget.WebShare.NoDialog");

  const QUrl address = co_await prepareAsync();
  if (_resultMode == KeepsakeResultMode::Email) {
    const auto form = MakeShared<MailFormViewModel>(_context, _config, _packageSize, *_unsentMail);
    const SharingInfo sharing = co_await form->FillInAsync(_end.get_token());
    *_unsentMail = {_context->Info()->Project, sharing};
    co_await uploadAsync(address, co_await packAsync(sharing));
    navigate(ExportFinishedPage, {.DisableMainAction = true});
    const TaskSource<> closed;  // Every way out of the page stops the token.
    co_await WaitAsync(closed.GetTask(), _end.get_token());
  } else {
    co_await uploadAsync(address, co_await packAsync({}));
    const auto link = MakeShared<KeepsakeLinkViewModel>(_context, _config, co_await awaitLinkAsync());
    co_await link->ShowAsync(_end.get_token());
  }
}

Task<QUrl> WebVisualizerViewModel::prepareAsync() {
  const UIProgress progress =
      _context->UiContext().GetDefaultProgressUI(Res::Get("ExportTarget.WebShare.Prepare"), false);
  const auto info = _context->Info();
  if (!info->Project ||
      std::ranges::none_of(info->ItemInstances, [](const auto& each) { return each->Item()->CanExport(); }))
    throw NoExportableItemsException();

  co_await _packager.PrepareAsync(progress);
  _packageSize = co_await _packager.GetExportFilesSizeAsync();
  if (const qint64 limit = _config.MaxPackageSize * Megabyte; _packageSize > limit)
    throw MaximumSizeException(_packageSize, limit);

  const UIProgress contacting =
      _context->UiContext().GetDefaultProgressUI(Res::Get("ExportTarget.WebShare.ContactServer"), false);
  const auto accounts = Resolve<IMicrosoftAccountsService>();
  const ExportProjectResponse store =
      co_await _client.GetUploadTokenAsync({.Culture = {},
                                            .MsAccountUserEmail = accounts->GetCurrentAccountProperty("email", ""),
                                            .MsAccountUserName = accounts->GetCurrentAccountProperty("fullName", ""),
                                            .HostName = Resolve<IPlatformService>()->WindowsCurrentUserMachineName(),
                                            .ResultMode = _resultMode,
                                            .IsPasswordProtected = _config.IsPasswordProtected},
                                           _end.get_token());
  const QUrl address = _client.UploadAddressOf(store);
  if (address.isEmpty()) throw WebVisualizerException("ExportTarget.WebShare.PrepareError", store.Error);
  _keepsakeId = store.KeepsakeId;
  co_return address;
}

Task<FilePath> WebVisualizerViewModel::packAsync(SharingInfo sharing) {
  // Nobody goes back to a mail that is being sent.
  const bool isMail = _resultMode == KeepsakeResultMode::Email;
  const UIProgress progress =
      _context->UiContext().GetDefaultProgressUI(Res::Get("ExportTarget.WebShare.Prepare"), isMail);
  const Task<FilePath> package = _packager.GeneratePackageAsync(std::move(sharing), progress);
  const std::exception_ptr failure = co_await FailureOf(package);
  if (failure && !IsCancellation(failure)) {
    ClassLogger().Error("Error occured during export upload", failure);
    throw PackagePreparationErrorException(failure);
  }
  co_return co_await package;
}

Task<> WebVisualizerViewModel::uploadAsync(QUrl address, FilePath package) {
  ThrowIfStopped(_end.get_token());
  navigate(LoadingPage, {.DisableMainAction = true, .RemoveFromHistoryWhenLeft = true});
  const auto size = co_await RunInBackground([package] { return Disk::Stat(package).value_or(Disk::Entry()).Size; });
  ThrowIfStopped(_end.get_token());

  const auto upload =
      WebExportClient::CreateUpload(address, package, size, CanHideUpload() && !_config.DisableNotification);
  _upload = upload;
  const auto report = [weak = WeakFrom(this)](const BackgroundTransferInfo& info) {
    if (const auto self = weak.lock(); self && info.TotalBytes > 0)
      self->SetProgress(static_cast<double>(info.Bytes) / static_cast<double>(info.TotalBytes));
  };
  co_await WaitAsync(sendAsync(upload, package.Parent(), report, _unsentMail), _end.get_token());
  _upload = nullptr;
  if (upload->Info().EndStatus != BackgroundTransferEndStatus::Success)
    throw PackageUploadException(upload->Info().ErrorMessage);
}

Task<ExportProjectLink> WebVisualizerViewModel::awaitLinkAsync() {
  SetIsPolling(true);
  showBytesUploaded(0);
  for (Milliseconds heard = Clock::Current().Elapsed();;) {
    const Milliseconds asked = Clock::Current().Elapsed();
    const Task<ExportProjectLink> asking = _client.GetExportProjectLinkAsync(_keepsakeId, _end.get_token());
    const std::exception_ptr failure = co_await FailureOf(asking);
    const bool isAway = failure ? !IsCancellation(failure) : asking.Result().IsBusy;
    if (!isAway) heard = asked;
    if (isAway && asked - heard < LongestAbsence) {
      co_await Delay(PollingInterval, _end.get_token());
      continue;
    }
    if (failure && !IsCancellation(failure))
      throw WebVisualizerException("ExportTarget.WebShare.ResultNull", MessageOf(failure));
    const ExportProjectLink link = co_await asking;
    if (!link.Error.isEmpty()) throw Exception(link.Error);
    if (link.State == KeepsakeState::Ready && IsWebAddress(QUrl(link.PublicUrl))) co_return link;
    if (link.State == KeepsakeState::Ready || link.State == KeepsakeState::Error ||
        link.State == KeepsakeState::Expired)
      throw WebVisualizerException("ExportTarget.WebShare.ResultNull");
    showBytesUploaded(link.BytesUploaded);
    co_await Delay(PollingInterval, _end.get_token());
  }
}

void WebVisualizerViewModel::showBytesUploaded(qint64 bytes) {
  if (_packageSize <= LargePackage) return;
  const double percent = 100.0 * static_cast<double>(bytes) / static_cast<double>(_packageSize);
  SetSizeWarning(Res::Format("ExportTarget.WebShare.Size", Framework::GetBytesReadable(_packageSize),
                             QString::number(std::min(percent, 100.0), 'f', 0)));
}

void WebVisualizerViewModel::navigate(const char* view, ExportNavigation how) {
  _context->UiContext().Navigate(Framework::Page::On(view, SharedFrom(this)), how);
}

bool WebVisualizerViewModel::CanHideUpload() const {
  if (_resultMode != KeepsakeResultMode::Email) return false;
  if (_config.ShareMode == ShareMode::Auto) return !_context->Info()->IsSharedMode;
  return _config.ShareMode == ShareMode::UIWithBackground;
}

bool WebVisualizerViewModel::CanShowMemoryDashboard() const {
  return !_context->Info()->IsSharedMode && !_config.DisableDashboardLink &&
         IsWebAddress(addressIn(ServiceSettings::DashboardAddress));
}

RelayCommand* WebVisualizerViewModel::CancelOperationCommand() {
  return GetCheckCommand("Share.Web.CancelUpload", [this] { _end.request_stop(); });
}

RelayCommand* WebVisualizerViewModel::HideUploadCommand() {
  return GetCheckCommand("Share.Web.Hide", [this] {
    _isHidden = true;
    _end.request_stop();
  });
}

RelayCommand* WebVisualizerViewModel::CloseCommand() {
  return GetCheckCommand("Share.Web.Close", [this] { _end.request_stop(); });
}

RelayCommand* WebVisualizerViewModel::ShowMemoryDashboardCommand() {
  return GetCheckCommand("Share.Web.ShowDashboard",
                         [] { return OpenInBrowserAsync(addressIn(ServiceSettings::DashboardAddress)); });
}

}  // namespace Ivra::WebVisualizerPlugin
