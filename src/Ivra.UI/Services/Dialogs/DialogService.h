#pragma once
#include <deque>
#include <list>

#include "Ivra.Framework/Core/ObservableObject.h"
#include "Ivra.Framework/Services/IDialogService.h"
#include "Ivra.Framework/UI/HostedView.h"
#include "Ivra.Framework/UI/Lists/ViewModelList.h"

namespace Ivra::UI {

class LoadingDialogViewModel;

/// One dialog on the screen.
class DialogLayer : public Ivra::Framework::ObservableObject {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("The dialog service makes it.")
  IVRA_READONLY_PROPERTY(Ivra::Framework::UI::HostedView, Content, content)
  /// The higher lies on top.
  IVRA_PROPERTY(int, Level, level, 0)
  IVRA_PROPERTY(bool, IsTop, isTop, false)

 public:
  DialogLayer(QString view, std::shared_ptr<Framework::Dialog> dialog, int level);

  Q_INVOKABLE void Dismiss();
  /// Its view cannot be made, so nobody could ever answer it.
  Q_INVOKABLE void Abandon() { _dialog->Close(); }

 private:
  std::shared_ptr<Framework::Dialog> _dialog;
};

/// Decides what `DialogHost.qml` shows. What is asked before there is a window waits for it.
class DialogService : public Ivra::Framework::ObservableObject, public Ivra::Framework::IDialogService {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("It is a service.")
  IVRA_LIST(layers)
  IVRA_READONLY_PROPERTY(bool, IsOpen, isOpen, false)
  /// The loading indicator of work beside which people go on.
  IVRA_READONLY_PROPERTY(Ivra::Framework::UI::HostedView, Beside, beside)

 public:
  Task<DialogResult> AskAsync(Question question) override;
  Task<std::optional<QString>> AskTextAsync(Framework::TextQuestion question) override;
  Task<DialogResult> ShowAsync(QString view, std::shared_ptr<Framework::Dialog> viewModel) override;
  Subscription OnProgressLoading(UIProgress progress, QString title, std::function<void()> onCancel) override;
  bool IsLoading() const override { return !_loadings.empty(); }
  /// While the handle lives, work under that title keeps nobody from the page. All other work does.
  Subscription LetPeopleGoOnBeside(QString title);
  /// Whether the topmost waits for an answer, and not for work.
  bool IsAsking() const { return top() != _indicatorLayer; }

  /// As the Escape key does.
  void DismissTop();
  /// The window is going, or a visitor has gone: whoever waits for an answer gets none.
  void AbandonAll();

 private:
  struct Loading {
    UIProgress Progress;
    QString Title;
    std::function<void()> OnCancel;
    int Level;
  };

  Task<DialogResult> enqueueAsync(QString view, std::shared_ptr<Framework::Dialog> question);
  void removeWhenClosed(const Framework::Dialog& dialog, std::weak_ptr<DialogLayer> layer);
  void showLoadings();
  void settle();
  std::shared_ptr<DialogLayer> top() const;

  ViewModelList<DialogLayer> _layers;
  std::deque<std::shared_ptr<DialogLayer>> _questions;  // The first is shown.
  std::list<Loading> _loadings;                         // The last is shown, and the last beside the page.
  std::optional<QString> _titleBeside;
  std::shared_ptr<LoadingDialogViewModel> _indicator, _card;
  std::shared_ptr<DialogLayer> _indicatorLayer;
  int _lastLevel = 0;
};

}  // namespace Ivra::UI
