#include "Ivra.Slides/Hotspots/TextBoxViewModel.h"

#include "Ivra.Common/Data/ProjectValue.h"
#include "Ivra.Framework/Core/Clock.h"
#include "Ivra.Framework/Core/Colors/ColorHelper.h"
#include "Ivra.Framework/Services/Res.h"

namespace Ivra::Slides {
namespace {

constexpr double largestFont = 2000;

Qt::Alignment alignmentOf(Sdk::HorizontalTextAlignment alignment) {
  using enum Sdk::HorizontalTextAlignment;
  if (alignment == Right) return Qt::AlignRight;
  if (alignment == Center) return Qt::AlignHCenter;
  return alignment == Justify ? Qt::AlignJustify : Qt::AlignLeft;
}

Qt::Alignment alignmentOf(Sdk::VerticalTextAlignment alignment) {
  using enum Sdk::VerticalTextAlignment;
  if (alignment == Top) return Qt::AlignTop;
  return alignment == Bottom ? Qt::AlignBottom : Qt::AlignVCenter;
}

/// Of "@@ total :N2", "total". What follows the colon is not used.
QString valueKeyOf(const QString& mark) {
  if (mark.startsWith(u"@@@")) return {};
  return mark.mid(2).section(':', 0, 0).trimmed().remove('\n').remove('\r').remove('\t');
}

QString textOf(const Json& value) {
  if (value.AsObject()) return value["Value"].ToText();
  return value.AsDouble() ? value.ToText().replace('.', Res::GetCurrentCulture().decimalPoint()) : value.ToText();
}

}  // namespace

InteractiveTextBoxViewModel::InteractiveTextBoxViewModel(InteractiveTextBox model,
                                                         std::shared_ptr<TextBoxValues> values)
    : _model(std::move(model)), _values(std::move(values)) {
  const double size = std::min(0.6 * _model.Height, _model.FontSize);
  QFont font(_model.FontFamily.isEmpty() ? "Segoe UI" : _model.FontFamily);
  font.setStyleHint(QFont::SansSerif);
  font.setPixelSize(qRound(std::clamp(size, 1.0, largestFont)));
  font.setWeight(static_cast<QFont::Weight>(std::clamp<int>(_model.FontWeight.Weight, 1, 1000)));
  font.setItalic(_model.FontStyle != Sdk::FontStyle::Normal);
  SetFont(font);
  SetBox({_model.X, _model.Y, _model.Width, _model.Height});
  SetRotation(_model.Rotation);
  SetName(_model.OriginalText.mid(1));
  SetFontColor(ColorHelper::ParseHexa(_model.FontColor).value_or(Qt::black));
  SetHorizontalAlignment(alignmentOf(_model.HorizontalAlignment).toInt());
  SetVerticalAlignment(alignmentOf(_model.VerticalAlignement).toInt());
  SetAcceptsReturn(_model.Height > 2 * size);
}

QString InteractiveTextBoxViewModel::Text() const { return _values->GetTextBoxValue(_model); }

void InteractiveTextBoxViewModel::SetText(const QString& text) {
  _values->SetTextBoxValue(_model, text);
  RaisePropertyChanged(&InteractiveTextBoxViewModel::textChanged);
}

ReportTextblockViewModel::ReportTextblockViewModel(const InteractiveTextBox& model,
                                                   const std::shared_ptr<TextBoxValues>& values)
    : InteractiveTextBoxViewModel(model, values),
      _valueKey(valueKeyOf(model.OriginalText)),
      _listsInLines(model.OriginalText.contains('\r')) {
  if (model.OriginalText.startsWith(u"@@@creationdate") && Text().isEmpty())
    SetText(Framework::FormatValue(Clock::Current().Now(), u"d", Res::GetCurrentCulture()));

  const auto project = values->Project();
  if (!project || _valueKey.isEmpty()) return;
  const MetadataContainer& data = project->Data();
  _following = data.ValueChanged.Subscribe([this, &data, mayStay = !values->AreOnBackground()](const QString& key) {
    if (mayStay && ProjectValue::IsForgetting())
      _isForgotten = true;
    else if (std::exchange(_isForgotten, false) || IsConcerned(_valueKey, key))
      showValueOf(data);
  });
  showValueOf(data);
}

void ReportTextblockViewModel::showValueOf(const MetadataContainer& data) {
  Json value = data.GetValue<Json>(_valueKey + ".value");
  if (value.IsNull()) value = data.GetValue<Json>(_valueKey);
  const Json prepared = data.GetValue<Json>(_valueKey + ".valuestring");
  const QString original = data.GetValue<QString>(_valueKey + ".originalvalue");

  if (value.IsNull() || value.AsObject()) return SetText(original);  // An object holds only the keys below this one.
  if (const JsonArray* list = value.AsArray()) {
    QStringList texts;
    for (const Json& element : *list) texts.append(textOf(element) + (_listsInLines ? "\n" : ""));
    return SetText(texts.join(_listsInLines ? "" : ", "));
  }
  const bool usesPrepared = !prepared.IsNull() && value != Json(QString());
  if (usesPrepared && !prepared.AsString()) return;
  SetText(textOf(usesPrepared ? prepared : value));
  SetFontColor(original.isEmpty() || Text() == original ? _originalColor : QColor(Qt::red));
}

}  // namespace Ivra::Slides
