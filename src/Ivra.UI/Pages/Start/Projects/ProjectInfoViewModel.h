#pragma once
#include "Ivra.Framework/Core/Async/AsyncLazy.h"
#include "Ivra.Framework/Core/Colors/Theme.h"
#include "Ivra.Framework/Imaging/PictureSource.h"
#include "Ivra.UI/Pages/Common/ProjectDetailsViewModel.h"
#include "Ivra.UI/Pages/Start/Projects/ProjectGroups.h"

namespace Ivra::UI {

class ProjectListViewModel;

/// The tile of a saved project. It goes by its file's name until its package has been looked into.
class ProjectInfoViewModel final : public Ivra::UI::ProjectDetailsViewModel {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("The list of projects makes it.")
  IVRA_COMPUTED_PROPERTY(QString, LastWriteText, lastWriteText)
  IVRA_COMPUTED_PROPERTY(Ivra::Framework::PictureSource, Thumbnail, thumbnail)
  IVRA_COMPUTED_PROPERTY(Ivra::Framework::Theme, TileTheme, tileTheme)
  IVRA_COMPUTED_PROPERTY(bool, LoadingThumbnail, loadingThumbnail)
  IVRA_COMPUTED_PROPERTY(bool, IsUnreadable, isUnreadable)
  IVRA_COMMAND(EnterSessionCommand, enterSessionCommand)

 public:
  ProjectInfoViewModel(std::weak_ptr<ProjectListViewModel> list, std::shared_ptr<IProjectFileInfo> file,
                       const Theme& sourceTheme);

  const ProjectFacts& Facts() const { return _facts; }
  /// Never fails.
  Task<> EnsureDescribedAsync() { return _description.GetAsync(); }
  /// A view shows it: it is described before the others.
  Q_INVOKABLE void OnShown();

  Q_INVOKABLE QVariantList MenuEntries();
  RelayCommand* ShowInfoCommand();
  RelayCommand* RenameProjectCommand();
  RelayCommand* ShareCommand();
  RelayCommand* DeleteCommand();

 private:
  bool canRename() const;
  bool canShare() const;
  bool canDelete() const;
  Task<> loadProjectAsync();
  void adopt(const ProjectInfo& project);
  Task<std::optional<ProjectInfo>> readOrExplainAsync();
  Task<> enterAsync();
  Task<> renameAsync();
  Task<> shareAsync();
  Task<> deleteAsync();
  void logUIAction(const QString& action) const;

  const std::weak_ptr<ProjectListViewModel> _list;
  const Theme _sourceTheme;
  ProjectFacts _facts;
  AsyncLazy<void> _description{[this] { return loadProjectAsync(); }};
};

}  // namespace Ivra::UI
