#pragma once
#include <QString>
#include <QUrl>

namespace Ivra::NdiPlugin {

/// A stream on the network.
struct Source {
  QString Name;  ///< "STUDIO (Camera 1)"

  /// "STUDIO" and "Camera 1"; empty where the name is not of that form.
  QString HostName() const { return Name.contains(" (") ? Name.section(" (", 0, 0) : QString(); }
  QString SourceName() const {
    const qsizetype open = Name.indexOf('('), close = Name.lastIndexOf(')');
    return open >= 0 && close > open ? Name.sliced(open + 1, close - open - 1) : QString();
  }

  bool IsUsable() const {
    return !HostName().isEmpty() && !SourceName().isEmpty() && QUrl("ndi://" + HostName(), QUrl::StrictMode).isValid();
  }

  bool operator==(const Source&) const = default;
};

}  // namespace Ivra::NdiPlugin
