#include "Ivra.BasePlugin/Common/Questions.h"

#include "Ivra.Core/Items/Item.h"
#include "Ivra.Core/Resources/Resource.h"
#include "Ivra.Sdk/Items/ItemExtensionInfo.h"

namespace Ivra::BasePlugin {
namespace {

constexpr auto questionsName = "questions";
constexpr auto questionsFile = "questions.xml";

}  // namespace

void RegisterQuestions(Sdk::ItemExtensionInfo& kind) {
  kind.RegisterStoreMetadata(questionsName, ResourceStoreType::File, {questionsFile});
}

std::shared_ptr<IIvraFile> SideFileOf(const Item& item, const QString& name) {
  const auto sideFile = item.Metadata().GetFileResource(name);
  return sideFile ? sideFile->File() : nullptr;
}

Task<std::shared_ptr<IIvraFile>> FindQuestionsAsync(std::shared_ptr<Item> item) {
  if (const auto file = SideFileOf(*item, questionsName)) co_return file;
  const auto folder = item->Resource() ? item->Resource()->Folder() : nullptr;
  if (!folder) co_return nullptr;
  co_return co_await folder->TryGetFileAsync(questionsFile);
}

}  // namespace Ivra::BasePlugin
