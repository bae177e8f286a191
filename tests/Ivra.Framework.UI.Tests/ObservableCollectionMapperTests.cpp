#include "Ivra.Framework/UI/Lists/ObservableCollectionMapper.h"

#include <QAbstractItemModelTester>

#include "Ivra.Framework/Core/Ownership.h"
#include "Support/LogRecorder.h"

namespace Ivra::Testing {
namespace {

struct Letter : QObject {
  explicit Letter(QChar model) : Model(model) {
    if (model == '!') throw Exception("No letter.");
  }
  void Cleanup() { IsCleanedUp = true; }

  QChar Model;
  bool IsCleanedUp = false;
};

using Letters = ObservableCollection<QChar>;

/// Shows the capitals of "AbCdE".
struct Mapped {
  Mapped() {
    Mapper.Follow(
        Reorderable, [](QChar model) { return MakeShared<Letter>(model); },
        [](QChar model) { return !model.isLower(); });
  }
  QString Shown() const {
    QString text;
    for (const auto& letter : Mapper.Snapshot()) text += letter->Model;
    return text;
  }

  Letters Source{{'A', 'b', 'C', 'd', 'E'}};
  Framework::ReadOnlyObservableCollection<QChar> Reorderable{Source};
  ObservableCollectionMapper<QChar, Letter> Mapper;
  QAbstractItemModelTester Tester{&Mapper, QAbstractItemModelTester::FailureReportingMode::Fatal};
};

TEST(ObservableCollectionMapper, KeepsTheSourcesOrderThroughAFilter) {
  const LogRecorder log;
  const struct {
    const char* Why;
    std::function<void(Letters&)> Change;
    const char* Shown;
  } cases[] = {
      {"added behind a hidden one", [](Letters& l) { l.Insert(2, 'X'); }, "AXCE"},
      {"a hidden one added", [](Letters& l) { l.Insert(0, 'x'); }, "ACE"},
      {"removed", [](Letters& l) { l.RemoveAt(2); }, "AE"},
      {"a hidden one removed", [](Letters& l) { l.RemoveAt(1); }, "ACE"},
      {"moved on", [](Letters& l) { l.Move(0, 3); }, "CAE"},
      {"moved back", [](Letters& l) { l.Move(4, 1); }, "AEC"},
      {"a hidden one moved", [](Letters& l) { l.Move(1, 4); }, "ACE"},
      {"a hidden one replaced", [](Letters& l) { l.Replace(3, 'D'); }, "ACDE"},
      {"reset", [](Letters& l) { l.Reset({'y', 'Z'}); }, "Z"},
      {"added behind one that failed", [](Letters& l) { l.Insert(0, '!'), l.Insert(1, 'X'); }, "XACE"},
  };
  for (const auto& c : cases) {
    Mapped mapped;
    c.Change(mapped.Source);
    EXPECT_EQ(mapped.Shown(), c.Shown) << c.Why;
  }
  EXPECT_EQ(log.Troubles().size(), 1);
}

TEST(ObservableCollectionMapper, WritesAUsersReorderBackToTheRightElement) {
  Mapped mapped;
  mapped.Mapper.Move(2, 1);
  EXPECT_EQ(mapped.Shown(), "AEC");
  EXPECT_THAT(mapped.Source.Snapshot(), testing::ElementsAre('A', 'b', 'E', 'C', 'd'));
}

TEST(ObservableCollectionMapper, CleansUpWhatLeavesAndStopsWhenDisposed) {
  Mapped mapped;
  const auto first = mapped.Mapper[0], second = mapped.Mapper[1];
  mapped.Source.RemoveAt(0);
  EXPECT_TRUE(first->IsCleanedUp && !second->IsCleanedUp);
  mapped.Mapper.Dispose();
  mapped.Source.Add('F');
  EXPECT_EQ(mapped.Shown(), "");
}

}  // namespace
}  // namespace Ivra::Testing
