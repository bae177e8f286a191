#pragma once
#include <QDBusConnection>
#include <QObject>
#include <QVariantMap>

#include "Ivra.Platform/ScreenCapture/IScreenCapture.h"

namespace Ivra::Platform::Internal {

/// One request to the desktop portal, which lets the user choose and takes the picture in the same step.
/// It deletes itself when it has answered.
class PortalScreenshot final : public QObject {
  Q_OBJECT

 public:
  /// `unavailable` is called in place of `answer` where there is no portal.
  PortalScreenshot(IScreenCapture::Answer answer, std::function<void()> unavailable);

 private:
  Q_SLOT void onResponse(uint response, const QVariantMap& results);

  IScreenCapture::Answer _answer;
};

}  // namespace Ivra::Platform::Internal
