#pragma once
#include "Ivra.Framework/UI/ViewModels/DialogViewModelBase.h"
#include "Ivra.Sdk/Universes/IUniverseSource.h"

namespace Ivra::UI {

/// Asks for the drive on which the project's universe lies.
class UsbDialogViewModel final : public Ivra::Framework::UI::DialogViewModelBase {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("Whoever asks makes it.")
  IVRA_READONLY_PROPERTY(QString, SourceName, sourceName)
  IVRA_READONLY_PROPERTY(QString, SourceDescription, sourceDescription)

 public:
  static constexpr auto View = "qrc:/Ivra/UI/Pages/Project/Dialogs/UsbDialog.qml";

  explicit UsbDialogViewModel(const IUniverseSource& source) {
    SetSourceName(source.Name());
    SetSourceDescription(source.Description());
  }
};

}  // namespace Ivra::UI
