#pragma once
#include "Ivra.Core/Images/ImageInfo.h"
#include "Ivra.Sdk/Documents/ISlideshowFileImporter.h"

namespace Ivra::Slides {

enum class SlideImageState { None, InProgress, Ready, Error };

/// The picture of a slide: a file that is found or drawn once, when it is first asked for. No pixels are kept.
class SlideImage : public std::enable_shared_from_this<SlideImage> {
 public:
  using Provider = std::function<Task<std::shared_ptr<ImageInfo>>(Sdk::Urgency)>;

  /// The index is for the log.
  SlideImage(int index, Provider provider) : _index(index), _provider(std::move(provider)) {}
  static std::shared_ptr<SlideImage> OfFile(int index, std::shared_ptr<IIvraFile> file);

  /// Neither fails: look at the state afterwards.
  Task<> EnsureInitializedAsync();
  /// For a picture that somebody is waiting to see: it goes before all that were asked for so far.
  Task<> HurryAsync();

  SlideImageState State() const { return _state; }
  /// Null unless it is ready.
  const std::shared_ptr<ImageInfo>& Info() const { return _info; }
  /// Empty unless it is ready.
  QSize Size() const { return _info ? *_info->Size() : QSize(); }
  /// What went wrong, for the user.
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
