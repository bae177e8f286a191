#pragma once
#include "Ivra.Framework/UI/HostedView.h"
#include "Ivra.UI/Pages/Start/Notifications/NotificationViewModelBase.h"

namespace Ivra::UI {

/// Shows a notification's steps in turn. It ends with the first that is not completed, or with the last.
class NotificationPresenterViewModel final : public Ivra::UI::NotificationViewModelBase {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("The notifications service makes it.")
  IVRA_READONLY_PROPERTY(Ivra::Framework::UI::HostedView, CurrentStep, currentStep)

 public:
  static constexpr auto View = "qrc:/Ivra/UI/Pages/Start/Notifications/NotificationsPresenter.qml";

  /// At least one step, and only valid ones.
  explicit NotificationPresenterViewModel(std::vector<Core::UI::NotificationStep> steps);

 private:
  void updateCurrentStep();
  template <class ViewModel>
  void show(const auto& step);

  const std::vector<Core::UI::NotificationStep> _steps;
  size_t _stepIndex = 0;
  Subscription _awaitingStep;
};

}  // namespace Ivra::UI
