#pragma once
#include "Ivra.Core.UI/Services/Sources/UniverseService.h"
#include "Ivra.Framework/Services/Dialog.h"
#include "Ivra.Sdk/Project/IProject.h"

namespace Ivra::UI {

/// While it lives, the user is asked for the project's drive when that is pulled out, until it is back.
class DriveWatch {
 public:
  explicit DriveWatch(std::shared_ptr<IProject> project);
  ~DriveWatch() { closeDialog(); }

 private:
  void onSourcesChanged(const CollectionChange<UniverseService::Source>& change);
  void closeDialog();

  std::shared_ptr<IProject> _project;
  std::shared_ptr<Framework::Dialog> _dialog;
  Subscription _following;
};

}  // namespace Ivra::UI
