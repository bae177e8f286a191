#pragma once
#include "Ivra.Core.UI/Services/App/BoardItems.h"
#include "Ivra.Core.UI/Services/App/Housekeeping.h"
#include "Ivra.Core.UI/Services/App/Importing.h"
#include "Ivra.Core.UI/Services/App/ProjectLife.h"
#include "Ivra.Core.UI/Services/App/Saving.h"
#include "Ivra.Core.UI/Services/App/Sharing.h"

namespace Ivra::Core::UI {

/// How the application's pages reach the open project: one class for each subject, under one name.
/// What needs a project fails while none is open. Plug-ins go through `ISessionService`.
class AppService final : public ProjectLife,
                         public Saving,
                         public Sharing,
                         public BoardItems,
                         public Importing,
                         public Housekeeping {
 public:
  AppService()
      : Saving(static_cast<ProjectLife&>(*this)),
        Sharing(static_cast<ProjectLife&>(*this)),
        BoardItems(static_cast<ProjectLife&>(*this)),
        Importing(*this, *this) {}
};

}  // namespace Ivra::Core::UI

namespace Ivra {
using Core::UI::AppService;
}
