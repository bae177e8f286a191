#include "Ivra.UI/Pages/Start/AccountPanelViewModel.h"

#include "Ivra.Framework/Core/Async/Safe.h"
#include "Ivra.Framework/Core/Ioc.h"
#include "Ivra.Framework/Services/Res.h"
#include "Ivra.Sdk/Settings/Settings.h"

namespace Ivra::UI {

void AccountPanelViewModel::Initialize() {
  const auto accounts = Resolve<IMicrosoftAccountsService>();
  const auto update = [this](const MSAccount&) {
    Safe::Forget("onCurrentMSAccountUpdated", onCurrentMSAccountUpdated());
  };
  _subscriptions += accounts->AccountAdded.Subscribe(update);
  _subscriptions += accounts->AccountRemoved.Subscribe(update);
  _subscriptions +=
      Resolve<ISettings>()->ParameterChanged.Subscribe([this](const QString&) { RaiseAllPropertyChanged(); });
  update({});
}

void AccountPanelViewModel::Cleanup() {
  _subscriptions.Clear();
  _pictureLoad.Stop();
}

bool AccountPanelViewModel::IsOffered() const { return !Resolve<ISettings>()->Get(Settings::Offline); }
bool AccountPanelViewModel::HasAccount() const { return _account.has_value(); }

QString AccountPanelViewModel::Name() const {
  if (!_account) return Res::Get("StartPage.StartPageViewModel.MsAccountName");
  return _account->DisplayName.isEmpty() ? _account->UserName : _account->DisplayName;
}

QString AccountPanelViewModel::Initials() const { return Name().left(1).toUpper(); }

bool AccountPanelViewModel::ShowConnectionHelp() const {
  const auto settings = Resolve<ISettings>();
  return settings->IsSharedMode() && !_account && !settings->Get(Settings::Kiosk);
}

Task<> AccountPanelViewModel::onCurrentMSAccountUpdated() {
  const auto self = SharedFrom(this);
  const std::stop_token run = _pictureLoad.Restart();
  const auto accounts = Resolve<IMicrosoftAccountsService>();
  _account = accounts->CurrentOrganizationAccount();
  SetPicture({});
  RaiseAllPropertyChanged();
  if (!_account) co_return;
  try {
    const QByteArray picture = co_await accounts->GetCurrentAccountPictureAsync();
    if (!run.stop_requested()) SetPicture(PictureSource(picture));
  } catch (const Exception&) {
    ClassLogger().Warn("Failed to retreive picture", std::current_exception());
  }
}

}  // namespace Ivra::UI
