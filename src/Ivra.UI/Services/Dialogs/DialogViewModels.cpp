#include "Ivra.UI/Services/Dialogs/DialogViewModels.h"

#include "Ivra.Framework/Core/Async/Safe.h"
#include "Ivra.Framework/Services/Res.h"

namespace Ivra::UI {

QuestionDialogViewModel::QuestionDialogViewModel(const Question& question) {
  const bool isMessage = question.Primary.isEmpty() && question.Secondary.isEmpty();
  SetTitle(question.Title);
  SetText(question.Text);
  SetHint(question.Hint);
  SetPrimaryText(question.Primary);
  SetSecondaryText(question.Secondary);
  SetCloseText(question.Close.isEmpty() ? Res::Get(isMessage ? "Close" : "Cancel") : question.Close);
  SetIsDestructive(question.IsDestructive);
  SetIsFailure(question.IsFailure);
}

void QuestionDialogViewModel::ChooseDefault() {
  if (PrimaryText().isEmpty() || IsDestructive())
    Dismiss();
  else
    ChoosePrimary();
}

TextboxDialogViewModel::TextboxDialogViewModel(const Framework::TextQuestion& question) {
  SetTitle(question.Title);
  SetLabel(question.Label);
  SetValue(question.Value);
  SetPrimaryText(question.Primary.isEmpty() ? Res::Get("Ok") : question.Primary);
}

void LoadingDialogViewModel::Show(UIProgress progress, QString title, std::function<void()> onCancel) {
  _onCancel = std::move(onCancel);
  SetCanCancel(_onCancel != nullptr);
  read(*progress, title);
  _following = progress->Changed.Subscribe([this, work = progress.get(), title] { read(*work, title); });
}

/// Work without a title is headed by its message.
void LoadingDialogViewModel::read(const UIProgressInfo& progress, const QString& title) {
  const QString& heading = title.isEmpty() ? progress.UIMessage() : title;
  SetTitle(heading.isEmpty() ? Res::Get("Loading") : heading);
  SetMessage(title.isEmpty() ? QString() : progress.UIMessage());
  SetDetails(progress.Details());
  SetFraction(progress.Progress() ? std::max(0.0, *progress.Progress()) : -1);
}

void LoadingDialogViewModel::Dismiss() {
  if (_onCancel) Safe::Run(_onCancel);
}

}  // namespace Ivra::UI
