#include "Ivra.BasePlugin/ScaleRuler/PlanScales.h"

#include <cmath>

#include "Ivra.Framework/Core/Logger.h"
#include "Ivra.Framework/UI/ViewModels/ValueText.h"

namespace Ivra::BasePlugin {
namespace {

constexpr Logger logger{"ScaleRulerExtension"};
constexpr double LargestRatio = 1e9;

const std::vector<PaperFormat>& CommonFormats() {
  static const std::vector<PaperFormat> formats{{"A0", 84.1, 118.9}, {"A1", 59.4, 84.1}, {"A2", 42, 59.4},
                                                {"A3", 29.7, 42},    {"A4", 21, 29.7},   {"A5", 14.8, 21}};
  return formats;
}

std::vector<Scale> CommonScales() {
  std::vector<Scale> scales;
  for (const double ratio : {20, 50, 100, 250, 500, 1000, 1500, 2500}) scales.emplace_back(ratio);
  return scales;
}

bool IsSame(const QString& a, const QString& b) { return a.compare(b, Qt::CaseInsensitive) == 0; }

struct Entry {
  QString Text;
  bool IsDefault;
};

std::vector<Entry> EntriesOf(const QString& list) {
  std::vector<Entry> entries;
  for (QString part : list.split(',')) {
    const bool isDefault = part.contains('!');
    entries.push_back({part.remove('!').trimmed(), isDefault});
  }
  return entries;
}

/// The first entry that one of the tests accepts; earlier tests count more.
template <class T>
T FirstOf(const std::vector<T>& offered, const T& otherwise, auto... tests) {
  const T* found = nullptr;
  const auto look = [&](const auto& test) {
    if (const auto one = std::ranges::find_if(offered, test); !found && one != offered.end()) found = &*one;
  };
  (look(tests), ...);
  return found ? *found : offered.empty() ? otherwise : offered.front();
}

}  // namespace

Scale::Scale(double ratio) : Name("1:" + Framework::UI::ValueText<double>::Of(ratio)), Ratio(ratio) {}

PlanScales::PlanScales(const MetadataContainer& metadata)
    : _formats(CommonFormats()),
      _scales(CommonScales()),
      _defaults(metadata.GetValue<ScaleRulerInfo>("scaleruler.default")) {
  if (const QString text = metadata.GetValue("scaleruler.formats", ""); !text.isEmpty()) readFormats(text);
  if (const QString text = metadata.GetValue("scaleruler.scales", ""); !text.isEmpty()) readScales(text);
}

void PlanScales::readFormats(const QString& text) {
  _formats.clear();
  bool hasDefault = false;
  for (const auto& [name, isDefault] : EntriesOf(text))
    for (const PaperFormat& format : CommonFormats()) {
      if (!IsSame(format.Name, name)) continue;
      _formats.push_back(format);
      if (isDefault) _defaults.Format = format.Name;
      hasDefault |= isDefault;
    }
  if (!hasDefault && _formats.size() == 1) _defaults.Format = _formats.front().Name;
}

void PlanScales::readScales(const QString& text) {
  std::vector<Scale> scales;
  std::optional<double> chosen;
  for (const auto& [number, isDefault] : EntriesOf(text)) {
    bool isNumber = false;
    const double ratio = number.toDouble(&isNumber);
    if (!isNumber || !(ratio > 0 && ratio <= LargestRatio))
      return logger.Warn("Could not parse scale list: '" + text + "'");
    scales.emplace_back(ratio);
    if (isDefault) chosen = ratio;
  }
  if (!chosen && scales.size() == 1) chosen = scales.front().Ratio;
  if (chosen) _defaults.Scale = *chosen;
  _scales = std::move(scales);
}

void PlanScales::Offer(const ScaleRulerInfo& plan) {
  const ScaleRulerInfo usual;  // Also stands for what a plan doesn't say.
  const auto isItsFormat = [&](const PaperFormat& format) { return IsSame(format.Name, plan.Format); };
  if (!IsSame(plan.Format, usual.Format) && std::ranges::none_of(_formats, isItsFormat))
    std::ranges::copy_if(CommonFormats(), std::back_inserter(_formats), isItsFormat);
  const bool isOffered = std::ranges::find(_scales, plan.Scale, &Scale::Ratio) != _scales.end();
  if (plan.Scale != usual.Scale && !isOffered && plan.Scale > 0 && plan.Scale <= LargestRatio)
    _scales.emplace(std::ranges::lower_bound(_scales, plan.Scale, {}, &Scale::Ratio), plan.Scale);
}

PaperFormat PlanScales::GetFormat(const ScaleRulerInfo& info) const {
  const auto isNamed = [](const QString& name) {
    return [name](const PaperFormat& format) { return IsSame(format.Name, name); };
  };
  const ScaleRulerInfo usual;
  return FirstOf(_formats, CommonFormats()[4], isNamed(info.Format), isNamed(usual.Format), isNamed(_defaults.Format));
}

Scale PlanScales::GetScale(const ScaleRulerInfo& info) const {
  const auto is = [](double ratio) { return [ratio](const Scale& scale) { return scale.Ratio == ratio; }; };
  const ScaleRulerInfo usual;
  return FirstOf(_scales, Scale(usual.Scale), is(info.Scale), is(usual.Scale), is(_defaults.Scale));
}

}  // namespace Ivra::BasePlugin
