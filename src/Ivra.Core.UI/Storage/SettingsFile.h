#pragma once
#include <functional>
#include <optional>

#include "Ivra.Core/Resources/DamagedFile.h"
#include "Ivra.Framework/Core/Json/Json.h"

namespace Ivra::Core::UI {

/// What an administrator's file of settings says. If it can't be read, what it said last goes on holding until it can:
/// a typo must not open a kiosk to everybody. For that, the application keeps a copy among its own data.
struct SettingsFile {
  JsonObject Values;
  std::optional<DamagedFile> Damage;
};

/// For the pool. `read` gives the file's content, or nothing where there is no such file, which then says nothing. It
/// may throw.
SettingsFile ReadSettingsFile(const QString& path, const std::function<std::optional<QByteArray>()>& read);
/// For the pool, while the file's drive is away: nobody has deleted it.
JsonObject LastReadSettings(const QString& path);

}  // namespace Ivra::Core::UI
