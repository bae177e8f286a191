#pragma once
#include "Ivra.Framework/Core/Collections/ObservableCollection.h"
#include "Ivra.NdiPlugin/Runtime/NdiRuntime.h"
#include "Ivra.NdiPlugin/Runtime/Source.h"

namespace Ivra::NdiPlugin {

/// Looks for sources for as long as it lives.
class NDIFinder {
 public:
  /// Fails where the runtime cannot be set up.
  NDIFinder(NdiRuntime& runtime, const FindOptions& options);

  /// In the order in which they were first seen. One that leaves the network stays.
  const ObservableCollection<Source>& Sources() const { return *_sources; }

 private:
  std::shared_ptr<ObservableCollection<Source>> _sources = std::make_shared<ObservableCollection<Source>>();
  Subscription _searching;
};

}  // namespace Ivra::NdiPlugin
