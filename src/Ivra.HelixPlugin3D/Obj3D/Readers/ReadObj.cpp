#include "Ivra.HelixPlugin3D/Obj3D/Readers/ReadObj.h"

#include <QSet>
#include <unordered_map>

#include "Ivra.HelixPlugin3D/Geometry/CutEars.h"
#include "Ivra.HelixPlugin3D/Geometry/SplitCreases.h"
#include "Ivra.HelixPlugin3D/Obj3D/Readers/Internal/Lines.h"
#include "Ivra.HelixPlugin3D/Obj3D/Readers/Internal/Numbers.h"
#include "Ivra.HelixPlugin3D/Obj3D/Readers/Limits.h"

namespace Ivra::HelixPlugin3D {
namespace {

/// Keywords are known in any letter case. `name` is in lower case.
bool is(std::string_view keyword, std::string_view name) {
  return std::ranges::equal(keyword, name, [](char a, char b) { return (a >= 'A' && a <= 'Z' ? a + 32 : a) == b; });
}

/// The numbers of a statement. Those beyond the array's size are checked all the same.
template <class Number, size_t Size>
int parseNumbers(Words& values, std::array<Number, Size>& numbers, size_t needed, int line) {
  size_t count = 0;
  for (; !values.IsAtEnd(); ++count) {
    std::string_view rest = values.Rest();
    const std::optional<double> plain = TryTakePlainNumber(rest);
    const auto number = static_cast<Number>(plain ? *plain : ParseNumber(values.Next(), line));
    if (plain) values = Words(rest);
    if (count < Size) numbers[count] = number;
  }
  if (count < needed) FailAt(line, "3D.File.TooFewNumbers");
  return static_cast<int>(count);
}

constexpr quint32 none = std::numeric_limits<quint32>::max();

/// One face's corner: places in the file's lists, or `none`.
struct Corner {
  quint32 Point = 0, Texture = none, Normal = none;

  bool operator==(const Corner&) const = default;
};

/// The mesh that is being read. Faces of one smoothing group share their corners.
class MeshInTheMaking {
 public:
  MeshInTheMaking() = default;

  std::shared_ptr<MeshGeometry3D> Geometry = std::make_shared<MeshGeometry3D>();
  bool HasTextures = true, HasNormals = true;

  bool IsEmpty() const { return Geometry->TriangleIndices.empty(); }

  void DropTextures() {
    HasTextures = false;
    Geometry->TextureCoordinates = {};
  }
  void DropNormals() {
    HasNormals = false;
    Geometry->Normals = {};
  }

  /// The mesh's corner that stands for this one, or nothing. Most points have few: a short chain from each finds it.
  std::optional<quint32> Find(const Corner& corner, quint32 smoothing) const {
    if (corner.Point >= _chains.size() || _chains[corner.Point].Mesh != _number) return std::nullopt;
    quint32 place = _chains[corner.Point].First;
    for (int steps = 0; place != none; place = _links[place].Next) {
      const Link& link = _links[place];
      if (link.Texture == corner.Texture && link.Normal == corner.Normal && link.Smoothing == smoothing) return place;
      if (++steps < longestChain) continue;
      const auto found = _crowded.find({corner, smoothing});
      return found == _crowded.end() ? std::nullopt : std::optional(found->second);
    }
    return std::nullopt;
  }

  /// Tells of the corner that was added last.
  void Remember(const Corner& corner, quint32 smoothing) {
    const auto place = static_cast<quint32>(Geometry->Positions.size() - 1);
    _links.resize(place + 1);
    if (corner.Point >= _chains.size()) _chains.resize(std::max<size_t>(corner.Point + 1, 2 * _chains.size()));
    Chain& chain = _chains[corner.Point];
    if (chain.Mesh != _number) chain = {.Mesh = _number};
    _links[place] = {corner.Texture, corner.Normal, smoothing, chain.First};
    chain.First = place;
    if (++chain.Length == longestChain)
      for (quint32 link = place; link != none; link = _links[link].Next)
        _crowded[{{corner.Point, _links[link].Texture, _links[link].Normal}, _links[link].Smoothing}] = link;
    else if (chain.Length > longestChain)
      _crowded[{corner, smoothing}] = place;
  }

