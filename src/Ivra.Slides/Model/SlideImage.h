#pragma once
#include "Ivra.Core/Images/ImageInfo.h"
#include "Ivra.Sdk/Documents/ISlideshowFileImporter.h"

namespace Ivra::Slides {

enum class SlideImageState { None, InProgress, Ready, Error };

/// The picture of a slide: a file that is found or drawn once, when it is first asked for. No pixels are kept.
class SlideImage : public std::enable_shared_from_this<SlideImage> {
 public:
  using Provider = std::function<Task<std::shared_ptr<ImageInfo>>(Sdk::Urgency)>;

  /// `index` is the slide's place in its document, for the log.
  SlideImage(int index, Provider provider) : _index(index), _provider(std::move(provider)) {}
  static std::shared_ptr<SlideImage> OfFile(int index, std::shared_ptr<IIvraFile> file);

  /// Finds or draws the picture, in its turn. Neither this nor `HurryAsync` fails: look at `State` afterwards.
  Task<> EnsureInitializedAsync();
  /// Finds or draws the picture ahead of all that were asked for so far, because somebody is waiting to see it.
  Task<> HurryAsync();

  SlideImageState State() const { return _state; }
  /// The picture; null unless the state is `Ready`.
  const std::shared_ptr<ImageInfo>& Info() const { return _info; }
  /// The picture's size in pixels; empty unless the state is `Ready`.
  QSize Size() const { return _info ? *_info->Size() : QSize(); }
  /// Why there is no picture, in the user's words.
  const QString& Failure() const { return _failure; }

 private:
  Task<> initializeAsync();

  int _index;
  Provider _provider;
  std::shared_ptr<quint64> _urgency = std::make_shared<quint64>(0);
  std::optional<Task<>> _initializing;
  SlideImageState _state = SlideImageState::None;
  std::shared_ptr<ImageInfo> _info;
  QString _failure;
};

}  // namespace Ivra::Slides
