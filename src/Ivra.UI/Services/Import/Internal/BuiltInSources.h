/*
 * Declares the four built-in import sources. Each hands its id, icon and name key to
 * ImportSourceBase, which answers what a menu shows, and implements ImportAsync for what happens
 * when it is chosen. ImportService lists the first two directly and puts the two captures into the
 * capture sub-menu.
 */
#pragma once
#include "Ivra.Framework/Core/Text/Glyphs.h"
#include "Ivra.UI/Services/Import/Internal/ImportSourceBase.h"

namespace Ivra::UI {

/// Files from the desktop's picker.
class StoreItemSource final : public ImportSourceBase<> {
 public:
  StoreItemSource() : ImportSourceBase({"StoreItem", Glyphs::ImportFile, "ImportSources.StoreItem"}) {}
  bool IsAvailable() const override;
  Task<> ImportAsync(std::shared_ptr<Sdk::ISessionService>) override;
};

// Does not look at the clipboard itself; whatever it holds is left to AppService.
class ClipboardSource final : public ImportSourceBase<> {
 public:
  ClipboardSource() : ImportSourceBase({"Clipboard", Glyphs::Paste, "ImportSources.Clipboard"}) {}
  Task<> ImportAsync(std::shared_ptr<Sdk::ISessionService>) override;
};

/// A picture of a screen or of a window.
class ApplicationCaptureSource final : public ImportSourceBase<> {
 public:
  ApplicationCaptureSource()
      : ImportSourceBase({"ApplicationCapture", Glyphs::CaptureApplication, "ImportSources.ApplicationCapture"}) {}
  Task<> ImportAsync(std::shared_ptr<Sdk::ISessionService>) override;
};

/// A camera's photo or film.
class WebcamCaptureSource final : public ImportSourceBase<> {
 public:
  WebcamCaptureSource() : ImportSourceBase({"WebcamCapture", Glyphs::BuiltInCamera, "ImportSources.WebcamCapture"}) {}
  Task<> ImportAsync(std::shared_ptr<Sdk::ISessionService>) override;
};

}  // namespace Ivra::UI