  /// Forgets which corners are shared.
  void StartSharingAnew() {
    ++_number;
    _crowded.clear();
  }

  void StartAnew() {
    Geometry = std::make_shared<MeshGeometry3D>();
    HasTextures = HasNormals = true;
    _links.clear();
    StartSharingAnew();
  }

 private:
  static constexpr int longestChain = 24;

  struct Chain {
    quint32 Mesh = 0;  // Of another mesh, it is as good as empty.
    quint32 First = none;
    int Length = 0;
  };
  struct Link {
    quint32 Texture = none, Normal = none, Smoothing = 0, Next = none;
  };
  struct Key {
    Corner Where;
    quint32 Smoothing = 0;
    bool operator==(const Key&) const = default;
  };
  struct Hash {
    size_t operator()(const Key& key) const {
      return qHashMulti(0, key.Where.Point, key.Where.Texture, key.Where.Normal, key.Smoothing);
    }
  };

  quint32 _number = 1;
  std::vector<Chain> _chains;                       // For each of the file's points.
  std::vector<Link> _links;                         // For each of the mesh's corners.
  std::unordered_map<Key, quint32, Hash> _crowded;  // What lies deep in a long chain, as at a cone's tip.
};

class ObjReader {
 public:
  ObjReader(QIODevice& device, std::optional<ModelOrigin> origin, const std::stop_token& token)
      : _lines(device, token), _token(token), _origin(origin) {}

  ObjFile Read() {
    std::string joined;
    while (std::optional<std::string_view> line = _lines.Next()) {
      if (line->ends_with('\\')) line = joined = join(*line);
      if (!line->empty() && !line->starts_with('#')) readStatement(*line);
    }
    finishMesh();
    return std::move(_file);
  }

 private:
  int line() const { return _lines.Number(); }

  /// A line that ends with a backslash goes on in the next that is not empty.
  std::string join(std::string_view first) {
    std::string whole(first);
    while (whole.ends_with('\\')) {
      std::optional<std::string_view> next = _lines.Next();
      while (next && next->empty()) next = _lines.Next();
      if (!next) FailAt(line(), "3D.File.UnfinishedLine");
      whole.erase(whole.find_last_not_of('\\') + 1);
      whole += ' ';
      whole += *next;
    }
    return whole;
  }

  void readStatement(std::string_view statement) {
    Words values(statement);
    const std::string_view keyword = values.Next();
    if (is(keyword, "v")) {
      parseNumbers(values, _points.emplace_back(), 3, line());
    } else if (is(keyword, "vt")) {
      std::array<float, 2> at{};
      parseNumbers(values, at, 2, line());
      _textures.emplace_back(at[0], 1 - at[1]);
    } else if (is(keyword, "vn")) {
      std::array<float, 3> to{};
      parseNumbers(values, to, 3, line());
      _normals.emplace_back(to[0], to[1], to[2]);
    } else if (is(keyword, "f")) {
      readFace(values);
    } else if (is(keyword, "s")) {
      readSmoothing(values.Rest());
    } else if (is(keyword, "g") || is(keyword, "usemap")) {
      finishMesh();
    } else if (is(keyword, "usemtl")) {
      finishMesh();
      _material = WholeTextOf(values.Rest());
      _knownLibraries = _file.Libraries.size();
    } else if (is(keyword, "mtllib")) {
      _file.Libraries += WholeTextOf(values.Rest());
    }
  }

  void readSmoothing(std::string_view value) {
    _saysWhatIsSmooth = true;
    if (value == "off") {
      _smoothing = 0;
      return;
    }
    const auto number = TryParseInteger<qint64>(value);
    if (!number) FailAt(line(), "3D.File.InvalidSmoothingGroup", TextOf(value));
    _smoothing = *number == 0 ? 0 : _smoothingGroups.try_emplace(*number, _smoothingGroups.size() + 1).first->second;
  }

