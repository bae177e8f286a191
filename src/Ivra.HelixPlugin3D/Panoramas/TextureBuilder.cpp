#include "Ivra.HelixPlugin3D/Panoramas/TextureBuilder.h"

#include <QPainter>
#include <cmath>

#include "Ivra.Framework/Core/Async/TaskExtensions.h"
#include "Ivra.Framework/Core/Logger.h"
#include "Ivra.Framework/Core/Text/Format.h"
#include "Ivra.Framework/Imaging/Imaging.h"
#include "Ivra.Framework/Storage/FindByName.h"
#include "Ivra.Framework/Storage/IIvraFolder.h"
#include "Ivra.Framework/Storage/StorageExceptions.h"
#include "Ivra.HelixPlugin3D/Obj3D/Project/Obj3DModelsPool.h"
#include "Ivra.HelixPlugin3D/Panoramas/Internal/UrlHelper.h"

namespace Ivra::HelixPlugin3D::TextureBuilder {
namespace {

using Krpanos::MeshKind;

constexpr Logger logger{"TextureBuilder"};
constexpr int mostTilesInARow = 64;
constexpr double detail = 1.5;  // Towards its edges, a view has more pixels for a radian than in its middle.
constexpr QVector4D dark{0.06f, 0.06f, 0.06f, 1};

MeshKind kindOf(FaceType face) {
  constexpr std::array kinds{MeshKind::Front, MeshKind::Up,    MeshKind::Back,
                             MeshKind::Left,  MeshKind::Right, MeshKind::Down};
  return kinds[static_cast<size_t>(face)];
}

/// How the tiles of a face lie: all are squares but those at its right and lower edges.
struct TileGrid {
  int TileSize = 0;
  int Columns = 0, Rows = 0;

