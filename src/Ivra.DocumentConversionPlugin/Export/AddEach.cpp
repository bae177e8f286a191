#include "Ivra.DocumentConversionPlugin/Export/AddEach.h"

#include "Ivra.Framework/Core/Async/TaskExtensions.h"
#include "Ivra.Framework/Core/Logger.h"
#include "Ivra.Framework/Services/Res.h"
#include "Ivra.Framework/Storage/StorageExceptions.h"

namespace Ivra::DocumentConversionPlugin {

Task<std::exception_ptr> OrSkipAsync(Task<> adding, ExportData data, QString what, QString logText) {
  const std::exception_ptr failure = co_await FailureOf(adding);
  if (IsCancellation(failure)) std::rethrow_exception(failure);
  if (failure) {
    Logger("PdfExport").Error(logText, failure);
    const bool isGone = Framework::Is<FileNotFoundException>(failure);  // Somebody may have sorted the universe.
    data.Skip(Res::Format("Documents.Export.Skipped", what, isGone ? Res::Get("Item.FileIsGone") : MessageOf(failure)));
  }
  co_return failure;
}

ExportData PartOf(ExportData whole, int index, int count) {
  whole.Progress.Receiver = [=, progress = whole.Progress](const QString& message, std::optional<double> fraction) {
    progress.Report(message.isEmpty() ? Res::Format("Documents.Export.Progress", index + 1, count) : message,
                    (index + fraction.value_or(0)) / count);
  };
  return whole;
}

Task<> AddEachAsync(int count, ExportData data, std::function<Task<std::exception_ptr>(int index)> add) {
  std::exception_ptr lastFailure;
  int failures = 0;
  for (int index = 0; index < count; ++index) {
    ThrowIfStopped(data.Progress.CancellationToken);
    PartOf(data, index, count).Progress.OnProgress({});
    lastFailure = co_await add(index);
    if (lastFailure) ++failures;
  }
  if (count > 0 && failures == count) std::rethrow_exception(lastFailure);
}

}  // namespace Ivra::DocumentConversionPlugin
