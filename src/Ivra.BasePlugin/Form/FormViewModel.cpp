#include "Ivra.BasePlugin/Form/FormViewModel.h"

#include <QScopedValueRollback>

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
/// So many rounds of changes may follow from one answer, each from the last. A definition that needs more runs in a
/// circle.
constexpr int MostConsequences = 1000;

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
    Listening += project->Data().ValueChanged.Subscribe([this](const QString& key) {
      _keepsSavedSize = false;
      const QScopedValueRollback others(_followsOthers, _followsOthers || !ProjectValue::IsAnswering());
      if (_followsOthers && isReadHere(key)) ++_person;
      followRules(key);
    });
  followRules({});
}

bool FormViewModel::isReadHere(const QString& key) const {
  return std::ranges::any_of(_items, [&](const Place& place) {
    return IsConcerned(place.Item->Model().ValueKey(), key) ||
           std::ranges::any_of(place.ShownBy, [&](const VisibilityCalculator* rule) { return rule->DependsOn(key); });
  });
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
        item->SetVisible(allow(rules));
        _items.emplace_back(item, rules);
      } else {
        logger.Warn(Format("The form \"{0}\" has an element of the unknown type \"{1}\".", Name(), element.Type()));
      }
    }
  }
}

void FormViewModel::OnCleanup() {
  StorePendingInput();
  for (const Place& place : _items) place.Item->Cleanup();
  leaveAnswersToFormAround();
}

/// That goes on showing them, and a kiosk would forget them with this one.
void FormViewModel::leaveAnswersToFormAround() {
  const auto project = Project();
  if (!project) return;
  for (auto around = Instance().Item()->Parent(); around; around = around->Parent())
    for (const auto& shown : project->AllWorkspaceInstances())
      if (const auto form = std::dynamic_pointer_cast<FormViewModel>(shown->ExtensionView());
          form && shown->Item() == around)
        form->_answers.insert(_answers.begin(), _answers.end());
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
  for (const Place& place : std::vector(_items))
    if (place.Item->LastTyped() <= tap && IsConcerned(place.Item->Model().ValueKey(), key)) place.Item->StoreInput();
}

bool FormViewModel::Allows(const VisibilityCalculator& rule) const {
  static const MetadataContainer none;
  const auto project = Project();
  return rule.GetVisibility(project ? project->Data() : none);
}

bool FormViewModel::allow(const Rules& rules) const {
  return std::ranges::all_of(rules, [this](const VisibilityCalculator* rule) { return Allows(*rule); });
}

bool FormViewModel::IsAskedElsewhere(const QString& valueKey, const FormItemViewModelBase& asking) const {
  if (valueKey.isEmpty()) return false;
  // Another form may have yet to follow the same change, or its question has just come with that.
  const auto followsToo = [this](const VisibilityCalculator* rule) { return rule->DependsOn(_changedKey); };
  const auto isAskedIn = [&](const FormViewModel& form) {
    return std::ranges::any_of(form._items, [&](const Place& place) {
      return place.Item.get() != &asking && place.Item->IsVisible() &&
             place.Item->Model().ValueKey().compare(valueKey, Qt::CaseInsensitive) == 0 &&
             (&form == this || std::ranges::none_of(place.ShownBy, followsToo));
    });
  };
  if (isAskedIn(*this)) return true;
  const auto project = Project();
  if (!project || !IsAnswering()) return false;
  return std::ranges::any_of(project->AllWorkspaceInstances(), [&](const auto& shown) {
    const auto form = std::dynamic_pointer_cast<FormViewModel>(shown->ExtensionView());
    return form && isAskedIn(*form);
  });
}

/// What appears or disappears may change answers, and with them what other rules say.
void FormViewModel::followRules(const QString& changedKey) {
  _changes.push_back(changedKey);
  if (std::exchange(_isFollowing, true)) return;
  const Subscription end([this] { _isFollowing = false; });
  for (int consequences = 0; !_changes.empty(); ++consequences) {
    if (consequences == MostConsequences) {
      logger.Warn("The rules of the form \"" + Name() + "\" run in a circle.");
      _changes.clear();
      break;
    }
    for (const QString& key : std::exchange(_changes, {})) updateItems(key);
    updateList();
  }
}

void FormViewModel::updateItems(const QString& changedKey) {
  _changedKey = changedKey;
  std::vector<std::shared_ptr<FormItemViewModelBase>> hidden, shown;
  const auto depends = [&](const VisibilityCalculator* rule) { return rule->DependsOn(changedKey); };
  for (const auto& [item, rules] : _items)
    if (std::ranges::any_of(rules, depends))
      if (const bool isVisible = allow(rules); isVisible != item->IsVisible())
        (isVisible ? shown : hidden).push_back(item);
  // An answer stays for those that were visible all along, and not for those that come with the same change.
  for (const auto& item : hidden) item->SetVisible(false);
  for (const auto& item : hidden) item->OnHidden();
  for (const auto& item : shown) item->SetVisible(true);
}

/// Only what differs is made or dropped by the view.
void FormViewModel::updateList() {
  int row = 0;
  std::vector<std::shared_ptr<FormItemViewModelBase>> appearing;
  for (const Place& place : _items) {
    const bool isListed = _visibleItems.Get(row) == place.Item.get();
    const bool isWanted = place.Item->IsVisible();
    if (isListed && !isWanted) _visibleItems.RemoveAt(row);
    if (!isListed && isWanted) {
      _visibleItems.Insert(row, place.Item);
      appearing.push_back(place.Item);
    }
    row += isWanted;
  }
  for (const auto& item : appearing) item->OnShown();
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
