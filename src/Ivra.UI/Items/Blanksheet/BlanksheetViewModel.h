#pragma once
#include "Ivra.Common/UI/ItemTextViewModel.h"

namespace Ivra::UI::Items {

class BlanksheetViewModel : public Ivra::Common::ItemViewModelBase {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("The board makes it.")
  IVRA_READONLY_PROPERTY(Ivra::Common::ItemTextViewModel*, Writing, writing)
  /// What the text may grow to, before it is scaled to the sheet.
  IVRA_READONLY_PROPERTY(double, MaxTextWidth, maxTextWidth)

 private:
  void OnInitialize() override;
};

}  // namespace Ivra::UI::Items
