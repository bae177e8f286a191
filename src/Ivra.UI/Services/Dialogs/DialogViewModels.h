#pragma once
#include "Ivra.Framework/Services/IDialogService.h"
#include "Ivra.Framework/UI/ViewModels/DialogViewModelBase.h"

// The dialogs that the service brings itself.
namespace Ivra::UI {

class QuestionDialogViewModel : public Ivra::Framework::UI::DialogViewModelBase {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("The dialog service makes it.")
  IVRA_READONLY_PROPERTY(QString, Title, title)
  IVRA_READONLY_PROPERTY(QString, Text, text)
  IVRA_READONLY_PROPERTY(QString, Hint, hint)
  IVRA_READONLY_PROPERTY(QString, PrimaryText, primaryText)
  IVRA_READONLY_PROPERTY(QString, SecondaryText, secondaryText)
  IVRA_READONLY_PROPERTY(QString, CloseText, closeText)
  IVRA_READONLY_PROPERTY(bool, IsDestructive, isDestructive)
  IVRA_READONLY_PROPERTY(bool, IsFailure, isFailure)

 public:
  static constexpr auto View = "qrc:/Ivra/UI/Services/Dialogs/QuestionDialog.qml";
  explicit QuestionDialogViewModel(const Question& question);

  /// The Return key, which never does what cannot be undone.
  Q_INVOKABLE void ChooseDefault();
};

class TextboxDialogViewModel : public Ivra::Framework::UI::DialogViewModelBase {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("The dialog service makes it.")
  IVRA_READONLY_PROPERTY(QString, Title, title)
  IVRA_READONLY_PROPERTY(QString, Label, label)
  IVRA_READONLY_PROPERTY(QString, PrimaryText, primaryText)
  IVRA_PROPERTY(QString, Value, value)

 public:
  static constexpr auto View = "qrc:/Ivra/UI/Services/Dialogs/TextboxDialog.qml";
  explicit TextboxDialogViewModel(const Framework::TextQuestion& question);
};

class LoadingDialogViewModel : public Ivra::Framework::UI::DialogViewModelBase {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("The dialog service makes it.")
  IVRA_READONLY_PROPERTY(QString, Title, title)
  IVRA_READONLY_PROPERTY(QString, Message, message)
  IVRA_READONLY_PROPERTY(QString, Details, details)
  /// From 0 to 1, or -1 while the end is not known.
  IVRA_READONLY_PROPERTY(double, Fraction, fraction, -1)
  IVRA_READONLY_PROPERTY(bool, CanCancel, canCancel, false)

 public:
  static constexpr auto View = "qrc:/Ivra/UI/Services/Dialogs/LoadingDialog.qml";
  static constexpr auto ViewBeside = "qrc:/Ivra/UI/Services/Dialogs/LoadingCard.qml";

  /// Follows this piece of work from now on.
  void Show(UIProgress progress, QString title, std::function<void()> onCancel);

  /// Asks the work to stop, if it can. The dialog stays until it has.
  void Dismiss() override;

 private:
  void read(const UIProgressInfo& progress, const QString& title);

  std::function<void()> _onCancel;
  Subscription _following;
};

}  // namespace Ivra::UI
