#pragma once
#include "Ivra.BasePlugin/Form/FormItemViewModelBase.h"
#include "Ivra.Common/Data/ProjectValue.h"
#include "Ivra.Sdk/Project/IProject.h"

namespace Ivra::BasePlugin {

/// The base of the inputs: it ties the answer to the project's data, and offers "other" and "no value". These two, and
/// the input's regular answer, exclude one another.
class InputViewModelBase : public Ivra::BasePlugin::FormItemViewModelBase {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("The form makes it.")
  Q_PROPERTY(bool showOtherValue READ ShowOtherValue CONSTANT)
  Q_PROPERTY(QString otherText READ OtherText CONSTANT)
  Q_PROPERTY(bool showNoValue READ ShowNoValue CONSTANT)
  Q_PROPERTY(QString noValueText READ NoValueText CONSTANT)
  IVRA_READONLY_PROPERTY(bool, OtherValueSelected, otherValueSelected, false)
  /// What is typed beside "other".
  IVRA_READONLY_PROPERTY(QString, CustomValue, customValue)
  IVRA_READONLY_PROPERTY(bool, NoValueSelected, noValueSelected, false)

 public:
  InputViewModelBase(const FormElement& element, FormViewModel& form);
  /// Reads the answer. Called once, right after the constructor.
  void Initialize();

  bool ShowOtherValue() const { return Model().OtherValueChoice(); }
  QString OtherText() const { return ShowOtherValue() ? Model().OtherValueChoice()->ChoiceText() : QString(); }
  bool ShowNoValue() const { return Model().NoValueChoice(); }
  QString NoValueText() const { return ShowNoValue() ? Model().NoValueChoice()->ChoiceText() : QString(); }

  Q_INVOKABLE void SelectOther(bool isSelected);
  Q_INVOKABLE void TypeOther(const QString& text);
  Q_INVOKABLE void SelectNoValue(bool isSelected);

  // For fields in which people type.
  Q_INVOKABLE virtual void Enter() { _hasFocus = true; }
  Q_INVOKABLE void Leave();
  void StoreInput(Milliseconds until = Milliseconds::max()) final;

  /// Takes the answer out of the project. `OnShown` brings it back.
  void OnHidden() override;
  void OnShown() override;
  void ForgetHidden() override { _hidden.Remove(); }
  void Cleanup() override { _listening.Reset(); }

 protected:
  /// Null on the standby screen.
  std::shared_ptr<IProject> Project() const;

  /// Called once, after the first `ReadAnswer`.
  virtual void OnInitialized() {}
  /// Shows the answer as it is stored now, with "other" and "no value".
  void ReadAll();
  /// Shows the answer as it is stored now.
  virtual void ReadAnswer() = 0;
  /// Stores what was typed.
  virtual void StoreTyped() {}
  void OnTyped() { _lastTyped = Clock::Current().Elapsed(); }
  /// Whether that text is an answer of the input's own, and so not one that was typed beside "other".
  virtual bool IsRegular(const QString& text) const;

  /// The answer, or else what the element's "defaultValuekey" leads to. Nothing where "other" or "no value" is chosen.
  template <class T>
  std::optional<T> Answer() const {
    if (NoValueSelected() || OtherValueSelected()) return std::nullopt;
    if (HasStoredAnswer()) return _answer.Get<T>();
    const auto project = Project();
    const QString key = Model().Attribute("defaultValuekey");
    return project && !key.isEmpty() ? project->FindData<T>(key) : std::nullopt;
  }
  bool HasStoredAnswer() const { return _answer.Get<Json>().has_value(); }

  /// Stores what somebody has chosen, with the text that reports show. Null and an empty text remove the answer.
  void StoreAnswer(const Json& answer, const QString& display);

  bool _hasFocus = false;
  std::optional<Milliseconds> _lastTyped;  // Null once that is stored.

 private:
  Common::ProjectValue& _answer;
  Common::ProjectValue _hidden;  // In no project.
  Milliseconds _hiddenAt{0};
  Subscription _listening;
};

}  // namespace Ivra::BasePlugin
