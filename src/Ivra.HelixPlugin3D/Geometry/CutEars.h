#pragma once
#include <QVector3D>
#include <span>
#include <stop_token>
#include <vector>

namespace Ivra::HelixPlugin3D {

/// Fills a face of any shape, in any plane, with triangles: three numbers of its corners each. Always gives two
/// triangles less than there are corners, even where the outline crosses itself.
std::vector<quint32> CutEars(std::span<const QVector3D> corners, const std::stop_token& token = {});

}  // namespace Ivra::HelixPlugin3D
