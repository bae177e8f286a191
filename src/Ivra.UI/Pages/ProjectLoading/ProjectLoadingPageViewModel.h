#pragma once
#include <stop_token>

#include "Ivra.Framework/Services/UIProgressInfo.h"
#include "Ivra.Framework/Storage/IIvraFile.h"
#include "Ivra.Framework/UI/ViewModels/PageViewModelBase.h"

namespace Ivra::UI {

struct ProjectLoadingArgs {
  /// Are on the board when it shows.
  std::vector<std::shared_ptr<IIvraFile>> FilesToImport = {};
  /// Whoever may have changed the universe reads what is wrong there.
  bool IsForAuthor = false;
};

/// Every opening passes here: it prepares the current project and goes on to its page. After a failure, or when the
/// user cancels, it closes the project and goes back to the start page.
class ProjectLoadingPageViewModel : public Ivra::Framework::UI::PageViewModelBase {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("Navigation makes it.")
  IVRA_READONLY_PROPERTY(QString, Action, action)
  IVRA_READONLY_PROPERTY(QString, Details, details)
  /// From 0 to 1, or -1 while the end is not known.
  IVRA_READONLY_PROPERTY(double, ProgressValue, progressValue, -1)
  IVRA_READONLY_PROPERTY(bool, CanCancel, canCancel, true)
  IVRA_COMMAND(CancelCommand, cancelCommand)

 public:
  static constexpr auto View = "qrc:/Ivra/UI/Pages/ProjectLoading/ProjectLoadingPage.qml";

  explicit ProjectLoadingPageViewModel(ProjectLoadingArgs args = {}) : _args(std::move(args)) {}

  bool IsTransient() const override { return true; }
  void OnNavigatedTo() override;
  void OnBackRequested() override { cancel(); }
  /// The project is closed first, so that recovered work is offered again. A second request does not wait for that.
  bool OnCloseRequested() override;

 private:
  Task<> initializeAsync();
  Task<> prepareAsync();
  void onProgress(const UIProgressInfo& report);
  void cancel();

  ProjectLoadingArgs _args;
  std::stop_source _cancellation;
  bool _closesWindow = false;
};

}  // namespace Ivra::UI
