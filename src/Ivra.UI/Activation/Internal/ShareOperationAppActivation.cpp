#include "Ivra.UI/Activation/Internal/ShareOperationAppActivation.h"

#include <QMimeData>

#include "Ivra.Framework/Core/Web/WebAddress.h"
#include "Ivra.Platform/Clipboard.h"
#include "Ivra.UI/Pages/ShareTarget/ShareTargetViewModel.h"

namespace Ivra::UI {
namespace {

ShareOperation clipboardContent() {
  ShareOperation shared;
  const QMimeData* content = Resolve<Platform::Clipboard>()->Content();
  if (!content) return shared;
  shared.Bitmap = content->data(content->hasFormat("image/jpeg") ? "image/jpeg" : "image/png");
  for (const QUrl& url : content->urls())
    if (url.isLocalFile())
      shared.StorageItems.push_back(FilePath::FromUrl(url));
    else
      shared.WebLinks << url;
  if (const QUrl text(CompleteAddress(content->text().trimmed()), QUrl::StrictMode);
      text.isValid() && IsWebAddress(text) && content->urls().isEmpty())
    shared.WebLinks << text;
  return shared;
}

}  // namespace

Task<> ShareOperationAppActivation::HandleCoreAsync(AppActivationUIContext context) {
  if (context == AppActivationUIContext::SetupLoading) co_return Decline();
  const auto files = co_await ShareTargetViewModel::AskAsync(_shared ? *_shared : clipboardContent());
  if (files.empty()) co_return;

  Log.UIAction("App.Import.DataPackage");
  PutOnBoard(files);
}

}  // namespace Ivra::UI
