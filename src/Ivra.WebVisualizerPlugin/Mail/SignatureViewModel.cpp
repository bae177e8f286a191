/*
 * Builds one item for each configured field and reads the items back for the send check, the
 * summary, the store and the package. Validity and summary are computed from the items on each
 * read, so the class listens to their values and announces both anew. Stored values go through
 * Type() just as typed ones do, and so update the error messages too.
 */
#include "Ivra.WebVisualizerPlugin/Mail/SignatureViewModel.h"

#include "Ivra.Framework/Services/Res.h"

namespace Ivra::WebVisualizerPlugin {

// The value is set first, because Validate() judges the current one.
void SignatureItemViewModel::Type(const QString& value) {
  SetValue(value);
  Validate();
}

bool SignatureItemViewModel::Validate() {
  SetErrorMessage(IsValid() ? QString() : Res::Get("ExportTarget.WebShare.SignatureFieldRequired"));
  return IsValid();
}

SignatureViewModel::SignatureViewModel(const WebSignatureConfig& config) {
  for (const SignatureFieldConfig& field : config.FormFields) {
    const auto item = MakeShared<SignatureItemViewModel>(field);
    // Gives a required field its message before anything is typed.
    item->Validate();
    _subscriptions += item->RegisterPropertyChanged(&SignatureItemViewModel::valueChanged, [this] {
      RaisePropertiesChanged(&SignatureViewModel::isValidChanged, &SignatureViewModel::summaryChanged);
    });
    _items.Add(item);
  }
}

void SignatureViewModel::Initialize(const std::vector<WebVisualizerSignatureData>& stored) {
  const auto items = _items.Snapshot();
  for (const WebVisualizerSignatureData& data : stored) {
    // Keys match whatever their case. A stored value whose field is no longer configured is passed
    // over.
    const auto item = std::ranges::find_if(
        items, [&](const auto& each) { return each->TemplateId().compare(data.Key, Qt::CaseInsensitive) == 0; });
    if (item != items.end()) (*item)->Type(data.Value);
  }
}

bool SignatureViewModel::IsValid() const {
  return std::ranges::all_of(_items.Snapshot(), [](const auto& item) { return item->IsValid(); });
}

QString SignatureViewModel::Summary() const {
  if (!IsValid()) return {};
  QStringList lines;
  for (const auto& item : _items.Snapshot())
    if (const QString value = item->Value().trimmed(); !value.isEmpty()) lines << value;
  return lines.join('\n');
}

// An optional field is valid when empty, so it is stored with its empty value.
std::optional<std::vector<WebVisualizerSignatureData>> SignatureViewModel::ToData() const {
  std::vector<WebVisualizerSignatureData> data;
  for (const auto& item : _items.Snapshot())
    if (item->IsValid()) data.push_back({item->TemplateId(), item->Value()});
  return data.empty() ? std::nullopt : std::optional(data);
}

// If two fields share an id, the later value that is not blank wins.
QMap<QString, QString> SignatureViewModel::ToDictionary() const {
  QMap<QString, QString> values;
  for (const auto& item : _items.Snapshot())
    if (const QString value = item->Value().trimmed(); !value.isEmpty()) values[item->TemplateId()] = value;
  return values;
}

}  // namespace Ivra::WebVisualizerPlugin
