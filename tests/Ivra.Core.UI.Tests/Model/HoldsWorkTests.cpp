#include "Ivra.Core.UI/Model/HoldsWork.h"

#include "Support/Project/OpenProject.h"

namespace Ivra::Testing {
namespace {

struct Paper final : Sdk::IItemExtension {};

TEST(HoldsWork, FindsTextOnWhatIsAttached) {
  OpenProject project;
  const auto kind = std::make_shared<Sdk::ItemExtensionInfo>();
  kind->Id = "Paper";
  kind->CreateExtension = [] { return std::make_unique<Paper>(); };
  const auto paper = OpenProject::MakeItem(kind);
  const auto host = project.Show(paper, {{"text", ""}}), note = project.Show(paper, {{"text", "Call Ada"}});
  EXPECT_FALSE(HoldsWork(*host->Instance()));
  note->AttachTo(host);
  EXPECT_TRUE(HoldsWork(*host->Instance()));
}

}  // namespace
}  // namespace Ivra::Testing
