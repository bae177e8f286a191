/*
 * Turns the nested chunks of a 3D Studio file into parts, each a geometry with an optional
 * material. `ReadStudio` makes one `StudioReader` for a single pass: `Read` walks the outer
 * chunks, and each object or material is read down to its own end. Materials gather in a map by
 * name where the meshes look them up, so a definition has to stand before the mesh in the file.
 * The origin, the triangle count and the scratch list `_places` are shared by all parts. A failure
 * throws out of the whole read, so no partial list comes back.
 */
#include "Ivra.HelixPlugin3D/Obj3D/Readers/ReadStudio.h"

#include <QtEndian>
#include <cmath>
#include <cstring>

#include "Ivra.Framework/Core/Exceptions.h"
#include "Ivra.Framework/Services/Res.h"
#include "Ivra.Framework/Storage/StorageExceptions.h"
#include "Ivra.HelixPlugin3D/Geometry/SplitCreases.h"
#include "Ivra.HelixPlugin3D/Obj3D/Readers/Limits.h"

namespace Ivra::HelixPlugin3D {
namespace {

// `read` and `readList` copy the file's bytes straight into numbers, without swapping them.
static_assert(Q_BYTE_ORDER == Q_LITTLE_ENDIAN, "As the files are.");

/// Those that matter here. All others are passed by.
enum ChunkID : quint16 {
  MAIN3DS = 0x4D4D,
  EDIT3DS = 0x3D3D,
  EDIT_OBJECT = 0x4000,
  EDIT_MATERIAL = 0xAFFF,
  OBJ_TRIMESH = 0x4100,
  OBJ_LIGHT = 0x4600,
  OBJ_CAMERA = 0x4700,
  TRI_VERTEXL = 0x4110,
  TRI_FACEL1 = 0x4120,
  TRI_FACEMAT = 0x4130,
  TRI_TEXCOORD = 0x4140,
  TRI_SMOOTH = 0x4150,
  MAT_NAME01 = 0xA000,
  MAT_DIFFUSE = 0xA020,
  MAT_SPECULAR = 0xA030,
  MAT_SHININESS = 0xA040,
  MAT_TRANSPARENCY = 0xA050,
  MAT_MAP = 0xA200,
  MAT_MAPFILE = 0xA300,
  COL_RGB = 0x0010,
  COL_TRU = 0x0011,
  PERCENTW = 0x0030,
  PERCENTF = 0x0031,
};

[[noreturn]] void fail(const char* key) { throw Framework::InvalidDataException(Res::Get(key)); }

// `Faces` holds indices into the mesh's face list, not corners.
struct FaceSet {
  QString Name;
  std::vector<quint16> Faces;
};

// What one mesh chunk tells, gathered before a part is made. Its indices stay unchecked until
// `addPart` uses them.
struct Mesh {
  std::vector<QVector3D> Positions;
  std::vector<QVector2D> TextureCoordinates;
  std::vector<std::array<quint16, 3>> Faces;
  std::vector<FaceSet> Sets;
  std::vector<quint32> Smoothing;  // Each face's groups as bits; empty where the file doesn't tell.
  // Tells an empty face list from none at all: the empty one still makes a part.
  bool HasFaces = false;
};

class StudioReader {
 public:
  StudioReader(QIODevice& device, std::optional<ModelOrigin> origin, const std::stop_token& token)
      : _device(device), _token(token), _size(device.size()), _origin(origin) {}

  std::vector<Object3D> Read() {
    if (_size < header || read<quint16>(_size) != MAIN3DS) fail("3D.File.Unknown");
    // The length of the main chunk is passed over: the file's size is the bound instead.
    _device.skip(4);
    // A container's chunks simply follow its header.
    while (_size - _device.pos() >= header) {
      const Chunk chunk = nextChunk(_size);
      // Going on without a seek leaves the device right behind the header, so the children come
      // next in this same loop.
      if (chunk.Id == EDIT3DS || chunk.Id == OBJ_TRIMESH || chunk.Id == OBJ_LIGHT || chunk.Id == OBJ_CAMERA) continue;
      if (chunk.Id == EDIT_OBJECT) readObject(chunk.End);
      if (chunk.Id == EDIT_MATERIAL) readMaterial(chunk.End);
      _device.seek(chunk.End);
    }
    return std::move(_parts);
  }

