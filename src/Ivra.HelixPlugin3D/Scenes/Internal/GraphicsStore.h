#pragma once
#include <map>
#include <memory>

#include "Ivra.HelixPlugin3D/Scenes/Internal/OpenGL.h"
#include "Ivra.HelixPlugin3D/Scenes/Scene.h"

namespace Ivra::HelixPlugin3D {

/// A mesh as the graphics card has it.
class StoredMesh {
 public:
  explicit StoredMesh(const MeshGeometry3D& mesh);
  StoredMesh(const StoredMesh&) = delete;
  ~StoredMesh();

  void Draw() const;

 private:
  GLuint _array = 0;
  std::array<GLuint, 6> _buffers{};  // One for each list; the last for the triangles.
  GLsizei _count = 0;
};

class StoredPicture {
 public:
  explicit StoredPicture(const ScenePicture& picture);
  StoredPicture(const StoredPicture&) = delete;
  ~StoredPicture() { glDeleteTextures(1, &_texture); }

  GLuint Texture() const { return _texture; }

 private:
  GLuint _texture = 0;
};

/// What has been given to the graphics card. It stays there for as long as anybody holds the original.
template <class Original, class Stored>
class GraphicsStore {
 public:
  const Stored& Get(const std::shared_ptr<const Original>& original) {
    Entry& entry = _entries[original.get()];
    if (entry.Origin.expired()) entry = {original, std::make_unique<Stored>(*original)};
    return *entry.Copy;
  }

  void Sweep() {
    std::erase_if(_entries, [](const auto& entry) { return entry.second.Origin.expired(); });
  }

 private:
  struct Entry {
    std::weak_ptr<const Original> Origin;
    std::unique_ptr<Stored> Copy;
  };
  std::map<const Original*, Entry> _entries;
};

}  // namespace Ivra::HelixPlugin3D
