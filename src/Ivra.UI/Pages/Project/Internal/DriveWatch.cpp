#include "Ivra.UI/Pages/Project/Internal/DriveWatch.h"

#include "Ivra.Framework/Core/Async/Safe.h"
#include "Ivra.Framework/Core/Ioc.h"
#include "Ivra.Framework/Services/IDialogService.h"
#include "Ivra.Sdk/Universes/IUniverseInfo.h"
#include "Ivra.UI/Pages/Project/Dialogs/UsbDialogViewModel.h"

namespace Ivra::UI {

DriveWatch::DriveWatch(std::shared_ptr<IProject> project)
    : _project(std::move(project)),
      _following(Resolve<UniverseService>()->Sources().CollectionChanged.Subscribe(
          [this](const auto& change) { Safe::Run("onSourcesChanged", [&] { onSourcesChanged(change); }); })) {}

void DriveWatch::onSourcesChanged(const CollectionChange<UniverseService::Source>& change) {
  const auto ours = std::dynamic_pointer_cast<LocalUniverseSource>(_project->UniverseInfo()->Source());
  if (!ours) return;
  // A drive that comes back is another object.
  const auto isOurs = [&](const UniverseService::Source& source) { return source->UId() == ours->UId(); };

  if (std::ranges::any_of(change.NewItems, isOurs)) {
    ours->SetAvailability(SourceAvailability::Available);
    closeDialog();
  } else if (std::ranges::any_of(change.OldItems, isOurs)) {
    ours->SetAvailability(SourceAvailability::Unplugged);
    _dialog = MakeShared<UsbDialogViewModel>(*ours);
    Safe::Forget(Resolve<IDialogService>()->ShowAsync(UsbDialogViewModel::View, _dialog));
  }
}

void DriveWatch::closeDialog() {
  if (const auto dialog = std::exchange(_dialog, {})) dialog->Close();
}

}  // namespace Ivra::UI
