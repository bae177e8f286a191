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

  /// Takes the answer out of the project, and brings it back when the question appears again: half a number, or a
  /// slider on its way, may hide it for a moment.
  void OnHidden() override;
  void OnShown() override;
  void Cleanup() override { _listening.Reset(); }

 protected:
  /// Null on the standby screen.
  std::shared_ptr<IProject> Project() const;

  /// Called once, after the first `ReadAnswer`.
  virtual void OnInitialized() {}
  /// Shows the answer as it is stored now, with "other" and "no value".
  void ReadAll();
  /// Shows the answer as it is stored now, and forgets what was typed and not stored.
  virtual void ReadAnswer() = 0;
  /// While this is true, the input doesn't follow what others store. Where they have taken the answer away, it is the
  /// next person's turn, who may go on in the same field.
  virtual bool IsBeingTyped() const { return false; }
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

 private:
  struct HiddenAnswer {
    Json Answer;
    QString Display;
    bool IsNoValue = false;
    int Person = 0;
  };

  Common::ProjectValue& _answer;
  std::optional<HiddenAnswer> _hidden;
  Timer _forgetting;
  Subscription _listening;
};

}  // namespace Ivra::BasePlugin
