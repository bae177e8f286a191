#pragma once
#include <functional>
#include <vector>

#include "Ivra.Platform/Storage/FilePath.h"

namespace Ivra::Platform {

struct MailDraft {
  /// Addresses, separated by "," or ";". What is no plain address is left out.
  QString Recipient = {};
  QString Subject;
  QString Body;
  std::vector<FilePath> Attachments;
};

/// Opens a new message in the user's mail program. It sends nothing.
class MailComposer {
 public:
  virtual ~MailComposer() = default;

  virtual bool IsAvailable() const;
  /// Answers once, from the event loop: whether a program has taken the draft. `failedLate` may follow a success.
  virtual void Compose(const MailDraft& draft, std::function<void(bool)> answer, std::function<void()> failedLate = {});
};

}  // namespace Ivra::Platform
