#include "Ivra.UI/Activation/Internal/FileAppActivation.h"

#include "Ivra.Core.UI/Storage/StorageNames.h"
#include "Ivra.Framework/Core/Async/Safe.h"
#include "Ivra.Framework/Services/INoticeService.h"
#include "Ivra.Framework/Services/Res.h"
#include "Ivra.UI/Services/Import/RequireFile.h"

namespace Ivra::UI {

FileAppActivation::FileAppActivation(const std::vector<FilePath>& files) : AppActivationBase("FileAppActivation") {
  for (const FilePath& file : files) {
    const QString extension = file.Extension().toLower();
    if (extension == StorageNames::PackageExtension)
      _kovaFile = _kovaFile.value_or(file);
    else if (extension == StorageNames::UniverseExtension)
      _kvuniverseFile = _kvuniverseFile.value_or(file);
    else
      _storeItems.push_back(file);
  }
}

Task<> FileAppActivation::HandleCoreAsync(AppActivationUIContext context) {
  const bool isProjectOpen = context == AppActivationUIContext::Project;
  const std::optional<FilePath> toOpen = _kovaFile ? _kovaFile : _kvuniverseFile;
  if (!toOpen || (isProjectOpen && !_storeItems.empty())) co_return co_await importStoreItemsAsync();

  // No project closes for a file that is not there, or cannot be opened.
  const auto file = co_await RequireFileAsync(*toOpen);
  std::optional<ProjectInfo> project;
  if (_kovaFile) project = co_await Resolve<AppService>()->TryReadExternalPackageAsync(file);
  if (project && IsOpen(*project)) co_return;
  if (isProjectOpen)
    Decline();
  else if (project)
    OpenProject(*project);
  else
    OpenUniverse(co_await Resolve<AppService>()->TryImportUniverseFileAsync(file));
}

Task<> FileAppActivation::importStoreItemsAsync() const {
  std::vector<std::shared_ptr<IIvraFile>> files;
  std::exception_ptr firstFailure;
  QStringList failures;
  for (const FilePath& path : _storeItems) {
    const auto file = RequireFileAsync(path);
    if (const std::exception_ptr failure = co_await FailureOf(file)) {
      if (!firstFailure) firstFailure = failure;
      failures << MessageOf(failure);
    } else {
      files.push_back(file.Result());
    }
  }
  if (files.empty() && firstFailure) std::rethrow_exception(firstFailure);
  Log.UIAction("App.Import.Files");
  PutOnBoard(files);
  if (!failures.isEmpty()) Resolve<INoticeService>()->Tell(failures.join('\n'));
}

QString FileAppActivation::UIString() const {
  if (_kovaFile) return Res::Format("Activation.ProjectFile", _kovaFile->Name());
  if (_kvuniverseFile) return Res::Format("Activation.UniverseFile", _kvuniverseFile->Name());
  return AppActivationBase::UIString();
}

void FileAppActivation::TakeAlong(IAppActivation& earlier) {
  auto* const files = dynamic_cast<FileAppActivation*>(&earlier);
  if (!files || _kovaFile || _kvuniverseFile) return;  // Beside a package, an open board would take the files alone.
  std::ranges::move(std::exchange(_storeItems, std::move(files->_storeItems)), std::back_inserter(_storeItems));
}

std::optional<AppActivationBase::Trace> FileAppActivation::GetTrace() const {
  QStringList paths;
  for (const FilePath& file : _storeItems) paths << file.ToString();
  if (const auto& main = _kovaFile ? _kovaFile : _kvuniverseFile) paths = QStringList(main->ToString());
  return Trace{"Files", {{"Path", paths.join("; "), ""}}};
}

}  // namespace Ivra::UI
