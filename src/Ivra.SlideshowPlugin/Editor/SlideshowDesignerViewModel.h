#pragma once
#include "Ivra.Framework/Core/Async/LatestRun.h"
#include "Ivra.Sdk/Editor/IItemEditorCustomView.h"
#include "Ivra.Slides/Hotspots/SlideViewModel.h"
#include "Ivra.SlideshowPlugin/Extensions/SlideshowExtensions.h"

namespace Ivra::SlideshowPlugin {

/// A slideshow on the designer surface of the universe editor, to check its hotspots: a tap on one tells what it does,
/// and offers to follow it. It changes nothing.
class SlideshowDesignerViewModel : public Ivra::Framework::UI::ViewModelBase,
                                   public IItemEditorDesignerCustomView,
                                   public Slides::ISlideshowViewModel {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("The editor makes it.")
  IVRA_READONLY_PROPERTY(int, Index, index, 0)
  /// Has rectangular hotspots only. Null without slides.
  IVRA_READONLY_PROPERTY(Ivra::Slides::SlideViewModel*, CurrentSlide, currentSlide, nullptr)
  /// That of the slide before, until the current one has its own.
  IVRA_READONLY_PROPERTY(Ivra::Framework::PictureSource, CurrentSlideImage, currentSlideImage)
  IVRA_READONLY_PROPERTY(Ivra::Framework::Theme, Theme, theme)
  /// Null where there are no buttons to show.
  IVRA_READONLY_PROPERTY(Ivra::Slides::SlideshowCommands*, Commands, commands, nullptr)
  /// Why there is nothing to show.
  IVRA_READONLY_PROPERTY(QString, Failure, failure)
  IVRA_COMMAND(NextCommand, nextCommand)
  IVRA_COMMAND(PreviousCommand, previousCommand)
  IVRA_COMMAND(ShowCurrentPoiCommand, showCurrentPoiCommand)

 public:
  static constexpr auto View = "qrc:/Ivra/SlideshowPlugin/Editor/SlideshowDesignerView.qml";

  void Initialize(const std::shared_ptr<ICoreItemEditor>& editor,
                  const std::weak_ptr<IItemEditorDesignerCustomViewHost>& host) override;

  /// Tells what the hotspot does.
  void PoiAction(const Slides::PoiBase& poi, ItemInstanceShowSource from) override;

 Q_SIGNALS:
  /// Shows these entries at that place, in fractions of the window.
  void menuRequested(QPointF place, QVariantList entries);

 private:
  Task<> loadAsync(std::stop_token run);
  void offerControls(bool hasAny);
  Task<> showAsync(std::stop_token run);
  void goTo(int index);
  bool canGoTo(int index) const;
  void follow(const Slides::PoiBase& poi);
  /// The item to which it leads, if that is one of the universe.
  std::shared_ptr<ICoreItemEditor> linkedItem(const Slides::PoiBase& poi) const;

  std::weak_ptr<ICoreItemEditor> _editor;
  std::shared_ptr<SlideshowExtensionBase> _extension;  // Keeps the item, whose slides are shown.
  std::vector<std::shared_ptr<Slides::SlideViewModel>> _slides;
  std::shared_ptr<Slides::SlideshowCommands> _bar;
  Slides::PoiBase _currentPoi;
  LatestRun _loading;
  LatestRun _showing;
  Subscription _changes;
};

}  // namespace Ivra::SlideshowPlugin
