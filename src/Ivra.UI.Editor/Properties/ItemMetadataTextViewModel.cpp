#include "Ivra.UI.Editor/Properties/ItemMetadataTextViewModel.h"

#include "Ivra.Framework/Core/Async/Safe.h"

namespace Ivra::UI::Editor {
namespace {

QString TextOf(const ItemsSelection::Element& editor) {
  return editor ? editor->RawMetadataText().replace("\r\n", "\n") : QString();
}

}  // namespace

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
  const auto refused = _refused.find(_model);
  SetMetadataText(refused != _refused.end() ? refused->second.Text : TextOf(_model));
  SetIsEditable(_model && _model->IsEditable() && !_model->IsLink());
}

void ItemMetadataTextViewModel::Write(const QString& text) {
  const auto refused = _refused.extract(_model);
  const QString before = refused ? refused.mapped().Before : TextOf(_model);
  if (!_model || text == before) return read();
  const auto self = SharedFrom(this);
  Safe::Check([self, text, before] { return self->saveAsync(text, before); }, "MetadataText")
      .OnException([self, model = _model](const SafeCheckExceptionArgs& failure) {
        return self->giveBackAsync(failure.ShowMessageAsync(), model);
      })
      .RunAndForget();
}

void ItemMetadataTextViewModel::TryRefusedAgain() {
  for (const auto& [model, refused] : std::exchange(_refused, {}))
    if (TextOf(model) == refused.Before)  // What was set since, as among the properties, is newer.
      Safe::Forget("MetadataText", model->CreateSetRawMetadataTextAction(refused.Text, refused.Before)->DoAsync());
}

Task<> ItemMetadataTextViewModel::saveAsync(QString text, QString before) {
  const auto self = SharedFrom(this);
  const auto model = _model;
  SetIsEditable(false);
  const std::exception_ptr failure = co_await FailureOf(model->CreateSetRawMetadataTextAction(text, before)->DoAsync());
  if (failure) _refused[model] = {text, before};
  read();
  if (failure) std::rethrow_exception(failure);
  // What was typed as JSON is shown as lines, also where it changed nothing.
  RaisePropertyChanged(&ItemMetadataTextViewModel::metadataTextChanged);
}

/// Once the message is read. Before, the tap that ended the typing may still select another item.
Task<> ItemMetadataTextViewModel::giveBackAsync(Task<> message, ItemsSelection::Element model) {
  const auto self = SharedFrom(this);
  co_await message;
  if (model->IsEditable()) _universe->SetSelectedItem(model);
}

}  // namespace Ivra::UI::Editor
