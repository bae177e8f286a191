#include "Ivra.BasePlugin/Form/FormViewModel.h"

#include "Ivra.BasePlugin/Form/FormItems.h"
#include "Ivra.Core/Items/Item.h"
#include "Ivra.Framework/Core/Colors/ColorExtensions.h"
#include "Ivra.Framework/Core/Colors/ColorHelper.h"
#include "Ivra.Framework/Core/Text/Format.h"

namespace Ivra::BasePlugin {
namespace {

constexpr Logger logger{"FormViewModel"};

/// The page is at most so many times as high as it is wide, unless its definition asks for more.
constexpr double HighestPage = 1.5;
/// On a low screen it takes so much of the board's height, and scrolls.
constexpr double MostOfRoom = 0.9;

std::vector<std::shared_ptr<FormViewModel>> FormsOf(const std::shared_ptr<IProject>& project) {
  std::vector<std::shared_ptr<FormViewModel>> forms;
  for (const auto& shown : project ? project->AllWorkspaceInstances() : WorkspaceItemInstances())
    if (auto form = std::dynamic_pointer_cast<FormViewModel>(shown->ExtensionView())) forms.push_back(std::move(form));
  return forms;
}

}  // namespace

void FormViewModel::OnInitialize() {
  const auto item = Instance().Item();
  const auto form = item->Extension<FormExtension>();
  SetName(item->Name());
  _definition = form ? form->ImportedForm() : nullptr;
  const FormElement empty;
  const FormElement& definition = _definition ? *_definition : empty;

  SetDarkTheme(definition.DarkTheme());
  SetBackgroundColor(DarkTheme() ? Theme().DarkDarkColor
                                 : ToRgb({std::clamp(ToHsl(Theme().BaseColor).Hue, 0.0, 360.0), 0.4, 0.9}));
  SetTitleColor(
      ColorHelper::ParseHexa(definition.Attribute("titlecolor")).value_or(DarkTheme() ? Qt::white : Qt::black));
  if (form) {
    SetBackground(PictureSource(form->Background()));
    SetHeader(PictureSource(form->Header()));
    SetFooter(PictureSource(form->Footer()));
  }

  const std::optional<double> storedRatio = Instance().Data().TryGetValue<double>(FormExtension::AspectRatioKey);
  _hasSize = _keepsSavedSize = storedRatio.has_value();
  Instance().SetAspectRatio(std::clamp(storedRatio.value_or(item->InitialAspectRatio), 0.1, 10.0));

  addContent(definition, {});
  if (const auto project = Project())
    Listening += project->Data().ValueChanged.Subscribe([this](const QString&) { _keepsSavedSize = false; });
  if (StoresAnswers())
    for (const auto& other : FormsOf(Project())) _openForms = other->_openForms;
  _openForms->Add(*this, _items);
}

void FormViewModel::addContent(const FormElement& container, const Rules& around) {
  for (const FormElement& element : container.Content) {
    using enum FormElementKind;
    Rules rules = around;
    rules.push_back(&element.Rule);
    if (element.Kind == Section) {
      addContent(element, rules);
    } else if (element.Kind != Choice && element.Kind != Entry && element.Kind != Label) {
      if (const auto item = CreateFormItem(element, *this)) {
        item->ShownBy = rules;
        _items.push_back(item);
      } else {
        logger.Warn(Format("The form \"{0}\" has an element of the unknown type \"{1}\".", Name(), element.Type()));
      }
    }
  }
}

void FormViewModel::OnCleanup() {
  StorePendingInput();
  _openForms->Remove(*this);
  for (const auto& item : _items) item->Cleanup();
  leaveAnswersToFormAround();
}

/// That goes on showing them, and a kiosk would forget them with this one.
void FormViewModel::leaveAnswersToFormAround() {
  for (auto around = Instance().Item()->Parent(); around; around = around->Parent())
    for (const auto& form : FormsOf(Project()))
      if (form->Instance().Item() == around) form->_answers.insert(_answers.begin(), _answers.end());
}

ProjectValue& FormViewModel::AnswerTo(const FormElement& question) {
  const auto form = Instance().Item()->Extension<FormExtension>();
  const QString key = question.ValueKey();
  auto& answer = _answers[&question];
  answer = key.isEmpty() ? MakeShared<ProjectValue>(form->LocalAnswer(question), "answer")
                         : MakeShared<ProjectValue>(Project(), key);
  return *answer;
}

void FormViewModel::StorePendingInput(const QString& key, Milliseconds tap) {
  for (const auto& item : std::vector(_items))
    if (IsConcerned(item->Model().ValueKey(), key)) item->StoreInput(tap);
}

bool FormViewModel::Allows(const VisibilityCalculator& rule) const {
  static const MetadataContainer none;
  const auto project = Project();
  return rule.GetVisibility(project ? project->Data() : none);
}

/// Only what differs is made or dropped by the view.
void FormViewModel::ListItems() {
  int row = 0;
  for (const auto& item : _items) {
    const bool isListed = _visibleItems.Get(row) == item.get();
    const bool isWanted = item->IsVisible();
    if (isListed && !isWanted) _visibleItems.RemoveAt(row);
    if (!isListed && isWanted) _visibleItems.Insert(row, item);
    row += isWanted;
  }
}

void FormViewModel::FitContent(double width, double height, double room) {
  if (!StoresAnswers() || width <= 0 || height <= 0 || _keepsSavedSize) return;
  const double least = width / (_definition ? _definition->AspectRatioValue() : Instance().Item()->InitialAspectRatio);
  double most = HighestPage * width;
  if (room > 0) most = std::min(most, MostOfRoom * room);
  const double ratio = width / std::clamp(height, least, std::max(least, most));
  const double before = Instance().AspectRatio();
  const bool isFirst = !std::exchange(_hasSize, true);
  if (std::abs(ratio / before - 1) < 0.002) return;
  if (!isFirst)
    Instance().RequestSizeChange({.ScaleY = before / ratio});  // It grows downwards, and keeps its width.
  else
    Instance().SetAspectRatio(ratio);
  Instance().Data().ChangeValue(FormExtension::AspectRatioKey, Instance().AspectRatio());
}

}  // namespace Ivra::BasePlugin
