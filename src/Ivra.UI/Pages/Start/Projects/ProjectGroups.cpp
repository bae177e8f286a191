#include "Ivra.UI/Pages/Start/Projects/ProjectGroups.h"

#include <QRegularExpression>

#include "Ivra.Core.UI/Model/UserInfoHelper.h"
#include "Ivra.Framework/Core/Collections/Sequences.h"
#include "Ivra.Framework/Core/Text/Culture.h"
#include "Ivra.Framework/Core/Text/StringExtensions.h"
#include "Ivra.Framework/Services/Res.h"

namespace Ivra::UI {
namespace {

using Framework::CompareForUser;

bool shareAUser(const Sdk::UserInfos& authors, const Sdk::UserInfos& currentUser) {
  for (auto user = currentUser.begin(); user != currentUser.end(); ++user)
    if (authors.contains(user.key()) && Core::UI::UserInfoHelper::Equals(authors[user.key()], *user)) return true;
  return false;
}

bool isListed(const ProjectFacts& project, const ProjectQuery& query) {
  if (query.SearchText) return MatchesSearch(project, *query.SearchText);
  const bool needsAuthors = query.FilterAuthor != FilterAuthorEnum::All || query.SortBy >= SortByEnum::CreationAuthor;
  return (project.IsDescribed || !needsAuthors) && MatchesAuthor(project, query.FilterAuthor, query.CurrentUser);
}

qint64 compare(const ProjectFacts& a, const ProjectFacts& b, SortByEnum sortBy) {
  const auto byText = [&](const QString& first, const QString& second) -> qint64 {
    return first == second ? a.Modified.msecsTo(b.Modified) : CompareForUser(first, second);
  };
  switch (sortBy) {
    case SortByEnum::LastModificationDate:
      return a.Modified.msecsTo(b.Modified);
    case SortByEnum::CreationDate:
      return a.Created.msecsTo(b.Created);
    case SortByEnum::Universe:
      return byText(a.Universe, b.Universe);
    case SortByEnum::CreationAuthor:
      return byText(a.CreationAuthor, b.CreationAuthor);
    case SortByEnum::LastModificationAuthor:
      return byText(a.LastModificationAuthor, b.LastModificationAuthor);
    case SortByEnum::Name:
      break;
  }
  return byText(a.Name, b.Name);
}

QString headingOf(const ProjectFacts& project, const ProjectQuery& query) {
  if (query.SearchText) return Res::Format("StartPage.SearchProjects.Result", *query.SearchText);
  switch (query.SortBy) {
    case SortByEnum::LastModificationDate:
      return DateHeading(project.Modified.date(), query.Today, query.Language);
    case SortByEnum::CreationDate:
      return DateHeading(project.Created.date(), query.Today, query.Language);
    case SortByEnum::Universe:
      return project.Universe;
    case SortByEnum::CreationAuthor:
      return project.CreationAuthor;
    case SortByEnum::LastModificationAuthor:
      return project.LastModificationAuthor;
    case SortByEnum::Name:
      break;
  }
  return {};
}

}  // namespace

std::vector<ProjectGroup> GroupProjects(const std::vector<ProjectFacts>& projects, const ProjectQuery& query) {
  std::vector<size_t> listed;
  for (size_t i = 0; i < projects.size(); ++i)
    if (isListed(projects[i], query)) listed.push_back(i);
  const SortByEnum sortBy = query.SearchText ? SortByEnum::Name : query.SortBy;
  Framework::SafeSort(listed, [&](size_t a, size_t b) { return compare(projects[a], projects[b], sortBy); });

  std::vector<ProjectGroup> groups;
  for (const size_t place : listed) {
    const QString heading = headingOf(projects[place], query);
    if (groups.empty() || groups.back().Heading != heading) groups.push_back({heading, {}});
    groups.back().Projects.push_back(place);
  }
  return groups;
}

bool MatchesAuthor(const ProjectFacts& project, FilterAuthorEnum filter, const Sdk::UserInfos& currentUser) {
  if (filter == FilterAuthorEnum::All) return true;
  const bool isMine = shareAUser(project.CreatedBy, currentUser) || shareAUser(project.LastModifiedBy, currentUser);
  return filter == FilterAuthorEnum::Me ? isMine : !isMine || project.CreatedBy.isEmpty();
}

bool MatchesSearch(const ProjectFacts& project, const QString& text) {
  static const QRegularExpression joint(R"([^\p{L}\p{N}](?=\p{L}))");
  const QString typed = Framework::ToSearchable(text), name = ' ' + Framework::ToSearchable(project.Name);
  const QString words = name + QString(name).replace(joint, " ");  // "Schmid-Huber" is also two, but a date only one.
  const auto beginsAWord = [&](const QString& word) { return words.contains(' ' + word); };
  return !typed.isEmpty() && (name.contains(typed) || std::ranges::all_of(typed.split(' '), beginsAWord));
}

QString DateHeading(QDate day, QDate today, const QLocale& language) {
  if (day == today) return Res::Get("Start.ProjectInfoViewModel.Today");
  if (day == today.addDays(-1)) return Res::Get("Start.ProjectInfoViewModel.Yesterday");
  const char* format = day > today.addDays(-7)      ? "dddd"
                       : day.year() == today.year() ? "MMMM"
                       : day > today.addMonths(-12) ? "MMMM yyyy"
                                                    : "yyyy";
  return Framework::CapitalizeFirstLetter(language.toString(day, format));
}

}  // namespace Ivra::UI
