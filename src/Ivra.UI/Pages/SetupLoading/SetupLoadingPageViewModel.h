#pragma once
#include "Ivra.Framework/UI/ViewModels/PageViewModelBase.h"
#include "Ivra.UI/Services/Shell/AppActivation.h"

namespace Ivra::UI {

/// The waiting screen of a start. It decides which page the user sees first.
class SetupLoadingPageViewModel : public Ivra::Framework::UI::PageViewModelBase, public IActivationHandlerPage {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("Navigation makes it.")

 public:
  static constexpr auto View = "qrc:/Ivra/UI/Pages/SetupLoading/SetupLoadingPage.qml";

  bool IsTransient() const override { return true; }
  Task<> HandleActivationAsync(std::shared_ptr<IAppActivation> activation) override;

 private:
  bool _isDeciding = false;
};

}  // namespace Ivra::UI
