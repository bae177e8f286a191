#include "Ivra.Core/Images/FileMaskInfo.h"

#include "Ivra.Framework/Core/Logger.h"
#include "Ivra.Framework/Imaging/ShapeReader.h"

namespace Ivra::Core {
namespace {

constexpr Logger logger{"FileMaskInfo"};

}  // namespace

FileMaskInfo::FileMaskInfo(QString markup) : _markup(std::move(markup)) {
  if (Framework::ReadShape(_markup)) return;
  logger.Warn("failed to load shape");
  _markup = R"(<Rectangle Width="10" Height="10" Fill="Black"/>)";
}

Task<std::shared_ptr<const FileMaskInfo>> FileMaskInfo::CreateFromAsync(std::shared_ptr<IIvraFile> file) {
  QString markup;
  try {
    if (file->FileType().endsWith("kvxaml"))
      markup = co_await file->ReadTextAsync();
    else
      logger.Warn("Unknown mask file type: " + file->FileType());
  } catch (const Exception&) {
    logger.Warn("Failed to init mask", std::current_exception());
  }
  co_return co_await RunInBackground([markup] { return std::make_shared<const FileMaskInfo>(markup); });
}

}  // namespace Ivra::Core
