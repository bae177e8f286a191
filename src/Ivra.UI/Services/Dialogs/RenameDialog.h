#pragma once
#include "Ivra.Framework/UI/ViewModels/DialogViewModelBase.h"

namespace Ivra::UI {

/// Asks for a name. `Primary` keeps the named thing here, `Secondary` puts it on a USB drive.
class RenameDialog : public Ivra::Framework::UI::DialogViewModelBase {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("Whoever asks makes it.")
  /// Holds what was typed once the field has been left, or a button chosen.
  IVRA_PROPERTY(QString, Input, input)
  /// There is no drive yet: the dialog says so, and does not offer it.
  IVRA_PROPERTY(bool, WaitUsb, waitUsb, false)

 public:
  static constexpr auto View = "qrc:/Ivra/UI/Services/Dialogs/RenameDialogView.qml";
};

}  // namespace Ivra::UI
