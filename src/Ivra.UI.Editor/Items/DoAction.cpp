/*
 * Runs an action under the task service's loading display, turning its reports into progress
 * messages and a cancel into a stop request.
 */
#include "Ivra.UI.Editor/Items/DoAction.h"

#include "Ivra.Framework/Core/Ioc.h"
#include "Ivra.Framework/Services/ITaskService.h"

namespace Ivra::UI::Editor {

Task<> DoWithProgressAsync(std::shared_ptr<IDoAction> action) {
  // Both lambdas below hold this one source, so that a cancel reaches the token the action was
  // given.
  const auto stop = std::make_shared<std::stop_source>();
  const auto work = [action, stop](const UIProgress& progress) {
    const auto report = [progress](const QString& message, std::optional<double> fraction) {
      progress->Report(message, fraction);
    };
    return action->DoAsync({.Receiver = report, .CancellationToken = stop->get_token()});
  };
  co_await Resolve<ITaskService>()->CheckWithLoadingAsync(work, {}, {.OnCancel = [stop] { stop->request_stop(); }});
}

}  // namespace Ivra::UI::Editor
