#include "Ivra.UI/Services/Export/Internal/Packaging.h"

#include "Ivra.Common/Data/ItemLabel.h"
#include "Ivra.Core/Items/Item.h"
#include "Ivra.Framework/Core/Logger.h"
#include "Ivra.Framework/Imaging/Imaging.h"
#include "Ivra.Framework/Services/IDialogService.h"
#include "Ivra.Framework/Services/Res.h"
#include "Ivra.Framework/Storage/Disk/Disk.h"
#include "Ivra.Framework/Storage/IvraStoreService.h"
#include "Ivra.Framework/Storage/WriteDisk.h"
#include "Ivra.Sdk/Export/IPdfExporter.h"
#include "Ivra.Sdk/Settings/Settings.h"
#include "Ivra.UI/Services/Export/ExportHelper.h"
#include "Ivra.UI/Services/Render/RenderService.h"

namespace Ivra::UI::Export {
namespace {

using Common::LabelOf;

constexpr Logger logger{"ExportService"};
constexpr double BoardQuality = 0.75;
constexpr int LongestPdfName = 30, LongestOwnName = 70;

/// One file to write.
struct Job {
  QString FileName;
  std::function<Task<>(ExportData)> Write;
};

ItemInstances instancesOf(const ExportArgs& args) {
  ItemInstances instances;
  for (const auto& instance : args.ItemInstances) {
    instances.push_back(instance);
    if (args.IsPinnedItems && instance->Item()->CanHostPinnedItems)
      std::ranges::copy(RenderService::AttachedInReadingOrder(InstancePage::CurrentOf(instance)),
                        std::back_inserter(instances));
  }
  std::erase_if(instances, [](const auto& instance) { return !instance->Item()->CanExport(); });
  return instances;
}

/// What leaves alone keeps all of its name.
QString pdfNameOf(const ExportArgs& args, bool isAlone) {
  QString name = Resolve<ISettings>()->Get(Settings::Workspace::Share::ConcatAsPdf::FileName);
  if (name.isEmpty()) name = args.Title;
  if (name.isEmpty()) name = args.ItemInstances.size() == 1 ? LabelOf(*args.ItemInstances.front()) : "documents";
  return ExportHelper::GetSafeName(name, isAlone ? LongestOwnName : LongestPdfName) + ".pdf";
}

std::vector<Job> plan(const ExportArgs& args, const ItemInstances& instances,
                      const std::shared_ptr<ExportHelper>& helper) {
  const QImage board = args.IncludeWorkspaceCapture ? args.WorkspaceCapture : QImage();
  const auto pdf = args.ConcatInPdf.value_or(true) ? TryResolve<IPdfExporter>() : nullptr;

  std::vector<Job> jobs;
  ItemInstances merged;
  for (const auto& instance : instances) {
    if (pdf && helper->CanBeMerged(instance))
      merged.push_back(instance);
    else
      jobs.push_back({helper->GetExportFilename(instance),
                      [=](ExportData data) { return helper->ExportInstanceAsync(instance, data); }});
  }

  const bool isAlone = board.isNull() && instances.size() == 1;
  if (pdf && (!board.isNull() || !merged.empty()))
    jobs.insert(jobs.begin(), {pdfNameOf(args, isAlone), [=](ExportData data) {
                                 if (isAlone && helper->GetExportExtension(merged.front()) == u"pdf")
                                   return helper->ExportInstanceAsync(merged.front(), data);  // It is a PDF already.
                                 return pdf->ConcatInstancesToPdfAsync(merged, board, data, helper);
                               }});
  else if (!board.isNull())
    jobs.insert(jobs.begin(), {"_workspace.jpg", [=](ExportData data) {
                                 return ToStreamAsync(board, data.Stream, std::nullopt, false, BoardQuality);
                               }});
  return jobs;
}

Task<FilePath> writeAsync(Job job, FilePath folder, ExportData data) {
  co_await RunInBackground([folder] { Disk::CreateFolder(folder); });
  const auto file =
      co_await FolderAt(folder)->CreateFileAsync(job.FileName, CreationCollisionOption::GenerateUniqueName);
  data.Stream = co_await file->OpenStreamForWriteAsync();
  const std::exception_ptr failure =
      co_await FailureOf(EndSoonAsync(InvokeAsync(job.Write, data), data.Progress.CancellationToken));
  if (!failure && data.Stream->Size() > 0) co_return file->Path();

  co_await file->DeleteAsync();
  if (failure) std::rethrow_exception(failure);
  throw Exception(Res::Get("Export.Empty"));
}

}  // namespace

std::optional<DataPackage> Describe(const ExportArgs& args, const ExportHelper& helper) {
  const ItemInstances instances = instancesOf(args);
  DataPackage package{.Title = args.Title, .Description = "Shared from Kovalis"};
  for (const auto& instance : instances) package.FileTypes << '.' + helper.GetExportExtension(instance);
  for (const auto& file : args.Files) package.FileTypes << file->Path().Extension();
  package.FileTypes.removeDuplicates();
  if (package.FileTypes.isEmpty() && args.WorkspaceCapture.isNull() && !args.IncludeWorkspaceCapture)
    return std::nullopt;

  if (package.Title.isEmpty() && instances.size() == 1) package.Title = instances.front()->Item()->Name();
  if (package.Title.isEmpty()) package.Title = "Documents";
  return package;
}

Task<std::vector<FilePath>> ProduceAsync(ExportArgs args, std::shared_ptr<ExportHelper> helper, FilePath folder,
                                         UIProgress progress, std::stop_token token) {
  // Only a prepared item knows its format.
  for (const auto& instance : instancesOf(args))
    co_await instance->Item()->EnsurePreparedAsync({.CancellationToken = token});
  const std::vector<Job> jobs = plan(args, instancesOf(args), helper);

  std::vector<FilePath> files;
  const auto leftOut = std::make_shared<QStringList>();
  if (args.IncludeWorkspaceCapture && args.WorkspaceCapture.isNull())
    *leftOut << Res::Format("Export.CannotExport", Res::Get("ProjectPage.ShareFlyout.WholeBoard"),
                            Res::Get("Render.Failed"));
  for (int done = 0, count = static_cast<int>(jobs.size()); done < count; ++done) {
    ThrowIfStopped(token);
    const QString name = jobs[done].FileName;
    // Whoever still waits for a silent drive after a cancellation must not keep the progress on the screen.
    const auto report = [=, shown = std::weak_ptr(progress)](const QString& step, std::optional<double> fraction) {
      const UIProgress bar = shown.lock();
      if (bar) bar->Report({}, (done + fraction.value_or(0)) / count, step.isEmpty() ? name : step);
    };
    report({}, 0);
    const ExportData data{.Progress = {report, token}, .OnSkipped = [=](const QString& why) { *leftOut << why; }};
    try {
      files.push_back(co_await writeAsync(jobs[done], folder, data));
    } catch (const OperationCanceledException&) {
      throw;
    } catch (const std::exception&) {
      const std::exception_ptr failure = std::current_exception();
      logger.Error("Failed to export " + name, failure);
      const bool isGone = Framework::Is<FileNotFoundException>(failure);
      data.Skip(Res::Format("Export.CannotExport", name, isGone ? Res::Get("Item.FileIsGone") : MessageOf(failure)));
    }
  }
  for (const auto& given : args.Files)
    if (const auto file = given->AsFile()) files.push_back((co_await file->AsStorageFileAsync()).Path);
  ThrowIfStopped(token);

  if (leftOut->isEmpty()) co_return files;
  if (files.empty()) throw Exception(leftOut->join('\n'));
  co_await Resolve<IDialogService>()->ShowMessageAsync(leftOut->join('\n'), Res::Get("Export.LeftOut"));
  co_return files;
}

}  // namespace Ivra::UI::Export
