#include "Ivra.DynamicsCrmPlugin/Export/DynamicsCrmExportTarget.h"

#include "Ivra.Core/Items/Item.h"
#include "Ivra.DynamicsCrmPlugin/ContactForm/CrmContactFormExtension.h"
#include "Ivra.DynamicsCrmPlugin/CrmSearch/CrmSearchExtension.h"
#include "Ivra.DynamicsCrmPlugin/Export/DynamicsCrmExportViewModel.h"
#include "Ivra.Framework/Services/Res.h"
#include "Ivra.Sdk/Project/IProject.h"

namespace Ivra::DynamicsCrmPlugin {

QString DynamicsCrmExportTarget::Icon() const { return CrmContactFormExtension::Icon; }
QString DynamicsCrmExportTarget::Name() const { return Res::Get("ExportTarget.Dynamics.Name"); }
QString DynamicsCrmExportTarget::Description() const { return Res::Get("ExportTarget.Dynamics.Description"); }

bool DynamicsCrmExportTarget::IsActive(const std::shared_ptr<Sdk::IProject>& project) const {
  const auto universe = project ? project->UniverseRootItem() : nullptr;
  return universe && std::ranges::any_of(universe->AllContentItems(), [](const auto& item) {
           return item->template Extension<CrmContactFormExtension>() || item->template Extension<CrmSearchExtension>();
         });
}

Task<> DynamicsCrmExportTarget::ShowExportUIAsync(std::shared_ptr<Sdk::IExportContext> context) {
  if (!context->UiContext().CanNavigate()) throw Exception(Res::Get("ExportTarget.Dynamics.NeedsDialog"));
  const auto meeting = MakeShared<DynamicsCrmExportViewModel>(context);
  co_await meeting->ShowAsync();
}

}  // namespace Ivra::DynamicsCrmPlugin
