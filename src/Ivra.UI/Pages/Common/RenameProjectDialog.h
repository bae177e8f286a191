#pragma once
#include "Ivra.Framework/UI/ViewModels/DialogViewModelBase.h"

namespace Ivra::UI {

/// Empty when the user cancels. Else it is trimmed, not empty, and not the present name.
Task<std::optional<QString>> AskNewProjectNameAsync(QString name);

class RenameProjectDialogViewModel final : public Ivra::Framework::UI::DialogViewModelBase {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("Whoever asks makes it.")
  IVRA_READONLY_PROPERTY(QString, InitialName, initialName)
  IVRA_READONLY_PROPERTY(QString, Name, name)
  IVRA_READONLY_PROPERTY(bool, CanRename, canRename, false)

 public:
  static constexpr auto View = "qrc:/Ivra/UI/Pages/Common/RenameProjectDialog.qml";
  explicit RenameProjectDialogViewModel(const QString& name);

  Q_INVOKABLE void Edit(const QString& text);
  Q_INVOKABLE void Rename();
};

}  // namespace Ivra::UI
