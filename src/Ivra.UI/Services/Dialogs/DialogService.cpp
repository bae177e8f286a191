#include "Ivra.UI/Services/Dialogs/DialogService.h"

#include "Ivra.Framework/Core/Async/Safe.h"
#include "Ivra.UI/Services/Dialogs/DialogViewModels.h"

namespace Ivra::UI {
namespace {

constexpr int questionLevel = std::numeric_limits<int>::max();

}  // namespace

DialogLayer::DialogLayer(QString view, std::shared_ptr<Framework::Dialog> dialog, int level)
    : _dialog(std::move(dialog)) {
  SetContent({std::move(view), std::dynamic_pointer_cast<QObject>(_dialog)});
  SetLevel(level);
}

void DialogLayer::Dismiss() {
  Safe::Run([this] { _dialog->Dismiss(); });
}

Task<DialogResult> DialogService::AskAsync(Question question) {
  return enqueueAsync(QuestionDialogViewModel::View, MakeShared<QuestionDialogViewModel>(question));
}

Task<std::optional<QString>> DialogService::AskTextAsync(Framework::TextQuestion question) {
  const auto dialog = MakeShared<TextboxDialogViewModel>(question);
  if (co_await enqueueAsync(TextboxDialogViewModel::View, dialog) != DialogResult::Primary) co_return std::nullopt;
  co_return dialog->Value();
}

Task<DialogResult> DialogService::enqueueAsync(QString view, std::shared_ptr<Framework::Dialog> question) {
  removeWhenClosed(*question, _questions.emplace_back(MakeShared<DialogLayer>(view, question, questionLevel)));
  settle();
  return question->ClosedAsync();
}

Task<DialogResult> DialogService::ShowAsync(QString view, std::shared_ptr<Framework::Dialog> viewModel) {
  const auto layer = MakeShared<DialogLayer>(view, viewModel, ++_lastLevel);
  removeWhenClosed(*viewModel, layer);
  _layers.Add(layer);
  settle();
  return viewModel->ClosedAsync();
}

void DialogService::removeWhenClosed(const Framework::Dialog& dialog, std::weak_ptr<DialogLayer> layer) {
  dialog.ClosedAsync().WhenDone([weak = WeakFrom(this), layer] {
    const auto self = weak.lock();
    if (!self) return;
    const auto closed = layer.lock();
    self->_layers.Remove(closed.get());
    std::erase(self->_questions, closed);
    self->settle();
  });
}

Subscription DialogService::OnProgressLoading(UIProgress progress, QString title, std::function<void()> onCancel) {
  const auto place =
      _loadings.insert(_loadings.end(), {std::move(progress), std::move(title), std::move(onCancel), ++_lastLevel});
  showLoadings();
  return Subscription([weak = WeakFrom(this), place] {
    const auto self = weak.lock();
    if (!self) return;
    self->_loadings.erase(place);
    self->showLoadings();
  });
}

Subscription DialogService::LetPeopleGoOnBeside(QString title) {
  _titleBeside = std::move(title);
  return Subscription([weak = WeakFrom(this)] {
    const auto self = weak.lock();
    if (!self) return;
    self->_titleBeside.reset();
    self->showLoadings();
  });
}

/// All handles share one view, so that it does not flicker from one to the next.
void DialogService::showLoadings() {
  const Loading *cover = nullptr, *beside = nullptr;
  for (const Loading& each : _loadings) (each.Title == _titleBeside ? beside : cover) = &each;
  const auto follow = [](std::shared_ptr<LoadingDialogViewModel>& indicator, const Loading* latest) {
    if (!latest) return indicator.reset();
    if (!indicator) indicator = MakeShared<LoadingDialogViewModel>();
    indicator->Show(latest->Progress, latest->Title, latest->OnCancel);
  };
  follow(_card, beside);
  follow(_indicator, cover);
  SetBeside({_card ? LoadingDialogViewModel::ViewBeside : "", _card});
  if (!cover) {
    _layers.Remove(std::exchange(_indicatorLayer, {}).get());
    return settle();
  }
  if (!_indicatorLayer) {
    _indicatorLayer = MakeShared<DialogLayer>(LoadingDialogViewModel::View, _indicator, cover->Level);
    _layers.Add(_indicatorLayer);
  }
  _indicatorLayer->SetLevel(cover->Level);
  settle();
}

void DialogService::DismissTop() {
  if (const auto layer = top()) layer->Dismiss();
}

void DialogService::AbandonAll() {
  for (const auto& layer : _layers.Snapshot()) layer->Abandon();
  for (const auto& question : std::deque(_questions)) question->Abandon();
}

void DialogService::settle() {
  if (!_questions.empty() && _layers.IndexOf(_questions.front().get()) < 0) _layers.Add(_questions.front());
  const auto topmost = top();
  for (const auto& layer : _layers.Snapshot()) layer->SetIsTop(layer == topmost);
  SetIsOpen(topmost != nullptr);
}

std::shared_ptr<DialogLayer> DialogService::top() const {
  return _layers.IsEmpty() ? nullptr : std::ranges::max(_layers.Snapshot(), {}, &DialogLayer::Level);
}

}  // namespace Ivra::UI
