#include "Ivra.UI/Pages/Start/StartPageViewModel.h"

#include "Ivra.Framework/Core/Async/Safe.h"
#include "Ivra.Framework/Services/Res.h"
#include "Ivra.Platform/ApplicationPackage.h"
#include "Ivra.UI/Setup/Setup.h"

namespace Ivra::UI {

QString StartPageViewModel::ApplicationName() const { return Platform::ApplicationPackage::Current().DisplayName; }

QString StartPageViewModel::Version() const {
  return Res::Format("StartPage.Version", Platform::ApplicationPackage::Current().Version.AsString());
}

void StartPageViewModel::OnNavigatedTo() { Safe::Forget("OnNavigatedTo", Setup::EnsureShellFullyInitializedAsync()); }

Task<> StartPageViewModel::HandleActivationAsync(std::shared_ptr<IAppActivation> activation) {
  co_await activation->HandleAsync(AppActivationUIContext::Start);
}

}  // namespace Ivra::UI
