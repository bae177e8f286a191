#pragma once
#include "Ivra.BasePlugin/Form/Items/InputViewModelBase.h"
#include "Ivra.Framework/UI/Lists/ViewModelList.h"

namespace Ivra::BasePlugin {

class QuestionViewModel;

/// One of the answers to choose from, with a text, a picture or both.
class AnswerViewModel : public Ivra::Framework::UI::ViewModelBase {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("The question makes it.")
  Q_PROPERTY(QString text READ Text CONSTANT)
  Q_PROPERTY(Ivra::Framework::PictureSource image READ Image CONSTANT)
  Q_PROPERTY(int itemSize READ ItemSize CONSTANT)
  IVRA_READONLY_PROPERTY(bool, IsSelected, isSelected, false)

 public:
  AnswerViewModel(const FormElement& choice, QuestionViewModel& question) : _choice(choice), _question(question) {}

  QString Value() const { return _choice.ChoiceValue(); }
  QString Text() const { return _choice.ChoiceText(); }
  Framework::PictureSource Image() const;
  /// The side of its picture.
  int ItemSize() const { return _choice.Compact ? 50 : 100; }

  Q_INVOKABLE void Toggle();
  /// Only shows it: the question stores nothing.
  void ChangeSelection(bool isSelected) { SetIsSelected(isSelected); }

 private:
  const FormElement& _choice;
  QuestionViewModel& _question;
};

/// A choice of one answer, or of several.
class QuestionViewModel : public Ivra::BasePlugin::InputViewModelBase {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("The form makes it.")
  IVRA_LIST(answers)
  Q_PROPERTY(bool multiChoice READ MultiChoice CONSTANT)

 public:
  QuestionViewModel(const FormElement& element, FormViewModel& form);

  bool MultiChoice() const { return Model().Type() != "singlechoice"; }
  void ChildSelectionChanged(const AnswerViewModel& changed);

 private:
  void ReadAnswer() override;

  ViewModelList<AnswerViewModel> _answers;
};

}  // namespace Ivra::BasePlugin
