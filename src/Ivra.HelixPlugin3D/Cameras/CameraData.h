#pragma once
#include "Ivra.Core/Metadata/MetadataContainer.h"
#include "Ivra.HelixPlugin3D/Cameras/PerspectiveCamera.h"
#include "Ivra.HelixPlugin3D/Geometry/ModelOrigin.h"

/// An instance's data keeps its camera, so that a project shows each scene as it was left. A vector is a text of JSON:
/// {"X":0.0,"Y":0.0,"Z":1.0,"IsNormalized":true,"IsZero":false}. The position is in the coordinates of the model's
/// files.
namespace Ivra::HelixPlugin3D::CameraData {

inline const QString PositionKey = "camera.Position";
inline const QString LookDirectionKey = "camera.LookDirection";
inline const QString UpDirectionKey = "camera.UpDirection";
/// The far corner of the model that the camera was placed for. One that replaces it may be in other units, or have its
/// origin elsewhere.
inline const QString ModelCornerKey = "camera.ModelCorner";

/// Whether a camera is stored. One that looks nowhere, or from nowhere, is none.
bool HasData(const MetadataContainer& data);

/// Position, direction and up; the field of view stays `camera`'s own.
PerspectiveCamera ReadCameraData(const MetadataContainer& data, PerspectiveCamera camera,
                                 const ModelOrigin& origin = {});
/// What cannot be read gives the fallback.
QVector3D ReadCameraData(const MetadataContainer& data, const QString& key, QVector3D fallback,
                         const ModelOrigin& origin = {});

/// Both write only what differs.
void WriteCameraData(MetadataContainer& data, const PerspectiveCamera& camera, const ModelOrigin& origin = {});
void WriteCameraData(MetadataContainer& data, const QString& key, QVector3D vector, const ModelOrigin& origin = {});

}  // namespace Ivra::HelixPlugin3D::CameraData
