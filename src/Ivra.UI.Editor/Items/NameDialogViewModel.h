#pragma once
#include "Ivra.Framework/UI/ViewModels/DialogViewModelBase.h"

namespace Ivra::UI::Editor {

struct NameQuestion {
  QString Title;
  QString Name;
  std::function<bool(const QString& name)> IsValid;
  /// What the name is for. If it fails, the user reads why, and may try another name.
  std::function<Task<>(QString name)> Use;
};

/// Ends once the name was used, or the user has given up.
Task<> AskNameAsync(NameQuestion question);

class NameDialogViewModel final : public Ivra::Framework::UI::DialogViewModelBase {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("Whoever asks makes it.")
  IVRA_COMPUTED_PROPERTY(QString, Title, title)
  IVRA_READONLY_PROPERTY(QString, DesiredNewName, desiredNewName)
  IVRA_READONLY_PROPERTY(QString, ErrorMessage, errorMessage)
  IVRA_COMPUTED_PROPERTY(bool, IsValidName, isValidName)
  IVRA_COMMAND(OkCommand, okCommand)

 public:
  static constexpr auto View = "qrc:/Ivra/UI/Editor/Items/NameDialog.qml";
  explicit NameDialogViewModel(NameQuestion question);

  Q_INVOKABLE void Edit(const QString& text);
  /// Not while the name is being used.
  void Dismiss() override;

 private:
  Task<> okAsync();

  NameQuestion _question;
};

}  // namespace Ivra::UI::Editor
