#pragma once
#include <QFileInfo>

#include "Ivra.Platform/Storage/FilePath.h"
#include "Ivra.UI/Activation/AppActivation.h"

namespace Ivra::UI {

/// Files to open: a package as its project; any others on the open board, or else on that of a new project.
class FileActivation final : public IAppActivation {
 public:
  /// At least one.
  explicit FileActivation(std::vector<FilePath> files) : _files(std::move(files)) {}

  Task<> HandleAsync(AppActivationUIContext context) override;
  QString UIString() const override { return QFileInfo(_files.front().ToString()).fileName(); }

 private:
  std::vector<FilePath> _files;
};

}  // namespace Ivra::UI
