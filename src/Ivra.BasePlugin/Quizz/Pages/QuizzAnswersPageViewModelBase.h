#pragma once
#include "Ivra.BasePlugin/Quizz/Pages/QuizzPageViewModelBase.h"
#include "Ivra.Framework/UI/Lists/ViewModelList.h"

namespace Ivra::BasePlugin {

class QuizzAnswersPageViewModelBase;

class QuizzAnswerViewModel : public Ivra::Framework::UI::ViewModelBase {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("The page makes it.")
  Q_PROPERTY(QString label READ Label CONSTANT)
  /// Tells it from the others also where it has no label. Never empty.
  Q_PROPERTY(QString name READ Name CONSTANT)
  Q_PROPERTY(Ivra::Framework::PictureSource visual READ Visual CONSTANT)
  /// Shown instead while the answer is checked, if there is one.
  Q_PROPERTY(Ivra::Framework::PictureSource visualChecked READ VisualChecked CONSTANT)
  IVRA_PROPERTY(bool, IsChecked, isChecked, false)
  /// On a page that asks for an order, the place of a checked answer, from 1. Else 0.
  IVRA_PROPERTY(int, Order, order, 0)

 public:
  QuizzAnswerViewModel(const QuizzAnswer& answer, QuizzAnswersPageViewModelBase& page) : _model(answer), _page(page) {}

  const QuizzAnswer& Model() const { return _model; }
  QString Label() const { return _model.Label(); }
  QString Name() const;
  Framework::PictureSource Visual() const;
  Framework::PictureSource VisualChecked() const;

  /// What a tap does.
  Q_INVOKABLE void Check();

 private:
  const QuizzAnswer& _model;
  QuizzAnswersPageViewModelBase& _page;
};

/// A page with answers to tap: texts, or tiles as soon as one of them has a picture.
class QuizzAnswersPageViewModelBase : public Ivra::BasePlugin::QuizzPageViewModelBase {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("The quiz makes it.")
  IVRA_LIST(answers)
  Q_PROPERTY(bool imageAnswers READ ImageAnswers CONSTANT)
  /// How many tiles stand in a row.
  Q_PROPERTY(int rowLength READ RowLength CONSTANT)
  /// Whether several answers can be checked at once.
  Q_PROPERTY(bool allowMultiple READ AllowMultiple CONSTANT)

 public:
  QuizzAnswersPageViewModelBase(const AnyQuizzPage& page, const QuizzAnswers& answers, QuizzRunner& runner);

  bool ImageAnswers() const { return _imageAnswers; }
  int RowLength() const;
  virtual bool AllowMultiple() const = 0;
  bool VisualReplacesLabel() const override { return true; }

  /// The checked ones, as they are shown.
  std::vector<const QuizzAnswer*> SelectedAnswers() const;
  /// Checks the answer, or takes that back, with all that follows from it.
  virtual void ChangeAnswerState(QuizzAnswerViewModel& answer) = 0;

  QStringList GetExportValues() const override;
  QString Summary() const override;

 protected:
  using Answers = std::vector<std::shared_ptr<QuizzAnswerViewModel>>;

  /// In the order of the file.
  const Answers& InFile() const { return _inFile; }
  ViewModelList<QuizzAnswerViewModel>& Shown() { return _answers; }

 private:
  friend class QuizzAnswerViewModel;

  QString nameOf(const QuizzAnswer& answer) const;

  const bool _imageAnswers;
  Answers _inFile;
  ViewModelList<QuizzAnswerViewModel> _answers;
};

}  // namespace Ivra::BasePlugin
