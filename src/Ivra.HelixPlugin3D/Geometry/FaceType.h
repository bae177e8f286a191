#pragma once

namespace Ivra::HelixPlugin3D {

/// The faces of a cube around the eye, as seen when looking ahead.
enum class FaceType { Front, Up, Back, Left, Right, Down };

inline constexpr FaceType AllFaces[] = {FaceType::Front, FaceType::Left, FaceType::Right,
                                        FaceType::Back,  FaceType::Up,   FaceType::Down};

}  // namespace Ivra::HelixPlugin3D
