#pragma once
#include <QPolygonF>

#include "Ivra.Sdk/Documents/SlideshowData.h"
#include "Ivra.Slides/Model/SlideImage.h"

namespace Ivra::Slides {

/// A hotspot: a place on a slide that does something when it is pressed.
struct PoiBase : Sdk::InteractiveElementData {
  PoiActionType Type = PoiActionType::JumpSpecificSlide;
  /// The link as the document has it: escaped, with its query and its anchor.
  QString ExternalLink;
  /// The slide to which the hotspot leads: for a jump or a zoom, in this slideshow; for a link, in the file that it
  /// opens.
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

/// Whether the box shows a value of the project, and so is not typed into.
inline bool HasValueKey(const InteractiveTextBox& box) { return box.OriginalText.startsWith(u"@@"); }

/// One slide of a document. Copies share the picture.
struct Slide {
  int Index = 0;
  /// What the document calls the slide; empty where that is its number.
  QString Label;
  /// The slide's size, in the units in which its hotspots and boxes lie. Empty if these are the picture's pixels.
  QSizeF RecordedSize;
  std::vector<Poi> Pois;
  std::vector<PolygonalPoi> PolygonalPois;
  std::vector<InteractiveTextBox> TextBoxes;
  /// Never null.
  std::shared_ptr<SlideImage> Image;

  /// The slide's size in the units of its hotspots and boxes. Never empty.
  QSizeF Size() const;
  /// Width over height: that of the picture where there is one.
  double GetAspectRatio() const;
  /// Whether the slide shows more than its picture.
  bool HasVisibleInteractiveComponents() const { return !PolygonalPois.empty() || !TextBoxes.empty(); }
};

Slide ToModel(const Sdk::SlideshowSlideData& record, std::shared_ptr<SlideImage> image);

/// The slide as part of a longer show, in which `offset` slides come before those of its document: its jumps and zooms
/// then lead `offset` slides further.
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
