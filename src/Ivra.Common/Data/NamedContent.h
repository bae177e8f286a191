#pragma once
#include <QString>
#include <memory>

namespace Ivra::Framework {
class IIvraFile;
}
namespace Ivra::Core {
class Item;
}

// What the definition of a form or a quiz names in the folder that it lies in: "Beach.jpg", or "beach" for short.
// A whole file name comes first, then one without its extension.
namespace Ivra::Common {

/// A file in the item's folder, in one of its folders, or among its side files; or null. Letter case never counts.
std::shared_ptr<Framework::IIvraFile> FindNamedFile(const Core::Item& item, const QString& name);

/// An item that lies directly in this one, or null. Letter case counts only if that is said.
std::shared_ptr<Core::Item> FindNamedItem(const Core::Item& item, const QString& name,
                                          Qt::CaseSensitivity sensitivity = Qt::CaseInsensitive);

}  // namespace Ivra::Common
