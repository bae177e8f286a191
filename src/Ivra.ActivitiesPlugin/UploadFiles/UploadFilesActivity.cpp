#include "Ivra.ActivitiesPlugin/UploadFiles/UploadFilesActivity.h"

#include <QMimeDatabase>

#include "Ivra.ActivitiesPlugin/Common/ShownName.h"
#include "Ivra.Core/Items/Item.h"
#include "Ivra.Core/Metadata/ItemDataKeys.h"
#include "Ivra.Framework/Core/Async/Safe.h"
#include "Ivra.Framework/Core/Ioc.h"
#include "Ivra.Framework/Core/Logger.h"
#include "Ivra.Framework/Core/Text/Format.h"
#include "Ivra.Framework/Core/Text/StringExtensions.h"
#include "Ivra.Framework/Services/IDialogService.h"
#include "Ivra.Framework/Services/Res.h"
#include "Ivra.Sdk/Activities/IActivitiesService.h"
#include "Ivra.Sdk/Services/ISessionService.h"

namespace Ivra::ActivitiesPlugin {
namespace {

constexpr Logger logger{"UploadFileActivity"};

}  // namespace

bool UploadFileActivityArgs::Allows(const QString& fileName) const {
  return std::ranges::any_of(
      AllowedExtensions, [&](const QString& extension) { return fileName.endsWith(extension, Qt::CaseInsensitive); });
}

UploadFilesActivity::UploadFilesActivity(const std::shared_ptr<Sdk::IActivitySession>& session, QString id)
    : ActivityBase(session, std::move(id)) {
  if (const auto settings = Resolve<Sdk::IActivitiesService>()->Settings()) {
    const auto extensions = settings->GetValue<QStringList>("uploadFiles.allowedExtensions");
    if (!extensions.isEmpty()) _args.AllowedExtensions = extensions;
    _args.MaxFileSize = settings->GetValue("uploadFiles.maxFileSize", _args.MaxFileSize);
  }
}

void UploadFilesActivity::Join(const std::shared_ptr<IProject>& project) {
  if (!project || project == _project.lock()) return;
  _project = project;
  const auto& items = project->ImportedItems();
  _following = items.CollectionChanged.Subscribe([this](const auto& change) {
    if (change.Action == Framework::CollectionAction::Reset) return;  // The project closes. It may be opened anew.
    for (const auto& item : change.OldItems) _files.RemoveAll([&](const File& file) { return file->Item == item; });
  });
  _files.Clear();
  for (const auto& item : items)
    if (const auto sender = item->Metadata().TryGetValue<Sdk::SerializedUser>(ItemDataKeys::Sender)) {
      LoadUsers({*sender});
      if (const auto user = AddOrRetrieveUser(sender->UserId)) add({}, user, item);
    }
  if (!_files.IsEmpty() && State() == Sdk::ActivityState::Created) SetState(Sdk::ActivityState::Stopped);
}

Json UploadFilesActivity::Data() const {
  QStringList types;
  for (const QString& extension : _args.AllowedExtensions)
    types << QMimeDatabase().mimeTypeForFile("f" + extension, QMimeDatabase::MatchExtension).name();
  JsonObject data = *ToJson(_args).AsObject();
  data.Set("allowedMimeTypes", ToJson(types));
  return data;
}

void UploadFilesActivity::MapEvents() {
  Session()->On<HubFile>("addFile", [this](const auto& file) { onFileAnnounced(file); });
}

void UploadFilesActivity::onFileAnnounced(const Sdk::HubMessage<HubFile>& message) {
  const HubFile& announced = message.Data;
  logger.Info("[UploadFile]SignalR upload started");
  const auto user = AddOrRetrieveUser(message.UserId);
  if (!user) return;
  const auto refuse = [&](const char* why) {
    logger.Warn(Format("The file {0} was refused: {1}", Framework::Truncate(announced.Name, 80), why));
    deleteRemoteFile(announced.FileId);
  };
  if (!_args.Allows(announced.Name)) return refuse("its kind is not allowed.");
  if (announced.Size.value_or(0) > _args.MaxFileSize) return refuse("it is too large.");

  const Sdk::DownloadGuard guard{_args.MaxFileSize, QUrl(Resolve<Sdk::IActivitiesService>()->NegotiateUri()).host()};
  const auto item = Resolve<ISessionService>()->ImportFileUrl(QUrl(announced.Uri, QUrl::StrictMode), announced.Name,
                                                              announced.Size, guard);
  if (!item) return refuse("nothing on the board shows it, or its address is none.");

  item->Metadata().SetValue(ItemDataKeys::Sender, Sdk::SerializedUser{user->Id(), user->Name()});
  item->Metadata().SetValue("subname", ShownNameOf(*user));
  add(announced.FileId, user, item);
}

void UploadFilesActivity::add(const QString& fileId, const std::shared_ptr<Sdk::IUser>& user,
                              const std::shared_ptr<Core::Item>& item) {
  const auto file = std::make_shared<UploadFile>();
  file->FileId = fileId;
  file->User = user;
  file->Item = item;
  _files.Add(file);
  Safe::Forget("fileUploadStarted", prepareAsync(file));
}

Task<> UploadFilesActivity::prepareAsync(File file) {
  const auto self = SharedFrom(this);
  const ItemProgressInfo progress{.Receiver = [weak = std::weak_ptr(file)](const QString&, std::optional<double> part) {
    const auto receiver = weak.lock();
    if (!receiver) return;
    receiver->Progress = part;
    receiver->Changed.Raise();
  }};
  co_await file->Item->EnsureLoadedAsync(progress);
  if (file->Item->State() == Core::ItemState::Error) {
    _files.Remove(file);
    const auto session = Session();
    const bool isClosed = !session || session->State() == Sdk::SessionState::None;
    if (!isClosed || file->FileId.isEmpty()) tellOfFailure(*file->Item);  // Else it was given up with the project.
  }
  deleteRemoteFile(file->FileId);
  co_await file->Item->EnsurePreparedAsync(progress);
  file->Changed.Raise();
}

/// Only of the first after each start: strangers must not be able to bury the board under messages.
void UploadFilesActivity::tellOfFailure(const Core::Item& item) {
  if (std::exchange(_hasToldOfFailure, true)) return;
  const QString title = Res::Format("UploadFilesActivity.NotReceived", Framework::Truncate(item.Name(), 80));
  Safe::Forget("fileUploadFailed", Resolve<IDialogService>()->ShowMessageAsync(item.ErrorDescription(), title));
}

void UploadFilesActivity::deleteRemoteFile(const QString& fileId) {
  const auto session = Session();
  if (!session || fileId.isEmpty()) return;
  Safe::Check([=] { return session->DeleteFileAsync(fileId); }, "ensureFileLoadedAsync")
      .OnException([fileId](const auto&) { logger.Warn("Failed to delete remote file " + fileId); })
      .RunAndForget();
}

}  // namespace Ivra::ActivitiesPlugin
