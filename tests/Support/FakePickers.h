#pragma once
#include "Ivra.Framework/Core/ServiceList.h"
#include "Ivra.Sdk/Services/IPickerService.h"

namespace Ivra::Testing {

/// A user who picks `Answer` in every file dialog, and leaves them while that is empty.
struct FakePickers final : IPickerService {
  /// Before the application starts.
  static std::shared_ptr<FakePickers> Install() {
    Framework::ServiceList::Add<FakePickers>();
    Framework::ServiceList::Alias<IPickerService, FakePickers>();
    return Resolve<FakePickers>();
  }

  std::vector<FilePath> Answer;
  /// Happens while the user picks a place.
  std::function<void()> Meanwhile;
  /// Each as "files .png .jpg", "folder" or "save Sunset.jpg".
  QStringList Asked;

  Task<std::vector<FilePath>> PickFilesAsync(QStringList extensions, bool) override {
    Asked << "files " + extensions.join(' ');
    return TaskFromResult(Answer);
  }
  Task<std::optional<FilePath>> PickSingleFolderAsync(QString) override { return pickOne("folder"); }
  Task<std::optional<FilePath>> PickSaveFileAsync(QString name) override { return pickOne("save " + name); }

 private:
  Task<std::optional<FilePath>> pickOne(const QString& question) {
    Asked << question;
    if (Meanwhile) Meanwhile();
    return TaskFromResult(Answer.empty() ? std::nullopt : std::optional(Answer.front()));
  }
};

}  // namespace Ivra::Testing
