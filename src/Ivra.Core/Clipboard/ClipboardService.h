#pragma once
#include <QUrl>

#include "Ivra.Framework/Core/Async/LatestRun.h"
#include "Ivra.Framework/Core/Event.h"
#include "Ivra.Framework/Storage/IIvraFile.h"
#include "Ivra.Platform/Clipboard.h"

namespace Ivra::Core {

/// Where the first picture in a part of a web page comes from; else empty.
QUrl AddressOfPictureIn(const QString& html);

/// Tells whether the clipboard holds a picture, and turns that into a file.
class ClipboardService {
 public:
  explicit ClipboardService(std::shared_ptr<Platform::Clipboard> clipboard = std::make_shared<Platform::Clipboard>());

  /// As last seen while the program was in front. Asking does not touch the clipboard.
  bool CanPasteAsImage() const { return _canPasteAsImage; }
  Event<> CanPasteAsImageChanged;

  /// A copied picture file itself, or else a new file in the temporary folder: JPEG, PNG or WebP.
  /// Null where there is no picture; fails where there is one that cannot be read or written.
  Task<std::shared_ptr<IIvraFile>> GetContentAsTempImageFileAsync() const;

 private:
  void updateClipboardState();
  Task<> checkClipboardContentAsync(std::stop_token run);

  std::shared_ptr<Platform::Clipboard> _clipboard;
  bool _canPasteAsImage = false;
  LatestRun _check;
  QObject _listener;
};

}  // namespace Ivra::Core

namespace Ivra {
using Core::ClipboardService;
}
