#pragma once
#include <QStringList>

namespace Ivra::Core {

/// Names the formats of those files that are pictures or office documents, and says in the user's words what to do. For
/// files that no kind of item recognises, such as an iPhone's photos. Empty where there are none of these.
QString ExplainUnknownFormats(const QStringList& files);

}  // namespace Ivra::Core
