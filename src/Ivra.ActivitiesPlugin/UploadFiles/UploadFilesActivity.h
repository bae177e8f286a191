#pragma once
#include "Ivra.Sdk/Activities/IActivitySession.h"
#include "Ivra.Sdk/Items/ItemProgressInfo.h"
#include "Ivra.Sdk/Project/IProject.h"

namespace Ivra::Core {
class Item;
}

namespace Ivra::ActivitiesPlugin {

/// From a phone, once the audience service has the file.
struct HubFile {
  QString Uri;
  QString Name;
  QString FileId;
  std::optional<qint64> Size;

  static void Fields(auto& field, auto& self) {
    field("uri", self.Uri);
    field("name", self.Name);
    field("fileId", self.FileId);
    field("size", self.Size);
  }
};

/// For the phones: what they may send.
struct UploadFileActivityArgs {
  QStringList AllowedExtensions{".jpg", ".jpeg", ".png", ".webp", ".pdf", ".pptx", ".mp4"};
  qint64 MaxFileSize = 200 << 20;

  bool Allows(const QString& fileName) const;

  static void Fields(auto& field, auto& self) {
    field("allowedExtensions", self.AllowedExtensions);
    field("maxFileSize", self.MaxFileSize);
  }
};

/// One file that somebody has sent.
struct UploadFile {
  QString FileId;
  std::shared_ptr<Sdk::IUser> User;
  /// The project's own, which downloads the file when it is loaded.
  std::shared_ptr<Core::Item> Item;
  /// From 0 to 1, where it is known.
  std::optional<double> Progress;
  Event<> Changed;
};

/// The audience sends files, which become items of the project. One activity serves all boards.
class UploadFilesActivity final : public Sdk::ActivityBase {
 public:
  using File = std::shared_ptr<UploadFile>;

  UploadFilesActivity(const std::shared_ptr<Sdk::IActivitySession>& session, QString id);

  QString Name() const override { return "UploadFile"; }
  bool IsSingleton() const override { return true; }

  /// The files become items of this project, which may have some already.
  void Join(const std::shared_ptr<IProject>& project);

  /// In the order of their coming. A file that fails leaves the list, and so does one that is removed from the project.
  const ObservableCollection<File>& Files() const { return _files; }

  void MapEvents() override;

 protected:
  Json Data() const override;
  void OnActivityStarted() override { _hasToldOfFailure = false; }

 private:
  void onFileAnnounced(const Sdk::HubMessage<HubFile>& file);
  void add(const QString& fileId, const std::shared_ptr<Sdk::IUser>& user, const std::shared_ptr<Core::Item>& item);
  Task<> prepareAsync(File file);
  void tellOfFailure(const Core::Item& item);
  void deleteRemoteFile(const QString& fileId);

  UploadFileActivityArgs _args;
  ObservableCollection<File> _files;
  bool _hasToldOfFailure = false;
  std::weak_ptr<IProject> _project;
  Subscription _following;
};

}  // namespace Ivra::ActivitiesPlugin
