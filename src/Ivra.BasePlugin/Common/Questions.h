#pragma once
#include "Ivra.Framework/Core/Async/Task.h"

namespace Ivra::Framework {
class IIvraFile;
}
namespace Ivra::Core {
class Item;
}
namespace Ivra::Sdk {
struct ItemExtensionInfo;
}

// The file that defines a form or a quiz: "_questions.xml" or "_meta/questions.xml" as a side file, or one that lies
// plainly in the folder.
namespace Ivra::BasePlugin {

void RegisterQuestions(Sdk::ItemExtensionInfo& kind);

/// Null for a folder without one.
Task<std::shared_ptr<Framework::IIvraFile>> FindQuestionsAsync(std::shared_ptr<Core::Item> item);

/// The item's side file of that kind, or null.
std::shared_ptr<Framework::IIvraFile> SideFileOf(const Core::Item& item, const QString& name);

}  // namespace Ivra::BasePlugin
