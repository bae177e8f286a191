/*
 * Keeps a camera's vectors as JSON texts in a metadata container and reads them back. Positions
 * pass through a `ModelOrigin`: writing adds it in double precision, and reading gives the stored
 * numbers to its `To`. Directions use the default origin. A text that is empty, broken or not
 * finite counts as missing, and the readers then use a fallback.
 */
#include "Ivra.HelixPlugin3D/Cameras/CameraData.h"

#include <charconv>
#include <cmath>

#include "Ivra.Framework/Core/Json/JsonText.h"
#include "Ivra.Framework/Core/Logger.h"

namespace Ivra::HelixPlugin3D::CameraData {
namespace {

constexpr Logger logger{"CameraData"};

struct StoredVector {
  double X = 0, Y = 0, Z = 0;

  static void Fields(auto& field, auto& self) {
    field("X", self.X);
    field("Y", self.Y);
    field("Z", self.Z);
  }
};

/// The shortest text that reads back to the same value, and always has a point or an exponent.
QString print(std::floating_point auto value) {
  // The shortest form of a double takes at most 24 characters, as in -1.7976931348623157e+308.
  std::array<char, 32> text;
  const auto end = std::to_chars(text.data(), text.data() + text.size(), value).ptr;
  const QString number = QString::fromLatin1(text.data(), end - text.data());
  // 5.0 comes out as "5" and becomes "5.0"; "1e+20" stays as it is.
  return number.contains('.') || number.contains('e') ? number : number + ".0";
}

bool isFinite(QVector3D vector) {
  return std::isfinite(vector.x()) && std::isfinite(vector.y()) && std::isfinite(vector.z());
}

std::optional<QVector3D> tryRead(const MetadataContainer& data, const QString& key, const ModelOrigin& origin = {}) {
  const QString text = data.GetValue(key, "");
  if (text.isEmpty()) return std::nullopt;
  try {
    const auto stored = FromJson<StoredVector>(ParseJson(text));
    // Checked as floats: a stored 1e300 is a finite double, but lies beyond their range.
    if (const QVector3D vector = origin.To(stored.X, stored.Y, stored.Z); isFinite(vector)) return vector;
  } catch (const Exception&) {
    logger.Error("Can't read " + key + " : " + text, std::current_exception());
  }
  return std::nullopt;
}

}  // namespace

bool HasData(const MetadataContainer& data) {
  const auto direction = tryRead(data, LookDirectionKey);
  // The position may be missing, but one that is there must be readable.
  const bool isPlaced = data.GetValue(PositionKey, "").isEmpty() || tryRead(data, PositionKey);
  return direction && direction->lengthSquared() > 0 && isPlaced;
}

QVector3D ReadCameraData(const MetadataContainer& data, const QString& key, QVector3D fallback,
                         const ModelOrigin& origin) {
  return tryRead(data, key, origin).value_or(fallback);
}

PerspectiveCamera ReadCameraData(const MetadataContainer& data, PerspectiveCamera camera, const ModelOrigin& origin) {
  camera.LookDirection = ReadCameraData(data, LookDirectionKey, {});
  // The fallback is the stored zero point taken through the origin, not the zero of the float
  // vector.
  camera.Position = tryRead(data, PositionKey, origin).value_or(origin.To(0, 0, 0));
  // A missing or zero up direction leaves the one that `camera` came with.
  if (const QVector3D up = ReadCameraData(data, UpDirectionKey, {}); !up.isNull()) camera.UpDirection = up;
  return camera;
}

void WriteCameraData(MetadataContainer& data, const QString& key, QVector3D vector, const ModelOrigin& origin) {
  const auto tell = [](bool truth) { return truth ? "true" : "false"; };
  // Without an offset the part is printed as a float, so 0.1f is stored as 0.1; widened to double
  // it would be 0.10000000149011612.
  const auto add = [](float part, double start) { return start == 0 ? print(part) : print(start + part); };
  // With another origin the stored numbers differ from `vector`, so its length says nothing about
  // them and both flags are false.
  const bool isFromZero = origin == ModelOrigin();
  const bool isNormalized = isFromZero && std::abs(vector.lengthSquared() - 1) < 1e-6f;
  data.ChangeValue(key, QString(R"({"X":%1,"Y":%2,"Z":%3,"IsNormalized":%4,"IsZero":%5})")
                            .arg(add(vector.x(), origin.X), add(vector.y(), origin.Y), add(vector.z(), origin.Z),
                                 tell(isNormalized), tell(isFromZero && vector == QVector3D())));
}

void WriteCameraData(MetadataContainer& data, const PerspectiveCamera& camera, const ModelOrigin& origin) {
  WriteCameraData(data, LookDirectionKey, camera.LookDirection);
  WriteCameraData(data, PositionKey, camera.Position, origin);
  WriteCameraData(data, UpDirectionKey, camera.UpDirection);
}

}  // namespace Ivra::HelixPlugin3D::CameraData
