#include "Ivra.SlideshowPlugin/UniverseSelector/UniverseSelectorViewModel.h"

#include "Ivra.Core/Resources/Resource.h"
#include "Ivra.Core/Universes/UniverseSelector.h"
#include "Ivra.Framework/Core/Ioc.h"
#include "Ivra.Sdk/Universes/ISourceViewModel.h"

namespace Ivra::SlideshowPlugin {

Task<> SlideshowUniverseSelectorExtension::PrepareAsync() {
  const auto self = shared_from_this();
  _imported = co_await Resolve<SlideshowService>()->ImportSlideshowFileAsync(_document->File());
  if (FirstSlide()) co_await FirstSlide()->Image->HurryAsync();
}

const Slides::Slide* SlideshowUniverseSelectorExtension::FirstSlide() const {
  return _imported && !_imported->empty() ? &_imported->front() : nullptr;
}

void UniverseSelectorViewModel::Initialize(const std::shared_ptr<UniverseSelector>& selector) {
  _selector = selector;
  const auto* const first = static_cast<SlideshowUniverseSelectorExtension&>(*selector->Extension()).FirstSlide();
  if (first) _slide = MakeShared<Slides::SlideViewModel>(*first, WeakFrom(this));
  SetCurrentSlide(_slide.get());
}

// Only hotspots that link have a link: jumps do nothing here.
void UniverseSelectorViewModel::PoiAction(const Slides::PoiBase& poi, ItemInstanceShowSource) {
  const QStringList names = SplitPath(QUrl::fromPercentEncoding(poi.ExternalLink.toUtf8()));
  if (names.isEmpty()) return;
  if (const auto universe = _selector->GetSourceUniverseActionViewModel(names.last())) universe->Open();
}

}  // namespace Ivra::SlideshowPlugin
