#pragma once
#include "Ivra.Framework/Core/Async/Task.h"
#include "Ivra.Platform/Storage/FilePath.h"

namespace Ivra::Framework {
class IIvraFile;
}

namespace Ivra::Sdk {

struct SlideshowData;
struct SlideshowIOPluginInfo;

/// Of the pages that wait to be drawn the highest goes first, and among equals the oldest. It may rise meanwhile.
using Urgency = std::shared_ptr<const quint64>;

/// One document on its way to becoming slides. Calls may overlap, and come in any order.
/// A failure's message is for the user: it says what is wrong with the document, or what is missing here.
class IImportSlideshowContext {
 public:
  virtual ~IImportSlideshowContext() = default;

  /// All its pages, or a failure.
  virtual Task<SlideshowData> ReadAsync() = 0;
  virtual Task<QByteArray> RenderSlideAsJpgAsync(int index, std::optional<int> dpi, Urgency urgency) = 0;
  /// Every page has its picture: what was kept for drawing them may go.
  virtual Task<> OnFullyPreparedAsync() = 0;
};

/// Reads PDF and PowerPoint files. A plug-in registers it in `Ioc`.
class ISlideshowFileImporter {
 public:
  virtual ~ISlideshowFileImporter() = default;

  /// Once, at its registration.
  virtual void Initialize(SlideshowIOPluginInfo&) {}
  /// Touches nothing yet. The folder is the document's own for as long as that stays the same; it may not exist.
  virtual std::shared_ptr<IImportSlideshowContext> Open(std::shared_ptr<Framework::IIvraFile> document,
                                                        FilePath workFolder) = 0;
};

}  // namespace Ivra::Sdk
