#pragma once
#include "Ivra.Framework/Storage/IIvraFile.h"

namespace Ivra::Core {

/// An outline into which a picture is painted, read from a ".kvxaml" file.
class FileMaskInfo {
 public:
  /// Never fails: a file that is no mask is logged, and gives one without markup.
  static Task<std::shared_ptr<const FileMaskInfo>> CreateFromAsync(std::shared_ptr<IIvraFile> file);

  explicit FileMaskInfo(std::optional<QString> markup) : _markup(std::move(markup)) {}

  const std::optional<QString>& GetXaml() const { return _markup; }

 private:
  std::optional<QString> _markup;
};

}  // namespace Ivra::Core
