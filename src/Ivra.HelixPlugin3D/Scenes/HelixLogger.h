#pragma once
#include "Ivra.Framework/Core/Logger.h"

namespace Ivra::HelixPlugin3D {

enum class HelixLogLevel { Trace, Debug, Information, Warning, Error };

/// Where the messages of OpenGL and its shaders go. Called from any thread.
class HelixLogger {
 public:
  constexpr explicit HelixLogger(Logger logger) : _logger(logger) {}

  void Log(HelixLogLevel level, const QString& message) const {
    const QString text = "[HelixToolkit] " + message;
    if (level == HelixLogLevel::Debug) return _logger.Debug(text);
    if (level == HelixLogLevel::Warning) return _logger.Warn(text);
    if (level == HelixLogLevel::Error) return _logger.Error(text);
    _logger.Info(text);
  }

 private:
  Logger _logger;
};

}  // namespace Ivra::HelixPlugin3D
