#pragma once
#include <gmock/gmock.h>
#include <filesystem>

#include "Ivra.UI.SideloadedApp/Plugins.h"
#include "Support/App/PresentedProject.h"

namespace Ivra::Testing {

/// The whole program, on a universe that is a copy of the Showroom.
class ShowroomProject : public testing::Test {
 protected:
  /// Ends the running program without a word, as a kill does.
  void Start() {
    App.reset();
    App.emplace(AppOptions{.Plugins = UI::ProgramPlugins(), .Size = {1920, 1080}});
  }
  void CopyShowroom() {
    const FilePath samples = FilePath(QCoreApplication::applicationDirPath()).Parent().Parent() / "samples/Showroom";
    std::filesystem::copy(samples.ToString().toStdString(), App->Project.Folder().ToString().toStdString(),
                          std::filesystem::copy_options::recursive | std::filesystem::copy_options::overwrite_existing);
    // LibreOffice may draw it for longer than a test takes, and the next one would find its complaint in the log.
    QFile::remove((App->Project.Folder() / "02 - Journeys deck.pptx").ToString());
  }
  void Tap(const QString& name) {
    App->Find(name);
    Settle();
    App->Tap(name);
    Settle();
  }

  std::optional<PresentedProject> App;
};

}  // namespace Ivra::Testing
