#include "Ivra.UI.Editor/Properties/ItemMetadataTextViewModel.h"

#include "Ivra.Framework/Core/Async/Safe.h"

namespace Ivra::UI::Editor {

ItemMetadataTextViewModel::ItemMetadataTextViewModel(std::shared_ptr<UniverseEditor> universe)
    : _universe(std::move(universe)) {
  onSelected();
  _selection = _universe->SelectedItems()->PropertyChanged.Subscribe([this](std::string_view name) {
    if (name == "Single") onSelected();
  });
}

void ItemMetadataTextViewModel::onSelected() {
  _changes.Reset();
  _model = _universe->SelectedItems()->Single();
  if (_model) _changes = _model->MetadataTextChanged.Subscribe([this] { read(); });
  read();
  RaisePropertyChanged(&ItemMetadataTextViewModel::metadataTextChanged);  // Also where both items have the same text.
}

void ItemMetadataTextViewModel::read() {
  SetMetadataText(_model ? _model->RawMetadataText().replace("\r\n", "\n") : QString());
  SetIsEditable(_model && _model->IsEditable() && !_model->IsLink());
}

void ItemMetadataTextViewModel::Write(const QString& text) {
  if (!_model || text == MetadataText()) return;
  Safe::Check([self = SharedFrom(this), text] { return self->saveAsync(text); }, "MetadataText")
      .OnException([](const SafeCheckExceptionArgs& failure) { return failure.ShowMessageAsync(); })
      .RunAndForget();
}

Task<> ItemMetadataTextViewModel::saveAsync(QString text) {
  const auto self = SharedFrom(this);
  const auto model = _model;
  SetIsEditable(false);
  const std::exception_ptr failure = co_await FailureOf(model->CreateSetRawMetadataTextAction(text)->DoAsync());
  if (model == _model) SetIsEditable(model->IsEditable());
  if (!failure) {  // What was typed as JSON is shown as lines, also where it changed nothing.
    RaisePropertyChanged(&ItemMetadataTextViewModel::metadataTextChanged);
    co_return;
  }
  if (model->IsEditable()) _universe->SetSelectedItem(model);
  Q_EMIT refused(text);
  std::rethrow_exception(failure);
}

}  // namespace Ivra::UI::Editor
