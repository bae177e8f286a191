#include "../Cards.h"

namespace Ivra::UI {
namespace {

using Placeholder = Cards;

TEST_F(Placeholder, ShowsProgressAndThenWhatWentWrong) {
  struct Slow final : Sdk::IItemExtension {
    std::function<Task<>(ItemProgressInfo)> Prepare;
    void Setup(Item& item) override { item.SetName("Film"); }
    Task<> PrepareAsync(ItemProgressInfo progress) override { return Prepare(progress); }
  };
  const auto kind = std::make_shared<Sdk::ItemExtensionInfo>();
  kind->SetExtension<Slow>();
  const auto item = Testing::OpenProject::MakeItem(kind);
  ItemProgressInfo progress;
  item->Extension<Slow>()->Prepare = [&](ItemProgressInfo given) {
    progress = given;
    return _preparation.GetTask();
  };
  _board.Get();
  const auto kept = _board.Project->CreateWorkspaceInstance(item),
             closed = _board.Project->CreateWorkspaceInstance(item);
  Testing::Settle();
  _board.Rest();
  EXPECT_EQ(_hands.Property("progress", "value"), -1);

  closed->RequestClose();
  Testing::Settle();
  EXPECT_FALSE(progress.CancellationToken.stop_requested()) << "the other one still waits";
  progress.Report("Downloading", 0.42);
  EXPECT_TRUE(_hands.TryFind("Preparing Film") && _hands.TryFind("Downloading") && _hands.TryFind("42%"));
  _hands.SavePicture("preparing");

  _preparation.SetException(std::make_exception_ptr(Exception("The disk is gone.")));
  Testing::Settle();
  _board.Rest();
  EXPECT_TRUE(partOf(_board.ItemOf(*kept), "errorView"));
  EXPECT_TRUE(_hands.TryFind(kept->ErrorDescription()));
  EXPECT_EQ(_board.ItemOf(*kept).size(), QSizeF(400, 400));
}

}  // namespace
}  // namespace Ivra::UI
