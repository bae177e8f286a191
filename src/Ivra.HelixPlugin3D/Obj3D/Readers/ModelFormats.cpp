#include "Ivra.HelixPlugin3D/Obj3D/Readers/ModelFormats.h"

#include "Ivra.Framework/Services/Res.h"
#include "Ivra.Framework/Storage/FindByName.h"
#include "Ivra.HelixPlugin3D/Obj3D/Readers/ReadObj.h"
#include "Ivra.HelixPlugin3D/Obj3D/Readers/ReadStudio.h"

namespace Ivra::HelixPlugin3D {
namespace {

using Materials = std::map<QString, std::shared_ptr<const PhongMaterialCore>>;

/// Null where the folder itself has no file of that name. The library that has the model's own name stands in for it:
/// the universe editor has renamed both.
Task<std::shared_ptr<IIvraFile>> findLibraryAsync(QString name, QString modelName,
                                                  std::shared_ptr<IIvraFolder> folder) {
  if (name.startsWith("./") || name.startsWith(".\\")) name = name.mid(2);
  const auto files = co_await folder->GetFilesAsync();
  for (const QString& wanted : {name, StemOf(modelName) + ".mtl"})
    if (const auto found = Framework::FindByName(files, wanted, &IIvraFile::Name); found != files.end())
      co_return *found;
  co_return nullptr;
}

/// A library that is damaged fails with its own name, as the model's tells nobody where to look.
Task<std::vector<PhongMaterialCore>> readLibraryAsync(std::shared_ptr<IIvraFile> file, std::stop_token token) {
  const auto stream = co_await file->OpenStreamForReadAsync();
  try {
    co_return co_await ReadInBackground(stream, [token](QIODevice& device) { return ReadMtl(device, token); });
  } catch (const InvalidDataException& failure) {
    throw InvalidDataException(Res::Format("3D.File.Named", file->Name(), failure.what()));
  }
}

Task<std::vector<Object3D>> readObjAsync(std::shared_ptr<IIvraFile> file, ModelFolder folder,
                                         std::optional<ModelOrigin> origin, std::stop_token token) {
  const auto stream = co_await file->OpenStreamForReadAsync();
  const ObjFile content =
      co_await ReadInBackground(stream, [=](QIODevice& device) { return ReadObj(device, origin, token); });

  std::vector<Materials> known(1);  // After as many libraries.
  for (const QString& name : content.Libraries) {
    Materials materials = known.back();
    if (const auto library = folder.Folder ? co_await findLibraryAsync(name, file->Name(), folder.Folder) : nullptr)
      for (const PhongMaterialCore& material : co_await readLibraryAsync(library, token))
        materials.try_emplace(material.Name, std::make_shared<PhongMaterialCore>(material));
    known.push_back(std::move(materials));
  }

  std::vector<Object3D> objects;
  for (const ObjFile::Part& part : content.Parts) {
    const Materials& materials = known[part.KnownLibraries];
    const auto material = materials.find(part.Material);
    objects.push_back({part.Geometry, material == materials.end() ? nullptr : material->second});
  }
  co_return objects;
}

Task<std::vector<Object3D>> readStudioAsync(std::shared_ptr<IIvraFile> file, ModelFolder,
                                            std::optional<ModelOrigin> origin, std::stop_token token) {
  const auto stream = co_await file->OpenStreamForReadAsync();
  co_return co_await ReadInBackground(stream, [=](QIODevice& device) { return ReadStudio(device, origin, token); });
}

constexpr ModelFormat formats[] = {
    {".obj", {{0, 1, 0}, {0, 0, 1}}, &readObjAsync},
    {".3ds", {{0, 0, 1}, {0, -1, 0}}, &readStudioAsync},
};

}  // namespace

std::span<const ModelFormat> ModelFormats() { return formats; }

}  // namespace Ivra::HelixPlugin3D
