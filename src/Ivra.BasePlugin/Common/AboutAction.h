#pragma once
#include "Ivra.Sdk/Project/IWorkspaceItemInstance.h"

namespace Ivra::BasePlugin {

/// A menu entry with which the item shows a panel.
std::shared_ptr<Core::MenuAction> EnsureAboutAction(IWorkspaceItemInstance& instance, const QString& key,
                                                    const QString& label, std::function<void()> show);

}  // namespace Ivra::BasePlugin
