#pragma once
#include "Ivra.Sdk/Activities/IActivitySession.h"

namespace Ivra::Core::Activities {

/// What the hub answers about a file.
struct FileAnswer {
  QString ErrorMessage;
  QString FileId;
  /// Secret: whoever has it can read or write the file.
  QString Uri;
  std::optional<QDateTime> ExpirationDate;

  static void Fields(auto& field, auto& self) {
    field("errorMessage", self.ErrorMessage);
    field("fileId", self.FileId);
    field("uri", self.Uri);
    field("expirationDate", self.ExpirationDate);
  }
};

class FileResult final : public Sdk::IVennicRemoteFile, public std::enable_shared_from_this<FileResult> {
 public:
  /// The session renews the address.
  FileResult(FileAnswer answer, std::weak_ptr<Sdk::IActivitySession> session)
      : _answer(std::move(answer)), _session(std::move(session)) {}

  const QString& FileId() const override { return _answer.FileId; }
  const QString& ErrorMessage() const override { return _answer.ErrorMessage; }
  Task<QString> GetUriAsync() override;

  const FileAnswer& Answer() const { return _answer; }
  bool HasExpired() const;

 private:
  FileAnswer _answer;
  const std::weak_ptr<Sdk::IActivitySession> _session;
};

}  // namespace Ivra::Core::Activities
