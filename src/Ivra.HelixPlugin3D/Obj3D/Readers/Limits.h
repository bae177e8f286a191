#pragma once

/// What no model may exceed: beyond it, a file is taken for damaged.
namespace Ivra::HelixPlugin3D::Limits {

constexpr int Triangles = 10'000'000;
constexpr int FaceCorners = 10'000;

}  // namespace Ivra::HelixPlugin3D::Limits
