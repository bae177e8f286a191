#pragma once
#include "Ivra.Framework/Storage/IIvraFile.h"

namespace Ivra::Core {

/// An outline into which a picture is painted, read from a ".kvxaml" file. Nothing here fails: what is wrong is
/// logged, and a mask that cannot be read is a black square, which leaves the picture whole.
class FileMaskInfo {
 public:
  static Task<std::shared_ptr<const FileMaskInfo>> CreateFromAsync(std::shared_ptr<IIvraFile> file);

  explicit FileMaskInfo(QString markup);

  /// What a `MaskedImage` takes as its mask.
  const QString& GetXaml() const { return _markup; }

 private:
  QString _markup;
};

}  // namespace Ivra::Core