 private:
  static constexpr qint64 header = 6;

  struct Chunk {
    quint16 Id = 0;
    qint64 End = 0;
  };

  // Leaves the device at the chunk's content. The length counts the 6 header bytes, so a chunk at
  // 100 with length 20 ends at 120 and has 14 bytes of content. A length under 6 fails, as the
  // loops might otherwise not move forward, and so does an end beyond the parent's. Cancellation
  // is noticed here, once for each chunk.
  Chunk nextChunk(qint64 parentEnd) {
    if (_token.stop_requested()) throw OperationCanceledException();
    const qint64 start = _device.pos();
    const auto id = read<quint16>(parentEnd);
    const auto length = read<quint32>(parentEnd);
    if (length < header || start + length > parentEnd) fail("3D.File.DamagedChunk");
    return {id, start + length};
  }

  /// Calls `use` with the id and the end of each chunk from here to `end`, and passes by what it leaves.
  template <class Use>
  void forEachChunk(qint64 end, Use use) {
    while (end - _device.pos() >= header) {
      const Chunk chunk = nextChunk(end);
      use(chunk.Id, chunk.End);
      // Lets `use` read as little of a chunk as it likes.
      _device.seek(chunk.End);
    }
  }

  // Checks the chunk's end before it reads, so that a damaged chunk can't take bytes from its
  // neighbour.
  void readBytes(void* target, qint64 count, qint64 end) {
    if (count > end - _device.pos() || _device.read(static_cast<char*>(target), count) != count)
      fail("3D.File.DamagedChunk");
  }

  template <class T>
  T read(qint64 end) {
    T value{};
    readBytes(&value, sizeof(T), end);
    return value;
  }

  /// A list of `T` with its count before it.
  template <class T>
  std::vector<T> readList(qint64 end) {
    const auto count = read<quint16>(end);
    // Compared before the list is made, so a false count costs no memory. Ten points of 12 bytes
    // need 120 bytes after the count.
    if (static_cast<qint64>(count * sizeof(T)) > end - _device.pos()) fail("3D.File.DamagedChunk");
    std::vector<T> list(count);
    readBytes(list.data(), static_cast<qint64>(count * sizeof(T)), end);
    return list;
  }

  // Takes single bytes up to the closing 0, which is consumed but not kept. Where the chunk ends
  // first, `read` fails.
  QString readString(qint64 end) {
    QByteArray text;
    for (char c = read<char>(end); c != 0; c = read<char>(end)) text += c;
    return QString::fromLatin1(text);
  }

  static void checkFinite(std::span<const float> numbers) {
    if (!std::ranges::all_of(numbers, [](float number) { return std::isfinite(number); }))
      fail("3D.File.InvalidNumbers");
  }

  void readObject(qint64 end) {
    // The name isn't kept, but has to be read: the object's chunks begin right after it.
    readString(end);
    forEachChunk(end, [this](quint16 id, qint64 chunkEnd) {
      if (id == OBJ_TRIMESH) readTriangularMesh(chunkEnd);
    });
  }

  // Makes the parts only after the loop, so points and texture coordinates may come before or
  // after the faces.
  void readTriangularMesh(qint64 end) {
    Mesh mesh;
    forEachChunk(end, [&](quint16 id, qint64 chunkEnd) {
      if (id == TRI_VERTEXL) {
        mesh.Positions = readList<QVector3D>(chunkEnd);
        checkFinite({reinterpret_cast<const float*>(mesh.Positions.data()), 3 * mesh.Positions.size()});
      } else if (id == TRI_FACEL1) {
        mesh.HasFaces = true;
        // A second face list replaces the first. Sets and groups go with it, since they refer to
        // the old faces.
        mesh.Faces.clear();
        mesh.Sets.clear();
        mesh.Smoothing.clear();
        for (const auto& [a, b, c, flags] : readList<std::array<quint16, 4>>(chunkEnd)) mesh.Faces.push_back({a, b, c});
        forEachChunk(chunkEnd, [&](quint16 setId, qint64 setEnd) {
          // Values in braces are evaluated from left to right, so the name is read before the list
          // that follows it.
          if (setId == TRI_FACEMAT) mesh.Sets.push_back({readString(setEnd), readList<quint16>(setEnd)});
          if (setId == TRI_SMOOTH) mesh.Smoothing = readSmoothing(mesh.Faces.size(), setEnd);
        });
      } else if (id == TRI_TEXCOORD) {
        mesh.TextureCoordinates = readList<QVector2D>(chunkEnd);
        checkFinite(
            {reinterpret_cast<const float*>(mesh.TextureCoordinates.data()), 2 * mesh.TextureCoordinates.size()});
      }
    });
    if (!mesh.HasFaces) return;
    if (mesh.Sets.empty()) {
      // Without sets, one part takes all faces. The count has 16 bits, so the highest index,
      // 65534, still fits.
      std::vector<quint16> all(mesh.Faces.size());
      std::ranges::generate(all, [i = 0]() mutable { return static_cast<quint16>(i++); });
      return addPart(mesh, all, nullptr);
    }
    // Faces that are in no set are left out, and a face in two sets is made twice.
    for (const FaceSet& set : mesh.Sets) addPart(mesh, set.Faces, materialNamed(set.Name));
  }

