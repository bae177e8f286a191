/*
 * Sends the page's command and the Back key down one path, to the UI service.
 */
#include "Ivra.Framework/UI/ViewModels/PageViewModelBase.h"

#include "Ivra.Framework/Core/Ioc.h"
#include "Ivra.Framework/Services/IUIService.h"

namespace Ivra::Framework::UI {

RelayCommand* PageViewModelBase::GoBackCommand() {
  // Without a name, going back is not logged as a user action.
  return GetCheckCommand({}, [] { Resolve<IUIService>()->GoBack(); });
}

void PageViewModelBase::OnBackRequested() { GoBackCommand()->Execute(); }

}  // namespace Ivra::Framework::UI
