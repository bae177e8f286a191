#pragma once
#include <QIODevice>
#include <stop_token>

#include "Ivra.HelixPlugin3D/Obj3D/Readers/Object3D.h"

// Wavefront OBJ and its material libraries, as functions of bytes for the pool. What is damaged fails with
// `InvalidDataException`, in the user's words and with the line.
namespace Ivra::HelixPlugin3D {

struct ObjFile {
  struct Part {
    std::shared_ptr<const MeshGeometry3D> Geometry;
    /// Empty where the file names no material for it.
    QString Material;
    /// Of `Libraries`, how many the file had named when it named the material. Later ones don't count.
    qsizetype KnownLibraries = 0;
  };
  std::vector<Part> Parts;
  QStringList Libraries;
};

/// Without an `origin`, the file's first face decides on one.
ObjFile ReadObj(QIODevice& device, std::optional<ModelOrigin> origin = {}, const std::stop_token& token = {});

/// The materials of a library. The first of a name wins.
std::vector<PhongMaterialCore> ReadMtl(QIODevice& device, const std::stop_token& token = {});

}  // namespace Ivra::HelixPlugin3D
