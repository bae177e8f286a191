#pragma once
#include <QString>

#include "Ivra.Framework/Services/Dialog.h"
#include "Ivra.Framework/Services/UIProgressInfo.h"

namespace Ivra::Framework {

/// All are texts to show, not keys. A button without a text is left out; one that closes is always there.
struct Question {
  QString Title;
  QString Text;
  QString Hint;     ///< Softer, below the text: what to do about it.
  QString Primary;  ///< The main action, named by a verb.
  QString Secondary;
  QString Close;               ///< By default "Cancel", or "Close" where it is the only button.
  bool IsDestructive = false;  ///< The main action cannot be undone.
  bool IsFailure = false;
};

struct TextQuestion {
  QString Title;
  QString Label;
  QString Value;
  QString Primary;  ///< By default "OK".
};

/// All that covers the page and waits for the user.
///
/// Messages and questions queue, and show one at a time above everything else. Views and the loading indicator lie on
/// one another, the latest on top, so that a dialog may open the next and wait for it.
class IDialogService {
 public:
  virtual ~IDialogService() = default;

  virtual Task<DialogResult> AskAsync(Question question) = 0;

  /// Empty when the user cancels.
  virtual Task<std::optional<QString>> AskTextAsync(TextQuestion question) = 0;

  Task<> ShowMessageAsync(QString text, QString title = {}) { co_await AskAsync({.Title = title, .Text = text}); }

  /// Shows the QML file at `view` ("qrc:/Ivra/UI/…") until its view-model closes. The view is a `DialogFrame` with a
  /// `required property … viewModel`; the view-model is a QObject too.
  virtual Task<DialogResult> ShowAsync(QString view, std::shared_ptr<Dialog> viewModel) = 0;

  /// Shows the loading indicator for as long as the handle lives; of several handles, the latest is shown.
  /// With `onCancel` it has a Cancel button.
  virtual Subscription OnProgressLoading(UIProgress progress, QString title, std::function<void()> onCancel = {}) = 0;

  /// Whether some work shows the indicator, be it in front of the page or beside it.
  virtual bool IsLoading() const { return false; }

  Subscription OnLoading(QString message, std::function<void()> onCancel = {}, QString details = {}) {
    const auto progress = std::make_shared<UIProgressInfo>();
    progress->Report(std::move(message), {}, std::move(details));
    return OnProgressLoading(progress, {}, std::move(onCancel));
  }
};

}  // namespace Ivra::Framework

namespace Ivra {
using Framework::IDialogService, Framework::Question;
}
