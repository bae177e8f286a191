#pragma once
#include <QString>
#include <functional>
#include <optional>
#include <stop_token>

namespace Ivra::Sdk {

/// Travels down through long work on items and projects: whom to tell, and when to give up.
/// Passed by value; `{}` tells nobody and never stops.
struct ItemProgressInfo {
  /// The fraction runs from 0 to 1, where it is known.
  std::function<void(const QString& message, std::optional<double> fraction)> Receiver;
  std::stop_token CancellationToken;

  void Report(const QString& message, std::optional<double> fraction) const {
    if (Receiver) Receiver(message, fraction);
  }
  void OnProgress(const QString& message) const { Report(message, std::nullopt); }
};

}  // namespace Ivra::Sdk

namespace Ivra {
using Sdk::ItemProgressInfo;
}
