#pragma once
#include <deque>

#include "Ivra.Framework/Core/Async/LatestRun.h"
#include "Ivra.Framework/Core/Clock.h"
#include "Ivra.Framework/Core/Colors/Theme.h"
#include "Ivra.Framework/UI/ViewModels/ViewModelBase.h"
#include "Ivra.Sdk/Universes/IProjectFileInfo.h"
#include "Ivra.UI/Pages/Start/Controls/TileRows.h"
#include "Ivra.UI/Pages/Start/Projects/ProjectGroups.h"

namespace Ivra::UI {

class ProjectInfoViewModel;

/// The saved projects of one source: grouped, filtered or searched.
class ProjectListViewModel : public Ivra::Framework::UI::ViewModelBase {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("Its source makes it.")
  Q_PROPERTY(Ivra::UI::TileRows* projectGroups READ ProjectGroups CONSTANT)
  /// The search box is open. The list changes only when a search is submitted.
  IVRA_READONLY_PROPERTY(bool, IsSearching, isSearching, false)
  /// Why no project is listed; empty while any is, or may yet be.
  IVRA_READONLY_PROPERTY(QString, EmptyText, emptyText)

 public:
  using Project = std::shared_ptr<ProjectInfoViewModel>;

  /// `visit` stops when the page is left.
  explicit ProjectListViewModel(std::stop_token visit) : _visit(std::move(visit)) {}

  /// Ends when they are listed. Their descriptions follow.
  Task<> ShowAsync(std::vector<std::shared_ptr<IProjectFileInfo>> files, Theme theme, std::stop_token run);
  void Clear();
  bool IsEmpty() const { return _projects.empty(); }
  void OnUniverseRemoved(const QString& uid);
  TileRows* ProjectGroups() { return &_groups; }

  void SetOrder(SortByEnum sortBy, FilterAuthorEnum filterAuthor);

  Q_INVOKABLE void ToggleSearch();
  void ResetSearch();
  /// The names to suggest, each once.
  Q_INVOKABLE QStringList SearchProjects(const QString& text) const;
  Q_INVOKABLE void SubmitSearch(const QString& text);
  Q_INVOKABLE void OnNoResultChosen() const { ClassLogger().UIAction("StartPage.Project.Search.NoResults"); }

  // For its tiles.
  const std::stop_token& Visit() const { return _visit; }
  /// Under a heading that names its day, a tile need only tell the hour.
  bool HeadingsTellLastWrite() const { return !_query.SearchText && _query.SortBy == SortByEnum::LastModificationDate; }
  /// Its namesakes of other universes may lie beside it: those of a copied universe look just like it.
  bool TellsUniverseOf(const ProjectFacts& project) const;
  void DescribeNext(const Project& project);
  void OnProjectRenamed() { regroup(); }
  void OnProjectRemoved(const Project& project);
  /// Somebody else has changed what is listed.
  Event<> Outdated;

 private:
  void regroup();
  Task<> regroupAsync();
  QString whyEmpty() const;
  Task<> describeAsync(std::stop_token run);

  const std::stop_token _visit;
  std::vector<Project> _projects;
  std::deque<Project> _seen, _unseen;  // Waiting for their descriptions, in this order.
  ProjectQuery _query;
  bool _startsOver = false;
  TileRows _groups;
  LatestRun _grouping;
  Timer _regroupSoon;
};

}  // namespace Ivra::UI
