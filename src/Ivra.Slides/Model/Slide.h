#pragma once
#include <QPolygonF>

#include "Ivra.Sdk/Documents/SlideshowData.h"
#include "Ivra.Slides/Model/SlideImage.h"

namespace Ivra::Slides {

/// A hotspot.
struct PoiBase : Sdk::InteractiveElementData {
  PoiActionType Type = PoiActionType::JumpSpecificSlide;
  /// As it is written: escaped, with its query and its anchor.
  QString ExternalLink;
  /// Of a jump or a zoom, in this slideshow; of a link, in the file that it opens.
  std::optional<int> TargetSlideIndex;
  QString Title;
  std::optional<QColor> TitleColor;
};

struct Poi : PoiBase {
  QString Image;
};

struct PolygonalPoi : PoiBase {
  QPolygonF Points;
  QString Color;
};

using InteractiveTextBox = Sdk::InteractiveTextBoxData;

/// It shows a value of the project, and is not typed into.
inline bool HasValueKey(const InteractiveTextBox& box) { return box.OriginalText.startsWith(u"@@"); }

/// A value; its copies share the picture.
struct Slide {
  int Index = 0;
  /// The extent of the units in which its elements lie. Empty stands for the picture's pixels.
  QSizeF RecordedSize;
  std::vector<Poi> Pois;
  std::vector<PolygonalPoi> PolygonalPois;
  std::vector<InteractiveTextBox> TextBoxes;
  /// Never null.
  std::shared_ptr<SlideImage> Image;

  /// Never empty.
  QSizeF Size() const;
  /// Width over height: the picture's where there is one.
  double GetAspectRatio() const;
  /// More is to be seen than its picture.
  bool HasVisibleInteractiveComponents() const { return !PolygonalPois.empty() || !TextBoxes.empty(); }
};

Slide ToModel(const Sdk::SlideshowSlideData& record, std::shared_ptr<SlideImage> image);

/// As part of a longer show in which `offset` slides come before its own: its jumps and zooms move along.
Slide Shifted(Slide slide, int offset);

/// The slide that a link's anchor names: "deck.pdf#3", "deck.pptx#3.Title", "deck.pptx#-1,1,3".
std::optional<int> AnchorOf(const QString& link);

/// An extension that has slides, once its item is prepared.
class ISlideshow {
 public:
  virtual ~ISlideshow() = default;
  virtual const std::vector<Slide>& Slides() const = 0;
};

}  // namespace Ivra::Slides
