#pragma once
#include <QVariantMap>

#include "Ivra.Framework/Services/Res.h"
#include "Ivra.Framework/UI/ViewModels/RelayCommand.h"

namespace Ivra::Framework::UI {

/// One line of a `CommandMenu`, as things stand when the menu opens.
inline QVariant MenuEntry(const QString& name, const QString& icon, RelayCommand* command,
                          const QVariant& parameter = {}) {
  return QVariantMap{{"name", name},
                     {"icon", icon},
                     {"isEnabled", command->CanExecute(parameter)},
                     {"command", QVariant::fromValue(command)},
                     {"parameter", parameter}};
}

/// A line that opens more of them in the same place. Without any it is not enabled.
inline QVariant SubMenu(const QString& name, const QString& icon, const QVariantList& entries) {
  return QVariantMap{{"name", name}, {"icon", icon}, {"isEnabled", !entries.isEmpty()}, {"entries", entries}};
}

}  // namespace Ivra::Framework::UI

namespace Ivra {
using Framework::UI::MenuEntry, Framework::UI::SubMenu;
}
