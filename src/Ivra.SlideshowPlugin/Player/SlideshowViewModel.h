#pragma once
#include "Ivra.Common/UI/ItemViewModelBase.h"
#include "Ivra.Framework/Core/Async/LatestRun.h"
#include "Ivra.Slides/Hotspots/SlideViewModel.h"
#include "Ivra.SlideshowPlugin/Extensions/SlideshowExtensions.h"

namespace Ivra::SlideshowPlugin {

/// Plays a slideshow on the board. It never sets its index: it changes the instance's page, and follows that.
class SlideshowViewModel : public Ivra::Common::ItemViewModelBase, public Slides::ISlideshowViewModel {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("The board makes it.")
  IVRA_READONLY_PROPERTY(int, SlideCount, slideCount, 0)
  IVRA_READONLY_PROPERTY(int, Index, index, 0)
  /// Null without slides.
  IVRA_READONLY_PROPERTY(Ivra::Slides::SlideViewModel*, CurrentSlide, currentSlide, nullptr)
  /// That of the slide before, until the current one has its own or has failed.
  IVRA_READONLY_PROPERTY(Ivra::Framework::PictureSource, Picture, picture)
  IVRA_READONLY_PROPERTY(Ivra::Framework::PictureSource, PreviousPicture, previousPicture)
  IVRA_READONLY_PROPERTY(Ivra::Framework::PictureSource, NextPicture, nextPicture)
  IVRA_READONLY_PROPERTY(bool, ShowLoadingProgress, showLoadingProgress, false)
  /// There is no picture to show, and none will come.
  IVRA_READONLY_PROPERTY(bool, CacheError, cacheError, false)
  IVRA_READONLY_PROPERTY(bool, IsSlideSelector, isSlideSelector, false)
  /// In degrees.
  IVRA_READONLY_PROPERTY(int, Rotation, rotation, 0)
  /// Null where there are no buttons to show.
  IVRA_READONLY_PROPERTY(Ivra::Slides::SlideshowCommands*, Commands, commands, nullptr)
  IVRA_COMMAND(PreviousCommand, previousCommand)
  IVRA_COMMAND(NextCommand, nextCommand)

 public:
  /// Made at the first request. Null outside the slides.
  Q_INVOKABLE Ivra::Slides::SlideViewModel* SlideAt(int index);
  /// Draws those that the thumbnails need, one by one: whatever else is to be drawn would wait for all that people leaf
  /// through. The next call takes the place of this one.
  Q_INVOKABLE void LoadSlides(int first, int last);
  /// A thumbnail was chosen. `from` is an `ItemInstanceShowSource`.
  Q_INVOKABLE void ChooseSlide(int index, const QVariant& from);
  /// Every slideshow hears the keys; only the one that was touched last obeys. `focused` has the keyboard, or is null.
  Q_INVOKABLE void TurnByKey(bool forward, QQuickItem* focused);

  void PoiAction(const Slides::PoiBase& poi, ItemInstanceShowSource from) override;
  std::shared_ptr<Core::Resource> GetFileResource(const QString& name) const override;

 private:
  void OnInitialize() override;
  void OnCleanup() override;
  void offerControls();

  void goTo(int index);
  void onCurrentPageChanged();
  Task<> showAsync(std::stop_token run);
  Task<> loadSlidesAsync(int first, int last, std::stop_token run);
  void showPictures();
  void onOrientationChanged();
  Task<> showSlideAsync(int index, ItemInstanceShowSource from);
  void leaveCaptureMode();
  double turnedAspectRatio() const;
  UIActionDetails details(UIActionProperties properties = {}) const;

  std::shared_ptr<SlideshowExtensionBase> _extension;
  std::shared_ptr<Slides::TextBoxValues> _texts;
  std::vector<std::shared_ptr<Slides::SlideViewModel>> _slides;
  std::shared_ptr<Slides::SlideshowCommands> _bar;
  LatestRun _showing;
  LatestRun _leafing;
  LatestRun _preparing;
};

}  // namespace Ivra::SlideshowPlugin