  void readFace(Words& values) {
    _face.clear();
    while (!values.IsAtEnd()) {
      if (_face.size() == Limits::FaceCorners) FailAt(line(), "3D.File.TooManyCorners", Limits::FaceCorners);
      std::string_view rest = values.Rest();
      _face.push_back(placeOf(takeCorner(rest)));
      values = Words(rest);
    }
    if (_face.size() < 3) FailAt(line(), "3D.File.TooFewCorners");
    _triangles += _face.size() - 2;
    if (_triangles > Limits::Triangles)
      throw Framework::InvalidDataException(Res::Format("3D.File.TooManyTriangles", Limits::Triangles));

    std::vector<quint32>& indices = _mesh.Geometry->TriangleIndices;
    if (_face.size() <= 4) {
      for (size_t i = 2; i < _face.size(); ++i)
        for (const quint32 corner : {_face[0], _face[i - 1], _face[i]}) indices.push_back(corner);
      return;
    }
    std::vector<QVector3D> outline;
    outline.reserve(_face.size());
    for (const quint32 corner : _face) outline.push_back(_mesh.Geometry->Positions[corner]);
    for (const quint32 corner : CutEars(outline, _token)) indices.push_back(_face[corner]);
  }

  /// Takes "point/texture/normal" off the text, of which the last two may be missing.
  Corner takeCorner(std::string_view& text) {
    const char* const end = text.data() + text.size();
    const Index point = readIndex(text.data(), end);
    Corner corner{.Point = resolve(point, _points.size(), text, "3D.File.InvalidVertexIndex")};
    const Index texture = readIndex(skipSlash(point.End, end), end);
    if (texture.IsMissing && _mesh.HasTextures) _mesh.DropTextures();
    if (_mesh.HasTextures) corner.Texture = resolve(texture, _textures.size(), text, "3D.File.InvalidTextureIndex");
    const Index normal = readIndex(skipSlash(texture.End, end), end);
    if (normal.IsMissing && _mesh.HasNormals) _mesh.DropNormals();
    if (_mesh.HasNormals) corner.Normal = resolve(normal, _normals.size(), text, "3D.File.InvalidNormalIndex");
    const char* rest = normal.End;
    while (rest != end && !Words::IsSpace(*rest)) ++rest;
    text.remove_prefix(rest - text.data());
    return corner;
  }

  struct Index {
    qint64 Number = 0;
    bool IsMissing = false, IsValid = false;
    const char* End = nullptr;  // Of its part of the corner.
  };

  // These work on plain pointers: most of a file's bytes go through them.
  static bool isPartsEnd(const char* at, const char* end) { return at == end || *at == '/' || Words::IsSpace(*at); }
  static const char* skipSlash(const char* at, const char* end) { return at != end && *at == '/' ? at + 1 : at; }
  static Index readIndex(const char* at, const char* end) {
    const bool isNegative = at != end && *at == '-';
    const char* const first = at + isNegative;
    quint32 digits = 0;
    for (at = first; at != end; ++at) {
      const quint32 digit = static_cast<quint32>(*at) - '0';
      if (digit >= 10) break;
      digits = 10 * digits + digit;
    }
    const bool isValid = at != first && at - first <= 9 && isPartsEnd(at, end);
    const bool isMissing = at == first && !isNegative && isPartsEnd(at, end);
    while (!isPartsEnd(at, end)) ++at;
    return {isNegative ? -qint64(digits) : qint64(digits), isMissing, isValid, at};
  }

  /// It counts from 1, or back from the end of the list so far.
  quint32 resolve(const Index& index, size_t count, std::string_view corner, const char* failure) const {
    if (!index.IsValid) FailAt(line(), "3D.File.InvalidNumber", TextOf(Words(corner).Next()));
    const qint64 place = index.Number < 0 ? static_cast<qint64>(count) + index.Number : index.Number - 1;
    if (place < 0 || place >= static_cast<qint64>(count)) FailAt(line(), failure, index.Number);
    return static_cast<quint32>(place);
  }

