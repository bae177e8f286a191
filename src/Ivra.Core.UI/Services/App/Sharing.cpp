#include "Ivra.Core.UI/Services/App/Sharing.h"

#include "Ivra.Core.UI/Model/PendingInput.h"
#include "Ivra.Framework/Storage/IIvraFile.h"
#include "Ivra.Sdk/Services/IRenderService.h"

namespace Ivra::Core::UI {
namespace {

constexpr Logger logger{"AppService"};

std::optional<bool> concatInPdfBySettings() {
  const ConcatAsPdfMode mode = Resolve<ISettings>()->Get(Settings::Workspace::Share::ConcatAsPdf::Mode);
  if (mode == ConcatAsPdfMode::Enable || mode == ConcatAsPdfMode::Disable) return mode == ConcatAsPdfMode::Enable;
  return std::nullopt;
}

}  // namespace

IExportService::Targets Sharing::ExportTargets() const {
  const auto exports = TryResolve<IExportService>();
  return exports ? exports->GetExportTargets(_life.CurrentProject()) : IExportService::Targets();
}

std::shared_ptr<IExportTarget> Sharing::GetExportTarget(const QString& id) const {
  for (const auto& target : ExportTargets())
    if (target->TargetId().compare(id, Qt::CaseInsensitive) == 0) return target;
  return nullptr;
}

Task<> Sharing::ExportProjectFileAsync(ProjectInfo stored, QString targetId) const {
  if (!stored.ProjectFile) throw InvalidOperationException("A project that was never saved has no package.");
  const std::shared_ptr<Project> open = _life.CurrentProject();
  const auto copy = co_await Resolve<AppStorageService>()->CreateTempExportProjectFileAsync(stored.ProjectFile);
  co_await Resolve<IExportService>()->ExportContentAsync(targetId, open,
                                                         {.Title = stored.Name, .Files = {copy->StorageFile()}});
}

Task<> Sharing::ExportItemInstancesAsync(WorkspaceItemInstances instances, QString targetId,
                                         ItemExportOptions options) const {
  const std::shared_ptr<Project> project = _life.RequireProject();
  StorePendingInput(*project);
  co_await project->EnsureWorkspaceDataIsUpToDateAsync();

  ExportArgs args{.ConcatInPdf = options.ConcatInPdf, .IsPinnedItems = options.IsPinnedItems};
  QStringList names;
  for (const auto& shown : instances) {
    args.ItemInstances.push_back(shown->Instance());
    names << WorkspaceItemInstance::From(shown)->ToString();
  }
  logger.Info("Sharing " + names.join(", ") + " to " + targetId);
  co_await Resolve<IExportService>()->ExportContentAsync(targetId, project, std::move(args));
}

Task<> Sharing::ShareAsync(QString targetId, ItemInstances instances, ShareOptions options, std::stop_token token,
                           std::shared_ptr<IExportUIContext> ui) const {
  const std::shared_ptr<Project> project = _life.RequireProject();
  StorePendingInput(*project);
  ExportArgs args{.Title = options.Title.isEmpty() ? project->Name() : options.Title,
                  .ItemInstances = std::move(instances),
                  .IncludeWorkspaceCapture = options.IncludeWorkspaceCapture,
                  .ConcatInPdf = concatInPdfBySettings(),
                  .FavoriteItemsSharing = options.FavoriteItemsSharing};
  if (options.IncludeWorkspaceCapture) {
    args.WorkspaceCapture = co_await Resolve<IRenderService>()->RenderCurrentWorkspaceViewAsync(
        project->Workspace().Snapshot(), /*maxSize=*/std::nullopt, /*forExport=*/true);
  }
  co_await Resolve<IExportService>()->ExportContentAsync(targetId, project, std::move(args), token, ui);
}

Task<> Sharing::ShowComposeMailAsync(std::shared_ptr<IExportUIContext> ui, std::stop_token token, QString title,
                                     QString body, ItemInstances instances, QImage image) const {
  const auto mail = GetExportTarget(MailTargetId);
  if (!mail) co_return;
  const ExportArgs args{.Title = title,
                        .MessageBody = body,
                        .ItemInstances = std::move(instances),
                        .WorkspaceCapture = image,
                        .IncludeWorkspaceCapture = !image.isNull()};
  co_await Resolve<IExportService>()->ExportContentAsync(mail->TargetId(), _life.CurrentProject(), args, token, ui);
}

}  // namespace Ivra::Core::UI
