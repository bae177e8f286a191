#include "Ivra.Core.UI/Storage/DemoStore.h"

#include "Ivra.Framework/Core/Logger.h"

namespace Ivra::Core::UI {
namespace {

constexpr Logger logger{"DemoStore"};
constexpr auto Key = "Folders";

}  // namespace

// Commas part the identifiers, and the name of a universe's folder often has some: those are escaped.

DemoStore::DemoStore() {
  const Json stored = _container.Value(Key);
  if (stored.IsNull()) return;
  if (!stored.AsString()) {
    logger.Error("Failed to load demo folder ids");
    return;
  }
  _ids = stored.AsString()->split(u',', Qt::SkipEmptyParts);
  _ids.replaceInStrings("%2C", ",").replaceInStrings("%25", "%");
}

void DemoStore::AddDemoFolderRelativeId(const QString& id) {
  if (_ids.contains(id)) return;
  _ids.append(id);
  store();
}

void DemoStore::Clear() {
  if (!std::exchange(_ids, {}).isEmpty()) store();
}

void DemoStore::store() const {
  try {
    _container.SetValue(Key, QStringList(_ids).replaceInStrings("%", "%25").replaceInStrings(",", "%2C").join(u','));
  } catch (...) {
    logger.Error("Failed to put value in DemoContent container", std::current_exception());
  }
}

}  // namespace Ivra::Core::UI
