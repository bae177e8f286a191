#pragma once
#include "Ivra.Sdk/Items/UniverseSelectorExtensionInfo.h"
#include "Ivra.Slides/Hotspots/SlideViewModel.h"
#include "Ivra.SlideshowPlugin/Cache/SlideshowService.h"

namespace Ivra::SlideshowPlugin {

class SlideshowUniverseSelectorExtension final
    : public Sdk::IUniverseSelectorExtension,
      public std::enable_shared_from_this<SlideshowUniverseSelectorExtension> {
 public:
  void Setup(const std::shared_ptr<Core::Resource>& document) override { _document = document; }
  Task<> PrepareAsync() override;

  /// The only one that is shown; null where there is none.
  const Slides::Slide* FirstSlide() const;

 private:
  std::shared_ptr<Core::Resource> _document;
  SlideshowService::Imported _imported;
};

/// The first page of a document on the start page, whose links lead into universes.
class UniverseSelectorViewModel : public Ivra::Framework::UI::ViewModelBase,
                                  public Sdk::IUniverseSelectorView,
                                  public Slides::ISlideshowViewModel {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("The start page makes it.")
  /// Null for a document without pages.
  IVRA_READONLY_PROPERTY(Ivra::Slides::SlideViewModel*, CurrentSlide, currentSlide, nullptr)

 public:
  /// The selector has been initialised by now.
  void Initialize(const std::shared_ptr<Core::UniverseSelector>& selector) override;
  void PoiAction(const Slides::PoiBase& poi, ItemInstanceShowSource from) override;

 private:
  std::shared_ptr<Core::UniverseSelector> _selector;
  std::shared_ptr<Slides::SlideViewModel> _slide;
};

}  // namespace Ivra::SlideshowPlugin
