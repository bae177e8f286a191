#include "Ivra.BasePlugin/Quizz/Pages/QuizzAnswersPageViewModelBase.h"

#include <cmath>

#include "Ivra.Framework/Services/Res.h"

namespace Ivra::BasePlugin {

Framework::PictureSource QuizzAnswerViewModel::Visual() const { return _page.PictureOf(_model.Visual); }

Framework::PictureSource QuizzAnswerViewModel::VisualChecked() const { return _page.PictureOf(_model.VisualChecked); }

QString QuizzAnswerViewModel::Name() const { return Label().isEmpty() ? _page.nameOf(_model) : Label(); }

void QuizzAnswerViewModel::Check() {
  if (_page.IsCurrent()) _page.ChangeAnswerState(*this);
}

QuizzAnswersPageViewModelBase::QuizzAnswersPageViewModelBase(const AnyQuizzPage& page, const QuizzAnswers& answers,
                                                             QuizzRunner& runner)
    : QuizzPageViewModelBase(page, runner), _imageAnswers(std::ranges::any_of(answers, &QuizzAnswer::IsImage)) {
  for (const QuizzAnswer& answer : answers) _inFile.push_back(MakeShared<QuizzAnswerViewModel>(answer, *this));
  _answers.Reset(_inFile);
}

int QuizzAnswersPageViewModelBase::RowLength() const {
  const auto count = static_cast<double>(_inFile.size());
  return count <= 2 ? std::max(1, static_cast<int>(count)) : std::min(4, static_cast<int>(std::ceil(std::sqrt(count))));
}

std::vector<const QuizzAnswer*> QuizzAnswersPageViewModelBase::SelectedAnswers() const {
  std::vector<const QuizzAnswer*> selected;
  for (int row = 0; row < _answers.Count(); ++row)
    if (_answers[row]->IsChecked()) selected.push_back(&_answers[row]->Model());
  return selected;
}

/// An answer without any name is called by its place in the file.
QString QuizzAnswersPageViewModelBase::nameOf(const QuizzAnswer& answer) const {
  const QString name = answer.ExportName();
  const auto place = std::ranges::find(_inFile, &answer, [](const auto& each) { return &each->Model(); });
  return name.isEmpty() ? Res::Format("Quiz.AnswerNumber", place - _inFile.begin() + 1) : name;
}

QStringList QuizzAnswersPageViewModelBase::GetExportValues() const {
  QStringList names;
  for (const QuizzAnswer* answer : SelectedAnswers()) names.append(nameOf(*answer));
  return names.isEmpty() ? QStringList("") : names;
}

QString QuizzAnswersPageViewModelBase::Summary() const {
  QStringList labels;
  for (const QuizzAnswer* answer : SelectedAnswers())
    labels.append(answer->Label().isEmpty() ? nameOf(*answer) : answer->Label());
  return labels.join(", ");
}

}  // namespace Ivra::BasePlugin
