#include "Ivra.HelixPlugin3D/Scenes/Internal/GraphicsStore.h"

namespace Ivra::HelixPlugin3D {
namespace {

template <class T>
GLsizeiptr sizeOf(const std::vector<T>& list) {
  return static_cast<GLsizeiptr>(list.size() * sizeof(T));
}

}  // namespace

StoredMesh::StoredMesh(const MeshGeometry3D& mesh) : _count(static_cast<GLsizei>(mesh.TriangleIndices.size())) {
  glGenVertexArrays(1, &_array);
  glBindVertexArray(_array);
  glGenBuffers(static_cast<GLsizei>(_buffers.size()), _buffers.data());
  GLuint place = 0;  // As the shaders number the lists.
  const auto add = [&]<class T>(const std::vector<T>& list) {
    if (!list.empty()) {
      glBindBuffer(GL_ARRAY_BUFFER, _buffers[place]);
      glBufferData(GL_ARRAY_BUFFER, sizeOf(list), list.data(), GL_STATIC_DRAW);
      glEnableVertexAttribArray(place);
      glVertexAttribPointer(place, sizeof(T) / sizeof(float), GL_FLOAT, GL_FALSE, 0, nullptr);
    }
    ++place;
  };
  add(mesh.Positions);
  add(mesh.Normals);
  add(mesh.Tangents);
  add(mesh.BiTangents);
  add(mesh.TextureCoordinates);
  glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, _buffers.back());
  glBufferData(GL_ELEMENT_ARRAY_BUFFER, sizeOf(mesh.TriangleIndices), mesh.TriangleIndices.data(), GL_STATIC_DRAW);
}

StoredMesh::~StoredMesh() {
  glDeleteVertexArrays(1, &_array);
  glDeleteBuffers(static_cast<GLsizei>(_buffers.size()), _buffers.data());
}

void StoredMesh::Draw() const {
  glBindVertexArray(_array);
  glDrawElements(GL_TRIANGLES, _count, GL_UNSIGNED_INT, nullptr);
}

StoredPicture::StoredPicture(const ScenePicture& picture) {
  const QImage& pixels = picture.Pixels;
  const bool isRgba =
      pixels.format() >= QImage::Format_RGBX8888 && pixels.format() <= QImage::Format_RGBA8888_Premultiplied;
  const bool isRepeated = picture.Edge == PictureEdge::Repeated;
  glGenTextures(1, &_texture);
  glActiveTexture(GL_TEXTURE15);  // One from which no shader reads: others are bound already.
  glBindTexture(GL_TEXTURE_2D, _texture);
  glPixelStorei(GL_UNPACK_ROW_LENGTH, static_cast<GLint>(pixels.bytesPerLine() / 4));
  glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA8, pixels.width(), pixels.height(), 0, isRgba ? GL_RGBA : GL_BGRA,
               isRgba ? GL_UNSIGNED_BYTE : GL_UNSIGNED_INT_8_8_8_8_REV, pixels.constBits());
  glPixelStorei(GL_UNPACK_ROW_LENGTH, 0);
  if (isRepeated) glGenerateMipmap(GL_TEXTURE_2D);  // The others have as many pixels as are seen.
  glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, isRepeated ? GL_LINEAR_MIPMAP_LINEAR : GL_LINEAR);
  glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, GL_LINEAR);
  if (picture.Edge == PictureEdge::Clamped) glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_S, GL_CLAMP_TO_EDGE);
  if (!isRepeated) glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_T, GL_CLAMP_TO_EDGE);
}

}  // namespace Ivra::HelixPlugin3D
