#pragma once
#include "Ivra.Core/Images/ImageInfo.h"
#include "Ivra.Framework/Core/Async/TaskSource.h"
#include "Ivra.Sdk/Documents/ISlideshowFileImporter.h"

namespace Ivra::Slides {

enum class SlideImageState { None, InProgress, Sketched, Ready, Error };

/// The picture of a slide: a file that is found or drawn once, when it is first asked for. No pixels are kept, but for
/// a sketch that is shown until then.
class SlideImage : public std::enable_shared_from_this<SlideImage> {
 public:
  using Provider = std::function<Task<std::shared_ptr<ImageInfo>>(Sdk::Urgency)>;

  /// Gives pixels that are there sooner than the picture; null where they would not be.
  using Sketcher = std::function<Task<QImage>(Sdk::Urgency)>;

  /// `index` is the slide's place in its document, for the log. `onRetry` runs before a failed picture may be tried
  /// anew. `urgency` rises as people hurry.
  SlideImage(int index, Provider provider, Sketcher sketcher = {}, std::function<void()> onRetry = {},
             std::shared_ptr<quint64> urgency = std::make_shared<quint64>(0))
      : _index(index),
        _provider(std::move(provider)),
        _sketcher(std::move(sketcher)),
        _onRetry(std::move(onRetry)),
        _urgency(std::move(urgency)) {}
  static std::shared_ptr<SlideImage> OfFile(int index, std::shared_ptr<IIvraFile> file);
  /// More urgent than all that were asked for so far.
  static quint64 NextUrgency();

  /// Finds or draws the picture, in its turn. Neither this nor `HurryAsync` fails: look at `State` afterwards.
  Task<> EnsureInitializedAsync();
  /// Finds or draws the picture ahead of all that were asked for so far, because somebody is waiting to see it.
  Task<> HurryAsync();
  /// Both end as soon as there is a sketch, which is only made where somebody hurries.
  Task<> EnsureVisibleAsync();
  Task<> HurryToSketchAsync();
  /// Whoever asks next tries anew, where that has failed before.
  void ForgetFailure();

  SlideImageState State() const { return _state; }
  /// The picture; null unless the state is `Ready`.
  const std::shared_ptr<ImageInfo>& Info() const { return _info; }
  /// Null unless the state is `Sketched`.
  const QImage& Sketch() const { return _sketch; }
  /// What a view can show by now: the picture, or its sketch, or nothing.
  PictureSource Source() const { return _sketch.isNull() ? Core::GetImageSource(_info) : PictureSource(_sketch); }
  /// The picture's size in pixels; empty unless the state is `Ready`.
  QSize Size() const { return _info ? *_info->Size() : QSize(); }
  /// Why there is no picture, in the user's words.
  const QString& Failure() const { return _failure; }

 private:
  Task<> initializeAsync();
  Task<> sketchAsync();

  int _index;
  Provider _provider;
  Sketcher _sketcher;
  std::function<void()> _onRetry;
  std::shared_ptr<quint64> _urgency;
  std::optional<Task<>> _initializing;
  std::optional<Task<>> _sketching;
  TaskSource<> _visible;  // Or failed.
  QImage _sketch;
  SlideImageState _state = SlideImageState::None;
  std::shared_ptr<ImageInfo> _info;
  QString _failure;
};

}  // namespace Ivra::Slides
