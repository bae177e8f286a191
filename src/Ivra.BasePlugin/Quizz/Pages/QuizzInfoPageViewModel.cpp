#include "Ivra.BasePlugin/Quizz/Pages/QuizzInfoPageViewModel.h"

#include "Ivra.BasePlugin/Quizz/QuizzRunner.h"

namespace Ivra::BasePlugin {

void QuizzInfoViewModel::Type(const QString& text) {
  if (!_page.IsCurrent() || !SetValue(text)) return;
  _page.Runner().StoreText(_model.ValueKey, text);
  _page.OnAnswered(_model.ValueKey);
}

QuizzInfoPageViewModel::QuizzInfoPageViewModel(const AnyQuizzPage& page, QuizzRunner& runner)
    : QuizzPageViewModelBase(page, runner) {
  for (const QuizzInfo& info : std::get<QuizzInfoPage>(page).Infos)
    _infos.Add(MakeShared<QuizzInfoViewModel>(info, *this));
}

void QuizzInfoPageViewModel::Begin() {
  for (const auto& info : _infos.Snapshot())
    info->SetValue(Runner().ReadValue<QString>(info->Model().ValueKey).value_or(""));
}

JsonArray QuizzInfoPageViewModel::GetStateData() const {
  JsonArray texts;
  for (const auto& info : _infos.Snapshot()) texts.append(info->Value());
  return texts;
}

void QuizzInfoPageViewModel::ResetState(const JsonArray& data) {
  if (data.size() != _infos.Count()) return;
  for (int index = 0; index < _infos.Count(); ++index)
    if (const QString* text = data[index].AsString()) _infos[index]->SetValue(*text);
}

void QuizzInfoPageViewModel::StoreAnswer() {
  for (const auto& info : _infos.Snapshot())
    if (!info->Value().isEmpty()) Runner().StoreText(info->Model().ValueKey, info->Value());
}

QStringList QuizzInfoPageViewModel::GetExportValues() const {
  QStringList texts;
  for (const auto& info : _infos.Snapshot()) texts.append(info->Value());
  return texts;
}

QString QuizzInfoPageViewModel::Summary() const {
  QStringList texts;
  for (const QString& text : GetExportValues())
    if (!text.trimmed().isEmpty()) texts.append(text);
  return texts.join(", ");
}

}  // namespace Ivra::BasePlugin
