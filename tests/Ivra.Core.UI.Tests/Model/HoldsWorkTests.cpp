#include "Ivra.Core.UI/Model/HoldsWork.h"

#include "Support/Project/OpenProject.h"

namespace Ivra::Testing {
namespace {

struct Paper final : Sdk::IItemExtension {};

std::shared_ptr<Core::Item> itemOf(const char* id) {
  const auto kind = std::make_shared<Sdk::ItemExtensionInfo>();
  kind->Id = id;
  kind->CreateExtension = [] { return std::make_unique<Paper>(); };
  return OpenProject::MakeItem(kind);
}

TEST(HoldsWork, IsWhatPeopleHaveTypedOrPutInPlace) {
  OpenProject project;
  const auto photo = itemOf("Photo"), note = itemOf("Ivra.UI.Note"), sent = itemOf("Sent");
  const JsonObject board{{"text", ""}}, sheet{{"text", "Ada"}, {"givenText", "Ada"}};
  const struct {
    const char* What;
    JsonObject Host;
    std::shared_ptr<Core::Item> Item;
    JsonObject Data;
    bool IsWork;
  } cases[] = {
      {"a photo", board, photo, {}, true},
      {"a blank note, which lands where it may", board, note, {}, false},
      {"a note", board, note, {{"text", "Call Ada"}}, true},
      {"a participant's note, sorted", board, sent, {{"text", "Hello"}, {"givenText", "Hello"}}, true},
      {"the same on their own sheet", sheet, sent, {{"text", "Hello"}, {"givenText", "Hello"}}, false},
      {"the same, changed", sheet, sent, {{"text", "Hello!"}, {"givenText", "Hello"}}, true},
  };
  for (const auto& c : cases) {
    const auto host = project.Show(photo, c.Host);
    EXPECT_FALSE(HoldsWork(*host->Instance()));
    project.Show(c.Item, c.Data)->AttachTo(host);
    EXPECT_EQ(HoldsWork(*host->Instance()), c.IsWork) << c.What;
  }
}

TEST(HistoryHoldsWork, UnlessTheSelectionHasItToo) {
  OpenProject project;
  const auto closed = project.Show(itemOf("Paper"), {{"text", "Call Ada"}})->Instance();
  project->AddToHistory(closed);
  EXPECT_TRUE(HistoryHoldsWork(*project.Get()));
  project->AddToFavorites(closed);
  EXPECT_FALSE(HistoryHoldsWork(*project.Get()));
}

}  // namespace
}  // namespace Ivra::Testing
