#pragma once
#include <QDateTime>

#include "Ivra.Framework/Core/Async/Task.h"
#include "Ivra.Framework/Core/Json/JsonConvert.h"

namespace Ivra::Sdk {

/// A file that the audience service keeps, or what became of the attempt to give it one.
class IVennicRemoteFile {
 public:
  virtual ~IVennicRemoteFile() = default;

  virtual const QString& FileId() const = 0;
  /// Empty where all went well.
  virtual const QString& ErrorMessage() const = 0;
  bool Success() const { return ErrorMessage().isEmpty(); }

  /// The address from which anybody can download it for a while: keep it out of logs. One that has expired is renewed
  /// first; where the service refuses that, this is the old one.
  virtual Task<QString> GetUriAsync() = 0;
};

/// How an activity's stored data names such a file.
struct SerializedVennicRemoteFile {
  QString FileId;
  /// Empty unless it still served when this was written.
  QString Uri;
  std::optional<QDateTime> ExpirationDate;

  bool operator==(const SerializedVennicRemoteFile&) const = default;

  static void Fields(auto& field, auto& self) {
    field("FileId", self.FileId);
    field("Uri", self.Uri);
    field("ExpirationDate", self.ExpirationDate);
  }
};

}  // namespace Ivra::Sdk
