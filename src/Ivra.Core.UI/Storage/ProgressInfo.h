#pragma once

#include <stop_token>

#include "Ivra.Framework/Services/UIProgressInfo.h"
#include "Ivra.Framework/Storage/IIvraFolder.h"
#include "Ivra.Sdk/Items/ItemProgressInfo.h"

// Both are passed by value; `{}` tells nobody and never stops.
namespace Ivra::Core::UI {

/// Of one save or copy: a message, and below it the file whose turn it is.
struct StoreProgressInfo {
  UIProgress Sink;
  std::stop_token CancellationToken;

  /// Without a fraction the last one stays.
  void Report(const QString& message, std::optional<double> fraction = {}, const QString& details = {}) const;
  /// Null clears the details.
  void OnStoreItemOperation(const std::shared_ptr<IIvraStoreItem>& item) const;
  /// For the copy of a folder or a universe.
  std::shared_ptr<IIOProgressInfo> ForCopying() const;
};

/// Of the opening of a project: the step as the message, and below it what the items say.
struct ProjectPrepareInfo {
  UIProgress Sink;
  std::stop_token CancellationToken;

  /// Clears the details, and keeps the fraction.
  void OnProgress(const QString& message) const;
  ItemProgressInfo ForItems() const;
};

}  // namespace Ivra::Core::UI

namespace Ivra {
using Core::UI::ProjectPrepareInfo, Core::UI::StoreProgressInfo;
}
