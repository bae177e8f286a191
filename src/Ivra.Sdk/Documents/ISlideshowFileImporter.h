#pragma once
#include <QImage>

#include "Ivra.Framework/Core/Async/Task.h"
#include "Ivra.Platform/Storage/FilePath.h"

namespace Ivra::Framework {
class IIvraFile;
}

namespace Ivra::Sdk {

struct SlideshowData;
struct SlideshowIOPluginInfo;

/// How soon a page is needed. Of the pages that wait to be drawn the most urgent goes first, and among equals the one
/// that has waited longest. The number may rise while its page waits.
using Urgency = std::shared_ptr<const quint64>;

/// One document on its way to becoming slides. Calls may overlap, and come in any order. What it has copied to read
/// the document goes with it, and so does a failure that all pages share.
/// A failure's message is for the user: it says what is wrong with the document, or what is missing here.
class IImportSlideshowContext {
 public:
  virtual ~IImportSlideshowContext() = default;

  /// Ends when the document can be read without a long wait for its share or its line.
  virtual Task<> FetchAsync() = 0;
  /// What lies on each of the document's pages. Fails if not all of them can be read.
  virtual Task<SlideshowData> ReadAsync() = 0;
  virtual Task<QByteArray> RenderSlideAsJpgAsync(int index, std::optional<int> dpi, Urgency urgency) = 0;
  /// The same page sooner, with only so many pixels on its longer side, for somebody who waits to see it.
  virtual Task<QImage> SketchSlideAsync(int index, int longerSide, Urgency urgency) = 0;
  /// Called once every page has its picture: what was kept for drawing them may go.
  virtual Task<> OnFullyPreparedAsync() = 0;
};

/// Reads PDF and PowerPoint files. A plug-in registers it in `Ioc`.
class ISlideshowFileImporter {
 public:
  virtual ~ISlideshowFileImporter() = default;

  /// Called once, when the importer is registered.
  virtual void Initialize(SlideshowIOPluginInfo&) {}
  /// Begins with a document, without reading it yet. `workFolder` is kept for this document until its content changes,
  /// and may not exist yet. `urgency` is that of the page which needs it first.
  virtual std::shared_ptr<IImportSlideshowContext> Open(std::shared_ptr<Framework::IIvraFile> document,
                                                        FilePath workFolder, Urgency urgency) = 0;
};

}  // namespace Ivra::Sdk
