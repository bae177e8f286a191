#include "Ivra.UI/Activation/FileActivation.h"

#include "Ivra.Core.UI/Services/App/AppService.h"
#include "Ivra.Core.UI/Storage/StorageNames.h"
#include "Ivra.Framework/Services/IUIService.h"
#include "Ivra.Framework/Services/Res.h"
#include "Ivra.Framework/Storage/IvraStoreService.h"
#include "Ivra.UI/Pages/ProjectLoading/ProjectLoadingPageViewModel.h"

namespace Ivra::UI {
namespace {

Task<std::shared_ptr<IIvraFile>> findAsync(FilePath path) {
  const auto item = co_await TryGetItemAtAsync(path);
  if (!item || !item->AsFile()) throw Exception(Res::Format("Activation.NoSuchFile", path.ToString()));
  co_return item->AsFile();
}

}  // namespace

Task<> FileActivation::HandleAsync(AppActivationUIContext context) {
  const auto app = Resolve<AppService>();
  const auto first = co_await findAsync(_files.front());
  const bool isPackage = first->Name().endsWith(StorageNames::PackageExtension, Qt::CaseInsensitive);

  if (context == AppActivationUIContext::Project) {
    Handled = !isPackage;  // For a package, the open project has to close first.
    if (isPackage) co_return;
    for (const FilePath& file : _files) app->ImportStoreItem(co_await findAsync(file));
    co_return;
  }
  if (isPackage)
    app->OpenProject(co_await app->TryReadExternalPackageAsync(first));
  else
    app->OpenNewProject();
  Handled = isPackage;  // Other files are offered again, to the project's page.
  Resolve<IUIService>()->NavigateTo<ProjectLoadingPageViewModel>();
}

}  // namespace Ivra::UI
