#pragma once
#include "Ivra.UI/Services/Import/Internal/ImportSourceBase.h"

namespace Ivra::UI {

/// Files from the desktop's picker.
class StoreItemSource final : public ImportSourceBase<> {
 public:
  StoreItemSource() : ImportSourceBase({"StoreItem", u'\uE8E5', "ImportSources.StoreItem"}) {}
  bool IsAvailable() const override;
  Task<> ImportAsync(std::shared_ptr<Sdk::ISessionService>) override;
};

class ClipboardSource final : public ImportSourceBase<> {
 public:
  ClipboardSource() : ImportSourceBase({"Clipboard", u'\uE77F', "ImportSources.Clipboard"}) {}
  Task<> ImportAsync(std::shared_ptr<Sdk::ISessionService>) override;
};

/// A picture of a screen or of a window.
class ApplicationCaptureSource final : public ImportSourceBase<> {
 public:
  ApplicationCaptureSource()
      : ImportSourceBase({"ApplicationCapture", u'\uE770', "ImportSources.ApplicationCapture"}) {}
  Task<> ImportAsync(std::shared_ptr<Sdk::ISessionService>) override;
};

/// A camera's photo or film.
class WebcamCaptureSource final : public ImportSourceBase<> {
 public:
  WebcamCaptureSource() : ImportSourceBase({"WebcamCapture", u'\uE960', "ImportSources.WebcamCapture"}) {}
  Task<> ImportAsync(std::shared_ptr<Sdk::ISessionService>) override;
};

}  // namespace Ivra::UI
