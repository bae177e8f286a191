#include <gmock/gmock.h>

#include "Ivra.Framework/Core/Collections/FilteredCollectionView.h"
#include "Ivra.Framework/Core/Collections/ReadOnlyObservableCollection.h"
#include "Ivra.Framework/Core/Text/Culture.h"
#include "Support/Waiting.h"

namespace Ivra::Framework {
namespace {

using testing::ElementsAre;

TEST(ObservableCollection, ItsNotificationsAreEnoughToKeepACopy) {
  ObservableCollection<int> list;
  QList<int> copy;
  const auto watch = list.CollectionChanged.Subscribe([&](const CollectionChange<int>& change) {
    if (change.Action == CollectionAction::Move) return copy.move(change.OldIndex, change.NewIndex);
    if (change.Action == CollectionAction::Reset) return void(copy = {change.NewItems.begin(), change.NewItems.end()});
    for (const int item : change.OldItems) EXPECT_EQ(copy.takeAt(change.OldIndex), item);
    for (const int item : change.NewItems) copy.insert(change.NewIndex, item);
  });
  list.Reset({1, 2, 3});
  list.AddRange({4, 5, 6});
  list.RemoveAll([](int item) { return item % 3 == 0; });
  list.Move(0, 2);
  list.MoveRelative(5, -3);
  list.Replace(1, 9);
  EXPECT_THROW(list.RemoveAt(4), ArgumentException);
  EXPECT_THAT(list.Snapshot(), ElementsAre(5, 9, 4, 1));
  EXPECT_THAT(copy, ElementsAre(5, 9, 4, 1));
}

TEST(ReadOnlyObservableCollection, ItsOwnReorderIsNoChangeToIt) {
  ObservableCollection<int> list({1, 2, 3});
  ReadOnlyObservableCollection view(list);
  QString heard;
  Subscriptions watches;
  watches += view.CollectionChanged.Subscribe([&](const auto&) { heard += 'c'; });
  watches += view.Reordered.Subscribe([&] { heard += 'r'; });
  view.Reorder(0, 2);
  EXPECT_THROW(view.Reorder(3, 0), ArgumentException);
  list.Add(4);
  EXPECT_EQ(heard, "rc");
  EXPECT_THAT(view.Snapshot(), ElementsAre(2, 3, 1, 4));
}

TEST(FilteredCollectionView, FollowsItsSourceOnDemand) {
  const struct {
    const char* Why;
    std::string Before, After, Expected;
  } cases[] = {
      {"a new item takes its place", "A-C", "A-DC", "ADC"},
      {"equal items do not push the position past the end", "A", "AAAB", "AB"},
  };
  for (const auto& c : cases) {
    std::string source = c.Before;
    FilteredCollectionView<char> view([&] { return ToVector(source); }, [](char item) { return item != '-'; });
    source = c.After;
    view.UpdateFilter();
    EXPECT_EQ(view.Items().Snapshot(), ToVector(c.Expected)) << c.Why;
  }
}

TEST(FilteredCollectionView, SortsEqualItemsAndPutsYesFirst) {
  FilteredCollectionView<QString> view([] { return std::vector<QString>{"Non", "oui", "Maybe", "Non", "Yes"}; }, {});
  view.Sort(YesOrNoComparer());
  EXPECT_THAT(view.Items().Snapshot(), ElementsAre("oui", "Yes", "Maybe", "Non", "Non"));
}

TEST(FilteredCollectionView, BringsItemsBackToTheirSortedPlaces) {
  for (const int count : {9, 300}) {  // Told one by one, and as a reset.
    bool isOddHidden = true;
    FilteredCollectionView<int> view([&] { return ToVector(std::views::iota(0, count)); },
                                     [&](int item) { return !isOddHidden || item % 2 == 0; });
    view.Sort([](int a, int b) { return b - a; });
    view.UpdateFilter();
    EXPECT_EQ(view.Items().Count(), (count + 1) / 2);
    isOddHidden = false;
    view.UpdateFilter();
    EXPECT_EQ(view.Items().Snapshot(), ToVector(std::views::iota(0, count) | std::views::reverse));
  }
}

TEST(SafeSort, LosesNothingWithAComparerThatIsNoOrder) {
  const auto values = ToVector(std::views::iota(0, 101));
  auto shuffled = values;
  SafeSort(shuffled, [](int a, int b) { return (a * 7 + b) % 3 - 1; });
  EXPECT_THAT(shuffled, testing::UnorderedElementsAreArray(values));
}

TEST(SelectManyAsync, KeepsTheOrderOfTheValuesWhicheverEndsFirst) {
  const auto slowerForLarger = [](int value) -> Task<std::vector<int>> {
    for (int i = 0; i < value; ++i) co_await Yield();
    co_return {value, -value};
  };
  EXPECT_THAT(Testing::WaitFor(SelectManyAsync<int>({3, 1}, slowerForLarger)), ElementsAre(3, -3, 1, -1));
}

}  // namespace
}  // namespace Ivra::Framework
