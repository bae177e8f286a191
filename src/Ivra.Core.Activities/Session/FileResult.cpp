#include "Ivra.Core.Activities/Session/FileResult.h"

#include "Ivra.Framework/Core/Logger.h"

namespace Ivra::Core::Activities {
namespace {

constexpr Logger logger{"UriExpirationHandler"};

}  // namespace

bool FileResult::HasExpired() const {
  return _answer.ExpirationDate && *_answer.ExpirationDate < Clock::Current().Now();
}

Task<QString> FileResult::GetUriAsync() {
  const auto self = SharedFrom(this);
  const auto session = _session.lock();
  if (HasExpired() && session) {
    const auto renewed = std::dynamic_pointer_cast<FileResult>(co_await session->GetDownloadUriAsync(_answer.FileId));
    if (renewed && renewed->Success()) {
      _answer.Uri = renewed->_answer.Uri;
      _answer.ExpirationDate = renewed->_answer.ExpirationDate;
    } else {
      logger.Warn("Failed to refresh expired uri for " + _answer.FileId);
    }
  }
  co_return _answer.Uri;
}

}  // namespace Ivra::Core::Activities
