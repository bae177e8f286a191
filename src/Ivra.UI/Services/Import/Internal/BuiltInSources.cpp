/*
 * Carries out the built-in imports, which end by handing their content to AppService. Picked files
 * and camera captures pass through RequireFileAsync, which turns a path into a file or throws;
 * clipboard and screen captures go to AppService directly. Where the user backs out of a picker or
 * the camera, the import ends without an error and nothing reaches AppService.
 */
#include "Ivra.UI/Services/Import/Internal/BuiltInSources.h"

#include "Ivra.Core.UI/Services/App/AppService.h"
#include "Ivra.Framework/Core/Text/StringExtensions.h"
#include "Ivra.Framework/Services/Analytics/UIAction.h"
#include "Ivra.Framework/Services/ITaskService.h"
#include "Ivra.Sdk/Services/IPickerService.h"
#include "Ivra.UI/Services/Import/CameraCapture.h"
#include "Ivra.UI/Services/Import/RequireFile.h"
#include "Ivra.UI/Services/Import/ScreenPicker.h"

namespace Ivra::UI {
namespace {

constexpr Logger logger{"ImportSourceBase"};

/// One that fails is reported, and keeps no other out.
Task<> importFilesAsync(std::vector<FilePath> paths) {
  Resolve<AppService>()->ShowBottomBar(BottomBarPanel::Imported);
  std::vector<std::shared_ptr<IIvraFile>> files;
  for (const FilePath& path : paths) {
    logger.UIAction("Import.StoreItem", {.Properties = {{"FileName", path.Name(), Framework::Hash(path.ToString())}}});
    // The lambda refers to path and files; awaiting it here keeps both alive until it ends, and
    // keeps the files in the order picked.
    co_await Resolve<ITaskService>()->CheckAsync([&]() -> Task<> { files.push_back(co_await RequireFileAsync(path)); });
  }
  // One call for all: of three files with a broken second one, the first and third arrive
  // together.
  Resolve<AppService>()->ImportFiles(files);
}

}  // namespace

// The setting is stored the other way round: true hides this source.
bool StoreItemSource::IsAvailable() const {
  return !Resolve<ISettings>()->Get(Settings::Workspace::Ui::DisableImported);
}

Task<> StoreItemSource::ImportAsync(std::shared_ptr<Sdk::ISessionService>) {
  // Also those that can't be shown: whoever looks for one here is told what to do with it.
  const auto paths = co_await Resolve<IPickerService>()->PickFilesAsync({}, /*allowsMany=*/true);
  if (paths.empty()) co_return;
  co_await Resolve<ITaskService>()->CheckWithLoadingAsync([&] { return importFilesAsync(paths); },
                                                          Res::Get("ImportSources.StoreItemInProgress"));
}

Task<> ClipboardSource::ImportAsync(std::shared_ptr<Sdk::ISessionService>) {
  return Resolve<AppService>()->ImportClipboardAsync();
}

Task<> ApplicationCaptureSource::ImportAsync(std::shared_ptr<Sdk::ISessionService>) {
  const auto item = co_await ScreenPicker::PickSingleItemAsync();
  if (!item) co_return;
  logger.UIAction("Import.ApplicationCapture.ScreenSelected", {.Properties = {{"Name", item->DisplayName}}});
  Resolve<AppService>()->ImportGraphicsCaptureItem(*item);
}

Task<> WebcamCaptureSource::ImportAsync(std::shared_ptr<Sdk::ISessionService>) {
  const std::optional<FilePath> path = co_await CameraCapture::CaptureFileAsync();
  // Only a missing path means cancelled; a failed capture throws instead.
  if (!path) co_return logger.UIAction("Import.Webcam.Canceled");
  logger.UIAction("Import.Webcam.Captured", {.Properties = {{"Name", path->Name()}}});
  const auto file = co_await RequireFileAsync(*path);
  Resolve<AppService>()->ImportCameraCaptureFile(file);
}

}  // namespace Ivra::UI
