#pragma once
#include <QString>
#include <array>
#include <optional>

#include "Ivra.Framework/Core/Async/Task.h"
#include "Ivra.HelixPlugin3D/Geometry/FaceType.h"

namespace Ivra::Framework {
class IIvraFile;
class IIvraFolder;
}  // namespace Ivra::Framework

// A tour's addresses: "%CURRENTXML%/panos/hall_%s.jpg". They lead to files below the tour's folder, and nowhere else.
namespace Ivra::HelixPlugin3D::UrlHelper {

/// Each null where there is none.
Task<std::shared_ptr<Framework::IIvraFile>> GetFileFromUrlAsync(QString url,
                                                                std::shared_ptr<Framework::IIvraFolder> folder);
/// The folder in which the address's last part lies.
Task<std::shared_ptr<Framework::IIvraFolder>> GetFolderFromUrlAsync(QString url,
                                                                    std::shared_ptr<Framework::IIvraFolder> folder);
/// The file in that folder for one face. The address names it with "%s".
Task<std::shared_ptr<Framework::IIvraFile>> GetFileFromSideAsync(QString url, FaceType face,
                                                                 std::shared_ptr<Framework::IIvraFolder> folder);

bool ContainsFaceSide(const QString& url);
bool ContainsVerticalOrHorizontalIndices(const QString& url);

/// The name of one tile's file; the indices replace "%h" and "%v", or their other spellings.
QString NameOfTile(const QString& url, int horizontal, int vertical);

}  // namespace Ivra::HelixPlugin3D::UrlHelper
