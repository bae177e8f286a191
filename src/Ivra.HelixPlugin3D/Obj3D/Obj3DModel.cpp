#include "Ivra.HelixPlugin3D/Obj3D/Obj3DModel.h"

#include "Ivra.Core/Resources/Resource.h"
#include "Ivra.Framework/Core/Logger.h"
#include "Ivra.Framework/Imaging/Imaging.h"
#include "Ivra.Framework/Imaging/PictureCache.h"
#include "Ivra.Framework/Services/Res.h"

namespace Ivra::HelixPlugin3D {
namespace {

constexpr Logger logger{"Obj3DModel"};

using Files = std::vector<std::pair<std::shared_ptr<IIvraFile>, const ModelFormat*>>;

/// The files that make up the model, in the order in which they are read.
Task<Files> listAsync(std::shared_ptr<Item> item) {
  std::vector<std::shared_ptr<IIvraFile>> all;
  const auto resource = item->Resource();
  if (const auto folder = resource ? resource->Folder() : nullptr)
    all = co_await folder->GetFilesAsync();
  else if (resource && resource->File())
    all = {resource->File()};
  Files files;
  for (const ModelFormat& format : ModelFormats())
    for (const auto& file : all)
      if (file->Name().endsWith(format.Extension, Qt::CaseInsensitive)) files.emplace_back(file, &format);
  co_return files;
}

/// The pictures that a model's materials name, each decoded once.
class Textures {
 public:
  Textures(ModelFolder folder, std::stop_token token) : _folder(std::move(folder)), _token(std::move(token)) {}

  /// Null where there is no such picture, or none that can be read: the log tells of that.
  Task<SharedPicture> LoadAsync(QString name) {
    if (name.isEmpty()) co_return nullptr;
    const auto file = co_await TextureHelper::LoadTextureFileAsync(name, _folder);
    if (!file) {
      logger.Warn("There is no texture " + name);
      co_return nullptr;
    }
    if (const auto known = _pictures.find(file->Path()); known != _pictures.end()) co_return known->second;
    ThrowIfStopped(_token);
    SharedPicture& picture = _pictures[file->Path()];
    try {
      picture = co_await ReadInBackground(co_await file->OpenStreamForReadAsync(), [](QIODevice& device) {
        return ToScenePicture(DecodeImage(device, Framework::PictureCache::LongestSide));
      });
    } catch (const Exception&) {
      logger.Warn("The texture " + file->Path().ToString() + " cannot be read.", std::current_exception());
    }
    co_return picture;
  }

 private:
  ModelFolder _folder;
  std::stop_token _token;
  std::map<FilePath, SharedPicture> _pictures;
};

Task<SceneMaterial> materialOfAsync(const Object3D& object, Textures& textures) {
  SceneMaterial result;
  if (!object.Material) co_return result;
  const PhongMaterialCore& material = *object.Material;
  result.DiffuseMap = co_await textures.LoadAsync(material.DiffuseMap);
  result.NormalMap = co_await textures.LoadAsync(material.NormalMap);
  result.DiffuseAlphaMap = co_await textures.LoadAsync(material.DiffuseAlphaMap);

  // A picture is shown as it is, unless it is dyed. Some files give it black, and mean no colour.
  QVector3D color = material.DiffuseColor.value_or(result.DiffuseColor.toVector3D());
  if (result.DiffuseMap && (!material.DiffuseColor || color.isNull())) color = {1, 1, 1};
  result.DiffuseColor = QVector4D(color, material.Opacity);
  result.SpecularColor = material.SpecularColor;
  result.SpecularShininess = material.SpecularShininess;
  co_return result;
}

/// Gives all groups their bounds, and those of the whole.
struct Measured {
  std::vector<Obj3DGroupModel> Groups;
  Obj3DGroupModel Whole;
};
Measured measure(std::vector<Obj3DGroupModel> groups) {
  Obj3DGroupModel whole;
  for (Obj3DGroupModel& group : groups) {
    for (SceneMesh& part : group.Parts) {
      part.Bounds = BoxAround(part.Geometry->Positions);
      group.BoundingBox.Include(part.Bounds);
    }
    whole.BoundingBox.Include(group.BoundingBox);
    group.BoundingSphere.Center = group.BoundingBox.Center();
    for (const SceneMesh& part : group.Parts) group.BoundingSphere.Include(part.Geometry->Positions);
  }
  whole.BoundingSphere.Center = whole.BoundingBox.Center();
  for (const Obj3DGroupModel& group : groups)
    for (const SceneMesh& part : group.Parts) whole.BoundingSphere.Include(part.Geometry->Positions);
  return {std::move(groups), std::move(whole)};
}

}  // namespace

Task<> Obj3DModel::PrepareAsync(std::shared_ptr<Item> item, std::stop_token token) {
  const auto self = shared_from_this();
  if (std::exchange(_hasFailed, false)) _reading = {};
  co_await _reading.JoinAsync({.CancellationToken = token}, [self, item](ItemProgressInfo progress) {
    return self->readAsync(item, progress.CancellationToken);
  });
}

Task<> Obj3DModel::readAsync(std::shared_ptr<Item> item, std::stop_token token) {
  std::vector<Obj3DGroupModel> groups;
  std::optional<ModelOrigin> origin;
  QString name = item->Name();
  try {
    const Files files = co_await listAsync(item);
    if (files.empty()) throw InvalidDataException(Res::Get("3D.Object.NoModels"));
    const ModelFolder folder = FolderOf(*item);
    Textures textures(folder, token);
    for (const auto& [file, format] : files) {
      name = file->Name();
      Obj3DGroupModel group{.Name = name.chopped(static_cast<qsizetype>(std::strlen(format->Extension)))};
      for (const Object3D& object : co_await format->ReadAsync(file, folder, origin, token)) {
        if (!object.Geometry->Positions.empty()) origin = object.Geometry->Origin;
        const SceneMaterial material = co_await materialOfAsync(object, textures);
        group.Parts.push_back({.Geometry = object.Geometry, .Material = material});
      }
      if (group.Parts.empty()) throw InvalidDataException(Res::Get("3D.File.NoFaces"));
      _orientation = format->Orientation;
      groups.push_back(std::move(group));
    }
  } catch (const Exception& failure) {
    _hasFailed = true;
    logger.Error("The model " + item->ToString() + " cannot be read.", std::current_exception());
    if (Framework::Is<FileNotFoundException>(std::current_exception()))
      throw FileNotFoundException(Res::Get("Item.FileIsGone"));
    throw InvalidDataException(Res::Format("3D.File.Named", name, failure.what()));
  }
  const Measured measured = co_await RunInBackground([groups] { return measure(groups); });
  _groups = measured.Groups;
  _origin = origin.value_or(ModelOrigin());
  _whole = measured.Whole;
}

void Obj3DModel::Clear() {
  _groups = {};
  _whole = {};
}

}  // namespace Ivra::HelixPlugin3D
