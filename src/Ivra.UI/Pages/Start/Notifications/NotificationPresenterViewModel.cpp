#include "Ivra.UI/Pages/Start/Notifications/NotificationPresenterViewModel.h"

#include "Ivra.UI/Pages/Start/Notifications/InAppNotificationViewModel.h"
#include "Ivra.UI/Pages/Start/Notifications/WebPopupNotificationViewModel.h"

namespace Ivra::UI {

NotificationPresenterViewModel::NotificationPresenterViewModel(std::vector<Core::UI::NotificationStep> steps)
    : _steps(std::move(steps)) {
  updateCurrentStep();
}

template <class ViewModel>
void NotificationPresenterViewModel::show(const auto& step) {
  const auto viewModel = MakeShared<ViewModel>(step);
  _awaitingStep = viewModel->Ended.Subscribe([this](NotificationResultStatus status) {
    _awaitingStep.Reset();
    if (status == NotificationResultStatus::Completed && ++_stepIndex < _steps.size()) return updateCurrentStep();
    End(status);
  });
  SetCurrentStep({ViewModel::View, viewModel});
}

void NotificationPresenterViewModel::updateCurrentStep() {
  const auto& step = _steps[_stepIndex];
  if (const auto* message = std::get_if<Core::UI::InAppNotificationStep>(&step))
    show<InAppNotificationViewModel>(*message);
  else
    show<WebPopupNotificationViewModel>(std::get<Core::UI::WebPopupNotificationStep>(step));
}

}  // namespace Ivra::UI
