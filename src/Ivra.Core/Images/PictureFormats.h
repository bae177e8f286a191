#pragma once
#include <QStringList>

namespace Ivra::Core {

/// Names the formats of those files that are pictures, and says in the user's words what to do. For files that no kind
/// of item recognises, such as an iPhone's photos. Empty where none is a picture.
QString ExplainPictureFormats(const QStringList& unknownFiles);

}  // namespace Ivra::Core
