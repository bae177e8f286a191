#pragma once
#include <QStringList>

namespace Ivra::Core {

/// What other 3D programs write. A model has to be saved as OBJ.
inline const QStringList UnknownModels{".stl", ".step", ".stp", ".3mf", ".gltf", ".glb", ".dae", ".ply"};

/// Names the formats of those files that are pictures, 3D models or office documents, and says in the user's words what
/// to do. For files that no kind of item recognises, such as an iPhone's photos. Empty where there are none of these.
QString ExplainUnknownFormats(const QStringList& files);

}  // namespace Ivra::Core
