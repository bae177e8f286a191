/*
 * Decides whether export by mail is offered, and starts it. `IsActive` and `ShowExportUIAsync`
 * both use `findConfig`, so what is offered and what is sent follow the same rule. The description
 * found is handed to a `MapiViewModel`, which does the rest.
 */
#include "Ivra.MapiPlugin/MapiExportTarget.h"

#include "Ivra.Core/Items/Item.h"
#include "Ivra.Framework/Core/Ioc.h"
#include "Ivra.Framework/Core/Logger.h"
#include "Ivra.Framework/Services/Res.h"
#include "Ivra.MapiPlugin/MapiViewModel.h"
#include "Ivra.Sdk/Settings/ISettings.h"

namespace Ivra::MapiPlugin {
namespace {

constexpr Logger logger{"MapiExportTarget"};

std::optional<MapiConfig> findConfig(const std::shared_ptr<Sdk::IProject>& project) {
  const auto read = [](const Core::MetadataContainer& place, const char* key) {
    const auto config = place.TryGetValue<MapiConfig>(key);
    // A value that is there but cannot be read is logged and then counts as none.
    if (!config) logger.Warn(QString("\"%1\" is no description of a mail.").arg(key));
    return config;
  };
  const auto universe = project ? project->UniverseRootItem() : nullptr;
  // The universe goes first, and its "mapi" settles the matter: even if it cannot be read, the
  // settings are not asked.
  if (universe && universe->Metadata().HasValue("mapi")) return read(universe->Metadata(), "mapi");
  const auto settings = Resolve<ISettings>()->RequestPluginSettingsSection("mapi");
  if (settings->HasValue("config")) return read(*settings, "config");
  return std::nullopt;
}

}  // namespace

QString MapiExportTarget::Name() const { return Res::Get("ExportTarget.Mapi.Name"); }
QString MapiExportTarget::Description() const { return Res::Get("ExportTarget.Mapi.Description"); }

bool MapiExportTarget::IsActive(const std::shared_ptr<Sdk::IProject>& project) const {
  // In shared mode the description is not even looked up, so no warning is logged either.
  return !Resolve<ISettings>()->IsSharedMode() && findConfig(project);
}

Task<> MapiExportTarget::ShowExportUIAsync(std::shared_ptr<Sdk::IExportContext> context) {
  const bool goesOn = co_await context->UiContext().RequestUserOptionsAsync(context->Info());
  if (!goesOn || context->CancellationToken().stop_requested()) co_return;
  // Looked up anew, because nothing is kept from `IsActive` and the user's options may have taken
  // a while.
  const auto config = findConfig(context->Info()->Project);
  if (!config) throw InvalidOperationException("No mail is described.");
  const auto mail = MakeShared<MapiViewModel>(context, *config);
  co_await mail->ShowAsync();
}

}  // namespace Ivra::MapiPlugin
