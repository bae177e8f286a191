#include "Ivra.Framework/Core/Ownership.h"

#include <QJSEngine>

#include "Ivra.Framework/Core/Async/HomeThread.h"

namespace Ivra::Framework {

void KeepCppOwnership(QObject* object) { QJSEngine::setObjectOwnership(object, QJSEngine::CppOwnership); }

void ReleaseLater(std::shared_ptr<const void> object) {
  if (object) PostHome([object = std::move(object)] {});
}

}  // namespace Ivra::Framework