  /// Nothing for sizes that no face has.
  static std::optional<TileGrid> Of(const KvMesh& mesh) {
    const auto count = [&](int length) { return (length - 1) / mesh.TileSize + 1; };
    if (mesh.TileSize <= 0 || mesh.TileWidth <= 0 || mesh.TileHeight <= 0) return std::nullopt;
    const TileGrid grid{mesh.TileSize, count(mesh.TileWidth), count(mesh.TileHeight)};
    return std::max(grid.Columns, grid.Rows) <= mostTilesInARow ? std::optional(grid) : std::nullopt;
  }
};

struct Tile {
  int Column = 0, Row = 0;
  Framework::BlockingReader Content;
};

/// A tile that cannot be read stays dark. `scale` is that of the face's picture against the tiles.
QImage paintTiles(QImage face, const std::vector<Tile>& tiles, int tileSize, double scale) {
  QPainter painter(&face);
  painter.setRenderHint(QPainter::SmoothPixmapTransform, scale != 1);
  for (const Tile& tile : tiles) {
    try {
      QImage picture;
      tile.Content.WithDevice([&](QIODevice& device) { picture = DecodeImage(device, tileSize); });
      const QPointF corner = scale * QPointF(tile.Column, tile.Row) * tileSize;
      const QPointF end = corner + scale * QPointF(picture.width(), picture.height());
      painter.drawImage(QRect(corner.toPoint(), end.toPoint() - QPoint(1, 1)), picture);
    } catch (const Exception&) {
      logger.Error(Format("The tile in column {0} and row {1} cannot be read.", tile.Column, tile.Row),
                   std::current_exception());
    }
  }
  return face;
}

Task<QImage> joinTilesAsync(KvMesh mesh, int side) {
  const std::optional<TileGrid> grid = TileGrid::Of(mesh);
  if (!grid) {
    logger.Error(
        Format("No face has {0} x {1} pixels in tiles of {2}.", mesh.TileWidth, mesh.TileHeight, mesh.TileSize));
    co_return QImage();
  }
  if (!mesh.ResourceFolder) {
    logger.Error(Format("The mesh resource directory does not exist! {0}", mesh.Model.Url));
    co_return QImage();
  }
  const std::vector<std::shared_ptr<IIvraFile>> files = co_await mesh.ResourceFolder->GetFilesAsync();
  const int required = grid->Columns * grid->Rows;
  if (std::ssize(files) < required)
    logger.Error(Format("The mesh resource directory does not contain enough files! Requires : {0}, found : {1}",
                        required, files.size()));

  const double scale = std::min(1.0, 1.0 * side / std::max(mesh.TileWidth, mesh.TileHeight));
  QImage face(qCeil(mesh.TileWidth * scale), qCeil(mesh.TileHeight * scale), QImage::Format_RGB32);
  if (face.isNull()) throw Exception("There is no memory for a face.");
  face.fill(QColor::fromRgbF(dark.x(), dark.y(), dark.z()));
  bool isAny = false;
  for (int row = 0; row < grid->Rows; ++row) {  // One row's files are open at a time.
    std::vector<std::shared_ptr<ByteStream>> streams;
    std::vector<Tile> tiles;
    for (int column = 0; column < grid->Columns; ++column) {
      const QString name = UrlHelper::NameOfTile(mesh.Model.Url, mesh.BaseIndex + column, mesh.BaseIndex + row);
      const auto file = Framework::FindByName(files, name, &IIvraFile::Name);
      if (file == files.end()) {
        logger.Error(Format("The tile {0} is missing.", name));
        continue;
      }
      streams.push_back(co_await (*file)->OpenStreamForReadAsync());
      tiles.push_back({column, row, streams.back()->Blocking()});
    }
    if (tiles.empty()) continue;
    isAny = true;
    face = co_await ReadDisk(tiles.front().Content.Place,
                             [face = std::exchange(face, {}), tiles, size = grid->TileSize, scale]() mutable {
                               return paintTiles(std::move(face), tiles, size, scale);
                             });
  }
  co_return isAny ? face : QImage();
}

/// Sent to the graphics card as it is: what lies around the eye is opaque, and never seen from afar.
SharedPicture toPicture(QImage pixels, PictureEdge edge) {
  if (pixels.isNull()) return nullptr;
  return std::make_shared<ScenePicture>(ScenePicture{.Pixels = std::move(pixels), .Edge = edge});
}

SceneMesh makeMesh(const std::shared_ptr<const MeshGeometry3D>& geometry, SharedPicture picture) {
  SceneMesh mesh{.Geometry = geometry, .Bounds = BoxAround(geometry->Positions), .Shading = SceneShading::Plain};
  mesh.Material.DiffuseColor = picture ? QVector4D(1, 1, 1, 1) : dark;
  mesh.Material.DiffuseMap = std::move(picture);
  mesh.ThrowShadow = false;
  return mesh;
}

/// Its longer side has about that length. First it is only halved, which a JPEG's reader does by itself, in a quarter
/// of the time. Bent around the eye, a somewhat shorter one is as sharp; but a much longer one would flicker, since the
/// graphics card skips pixels.
QImage decodeSphere(QIODevice& device, double length) {
  const QSize size = Framework::ReadImageSize(device);
  device.seek(0);
  const int whole = std::max(size.width(), size.height());
  const int halvings = std::max(0, static_cast<int>(std::log2(whole / (0.9 * length))));
  const int halved = std::clamp(whole >> halvings, 1, LargestSphere);
  const QImage sphere = DecodeImage(device, halved);
  if (halved < 4 * length / 3) return sphere;
  return sphere.scaled(Framework::FitWithin(sphere.size(), qCeil(length)), Qt::IgnoreAspectRatio,
                       Qt::SmoothTransformation);
}

std::shared_ptr<const SceneContent> surroundWith(std::vector<SceneMesh> meshes) {
  constexpr float beyondAll = 11;  // The corners of the cube are 10.4 away.
  auto content = std::make_shared<SceneContent>();
  content->Meshes = std::move(meshes);
  content->Bounds = {{}, beyondAll};
  content->Backdrop.Color = Qt::black;
  return content;
}

Task<std::shared_ptr<const SceneContent>> buildCubeAsync(KvScene scene, int side, std::stop_token token) {
  std::vector<Task<QImage>> faces;
  for (const FaceType face : AllFaces) {
    const auto own = std::ranges::find(scene.Meshes, kindOf(face), [](const KvMesh& mesh) { return mesh.Model.Kind; });
    const bool isOwn = scene.Meshes.size() == std::size(AllFaces);
    if (isOwn && own == scene.Meshes.end())
      faces.push_back(TaskFromResult(QImage()));
    else
      faces.push_back(BuildFaceAsync(isOwn ? *own : scene.Meshes.front(), face, side));
  }
  std::vector<SceneMesh> meshes;
  bool isAny = false;
  std::exception_ptr failure;
  for (size_t i = 0; i < faces.size(); ++i) {
    QImage picture;
    if (const auto cause = co_await FailureOf(faces[i]))
      failure = cause;
    else
      picture = faces[i].Result();
    ThrowIfStopped(token);
    if (picture.isNull())
      logger.Error(Format("The face {0} of the scene {1} is missing.", NameOf(kindOf(AllFaces[i])), scene.Name),
                   failure);
    isAny |= !picture.isNull();
    meshes.push_back(makeMesh(Obj3DModelsPool::Instance().CubeFaceGeometry(AllFaces[i]),
                              toPicture(std::move(picture), PictureEdge::Clamped)));
  }
  if (isAny) co_return surroundWith(std::move(meshes));
  if (failure) std::rethrow_exception(failure);
  co_return nullptr;
}

}  // namespace

Task<QImage> BuildFaceAsync(KvMesh mesh, FaceType face, int side) {
  if (mesh.IsMultiRes && mesh.Model.Kind != MeshKind::Cube) co_return co_await joinTilesAsync(mesh, side);
  const auto file = mesh.ResourceFile
                        ? mesh.ResourceFile
                        : co_await UrlHelper::GetFileFromSideAsync(mesh.Model.Url, face, mesh.ResourceFolder);
  co_return file ? co_await DecodeImageAsync(file, side) : QImage();
}

Task<std::shared_ptr<const SceneContent>> BuildAsync(KvScene scene, double focalLength, std::stop_token token) {
  if (scene.IsCube()) {
    const int side = std::clamp(qCeil(2 * detail * focalLength), 1, LargestFace);
    co_return co_await buildCubeAsync(std::move(scene), side, token);
  }
  if (!scene.IsSphere() || !scene.Meshes.front().ResourceFile) co_return nullptr;
  const QImage picture = co_await Framework::ReadPictureAsync(
      scene.Meshes.front().ResourceFile,
      [length = 2 * M_PI * detail * focalLength](QIODevice& device) { return decodeSphere(device, length); });
  ThrowIfStopped(token);
  co_return SurroundWith(picture);
}

std::shared_ptr<const SceneContent> SurroundWith(QImage sphere) {
  return surroundWith(
      {makeMesh(Obj3DModelsPool::Instance().SphereGeometry(), toPicture(std::move(sphere), PictureEdge::Unrolled))});
}

}  // namespace Ivra::HelixPlugin3D::TextureBuilder