  std::vector<quint32> readSmoothing(size_t faces, qint64 end) {
    // Too short a list counts as no smoothing, not as damage.
    if (static_cast<qint64>(faces * sizeof(quint32)) > end - _device.pos()) return {};
    std::vector<quint32> groups(faces);
    readBytes(groups.data(), static_cast<qint64>(faces * sizeof(quint32)), end);
    const bool hasGroups = std::ranges::any_of(groups, [](quint32 group) { return group != 0; });
    return hasGroups ? groups : std::vector<quint32>();  // Some programs write nothing but 0.
  }

  /// Holds only the corners that its faces use: a small file may lay thousands of parts over one long list.
  void addPart(const Mesh& mesh, std::span<const quint16> faces, std::shared_ptr<const PhongMaterialCore> material) {
    // Counted over the whole file and before the part is made, as sets may name the same faces
    // again and again.
    _triangles += faces.size();
    if (_triangles > Limits::Triangles)
      throw Framework::InvalidDataException(Res::Format("3D.File.TooManyTriangles", Limits::Triangles));
    const auto geometry = std::make_shared<MeshGeometry3D>();
    _places.resize(std::max(_places.size(), mesh.Positions.size()));
    std::vector<quint16> used;
    std::vector<quint32> smoothing;
    for (const quint16 face : faces) {
      if (face >= mesh.Faces.size()) fail("3D.File.InvalidFace");
      if (!mesh.Smoothing.empty()) smoothing.push_back(mesh.Smoothing[face]);
      for (const quint16 corner : mesh.Faces[face]) {
        if (corner >= mesh.Positions.size()) fail("3D.File.InvalidFace");
        // A corner gets its place when it is first used. Faces (7, 2, 9) and (9, 2, 4) give
        // corners 7, 2, 9 and 4 the places 1 to 4, and the indices 0, 1, 2 and 2, 1, 3.
        if (_places[corner] == 0) {
          used.push_back(corner);
          _places[corner] = static_cast<quint32>(used.size());
          const QVector3D at = mesh.Positions[corner];
          // Fixed once for all later parts too, so that they keep their places to each other.
          if (!_origin) _origin = ModelOrigin::Near(at.x(), at.y(), at.z());
          geometry->Positions.push_back(_origin->To(at.x(), at.y(), at.z()));
          const bool hasTexture = corner < mesh.TextureCoordinates.size();
          const QVector2D place = hasTexture ? mesh.TextureCoordinates[corner] : QVector2D(1, 0);
          // Flips the vertical direction. A corner without coordinates ends up at (1, 1).
          geometry->TextureCoordinates.emplace_back(place.x(), 1 - place.y());
        }
        geometry->TriangleIndices.push_back(_places[corner] - 1);
      }
    }
    // Clears only what this part touched, so a small part stays cheap over a long list of points.
    for (const quint16 corner : used) _places[corner] = 0;
    // A part without faces may come before an origin is known.
    geometry->Origin = _origin.value_or(ModelOrigin());
    SplitCreases(*geometry, smoothing);
    ComputeNormals(*geometry);
    ComputeTangents(*geometry);
    _parts.push_back({geometry, std::move(material)});
  }

