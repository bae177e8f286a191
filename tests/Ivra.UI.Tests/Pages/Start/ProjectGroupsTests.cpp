#include <gmock/gmock.h>

#include "Ivra.UI/Pages/Common/ProjectDetailsViewModel.h"
#include "Ivra.UI/Pages/Start/Controls/TileRows.h"
#include "Ivra.UI/Pages/Start/Projects/ProjectGroups.h"
#include "Support/Printing.h"

namespace Ivra::Testing {
namespace {

using namespace UI;

const QDate today(2024, 5, 17);  // A Friday.

TEST(ProjectGroups, HeadingsGrowCoarserWithAge) {
  const struct {
    QDate Day;
    QLocale::Language Language;
    const char* Heading;
  } cases[] = {
      {today, QLocale::English, "Today"},
      {{2024, 5, 16}, QLocale::English, "Yesterday"},
      {{2024, 5, 11}, QLocale::English, "Saturday"},
      {{2024, 5, 11}, QLocale::French, "Samedi"},
      {{2024, 5, 10}, QLocale::English, "May"},
      {{2023, 5, 18}, QLocale::English, "May 2023"},
      {{2023, 5, 17}, QLocale::English, "2023"},
  };
  for (const auto& c : cases) EXPECT_EQ(DateHeading(c.Day, today, QLocale(c.Language)), c.Heading);
}

TEST(ProjectGroups, GoByTheUsersDayWhateverACloudTells) {
  const QDateTime written({2024, 5, 17}, {1, 0}, Qt::OffsetFromUTC, 2 * 3600);
  const ProjectDetailsViewModel project(nullptr, ProjectInfo{.CreationTime = written, .LastWriteTime = written});
  for (const QDateTime& time : {project.CreationTime(), project.LastWriteTime()})
    EXPECT_EQ(time.date(), written.toLocalTime().date());
}

TEST(ProjectGroups, AreOrderedFilteredAndSearched) {
  const Sdk::UserInfos me{{"account", {"me@example.org", "Me"}}}, shouted{{"account", {"ME@example.org", "Me"}}};
  const Sdk::UserInfos other{{"account", {"zoe@example.org", "Zoe"}}};
  const QDateTime old({2020, 1, 1}, {}), morning(today, {9, 0}), evening(today, {18, 0});
  const std::vector<ProjectFacts> projects{
      {"old", "Sales", morning, old, true, "Zoe", "Zoe", other, other},
      {"Zebra", "Sales", old, morning, true, "Me", "Me", shouted, other},
      {"apple", "Legal", old, evening, true, "Zoe", "Me", other, me},
      {.Name = "Unread", .Universe = "Legal", .Created = old, .Modified = old},
      {"orphan", "Sales", old, old, true, "Unknown", "Me", {}, me},
  };
  const struct {
    const char* Why;
    ProjectQuery Query;
    const char* Listed;
  } cases[] = {
      {"the latest of a day first", {}, "Today: apple Zebra; 2020: old Unread orphan"},
      {"by creation", {.SortBy = SortByEnum::CreationDate}, "Today: old; 2020: Zebra apple Unread orphan"},
      {"the newest of each universe first",
       {.SortBy = SortByEnum::Universe},
       "Legal: apple Unread; Sales: Zebra old orphan"},
      {"as a dictionary", {.SortBy = SortByEnum::Name}, ": apple old orphan Unread Zebra"},
      {"no author yet", {.SortBy = SortByEnum::CreationAuthor}, "Me: Zebra; Unknown: orphan; Zoe: apple old"},
      {"made or changed by me",
       {.SortBy = SortByEnum::Name, .FilterAuthor = FilterAuthorEnum::Me},
       ": apple orphan Zebra"},
      {"without a creator it is both",
       {.SortBy = SortByEnum::Name, .FilterAuthor = FilterAuthorEnum::Others},
       ": old orphan"},
      {"a search ignores filter and case",
       {.FilterAuthor = FilterAuthorEnum::Me, .SearchText = "D"},
       "Results for “D”: old Unread"},
      {"a search ignores accents and blanks", {.SearchText = " Zébra "}, "Results for “ Zébra ”: Zebra"},
      {"nothing finds nothing", {.SearchText = ""}, ""},
  };
  for (auto [why, query, listed] : cases) {
    query.CurrentUser = me;
    query.Today = today;
    QStringList groups;
    for (const ProjectGroup& group : GroupProjects(projects, query)) {
      groups << group.Heading + ':';
      for (const size_t place : group.Projects) groups.last() += ' ' + projects[place].Name;
    }
    EXPECT_EQ(groups.join("; "), listed) << why;
  }
}

TEST(ProjectGroups, ASearchFindsTheBeginningsOfWordsInAnyOrder) {
  const auto finds = [](const char* name, const char* typed) { return MatchesSearch({.Name = name}, typed); };
  EXPECT_TRUE(finds("Angebot Müller", "müller angeb"));
  EXPECT_TRUE(finds("Kaufvertrag 10", "vertrag 1"));
  EXPECT_TRUE(finds("Offre d’été (Schmid-Huber)", "huber schmid été d'été offre"));
  EXPECT_FALSE(finds("Halle 21 2026-01-13", "halle 1"));
}

TEST(TileRows, AChangeLeavesTheOtherRowsAlone) {
  const auto tiles = [](int count) {
    std::vector<std::shared_ptr<QObject>> made;
    while (count-- > 0) made.push_back(std::make_shared<QObject>());
    return made;
  };
  std::vector<TileGroup> groups{{"A", {100, 50}, tiles(4)}, {"B", {100, 50}, tiles(5)}};
  TileRows grid;
  grid.Fit(320, 10);
  grid.SetGroups(groups);
  const auto before = grid.Rows().Snapshot();
  ASSERT_EQ(before.size(), 4);

  groups[0].Tiles.erase(groups[0].Tiles.begin());
  grid.SetGroups(groups);
  EXPECT_THAT(grid.Rows().Snapshot(), testing::ElementsAre(before[0], before[2], before[3]));
  EXPECT_EQ(before[0]->Content(), groups[0]);

  grid.Fit(50, 10);
  EXPECT_EQ(grid.Rows().Count(), 8);
}

}  // namespace
}  // namespace Ivra::Testing
