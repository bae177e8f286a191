#include <gmock/gmock.h>

#include "Ivra.CloudPlugins.Core/Items/IvraCloudItemProviderBase.h"
#include "Support/LogRecorder.h"
#include "Support/Waiting.h"

namespace Ivra::Cloud::Core {
namespace {

using namespace Testing;
using enum CloudFolderCacheStrategy;

struct Provider : IvraCloudItemProviderBase {
  using IvraCloudItemProviderBase::HandleCachedRemoteCallAsync;
};

struct CachedCall {
  const char* Why;
  CloudFolderCacheStrategy Strategy;
  std::optional<int> Cached;
  bool IsServiceWell;
  QString Expected;  ///< "cache-and-service asked: result cache failure"
};

TEST(CachedRemoteCall, WeighsTheLocalCopyAgainstTheService) {
  const LogRecorder log;
  const CachedCall cases[] = {
      {"the cloud comes first", PreferCloud, 1, true, "cs: 20 -"},
      {"and the copy serves where it fails", PreferCloud, 1, false, "cs: - 1 broken"},
      {"a copy is enough", PreferCache, 1, true, "c: 1 1"},
      {"but there is none", PreferCache, {}, true, "cs: 20 -"},
      {"the copy now, the cloud later", PreferCacheWithBackgroundCloud, 1, true, "cs: 1 1, later 20"},
      {"and its failure with it", PreferCacheWithBackgroundCloud, 1, false, "cs: 1 1, later broken"},
      {"nothing now", PreferCacheWithBackgroundCloud, {}, true, "cs: 20 -"},
      {"never the cloud", CacheOnly, {}, true, "c: - -"},
      {"never the copy", CloudOnly, 1, false, "s: - - broken"},
  };
  for (const auto& [why, strategy, cached, isWell, expected] : cases) {
    QString asked;
    const auto call = Provider::HandleCachedRemoteCallAsync<int, QString>(
        strategy,
        [&asked, value = cached] {
          asked += 'c';
          return TaskFromResult(value);
        },
        [&asked, works = isWell](std::optional<int>) {
          asked += 's';
          return TaskFromResult(works ? CloudResult<QString>::Ok("20") : CloudResult<QString>::Ko("broken"));
        },
        [](const QString& fresh) { return TaskFromResult(fresh.toInt()); });
    const CloudResult<int> result = WaitFor(call);
    const auto text = [](std::optional<int> value) { return value ? QString::number(*value) : "-"; };
    QString told = text(result.Result) + ' ' + text(result.Cache);
    if (result.Exception) told += ' ' + MessageOf(result.Exception);
    if (result.BackgroundTask) {
      const auto later = WaitFor(*result.BackgroundTask);
      told += ", later " + (later.Exception ? MessageOf(later.Exception) : text(later.Result));
    }
    EXPECT_EQ(asked + ": " + told, expected) << why;
  }
}

TEST(CloudResult, SaysWhatWentWrongWhereNothingDid) {
  EXPECT_THROW(CloudResult<int>::OkCache({}).ThrowOnError(), CloudException);
  EXPECT_EQ(CloudResult<int>::Ko("no", 7).GetResultOrCacheOrThrow(), 7);
  EXPECT_THROW(CloudResult<int>::Ko("no", 7).GetResultOrThrow(), CloudException);
}

}  // namespace
}  // namespace Ivra::Cloud::Core
