#pragma once
#include <QVariantMap>

#include "Ivra.Framework/Services/Res.h"
#include "Ivra.Framework/UI/ViewModels/RelayCommand.h"

namespace Ivra::UI {

/// One line of a `CommandMenu`, as things stand when the menu opens.
inline QVariant MenuEntry(const QString& name, const QString& icon, RelayCommand* command,
                          const QVariant& parameter = {}) {
  return QVariantMap{{"name", name},
                     {"icon", icon},
                     {"isEnabled", command->CanExecute(parameter)},
                     {"command", QVariant::fromValue(command)},
                     {"parameter", parameter}};
}

}  // namespace Ivra::UI
