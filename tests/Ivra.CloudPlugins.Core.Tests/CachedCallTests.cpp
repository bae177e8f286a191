/*
 * Checks how a provider chooses between its local copy and a remote service, and what a caller
 * gets when the service fails or stays silent. The first test turns each outcome into a line of
 * text, so that which callbacks ran, in which order and with what result can be compared at once.
 * The second moves a manual clock and answers the service's tasks by hand; its steps build on each
 * other, because the provider remembers the silence between calls. The last covers the throwing
 * accessors of a result.
 */
#include <gmock/gmock.h>

#include "Ivra.CloudPlugins.Core/Items/IvraCloudItemProviderBase.h"
#include "Ivra.Framework/Core/Async/UserAction.h"
#include "Support/LogRecorder.h"
#include "Support/ManualClock.h"
#include "Support/Waiting.h"

namespace Ivra::Cloud::Core {
namespace {

using namespace Testing;
using enum CloudFolderCacheStrategy;

// The using declaration lets the tests call the method whatever access the base gives it. The
// overrides return empty answers, since the tests pass their own callbacks for cache, service and
// conversion.
struct Provider final : IvraCloudItemProviderBase {
  using File = std::shared_ptr<IvraCloudFile>;
  using IvraCloudItemProviderBase::HandleCachedRemoteCallAsync;

  CloudFolderCacheStrategy DefaultFolderCacheStrategy() const override { return PreferCloud; }
  Task<CloudResult<QImage>> GetFileThumbnailAsync(File) override { return TaskFromResult(CloudResult<QImage>()); }
  bool SupportFormat(const IvraCloudFile&, const QString&) const override { return false; }
  bool IsNotFoundError(const CloudResponse&) const override { return false; }
  Task<> SaveMetadataAsync(CloudItem) override { return CompletedTask(); }
  QString GetContainerStoreId(const IvraCloudFile&) const override { return {}; }
  Task<CloudResult<CloudItem>> GetFolderItemAsync(QString, QString, CloudFolderCacheStrategy,
                                                  CloudChildrenFetchStrategy, FilePath) override {
    return TaskFromResult(CloudResult<CloudItem>());
  }
  Task<CloudResult<std::shared_ptr<IIvraFile>>> DownloadContentFromCloudAsync(
      File, std::shared_ptr<CloudContainerStoreFolder>, QString, std::shared_ptr<IIvraFile>) override {
    return TaskFromResult(CloudResult<std::shared_ptr<IIvraFile>>());
  }
};

struct CachedCall {
  const char* Why;
  CloudFolderCacheStrategy Strategy;
  std::optional<int> Cached;
  bool IsServiceWell;
  // "cs: - 1 broken" reads: cache asked, then service, no fresh result, cached 1, failure
  // "broken". A dash stands for an absent value, and ", later" introduces the outcome of the
  // background task.
  QString Expected;  ///< "cache-and-service asked: result cache failure"
};

TEST(CachedRemoteCall, WeighsTheLocalCopyAgainstTheService) {
  const LogRecorder log;
  const auto provider = std::make_shared<Provider>();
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
    // The service yields text and the last callback turns it into the stored type, so "20" arrives
    // as 20. The callbacks write to asked by reference, so whatever still runs has to be awaited
    // within this pass of the loop.
    const auto call = provider->HandleCachedRemoteCallAsync<int, QString>(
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
    // Waiting here also ensures that a background request has added its "s" before asked is
    // compared below. With no copy to hand out, the same strategy waits for the cloud and leaves
    // no background task.
    if (result.BackgroundTask) {
      const auto later = WaitFor(*result.BackgroundTask);
      told += ", later " + (later.Exception ? MessageOf(later.Exception) : text(later.Result));
    }
    EXPECT_EQ(asked + ": " + told, expected) << why;
  }
}

TEST(CachedRemoteCall, MakesNobodyWaitForASilentService) {
  ManualClock clock;
  const auto provider = std::make_shared<Provider>();
  // Each request to the service adds an unanswered task, so the size counts the requests and
  // back() is the latest one.
  std::vector<TaskSource<CloudResult<int>>> asked;
  const auto ask = [&](CloudFolderCacheStrategy strategy = PreferCloud) {
    return provider->HandleCachedRemoteCallAsync<int, int>(
        strategy, [] { return TaskFromResult(std::optional(1)); },
        [&](std::optional<int>) { return asked.emplace_back().GetTask(); },
        [](int fresh) { return TaskFromResult(fresh); });
  };
  const auto first = ask();
  // After 4 seconds the call still waits, after 5 it settles for the cached 1.
  clock.Advance(4s);
  EXPECT_FALSE(first.IsDone());
  clock.Advance(1s);
  EXPECT_EQ(WaitFor(first).ResultOrCache(), 1);
  // The first call made one request and the pass at 0s adds two, one per strategy, which gives 3.
  // The pass after 20s adds none. The clock stands still during each ask, so a call that waited
  // for the timeout would not finish.
  for (const Milliseconds later : {0s, 20s}) {
    clock.Advance(later);
    for (const auto strategy : {PreferCloud, PreferCacheWithBackgroundCloud})
      EXPECT_EQ(WaitFor(ask(strategy)).ResultOrCache(), 1) << "From now on nobody waits.";
    EXPECT_EQ(asked.size(), 3u) << "At first it may be merely slow. Then it is no longer asked in vain.";
  }

  // While the user action lasts, a call waits for the service well beyond the 5 seconds, even
  // though the service counts as silent.
  Subscription saving = UserAction::Begin();
  const auto wanted = ask();
  clock.Advance(20s);
  EXPECT_FALSE(wanted.IsDone());
  asked.back().SetResult(CloudResult<int>::Ok(2));
  EXPECT_EQ(WaitFor(wanted).Result, 2);
  saving.Reset();
  // The answer 2 has ended the silence. Otherwise this call would hand out the copy, 1, at once
  // instead of waiting for 3.
  const auto next = ask();
  Settle();
  asked.back().SetResult(CloudResult<int>::Ok(3));
  EXPECT_EQ(WaitFor(next).Result, 3) << "It is back.";
}

// A success that carries no value still throws, with an exception made for it. A failure with a
// cached 7 yields 7 only through the accessor that admits the cache.
TEST(CloudResult, SaysWhatWentWrongWhereNothingDid) {
  EXPECT_THROW(CloudResult<int>::OkCache({}).ThrowOnError(), CloudException);
  EXPECT_EQ(CloudResult<int>::Ko("no", 7).GetResultOrCacheOrThrow(), 7);
  EXPECT_THROW(CloudResult<int>::Ko("no", 7).GetResultOrThrow(), CloudException);
}

}  // namespace
}  // namespace Ivra::Cloud::Core
