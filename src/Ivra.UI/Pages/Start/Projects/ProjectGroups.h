#pragma once
#include <QDateTime>
#include <QLocale>
#include <optional>

#include "Ivra.Sdk/Project/IDataProvider.h"

// Which saved projects are listed, in which order and under which headings. Plain values, for the pool.
namespace Ivra::UI {

enum class SortByEnum { LastModificationDate, CreationDate, Universe, Name, CreationAuthor, LastModificationAuthor };
enum class FilterAuthorEnum { All, Me, Others };

struct ProjectFacts {
  QString Name;
  QString Universe;
  QDateTime Created;
  QDateTime Modified;
  /// Its package has been looked into. The rest is known only then.
  bool IsDescribed = false;
  QString CreationAuthor;
  QString LastModificationAuthor;
  Sdk::UserInfos CreatedBy;
  Sdk::UserInfos LastModifiedBy;
};

struct ProjectQuery {
  SortByEnum SortBy = SortByEnum::LastModificationDate;
  FilterAuthorEnum FilterAuthor = FilterAuthorEnum::All;
  /// Takes the place of order and filter.
  std::optional<QString> SearchText;
  Sdk::UserInfos CurrentUser;
  QDate Today;
  QLocale Language;
};

struct ProjectGroup {
  QString Heading;
  /// Places in the list that was given.
  std::vector<size_t> Projects;
};

/// Where authors matter, a project is left out until it is described.
std::vector<ProjectGroup> GroupProjects(const std::vector<ProjectFacts>& projects, const ProjectQuery& query);

bool MatchesAuthor(const ProjectFacts& project, FilterAuthorEnum filter, const Sdk::UserInfos& currentUser);
bool MatchesSearch(const ProjectFacts& project, const QString& text);
/// "Today", "Monday", "March", "November 2023" or "2022": the longer ago, the coarser.
QString DateHeading(QDate day, QDate today, const QLocale& language);

}  // namespace Ivra::UI
