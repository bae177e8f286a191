#pragma once
#include "Ivra.Core/Items/SharedRun.h"
#include "Ivra.HelixPlugin3D/Obj3D/Readers/ModelFormats.h"
#include "Ivra.HelixPlugin3D/Scenes/Scene.h"

namespace Ivra::HelixPlugin3D {

/// One file of a model.
struct Obj3DGroupModel {
  QString Name;  ///< Without its extension.
  std::vector<SceneMesh> Parts;
  HelixPlugin3D::BoundingBox BoundingBox;
  HelixPlugin3D::BoundingSphere BoundingSphere;  ///< Around the box's centre.
};

/// What a 3D model's item shows: all of its files, read when it is first shown. Its instances share it.
class Obj3DModel : public std::enable_shared_from_this<Obj3DModel> {
 public:
  /// Reads the item's files, once for all who wait, and gives up when nobody waits any more. Fails in the user's words,
  /// with the file's name; the next call then tries again.
  Task<> PrepareAsync(std::shared_ptr<Item> item, std::stop_token token = {});

  // Empty until it is prepared.
  const std::vector<Obj3DGroupModel>& Groups() const { return _groups; }
  /// Around all groups. It has no parts of its own.
  const Obj3DGroupModel& Whole() const { return _whole; }
  const ModelOrigin& Origin() const { return _origin; }
  /// That of the last file's format.
  const HelixPlugin3D::Orientation& Orientation() const { return _orientation; }

  /// Lets go of all that was read.
  void Clear();

 private:
  Task<> readAsync(std::shared_ptr<Item> item, std::stop_token token);

  Core::SharedRun _reading;
  bool _hasFailed = false;
  std::vector<Obj3DGroupModel> _groups;
  Obj3DGroupModel _whole;
  ModelOrigin _origin;
  HelixPlugin3D::Orientation _orientation;
};

}  // namespace Ivra::HelixPlugin3D
