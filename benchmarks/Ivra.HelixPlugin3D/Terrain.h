/*
 * Writes a wavy terrain as OBJ text, so that benchmarks have models of a chosen size. Vertices,
 * texture coordinates and normals are written in the same row order, and the faces rely on it.
 */
#pragma once
#include <QByteArray>
#include <cmath>

namespace Ivra::Benchmarking {

/// An OBJ file of hills with `2 * side * side` triangles, texture coordinates and normals.
inline QByteArray MakeTerrain(int side) {
  QByteArray text;
  text.reserve(qsizetype(side) * side * 210);
  std::array<char, 200> line;
  const auto add = [&](const char* format, auto... values) {
    // `snprintf` returns the full length even when it cuts the text, so each line must fit the
    // buffer.
    text.append(line.data(), std::snprintf(line.data(), line.size(), format, values...));
  };
  const auto each = [&](int count, const auto& use) {
    for (int y = 0; y < count; ++y)
      for (int x = 0; x < count; ++x) use(x, y);
  };
  each(side + 1,
       [&](int x, int y) { add("v %.6f %.6f %.6f\n", x * 0.1, std::sin(x * 0.11) * std::cos(y * 0.07) * 2, y * 0.1); });
  each(side + 1, [&](int x, int y) { add("vt %.6f %.6f\n", 1.0 * x / side, 1.0 * y / side); });
  each(side + 1, [&](int x, int y) {
    // The slopes of the height above, negated: 2 * 0.11 / 0.1 = 2.2 and 2 * 0.07 / 0.1 = 1.4.
    const double dx = -2.2 * std::cos(x * 0.11) * std::cos(y * 0.07),
                 dy = 1.4 * std::sin(x * 0.11) * std::sin(y * 0.07);
    const double length = std::hypot(dx, 1, dy);
    add("vn %.6f %.6f %.6f\n", dx / length, 1 / length, dy / length);
  });
  each(side, [&](int x, int y) {
    // OBJ counts from 1. With side 2, the cell at x = 1, y = 1 has a = 5, b = 6, c = 8 and d = 9.
    const int a = y * (side + 1) + x + 1, b = a + 1, c = a + side + 1, d = c + 1;
    add("f %d/%d/%d %d/%d/%d %d/%d/%d\n", a, a, a, c, c, c, d, d, d);
    add("f %d/%d/%d %d/%d/%d %d/%d/%d\n", a, a, a, d, d, d, b, b, b);
  });
  return text;
}

}  // namespace Ivra::Benchmarking
