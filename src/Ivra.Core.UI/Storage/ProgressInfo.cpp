#include "Ivra.Core.UI/Storage/ProgressInfo.h"

#include "Ivra.Core.UI/Model/Import/UniqueName.h"

namespace Ivra::Core::UI {

void StoreProgressInfo::Report(const QString& message, std::optional<double> fraction, const QString& details) const {
  if (Sink) Sink->Report(message, fraction, details);
}

void StoreProgressInfo::OnStoreItemOperation(const std::shared_ptr<IIvraStoreItem>& item) const {
  if (Sink) Sink->Report(std::nullopt, std::nullopt, item ? PlainName(item->Name()) : QString());
}

std::shared_ptr<IIOProgressInfo> StoreProgressInfo::ForCopying() const {
  struct Listener final : IIOProgressInfo {
    explicit Listener(StoreProgressInfo progress) : Progress(std::move(progress)) {}
    void OnStoreItemOperation(const std::shared_ptr<IIvraStoreItem>& item) override {
      Progress.OnStoreItemOperation(item);
    }
    StoreProgressInfo Progress;
  };
  return std::make_shared<Listener>(*this);
}

void ProjectPrepareInfo::OnProgress(const QString& message) const {
  if (Sink) Sink->Report(message);
}

ItemProgressInfo ProjectPrepareInfo::ForItems() const {
  const auto tell = [sink = Sink](const QString& details, std::optional<double> fraction) {
    if (sink) sink->Report(std::nullopt, fraction, details);
  };
  return {tell, CancellationToken};
}

}  // namespace Ivra::Core::UI
