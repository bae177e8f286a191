#pragma once
#include "Ivra.Framework/UI/ViewModels/PageViewModelBase.h"
#include "Ivra.UI/Activation/AppActivation.h"

namespace Ivra::UI {

/// The page on which the user arrives.
class StartPageViewModel : public Ivra::Framework::UI::PageViewModelBase, public IActivationHandlerPage {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("Navigation makes it.")
  IVRA_COMPUTED_PROPERTY(QString, ApplicationName, applicationName)
  IVRA_COMPUTED_PROPERTY(QString, Version, version)

 public:
  static constexpr auto View = "qrc:/Ivra/UI/Pages/Start/StartPage.qml";

  void OnNavigatedTo() override;
  Task<> HandleActivationAsync(std::shared_ptr<IAppActivation> activation) override;
};

}  // namespace Ivra::UI
