#pragma once
#include <QtGlobal>
#include <chrono>

namespace Ivra::Core::UI {

/// The "sync" settings at one moment.
struct SyncLimits {
  qint64 MaxSmallFileSize = 0;
  int MaxParallelSmall = 0;  ///< -1 for no limit.
  int MaxParallelLarge = 0;
  std::chrono::seconds BetweenSmallRetries{0};
  int NbMaxErrors = 0;  ///< Failed downloads, after which a group starts no more. Missing files are none.
  int NbMaxRetryOnStatusCodeError = 0;
};

}  // namespace Ivra::Core::UI
