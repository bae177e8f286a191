#pragma once
#include "Ivra.Framework/Core/Json/Json.h"

namespace Ivra::BasePlugin {

/// An HTML page whose scripts get `values`, each as JSON in the place of its name. All at once, and so that no value
/// can end its script or be taken for the place of another.
QString FillPage(const QString& page, const std::map<QString, Json>& values);

}  // namespace Ivra::BasePlugin
