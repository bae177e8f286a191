#include "Ivra.BasePlugin/Form/Items/FormLabelViewModel.h"

#include "Ivra.BasePlugin/Form/FormViewModel.h"
#include "Ivra.Common/Data/ProjectValue.h"
#include "Ivra.Framework/Core/Text/Format.h"
#include "Ivra.Framework/Core/Text/Interpolate.h"

namespace Ivra::BasePlugin {
namespace {

struct Placeholder {
  explicit Placeholder(const QString& text) : Format(text.section(':', 1, 1)), HasFormat(text.contains(':')) {
    Key = text.section(':', 0, 0);
    IsCondition = Key.endsWith('?');
    while (Key.endsWith('?') || Key.endsWith('+')) Key.chop(1);
  }

  QString Key;
  QString Format;
  bool HasFormat;
  bool IsCondition;
};

/// Nothing where the placeholder stays as it is.
std::optional<QString> ValueOf(const Placeholder& place, const MetadataContainer& answers) {
  if (place.Key.isEmpty()) return "";
  if (place.IsCondition) {
    if (!answers.GetValue(place.Key, false)) return "";
    return place.HasFormat ? std::optional(place.Format) : std::nullopt;
  }
  const bool hasSeveral = !answers.GetValue<QStringList>(place.Key).isEmpty();
  const QString answer = answers.GetValue(hasSeveral ? place.Key + ".valueString" : place.Key, "");
  if (answer.isEmpty() || place.Format.isEmpty()) return answer;
  return Format(QString(place.Format).replace('$', "{0}"), answer);
}

}  // namespace

FormLabelViewModel::FormLabelViewModel(const FormElement& element, FormViewModel& form) : _model(element), _form(form) {
  Framework::Interpolate(element.Text(), [this](const QString& text) {
    if (const Placeholder place(text); !place.Key.isEmpty()) _keys.append(place.Key);
    return std::optional<QString>("");
  });
  if (const auto project = form.Project())
    _listening = project->Data().ValueChanged.Subscribe([this](const QString& changed) {
      const auto isConcerned = [&](const QString& key) { return Common::IsConcerned(key, changed); };
      if (std::ranges::any_of(_keys, isConcerned) || _model.Rule.DependsOn(changed)) read();
    });
  read();
}

void FormLabelViewModel::read() {
  const auto project = _form.Project();
  const MetadataContainer none;
  const MetadataContainer& answers = project ? project->Data() : none;
  SetLabel(
      Framework::Interpolate(_model.Text(), [&](const QString& text) { return ValueOf(Placeholder(text), answers); }));
  SetIsVisible(!Label().isEmpty() && _form.Allows(_model.Rule));
}

void FormLabelViewModel::Reset() {
  using Common::ProjectValue;
  for (const QString& key : _keys) ProjectValue(_form.Project(), key, ProjectValue::Lasts::WithProject).Remove();
}

}  // namespace Ivra::BasePlugin
