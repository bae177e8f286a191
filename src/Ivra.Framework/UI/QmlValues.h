#pragma once
#include <QtQml/qqmlregistration.h>

#include "Ivra.Framework/Core/Colors/Theme.h"
#include "Ivra.Framework/Imaging/PictureSource.h"

// Tells QML's tools about the values of the core that view-models expose as properties.
namespace Ivra::Framework::UI {

struct QmlTheme {
  Q_GADGET
  QML_FOREIGN(Ivra::Framework::Theme)
  QML_ANONYMOUS
};

struct QmlPictureSource {
  Q_GADGET
  QML_FOREIGN(Ivra::Framework::PictureSource)
  QML_ANONYMOUS
};

}  // namespace Ivra::Framework::UI
