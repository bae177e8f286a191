#include "Ivra.Slides/Hotspots/SlideViewModel.h"

#include "Ivra.Framework/Core/Async/Safe.h"

namespace Ivra::Slides {

SlideViewModel::SlideViewModel(Slide slide, const PoiViewModel::Owner& owner,
                               const std::shared_ptr<TextBoxValues>& texts)
    : _slide(std::move(slide)) {
  for (const Poi& poi : _slide.Pois) _pois.Add(MakeShared<PoiViewModel>(poi, owner));
  for (const PolygonalPoi& poi : _slide.PolygonalPois) _polygonalPois.Add(MakeShared<PoiViewModel>(poi, owner));
  if (!texts) return;
  for (const InteractiveTextBox& box : _slide.TextBoxes) {
    if (HasValueKey(box))
      _reportTextblocks.Add(MakeShared<ReportTextblockViewModel>(box, texts));
    else
      _textBoxes.Add(MakeShared<InteractiveTextBoxViewModel>(box, texts));
  }
}

QString SlideViewModel::PageLabel() const {
  return _slide.Label.isEmpty() ? QString::number(_slide.Index + 1) : _slide.Label;
}
QSizeF SlideViewModel::Size() const { return _slide.Size(); }
PictureSource SlideViewModel::Picture() const { return _slide.Image->Source(); }
bool SlideViewModel::CacheError() const { return _slide.Image->State() == SlideImageState::Error; }
QString SlideViewModel::Failure() const { return _slide.Image->Failure(); }

Task<> SlideViewModel::LoadAsync() { return announceAfterAsync(_slide.Image->EnsureInitializedAsync()); }

Task<> SlideViewModel::HurryAsync() { return announceAfterAsync(_slide.Image->HurryAsync()); }

Task<> SlideViewModel::announceAfterAsync(Task<> loading) {
  const auto self = shared_from_this();
  co_await loading;
  RaisePropertiesChanged(&SlideViewModel::sizeChanged, &SlideViewModel::pictureChanged,
                         &SlideViewModel::cacheErrorChanged, &SlideViewModel::failureChanged);
}

void SlideViewModel::Cleanup() {
  for (const auto& block : _reportTextblocks.Snapshot()) block->Cleanup();
}

}  // namespace Ivra::Slides
