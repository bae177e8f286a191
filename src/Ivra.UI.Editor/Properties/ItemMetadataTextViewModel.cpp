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
  const auto self = SharedFrom(this);
  Safe::Check([self, text] { return self->saveAsync(text); }, "MetadataText")
      .OnException([self, model = _model, text](const SafeCheckExceptionArgs& failure) {
        return self->giveBackAsync(failure.ShowMessageAsync(), model, text);
      })
      .RunAndForget();
}

Task<> ItemMetadataTextViewModel::saveAsync(QString text) {
  const auto self = SharedFrom(this);
  const auto model = _model;
  SetIsEditable(false);
  const std::exception_ptr failure = co_await FailureOf(model->CreateSetRawMetadataTextAction(text)->DoAsync());
  if (model == _model) SetIsEditable(model->IsEditable());
  if (failure) std::rethrow_exception(failure);
  // What was typed as JSON is shown as lines, also where it changed nothing.
  RaisePropertyChanged(&ItemMetadataTextViewModel::metadataTextChanged);
}

/// Once the message is read. Before, the tap that ended the typing may still select another item.
Task<> ItemMetadataTextViewModel::giveBackAsync(Task<> message, ItemsSelection::Element model, QString text) {
  const auto self = SharedFrom(this);
  co_await message;
  if (!model->IsEditable()) co_return;
  _universe->SetSelectedItem(model);
  Q_EMIT refused(text);
}

}  // namespace Ivra::UI::Editor
