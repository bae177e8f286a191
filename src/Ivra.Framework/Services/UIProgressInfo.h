#pragma once
#include <QString>
#include <memory>
#include <optional>

#include "Ivra.Framework/Core/Event.h"

namespace Ivra::Framework {

/// How far a long piece of work has come. The work reports; whoever shows it listens.
class UIProgressInfo : public std::enable_shared_from_this<UIProgressInfo> {
 public:
  /// What is left out stays as it was, but a new message drops the old details.
  /// The pool may report to a shared one: that is carried home.
  void Report(std::optional<QString> message, std::optional<double> progress = {}, std::optional<QString> details = {});

  /// 1 is complete. Empty while the end is not known.
  std::optional<double> Progress() const { return _progress; }
  const QString& UIMessage() const { return _message; }
  const QString& Details() const { return _details; }

  /// After each report.
  Event<> Changed;

 private:
  std::optional<double> _progress;
  QString _message;
  QString _details;
};

using UIProgress = std::shared_ptr<UIProgressInfo>;

}  // namespace Ivra::Framework

namespace Ivra {
using Framework::UIProgress, Framework::UIProgressInfo;
}
