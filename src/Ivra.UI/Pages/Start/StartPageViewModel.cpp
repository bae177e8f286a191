#include "Ivra.UI/Pages/Start/StartPageViewModel.h"

#include "Ivra.Framework/Services/Res.h"
#include "Ivra.Platform/ApplicationPackage.h"

namespace Ivra::UI {

QString StartPageViewModel::ApplicationName() const { return Platform::ApplicationPackage::Current().DisplayName; }

QString StartPageViewModel::Version() const {
  return Res::Format("StartPage.Version", Platform::ApplicationPackage::Current().Version.AsString());
}

}  // namespace Ivra::UI
