/*
 * Gives the cork board's view its background and the instance its button chrome, both from the
 * style in the instance's data. The style is read only at initialisation, with no subscription to
 * later changes.
 */
#pragma once
#include "Ivra.Common/UI/ItemViewModelBase.h"
#include "Ivra.UI/Items/CorkBoard/CorkBoardPlugin.h"

namespace Ivra::UI::Items {

class CorkBoardViewModel : public Ivra::Common::ItemViewModelBase {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("The board makes it.")
  /// A packaged picture's address.
  IVRA_READONLY_PROPERTY(QString, Background, background)

 private:
  void OnInitialize() override {
    const CorkBoardStyle& style = CorkBoardPlugin::GetStyle(Instance());
    SetBackground(style.Background);
    Instance().SetLightButtonChrome(style.LightButtonChrome);
  }
};

}  // namespace Ivra::UI::Items
