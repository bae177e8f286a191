#include "Ivra.UI/Pages/Start/Projects/ProjectListViewModel.h"

#include "Ivra.Core.UI/Model/UserInfoHelper.h"
#include "Ivra.Core.UI/Services/Accounts/AccountService.h"
#include "Ivra.Framework/Core/Async/Safe.h"
#include "Ivra.Framework/Core/Ioc.h"
#include "Ivra.Framework/Services/Res.h"
#include "Ivra.Sdk/Accounts/IMicrosoftAccountsService.h"
#include "Ivra.Sdk/Services/IPlatformService.h"
#include "Ivra.Sdk/Universes/IUniverseInfo.h"
#include "Ivra.UI/Pages/Start/Projects/ProjectInfoViewModel.h"

namespace Ivra::UI {
namespace {

constexpr QSize tileSize(288, 180);
constexpr int readsAtOnce = 3;
constexpr auto betweenRegroupings = 300ms;

Sdk::UserInfos currentUser() {
  return Core::UI::UserInfoHelper::GetUserInfo(std::vector<std::shared_ptr<Sdk::IDataProvider>>{
      Resolve<Core::UI::AccountService>(), Resolve<IMicrosoftAccountsService>(), Resolve<IPlatformService>()});
}

}  // namespace

Task<> ProjectListViewModel::ShowAsync(std::vector<std::shared_ptr<IProjectFileInfo>> files, Theme theme,
                                       std::stop_token run) {
  const auto self = SharedFrom(this);
  std::vector<Project> projects;
  TimeSlice slice;
  for (const auto& file : files) {
    projects.push_back(MakeShared<ProjectInfoViewModel>(self, file, theme));
    co_await slice.GiveWayAsync();
    ThrowIfStopped(run);
  }
  _projects = std::move(projects);
  _unseen.assign(_projects.begin(), _projects.end());
  co_await regroupAsync();
  for (int i = 0; i < readsAtOnce; ++i) Safe::Forget("loadProjectAsync", describeAsync(run));
}

void ProjectListViewModel::Clear() {
  _grouping.Stop();
  _regroupSoon.Stop();
  _groups.StartOver({});
  _projects.clear();
  _seen.clear();
  _unseen.clear();
}

void ProjectListViewModel::OnProjectRemoved(const Project& project) {
  std::erase(_projects, project);
  regroup();
}

void ProjectListViewModel::OnUniverseRemoved(const QString& uid) {
  std::erase_if(_projects, [&](const Project& each) { return each->File()->Universe()->UId() == uid; });
  regroup();
}

// Descriptions.

void ProjectListViewModel::DescribeNext(const Project& project) {
  constexpr size_t screenful = 60;  // Those before them have been scrolled past.
  _seen.push_back(project);
  if (_seen.size() > screenful) _seen.pop_front();
}

Task<> ProjectListViewModel::describeAsync(std::stop_token run) {
  const auto self = SharedFrom(this);
  while (!run.stop_requested() && !_unseen.empty()) {
    std::deque<Project>& queue = _seen.empty() ? _unseen : _seen;
    const Project project = std::move(queue.front());
    queue.pop_front();
    if (!project->LoadingThumbnail()) continue;
    co_await project->EnsureDescribedAsync();
    if (!run.stop_requested() && !_regroupSoon.IsRunning())
      _regroupSoon.Start(betweenRegroupings, [this] { regroup(); });
  }
  if (!run.stop_requested()) regroup();
}

// Order and search.

bool ProjectListViewModel::TellsUniverseOf(const ProjectFacts& project) const {
  if (_query.SearchText || _query.SortBy == SortByEnum::Name) return true;
  if (_query.SortBy == SortByEnum::Universe) return false;  // Its heading does.
  return std::ranges::any_of(_projects, [&](const Project& each) {
    return each->Facts().Name == project.Name && each->Facts().Universe != project.Universe;
  });
}

void ProjectListViewModel::SetOrder(SortByEnum sortBy, FilterAuthorEnum filterAuthor) {
  if (sortBy == _query.SortBy && filterAuthor == _query.FilterAuthor) return;
  _query.SortBy = sortBy;
  _query.FilterAuthor = filterAuthor;
  _startsOver = true;
  regroup();
}

void ProjectListViewModel::ToggleSearch() {
  const QString mode = IsSearching() ? "Filter" : "Search";
  ClassLogger().UIAction("StartPage.Project.QueryMode", {.Properties = {{mode, mode}}});
  if (IsSearching()) return ResetSearch();
  SetIsSearching(true);
}

void ProjectListViewModel::ResetSearch() {
  SetIsSearching(false);
  if (!std::exchange(_query.SearchText, {})) return;
  _startsOver = true;
  regroup();
}

QStringList ProjectListViewModel::SearchProjects(const QString& text) const {
  QStringList names;
  for (const Project& project : _projects)
    if (MatchesSearch(project->Facts(), text)) names << project->Facts().Name;
  names.removeDuplicates();
  return names;
}

void ProjectListViewModel::SubmitSearch(const QString& text) {
  const auto found =
      std::ranges::count_if(_projects, [&](const Project& each) { return MatchesSearch(each->Facts(), text); });
  ClassLogger().UIAction("StartPage.Project.Search",
                         {.Properties = {{"Count", QString::number(found)}, {"Text", text, "anonym"}}});
  _query.SearchText = text;
  _startsOver = true;
  regroup();
}

void ProjectListViewModel::regroup() { Safe::Forget(regroupAsync()); }

Task<> ProjectListViewModel::regroupAsync() {
  const auto self = SharedFrom(this);
  const std::stop_token run = _grouping.Restart();
  _regroupSoon.Stop();
  _query.CurrentUser = currentUser();
  _query.Today = Clock::Current().Now().date();
  _query.Language = QLocale(Res::Get("Language"));
  const std::vector<Project> projects = _projects;
  std::vector<ProjectFacts> facts;
  facts.reserve(projects.size());
  for (const Project& project : projects) facts.push_back(project->Facts());

  const auto found =
      co_await RunInBackground([facts = std::move(facts), query = _query] { return GroupProjects(facts, query); });
  if (run.stop_requested()) co_return;

  std::vector<TileGroup> groups;
  for (const ProjectGroup& each : found) {
    groups.push_back({each.Heading, tileSize, {}});
    for (const size_t place : each.Projects) groups.back().Tiles.push_back(projects[place]);
  }
  SetEmptyText(groups.empty() ? whyEmpty() : QString());
  if (std::exchange(_startsOver, false))
    _groups.StartOver(std::move(groups));
  else
    _groups.SetGroups(std::move(groups));
}

QString ProjectListViewModel::whyEmpty() const {
  if (_query.SearchText) return Res::Format("StartPage.SearchProjects.NoResults", *_query.SearchText);
  if (_projects.empty()) return Res::Get("StartPage.NoProjects");
  return _unseen.empty() ? Res::Get("StartPage.NoProjectsOfAuthor") : QString();
}

}  // namespace Ivra::UI
