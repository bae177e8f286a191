#pragma once
#include "Ivra.Framework/UI/Lists/ViewModelList.h"
#include "Ivra.Slides/Hotspots/PoiViewModel.h"
#include "Ivra.Slides/Hotspots/TextBoxViewModel.h"

namespace Ivra::Slides {

/// One slide with all that lies on it: what a `PoisView` shows. Made by `MakeShared`.
class SlideViewModel : public Ivra::Framework::UI::ViewModelBase {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("Its owner makes it.")
  /// What people call the slide: as its document does, or else by its number.
  IVRA_COMPUTED_PROPERTY(QString, PageLabel, pageLabel)
  /// The slide's size, in the units in which its hotspots and boxes lie.
  IVRA_COMPUTED_PROPERTY(QSizeF, Size, size)
  /// The slide's picture, or a sketch of it; empty until there is either, and where loading has failed.
  IVRA_COMPUTED_PROPERTY(Ivra::Framework::PictureSource, Picture, picture)
  IVRA_COMPUTED_PROPERTY(bool, CacheError, cacheError)
  IVRA_COMPUTED_PROPERTY(QString, Failure, failure)
  IVRA_LIST(pois)
  IVRA_LIST(polygonalPois)
  IVRA_LIST(reportTextblocks)
  IVRA_LIST(textBoxes)

 public:
  /// Without `texts` the slide has hotspots, but no text boxes.
  SlideViewModel(Slide slide, const PoiViewModel::Owner& owner, const std::shared_ptr<TextBoxValues>& texts = {});

  const Slide& Model() const { return _slide; }
  const ViewModelList<PoiViewModel>& Pois() const { return _pois; }
  const ViewModelList<InteractiveTextBoxViewModel>& TextBoxes() const { return _textBoxes; }
  const ViewModelList<ReportTextblockViewModel>& ReportTextblocks() const { return _reportTextblocks; }

  /// Asks for the slide's picture, which comes when those asked for earlier are done. Never fails.
  Task<> LoadAsync();
  /// Asks for the slide's picture ahead of others, because somebody is waiting to see it. Never fails.
  Task<> HurryAsync();

  /// From now on, the slide's texts no longer follow the project's values.
  void Cleanup() override;

 private:
  Task<> announceAfterAsync(Task<> loading);

  Slide _slide;
  ViewModelList<PoiViewModel> _pois;
  ViewModelList<PoiViewModel> _polygonalPois;
  ViewModelList<ReportTextblockViewModel> _reportTextblocks;
  ViewModelList<InteractiveTextBoxViewModel> _textBoxes;
};

}  // namespace Ivra::Slides
