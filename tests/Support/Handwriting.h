#pragma once
#include <QPolygonF>
#include <QString>
#include <map>
#include <vector>

namespace Ivra::Testing {

/// The strokes with which somebody prints the text, a point every tenth of its height. Knows E, H, I, L, M, N, T, V
/// and the space.
inline std::vector<QPolygonF> BlockLetters(const QString& text, QPointF topLeft, double height) {
  // The corners of each stroke, in a box of 6 by 10.
  static const std::map<QChar, std::vector<QList<QPointF>>> letters{
      {'E', {{{0, 0}, {0, 10}}, {{0, 0}, {6, 0}}, {{0, 5}, {5, 5}}, {{0, 10}, {6, 10}}}},
      {'H', {{{0, 0}, {0, 10}}, {{6, 0}, {6, 10}}, {{0, 5}, {6, 5}}}},
      {'I', {{{3, 0}, {3, 10}}, {{1, 0}, {5, 0}}, {{1, 10}, {5, 10}}}},
      {'L', {{{0, 0}, {0, 10}, {6, 10}}}},
      {'M', {{{-0.5, 10}, {0, 0}, {3, 8}, {6, 0}, {6.5, 10}}}},
      {'N', {{{0, 10}, {0, 0}, {6, 10}, {6, 0}}}},
      {'T', {{{0, 0}, {6, 0}}, {{3, 0}, {3, 10}}}},
      {'V', {{{0, 0}, {3, 10}, {6, 0}}}},
      {' ', {}},
  };
  std::vector<QPolygonF> strokes;
  for (const QChar letter : text) {
    for (const QList<QPointF>& corners : letters.at(letter)) {
      QPolygonF& stroke = strokes.emplace_back();
      for (qsizetype i = 1; i < corners.size(); ++i)
        for (int step = i == 1 ? 0 : 1; step <= 10; ++step)
          stroke << topLeft + (corners[i - 1] + (corners[i] - corners[i - 1]) * step / 10) * height / 10;
    }
    topLeft.rx() += 0.85 * height;
  }
  return strokes;
}

}  // namespace Ivra::Testing
