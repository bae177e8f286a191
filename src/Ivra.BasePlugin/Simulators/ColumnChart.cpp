#include "Ivra.BasePlugin/Simulators/ColumnChart.h"

#include <cmath>

#include "Ivra.BasePlugin/Simulators/Amounts.h"
#include "Ivra.Framework/Core/Clock.h"

namespace Ivra::BasePlugin {
namespace {

constexpr double LowestMaximum = 0.017;  // So that a chart without any value has a scale too.
constexpr double GroupWidth = 0.8;       // The rest of a group's share of the plot stays free.

/// Into how many steps a scale is divided that ends at `tens`, a number from 10 to 100. None if that is not round.
int StepsOf(int tens) {
  for (const int divisor : {2, 5, 10, 25}) {
    const int quotient = tens / divisor;
    if (tens % divisor == 0 && quotient <= 10) return quotient;
  }
  return 0;
}

double ValueOf(const DataPoint& point, size_t series) {
  const double value = series < point.Values.size() ? point.Values[series] : 0;
  return std::isfinite(value) ? std::max(0.0, value) : 0;
}

double HeightOf(const DataPoint& point, ColumnGroupLayout layout) {
  double height = 0;
  for (size_t series = 0; series < point.Values.size(); ++series) {
    const double value = ValueOf(point, series);
    height = layout == ColumnGroupLayout::Stack ? height + value : std::max(height, value);
  }
  return height;
}

}  // namespace

ChartScale::ChartScale(double highest) {
  double power = std::floor(std::log10(highest));
  double leading = highest / std::pow(10, power) * 10;
  if (leading < 10) {  // By a rounding error.
    leading *= 10;
    --power;
  }
  int tens = static_cast<int>(std::ceil(leading));
  while (!(Steps = StepsOf(tens))) ++tens;
  Maximum = std::pow(10, power - 1) * tens;
}

std::vector<qint64> ChartScale::Labels() const {
  constexpr double largest = 4e18;
  // A power of ten may be a hair below its number.
  const auto top = static_cast<qint64>(std::min(Maximum * (1 + 1e-12), largest));
  std::vector<qint64> labels;
  if (top <= 0) return labels;
  const qint64 step = top / std::min<qint64>(Steps, top);
  for (qint64 value = step; value <= top; value += step) labels.insert(labels.begin(), value);
  return labels;
}

ColumnChart::ColumnChart(const QStringList& series, std::span<const DataPoint> points, ColumnGroupLayout layout) {
  double highest = LowestMaximum;
  for (const DataPoint& point : points) highest = std::max(highest, HeightOf(point, layout));
  const ChartScale scale(highest);
  for (const qint64 value : scale.Labels())
    ScaleValues.push_back({Framework::FormatValue(value, u"N0", Res::GetCurrentCulture()),
                           1 - static_cast<double>(value) / scale.Maximum});

  const bool isStack = layout == ColumnGroupLayout::Stack;
  for (int i = 0; i < series.size(); ++i) Legends.insert(isStack ? Legends.begin() : Legends.end(), {series[i], i});

  const double share = 1.0 / static_cast<double>(std::max<size_t>(1, points.size()));
  for (size_t group = 0; group < points.size(); ++group) {
    const DataPoint& point = points[group];
    const double middle = (static_cast<double>(group) + 0.5) * share;
    Labels.push_back({point.Category, middle});

    const bool isCluster = layout == ColumnGroupLayout::Cluster;
    const double width = share * GroupWidth / static_cast<double>(isCluster ? point.Values.size() : 1);
    double left = middle - share * GroupWidth / 2;
    double bottom = 1;
    for (size_t i = 0; i < point.Values.size(); ++i) {
      const double value = ValueOf(point, i);
      const double height = value / scale.Maximum;
      if (value > 0) Bars.push_back({{left, bottom - height, width, height}, static_cast<int>(i), AmountText(value)});
      if (isCluster) left += width;
      if (isStack) bottom -= height;
    }
  }
}

std::vector<double> AverageOf(Entries entries) {
  std::vector<double> average(entries.front().size());
  for (const std::vector<double>& entry : entries)
    for (size_t i = 0; i < entry.size(); ++i) average[i] += entry[i] / static_cast<double>(entries.size());
  return average;
}

std::vector<DataPoint> PointsOverYears(Entries entries, int entriesPerYear, double years,
                                       std::vector<double> (*combine)(Entries)) {
  const size_t entriesPerPoint = std::max(1, static_cast<int>(years / 5)) * entriesPerYear;
  int year = Clock::Current().Now().date().year();
  std::vector<DataPoint> points;
  while (!entries.empty()) {
    const Entries taken = entries.first(std::min(entriesPerPoint, entries.size()));
    const int last = year + static_cast<int>(taken.size() - 1) / entriesPerYear;
    const QString end = last > year ? u'–' + QString::number(last).last(2) : QString();
    points.push_back({QString::number(year) + end, combine(taken)});
    entries = entries.subspan(taken.size());
    year = last + 1;
  }
  return points;
}

}  // namespace Ivra::BasePlugin
