#pragma once
#include <QtQml/qqmlregistration.h>
#include <QRectF>
#include <QStringList>
#include <QVariant>
#include <span>
#include <vector>

namespace Ivra::BasePlugin {

enum class ColumnGroupLayout { Overlap, Cluster, Stack };

/// One group of bars, with a value for each series.
struct DataPoint {
  QString Category;
  std::vector<double> Values;
};

/// A scale from 0 to a round number that no value exceeds.
struct ChartScale {
  /// `highest` has to be above 0.
  explicit ChartScale(double highest);

  /// The whole numbers beside the steps, from the top down; never 0.
  std::vector<qint64> Labels() const;

  double Maximum;
  int Steps;
};

/// A text beside the plot, at a fraction of its height from the top, or of its width.
struct ChartLabel {
  Q_GADGET
  Q_PROPERTY(QString text MEMBER Text)
  Q_PROPERTY(double position MEMBER Position)

 public:
  QString Text;
  double Position = 0;
  bool operator==(const ChartLabel&) const = default;
};

/// A bar, in fractions of the plot, whose origin is the top left corner.
struct ChartBar {
  Q_GADGET
  Q_PROPERTY(QRectF place MEMBER Place)
  Q_PROPERTY(int series MEMBER Series)
  Q_PROPERTY(QString text MEMBER Text)

 public:
  QRectF Place;
  int Series = 0;
  QString Text;
  bool operator==(const ChartBar&) const = default;
};

/// What the colour of a series stands for.
struct ChartLegend {
  Q_GADGET
  Q_PROPERTY(QString caption MEMBER Caption)
  Q_PROPERTY(int series MEMBER Series)

 public:
  QString Caption;
  int Series = 0;
  bool operator==(const ChartLegend&) const = default;
};

/// What `ColumnChartView.qml` draws. It is made anew whenever the values change.
struct ColumnChart {
  Q_GADGET
  QML_ANONYMOUS
  Q_PROPERTY(QVariantList scaleValues READ scaleValues)
  Q_PROPERTY(QVariantList labels READ labels)
  Q_PROPERTY(QVariantList legends READ legends)
  Q_PROPERTY(QVariantList bars READ bars)

 public:
  ColumnChart() = default;
  /// `series` names the values that each point has. Bars without a height are left out.
  ColumnChart(const QStringList& series, std::span<const DataPoint> points, ColumnGroupLayout layout);

  std::vector<ChartLabel> ScaleValues;
  std::vector<ChartLabel> Labels;
  /// In the order of the series; for a stack from its top down.
  std::vector<ChartLegend> Legends;
  /// In the order in which they appear: group by group, and a stack from the bottom up.
  std::vector<ChartBar> Bars;

  bool operator==(const ColumnChart&) const = default;

 private:
  template <class T>
  static QVariantList listOf(const std::vector<T>& values) {
    QVariantList list;
    for (const T& value : values) list.append(QVariant::fromValue(value));
    return list;
  }
  QVariantList scaleValues() const { return listOf(ScaleValues); }
  QVariantList labels() const { return listOf(Labels); }
  QVariantList legends() const { return listOf(Legends); }
  QVariantList bars() const { return listOf(Bars); }
};

/// One entry for each month or year, with a value for each series.
using Entries = std::span<const std::vector<double>>;
std::vector<double> AverageOf(Entries entries);
inline std::vector<double> LastOf(Entries entries) { return entries.back(); }

/// Points that each stand for some years from now on ("2026–29"), so that there are about five. `combine` makes their
/// values. There may be fewer entries than the `years` have.
std::vector<DataPoint> PointsOverYears(Entries entries, int entriesPerYear, double years,
                                       std::vector<double> (*combine)(Entries));

}  // namespace Ivra::BasePlugin
