#pragma once
#include <QUrl>
#include <functional>

#include "Ivra.Framework/Core/Ownership.h"

namespace Ivra::Sdk {

/// A view that a plug-in names and the host creates. The host makes a view-model for each view, and hands it to the
/// root object as `required property DiceViewModel viewModel`.
struct ViewInfo {
  QUrl Address;
  std::function<std::shared_ptr<QObject>()> CreateViewModel;

  /// `ViewInfo::Of<DiceViewModel>("qrc:/Ivra/BasePlugin/Dice/DiceView.qml")`
  template <class ViewModel>
  static ViewInfo Of(const QString& address) {
    return {QUrl(address), [] { return MakeShared<ViewModel>(); }};
  }

  explicit operator bool() const { return !Address.isEmpty(); }
};

}  // namespace Ivra::Sdk