  quint32 placeOf(const Corner& corner) {
    if (_smoothing != 0)
      if (const auto known = _mesh.Find(corner, _smoothing)) return *known;
    MeshGeometry3D& mesh = *_mesh.Geometry;
    const auto& [x, y, z] = _points[corner.Point];
    if (!_origin) _origin = ModelOrigin::Near(x, y, z);
    mesh.Positions.push_back(_origin->To(x, y, z));
    if (_mesh.HasTextures) mesh.TextureCoordinates.push_back(_textures[corner.Texture]);
    if (_mesh.HasNormals) mesh.Normals.push_back(_normals[corner.Normal]);
    if (_smoothing != 0) _mesh.Remember(corner, _smoothing);
    return static_cast<quint32>(mesh.Positions.size() - 1);
  }

  void finishMesh() {
    if (_mesh.IsEmpty()) return _mesh.StartSharingAnew();
    if (_token.stop_requested()) throw OperationCanceledException();
    MeshGeometry3D& mesh = *_mesh.Geometry;
    mesh.Origin = *_origin;
    if (mesh.Normals.empty()) {
      if (!_saysWhatIsSmooth) SplitCreases(mesh);
      ComputeNormals(mesh);
    }
    ComputeTangents(mesh);
    _file.Parts.push_back({_mesh.Geometry, _material, _knownLibraries});
    _mesh.StartAnew();
  }

  Lines _lines;
  const std::stop_token& _token;
  ObjFile _file;
  std::optional<ModelOrigin> _origin;
  std::vector<std::array<double, 3>> _points;
  std::vector<QVector3D> _normals;
  std::vector<QVector2D> _textures;
  QString _material;
  qsizetype _knownLibraries = 0;
  std::unordered_map<qint64, quint32> _smoothingGroups;
  quint32 _smoothing = 1;  // 0 for none.
  bool _saysWhatIsSmooth = false;
  MeshInTheMaking _mesh;
  std::vector<quint32> _face;
  size_t _triangles = 0;
};

}  // namespace

ObjFile ReadObj(QIODevice& device, std::optional<ModelOrigin> origin, const std::stop_token& token) {
  return ObjReader(device, origin, token).Read();
}

std::vector<PhongMaterialCore> ReadMtl(QIODevice& device, const std::stop_token& token) {
  std::vector<PhongMaterialCore> materials;
  PhongMaterialCore* current = nullptr;
  QSet<QString> names;
  Lines lines(device, token);
  while (const std::optional<std::string_view> line = lines.Next()) {
    Words values(*line);
    const std::string_view keyword = values.Next();
    const QString text = WholeTextOf(values.Rest());
    if (is(keyword, "newmtl") && !text.isEmpty()) {
      const bool isKnown = names.contains(text);
      names += text;
      current = isKnown ? nullptr : &materials.emplace_back(PhongMaterialCore{.Name = text});
    }
    if (!current) continue;

    if (is(keyword, "map_kd")) current->DiffuseMap = text;
    if (is(keyword, "map_d")) current->DiffuseAlphaMap = text;
    if (is(keyword, "map_bump") || is(keyword, "bump")) current->NormalMap = text;
    if (text.isEmpty()) continue;
    const auto readColor = [&] {
      std::array<float, 3> parts{};
      parseNumbers(values, parts, 3, lines.Number());
      return QVector3D(parts[0], parts[1], parts[2]);
    };
    const auto readNumber = [&] { return static_cast<float>(ParseNumber(values.Rest(), lines.Number())); };
    if (is(keyword, "kd")) current->DiffuseColor = readColor();
    if (is(keyword, "ks")) current->SpecularColor = readColor();
    if (is(keyword, "ns")) current->SpecularShininess = readNumber();
    if (is(keyword, "d")) current->Opacity = readNumber();
  }
  return materials;
}

}  // namespace Ivra::HelixPlugin3D
