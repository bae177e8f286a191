#include "Ivra.UI.Editor/Items/NameDialogViewModel.h"

#include "Ivra.Framework/Core/Ioc.h"
#include "Ivra.Framework/Services/IDialogService.h"
#include "Ivra.Framework/Services/Res.h"

namespace Ivra::UI::Editor {

Task<> AskNameAsync(NameQuestion question) {
  const auto dialog = MakeShared<NameDialogViewModel>(std::move(question));
  co_await Resolve<IDialogService>()->ShowAsync(NameDialogViewModel::View, dialog);
}

NameDialogViewModel::NameDialogViewModel(NameQuestion question) : _question(std::move(question)) {
  SetDesiredNewName(_question.Name);
}

QString NameDialogViewModel::Title() const { return _question.Title; }
bool NameDialogViewModel::IsValidName() const { return _question.IsValid(DesiredNewName()); }

void NameDialogViewModel::Edit(const QString& text) {
  SetDesiredNewName(text);
  const bool isWrong = !text.trimmed().isEmpty() && !IsValidName();
  SetErrorMessage(isWrong ? Res::Format("Editor.InvalidName", text) : QString());
  RaisePropertyChanged(&NameDialogViewModel::isValidNameChanged);
}

void NameDialogViewModel::Dismiss() {
  if (!OkCommand()->ExecutionInProgress()) Close();
}

RelayCommand* NameDialogViewModel::OkCommand() {
  return GetCheckCommand({}, [this] { return okAsync(); }, {.CanExecute = [this] { return IsValidName(); }});
}

Task<> NameDialogViewModel::okAsync() {
  const auto self = SharedFrom(this);
  const std::exception_ptr failure = co_await FailureOf(InvokeAsync(_question.Use, DesiredNewName()));
  if (!failure) co_return Close(DialogResult::Primary);
  ClassLogger().Warn("could not use the name \"" + DesiredNewName() + "\"", failure);
  SetErrorMessage(MessageOf(failure));
}

}  // namespace Ivra::UI::Editor