  /// Null unless the file has defined it by now. The latest of a name counts.
  std::shared_ptr<const PhongMaterialCore> materialNamed(const QString& name) const {
    const auto found = _materials.find(name);
    return found == _materials.end() ? nullptr : found->second;
  }

  // Starts from defaults and lets each known chunk overwrite its field, so their order doesn't
  // matter and the last of a kind wins.
  void readMaterial(qint64 end) {
    auto material = std::make_shared<PhongMaterialCore>();
    material->SpecularShininess = 100;
    forEachChunk(end, [&](quint16 id, qint64 chunkEnd) {
      if (id == MAT_NAME01) material->Name = readString(chunkEnd);
      if (id == MAT_DIFFUSE) material->DiffuseColor = readColor(chunkEnd);
      if (id == MAT_SPECULAR) material->SpecularColor = readColor(chunkEnd);
      if (id == MAT_SHININESS) material->SpecularShininess = readPercent(chunkEnd);
      if (id == MAT_TRANSPARENCY) material->Opacity = toOpacity(readPercent(chunkEnd));
      if (id != MAT_MAP) return;
      forEachChunk(chunkEnd, [&](quint16 mapId, qint64 mapEnd) {
        if (mapId == MAT_MAPFILE) material->DiffuseMap = material->NormalMap = readString(mapEnd);
      });
    });
    // Without a name no mesh could find it. Parts made earlier keep the material they hold when a
    // later one takes over its name.
    if (!material->Name.isEmpty()) _materials[material->Name] = material;
  }

  /// Files rely on it that 100 % of transparency is opaque, and that more than that wraps around.
  static float toOpacity(float transparency) {
    // A transparency of 50 gives 0.5, then 127 of 255, about 0.498. At 150, -0.5 becomes -127,
    // whose low 8 bits are 129, so about 0.506.
    const float opacity = (100 - std::clamp(transparency, 0.f, 65535.f)) / 100;
    return std::abs(opacity) > 0.001f ? static_cast<float>(qRound64(std::trunc(opacity * 255)) & 0xFF) / 255 : 1;
  }

  /// The first of the chunk's colours: another may be the same for screens of another kind. White where there is none.
  QVector3D readColor(qint64 end) {
    std::optional<QVector3D> color;
    forEachChunk(end, [&](quint16 id, qint64 chunkEnd) {
      if (color) return;
      if (id == COL_RGB) {
        const auto parts = read<std::array<float, 3>>(chunkEnd);
        // Has to come before `toByte`, since clamping doesn't remove a NaN.
        checkFinite(parts);
        color = QVector3D(toByte(parts[0]), toByte(parts[1]), toByte(parts[2])) / 255;
      } else if (id == COL_TRU) {
        const auto parts = read<std::array<quint8, 3>>(chunkEnd);
        color = QVector3D(parts[0], parts[1], parts[2]) / 255;
      }
    });
    return color.value_or(QVector3D(1, 1, 1));
  }
  // Puts float colours on the same steps as byte colours: 0.5 becomes 127.5, then 127.
  static float toByte(float part) { return std::trunc(std::clamp(part * 255, 0.f, 255.f)); }

  // Takes a whole number or a float, the last if there are several, and 1 where there is neither.
  float readPercent(qint64 end) {
    float value = 1;
    forEachChunk(end, [&](quint16 id, qint64 chunkEnd) {
      if (id == PERCENTW) value = read<quint16>(chunkEnd);
      if (id == PERCENTF) value = read<float>(chunkEnd);
    });
    checkFinite({&value, 1});
    return value;
  }

  QIODevice& _device;
  // Only a reference, so the reader must not outlive the caller's token.
  const std::stop_token& _token;
  const qint64 _size;
  std::optional<ModelOrigin> _origin;
  std::vector<Object3D> _parts;
  std::map<QString, std::shared_ptr<const PhongMaterialCore>> _materials;
  std::vector<quint32> _places;  // Of a mesh's corners in the part that is made, from 1. All 0 between two parts.
  size_t _triangles = 0;
};

}  // namespace

std::vector<Object3D> ReadStudio(QIODevice& device, std::optional<ModelOrigin> origin, const std::stop_token& token) {
  return StudioReader(device, origin, token).Read();
}

}  // namespace Ivra::HelixPlugin3D
