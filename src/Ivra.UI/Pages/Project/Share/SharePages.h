#pragma once
#include "Ivra.Framework/Core/Async/TaskSource.h"
#include "Ivra.Framework/Services/UIProgressInfo.h"
#include "Ivra.Framework/UI/ViewModels/PageViewModelBase.h"

// The pages that the share dialog lends to every target.
namespace Ivra::UI {

/// Asks whether all goes into one PDF.
class ShareOptionsViewModel final : public Ivra::Framework::UI::PageViewModelBase {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("A share makes it.")

 public:
  static constexpr auto View = "qrc:/Ivra/UI/Pages/Project/Share/ShareOptionsView.qml";

  /// `onReturn` runs when the user comes back to the page after answering.
  explicit ShareOptionsViewModel(std::function<void()> onReturn) : _onReturn(std::move(onReturn)) {}

  Task<bool> AnswerAsync() const { return _answer.GetTask(); }
  Q_INVOKABLE void SelectConcatenate() { _answer.SetResult(true); }
  Q_INVOKABLE void SelectSeparate() { _answer.SetResult(false); }

  void OnNavigatedTo() override {
    if (_answer.IsDone()) _onReturn();
  }

 private:
  std::function<void()> _onReturn;
  TaskSource<bool> _answer;
};

class ShareProgressViewModel final : public Ivra::Framework::UI::PageViewModelBase {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("A share makes it.")
  IVRA_READONLY_PROPERTY(QString, Message, message)
  IVRA_READONLY_PROPERTY(QString, Details, details)
  /// From 0 to 1; negative while the end is not known.
  IVRA_READONLY_PROPERTY(double, CurrentValue, currentValue)

 public:
  static constexpr auto View = "qrc:/Ivra/UI/Pages/Project/Share/ShareProgressView.qml";

  explicit ShareProgressViewModel(const UIProgress& progress) {
    const auto show = [this, progress] {
      SetMessage(progress->UIMessage());
      SetDetails(progress->Details());
      SetCurrentValue(progress->Progress().value_or(-1));
    };
    show();
    _following = progress->Changed.Subscribe(show);
  }

 private:
  Subscription _following;
};

class ShareErrorViewModel final : public Ivra::Framework::UI::PageViewModelBase {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("A share makes it.")
  IVRA_READONLY_PROPERTY(QString, Message, message)
  /// For whoever helps the user; may be empty.
  IVRA_READONLY_PROPERTY(QString, Details, details)
  IVRA_PROPERTY(bool, ShowDetails, showDetails, false)

 public:
  static constexpr auto View = "qrc:/Ivra/UI/Pages/Project/Share/ShareErrorView.qml";

  ShareErrorViewModel(const QString& message, const QString& details) {
    SetMessage(message);
    SetDetails(details);
  }
};

}  // namespace Ivra::UI
