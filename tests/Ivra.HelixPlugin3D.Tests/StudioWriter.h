/*
 * Builds mesh files from the inside out, as nested byte strings, and hands the result to
 * ReadStudio through a buffer in memory. Raw copies a value as it lies in memory, so numbers come
 * out little-endian just on a little-endian machine.
 */
#pragma once
#include <QBuffer>

#include "Ivra.HelixPlugin3D/Obj3D/Readers/ReadStudio.h"

// Small 3DS files, made by hand.
namespace Ivra::HelixPlugin3D {

inline const QByteArray Zero(1, '\0');

template <class T>
QByteArray Raw(const T& value) {
  return {reinterpret_cast<const char*>(&value), sizeof(T)};
}
inline QByteArray Short(int value) { return Raw(static_cast<quint16>(value)); }
inline QByteArray Shorts(std::initializer_list<int> values) {
  QByteArray all;
  for (const int value : values) all += Short(value);
  return all;
}
inline QByteArray Bytes(std::initializer_list<int> values) {
  QByteArray all;
  for (const int value : values) all += static_cast<char>(value);
  return all;
}
inline QByteArray Chunk(int id, const QByteArray& content) {
  // The length counts its own 4 bytes and the 2 of the id, so an empty chunk has length 6.
  return Short(id) + Raw(static_cast<quint32>(content.size() + 6)) + content;
}

inline QByteArray StudioMesh(const std::vector<QVector3D>& corners, const std::vector<std::array<int, 3>>& faces,
                             const QByteArray& sets) {
  QByteArray positions = Short(static_cast<int>(corners.size())), triangles = Short(static_cast<int>(faces.size()));
  for (const QVector3D& corner : corners) positions += Raw(corner);
  // Each face has a fourth number, its flags, left at 0. The sets follow inside the same chunk,
  // after the faces.
  for (const auto& [a, b, c] : faces) triangles += Shorts({a, b, c, 0});
  return Chunk(0x4000, "mesh" + Zero + Chunk(0x4100, Chunk(0x4110, positions) + Chunk(0x4120, triangles + sets)));
}

inline QByteArray StudioFileOf(const QByteArray& objects) { return Chunk(0x4D4D, Chunk(0x3D3D, objects)); }

inline std::vector<Object3D> ReadStudioFile(const QByteArray& objects) {
  QByteArray file = StudioFileOf(objects);
  QBuffer buffer(&file);
  buffer.open(QBuffer::ReadOnly);
  return ReadStudio(buffer);
}

}  // namespace Ivra::HelixPlugin3D
