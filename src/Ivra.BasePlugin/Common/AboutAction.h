#pragma once
#include "Ivra.Framework/Core/Text/Glyphs.h"
#include "Ivra.Sdk/Project/IWorkspaceItemInstance.h"

namespace Ivra::BasePlugin {

/// A menu entry that writes true under that key of the instance's data, upon which the view shows a panel.
std::shared_ptr<Core::MenuAction> EnsureAboutAction(IWorkspaceItemInstance& instance, const QString& dataKey,
                                                    const QString& label, const QString& icon = Glyphs::About);

}  // namespace Ivra::BasePlugin
