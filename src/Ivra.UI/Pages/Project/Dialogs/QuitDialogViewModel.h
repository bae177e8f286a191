#pragma once
#include "Ivra.Framework/UI/ViewModels/DialogViewModelBase.h"

namespace Ivra::UI {

enum class QuitDialogResult { Save, ExitWithoutSaving, Cancel };

/// Asks what becomes of unsaved work.
class QuitDialogViewModel final : public Ivra::Framework::UI::DialogViewModelBase {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("Whoever asks makes it.")
  /// Why the project has to close. May be empty, and so may the warning.
  IVRA_READONLY_PROPERTY(QString, Content, content)
  IVRA_READONLY_PROPERTY(QString, WarningMessage, warningMessage)

 public:
  QuitDialogViewModel(const QString& message, bool warnsOfHistory);

  /// Whatever ends it but a button gives `Cancel`.
  Task<QuitDialogResult> ShowAsync();
};

}  // namespace Ivra::UI
