#include "Ivra.UI/Services/Export/ExportService.h"

#include <QUuid>

#include "Ivra.Framework/Core/Async/Safe.h"
#include "Ivra.Framework/Core/Logger.h"
#include "Ivra.Framework/Core/Text/Format.h"
#include "Ivra.Sdk/Export/ExportedFiles.h"
#include "Ivra.Sdk/Settings/ISettings.h"
#include "Ivra.UI/Services/Export/ExportHelper.h"
#include "Ivra.UI/Services/Export/Internal/BuiltInTargets.h"
#include "Ivra.UI/Services/Export/Internal/ExportUIContext.h"
#include "Ivra.UI/Services/Export/Internal/Packaging.h"

namespace Ivra::UI {
namespace {

constexpr Logger logger{"ExportService"};

Task<> removeOldRunsAsync() {
  if (const auto failure = co_await FailureOf(RunInBackground(ExportedFiles::RemoveOldRuns)))
    logger.Warn("Failed to delete temp export data", failure);
}

}  // namespace

class ExportService::Context final : public IExportContext {
 public:
  Context(std::shared_ptr<ExportService> service, ExportTargetContextInfo info, std::stop_token token,
          std::shared_ptr<IExportUIContext> ui)
      : _service(std::move(service)),
        _info(std::make_shared<ExportTargetContextInfo>(std::move(info))),
        _following(std::move(token), [stop = _stop]() mutable { stop.request_stop(); }),
        _ui(ui ? std::move(ui) : std::make_shared<Export::ExportUIContext>(_stop)) {}

  IExportUIContext& UiContext() const override { return *_ui; }
  const std::shared_ptr<ExportTargetContextInfo>& Info() const override { return _info; }
  std::shared_ptr<IExportHelper> ExportHelper() const override { return _service->_helper; }
  std::stop_token CancellationToken() const override { return _stop.get_token(); }

  std::optional<DataPackage> ExportToDataPackage(const QString& targetName) const override {
    std::optional<DataPackage> package = Export::Describe(*_info, *_service->_helper);
    if (package)
      package->GetStorageItemsAsync = std::bind_front(provideAsync, _service, *_info, targetName, CancellationToken());
    return package;
  }

 private:
  /// Each run has a folder of its own: a mail program may still be reading the files of the last.
  static Task<std::vector<FilePath>> provideAsync(std::shared_ptr<ExportService> service, ExportTargetContextInfo info,
                                                  QString targetName, std::stop_token token, UIProgress progress) {
    const Subscription running = service->announce();
    co_await Task(service->_oldRunsRemoved);
    const FilePath folder = ExportedFiles::Folder().Child(QUuid::createUuid().toString(QUuid::Id128).left(12));
    const std::vector<FilePath> files =
        co_await Export::ProduceAsync(std::move(info), service->_helper, folder, progress, token);
    logger.Info(Format("Exporting {0} items to {1}", files.size(), targetName));
    co_return files;
  }

  std::shared_ptr<ExportService> _service;
  std::shared_ptr<ExportTargetContextInfo> _info;
  std::stop_source _stop;
  std::stop_callback<std::function<void()>> _following;
  std::shared_ptr<IExportUIContext> _ui;
};

ExportService::ExportService(std::shared_ptr<ExportHelper> helper)
    : _helper(std::move(helper)), _targets(Export::BuiltInTargets()), _oldRunsRemoved(removeOldRunsAsync()) {}

void ExportService::AddExportTarget(std::shared_ptr<IExportTarget> target) {
  if (std::ranges::find(_targets, target) == _targets.end()) _targets.push_back(std::move(target));
}

IExportService::Targets ExportService::GetExportTargets(const std::shared_ptr<IProject>& project) const {
  Targets offered = _targets;
  std::erase_if(offered, [&](const auto& target) { return !target->IsActive(project); });
  return offered;
}

Task<> ExportService::ExportContentAsync(QString targetId, std::shared_ptr<IProject> project, ExportArgs args,
                                         std::stop_token token, std::shared_ptr<IExportUIContext> ui) {
  const auto self = shared_from_this();
  const Subscription running = announce();
  try {
    const auto found = std::ranges::find(_targets, targetId, &IExportTarget::TargetId);
    if (found == _targets.end()) throw ArgumentException(Format("There is no export target \"{0}\".", targetId));
    const ExportTargetContextInfo info{std::move(args), project, *found, Resolve<ISettings>()->IsSharedMode()};
    const auto context = std::make_shared<Context>(self, info, token, ui);
    co_await info.ExportTarget->ShowExportUIAsync(context);
  } catch (const Exception&) {
    logger.Error("ExportContentAsync", std::current_exception());
    throw;
  }
}

Subscription ExportService::announce() {
  if (_running++ == 0 && _oldRunsRemoved.IsDone()) _oldRunsRemoved = removeOldRunsAsync();
  ExportStarted.Raise();
  return Subscription([this] {
    --_running;
    Safe::Run([this] { ExportEnded.Raise(); });
  });
}

}  // namespace Ivra::UI
