#pragma once
#include "Ivra.Framework/Core/Async/Task.h"
#include "Ivra.Framework/Core/Json/JsonConvert.h"

namespace Ivra::WebVisualizerPlugin {

struct WebVisualizerSignatureData {
  QString Key;  ///< The signature field's id.
  QString Value;

  bool operator==(const WebVisualizerSignatureData&) const = default;
  static void Fields(auto& field, auto& self) {
    field("Key", self.Key);
    field("Value", self.Value);
  }
};

/// What was typed last into the form of a mail share, on this device.
struct WebVisualizerData {
  std::optional<QString> Email;
  std::optional<std::vector<WebVisualizerSignatureData>> SignatureData;

  static void Fields(auto& field, auto& self) {
    field("Email", self.Email);
    field("SignatureData", self.SignatureData);
  }
};

namespace WebVisualizerDataStore {

/// Without a sender, what was stored before stays.
Task<> SaveDataAsync(WebVisualizerData data);
/// Empty where nothing is stored that can be read.
Task<WebVisualizerData> GetDataAsync();

}  // namespace WebVisualizerDataStore
}  // namespace Ivra::WebVisualizerPlugin
