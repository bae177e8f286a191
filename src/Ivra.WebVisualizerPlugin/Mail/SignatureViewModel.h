#pragma once
#include "Ivra.Framework/UI/Lists/ViewModelList.h"
#include "Ivra.Framework/UI/ViewModels/PageViewModelBase.h"
#include "Ivra.WebVisualizerPlugin/Mail/WebVisualizerDataStore.h"
#include "Ivra.WebVisualizerPlugin/WebVisualizerConfig.h"

namespace Ivra::WebVisualizerPlugin {

class SignatureItemViewModel final : public Ivra::Framework::ObservableObject {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("The signature makes it.")
  Q_PROPERTY(QString label READ Label CONSTANT)
  Q_PROPERTY(QString placeholder READ Placeholder CONSTANT)
  Q_PROPERTY(bool isMultiline READ IsMultiline CONSTANT)
  IVRA_READONLY_PROPERTY(QString, Value, value)
  /// Empty while the value is good.
  IVRA_READONLY_PROPERTY(QString, ErrorMessage, errorMessage)

 public:
  explicit SignatureItemViewModel(SignatureFieldConfig field) : _field(std::move(field)) {}

  const QString& TemplateId() const { return _field.Id; }
  const QString& Label() const { return _field.Label; }
  const QString& Placeholder() const { return _field.Placeholder; }
  bool IsMultiline() const { return _field.IsMultiline; }
  bool IsValid() const { return _field.Optional || !Value().trimmed().isEmpty(); }

  Q_INVOKABLE void Type(const QString& value);
  bool Validate();

 private:
  const SignatureFieldConfig _field;
};

/// What a universe's owner wants to know of the sender: a name, a company, a phone number.
class SignatureViewModel final : public Ivra::Framework::UI::PageViewModelBase {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("A mail share makes it.")
  IVRA_LIST(items)
  /// The values, each on a line of its own. Empty while the form is not complete.
  IVRA_COMPUTED_PROPERTY(QString, Summary, summary)
  IVRA_COMPUTED_PROPERTY(bool, IsValid, isValid)

 public:
  static constexpr auto View = "qrc:/Ivra/WebVisualizerPlugin/Mail/SignaturePage.qml";

  explicit SignatureViewModel(const WebSignatureConfig& config);

  /// Fills in what was typed last time.
  void Initialize(const std::vector<WebVisualizerSignatureData>& stored);

  /// To be stored: as typed, without what is required and missing. Nothing if that leaves no field.
  std::optional<std::vector<WebVisualizerSignatureData>> ToData() const;
  /// For the package: trimmed, and without what is empty.
  QMap<QString, QString> ToDictionary() const;

  Q_INVOKABLE void GoBack() { BackRequested.Raise(); }
  void OnNavigatedFrom() override { Left.Raise(); }

  Event<> BackRequested;
  Event<> Left;

 private:
  Framework::UI::ViewModelList<SignatureItemViewModel> _items;
  Subscriptions _subscriptions;
};

}  // namespace Ivra::WebVisualizerPlugin
