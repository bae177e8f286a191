#include "Ivra.Slides/Model/SlideImage.h"

#include "Ivra.Core/Items/ItemExtensions.h"
#include "Ivra.Framework/Core/Logger.h"
#include "Ivra.Framework/Services/Res.h"
#include "Ivra.Framework/Storage/StorageExceptions.h"

namespace Ivra::Slides {

std::shared_ptr<SlideImage> SlideImage::OfFile(int index, std::shared_ptr<IIvraFile> file) {
  return std::make_shared<SlideImage>(index,
                                      [file](const Sdk::Urgency&) { return TaskFromResult(ImageInfo::Of(file)); });
}

quint64 SlideImage::NextUrgency() {
  static quint64 latest = 0;
  return ++latest;
}

Task<> SlideImage::EnsureInitializedAsync() {
  if (!_initializing) _initializing = initializeAsync();
  return *_initializing;
}

Task<> SlideImage::HurryAsync() {
  *_urgency = NextUrgency();
  if (_sketcher && !_sketching && _state < SlideImageState::Sketched) _sketching = sketchAsync();
  return EnsureInitializedAsync();
}

Task<> SlideImage::EnsureVisibleAsync() {
  std::ignore = EnsureInitializedAsync();
  return _visible.GetTask();
}

Task<> SlideImage::HurryToSketchAsync() {
  std::ignore = HurryAsync();
  return _visible.GetTask();
}

void SlideImage::ForgetFailure() {
  if (_state != SlideImageState::Error) return;
  _state = SlideImageState::None;
  _failure.clear();
  _initializing.reset();
  _sketching.reset();
  _visible = {};
  if (_onRetry) _onRetry();
}

Task<> SlideImage::sketchAsync() {
  const auto self = shared_from_this();
  try {
    const QImage sketch = co_await _sketcher(_urgency);
    if (sketch.isNull() || _state != SlideImageState::InProgress) co_return;
    _sketch = sketch;
    _state = SlideImageState::Sketched;
    _visible.SetResult();
  } catch (const std::exception&) {
    // The picture itself will fail too, and say why.
  }
}

Task<> SlideImage::initializeAsync() {
  const auto self = shared_from_this();
  _state = SlideImageState::InProgress;
  if (_sketching) co_await Task(*_sketching);  // Ahead of the picture, unless that was begun for a tile.
  try {
    const std::shared_ptr<ImageInfo> info = co_await _provider(_urgency);
    if (!info || !co_await info->EnsureSizeLoadedAsync()) throw InvalidDataException(Res::Get("Slideshow.BadPicture"));
    _info = info;
    _state = SlideImageState::Ready;
  } catch (const std::exception&) {
    Logger("SlideBase").Error(QString("Failed to load slide image %1").arg(_index), std::current_exception());
    _failure = Core::ReasonOf(std::current_exception());
    _state = SlideImageState::Error;
  }
  _sketch = {};
  _visible.SetResult();
}

}  // namespace Ivra::Slides
