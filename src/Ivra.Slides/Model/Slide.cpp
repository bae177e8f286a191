#include "Ivra.Slides/Model/Slide.h"

namespace Ivra::Slides {
namespace {

// What a file may ask of a view.
constexpr size_t mostElementsOfASort = 1000;
constexpr size_t mostCorners = 10'000;
constexpr double longestSide = 1e6;
constexpr int highestIndex = 1'000'000;

std::optional<int> parseIndex(const QString& text) {
  bool isNumber = false;
  const int number = text.toInt(&isNumber);
  return isNumber && number >= -highestIndex && number <= highestIndex ? std::optional(number) : std::nullopt;
}

bool leadsInside(PoiActionType type) {
  return type == PoiActionType::JumpSpecificSlide || type == PoiActionType::ZoomSpecificSlide;
}

PoiBase toModel(const Sdk::PoiDataBase& record) {
  PoiBase poi{record, record.Type, {}, {}, record.Title, record.TitleColor};
  if (leadsInside(poi.Type)) poi.TargetSlideIndex = parseIndex(record.Args);
  if (poi.Type == PoiActionType::OpenFile || poi.Type == PoiActionType::Hyperlink) {
    poi.ExternalLink = record.Args;
    poi.TargetSlideIndex = AnchorOf(record.Args);
  }
  return poi;
}

template <class T>
std::span<const T> atMost(size_t count, const std::vector<T>& all) {
  return {all.data(), std::min(count, all.size())};
}

}  // namespace

QSizeF Slide::Size() const {
  if (!RecordedSize.isEmpty()) return RecordedSize;
  return Image->Size().isEmpty() ? QSizeF(1024, 768) : QSizeF(Image->Size());
}

double Slide::GetAspectRatio() const {
  const QSizeF pixels = Image->Size();
  const QSizeF size = pixels.width() > 10 && pixels.height() > 10 ? pixels : Size();
  return size.width() / size.height();
}

Slide ToModel(const Sdk::SlideshowSlideData& record, std::shared_ptr<SlideImage> image) {
  Slide slide{.Index = record.Index, .Label = record.Label, .Image = std::move(image)};
  if (std::min(record.Width, record.Height) >= 1 && std::max(record.Width, record.Height) <= longestSide)
    slide.RecordedSize = {record.Width, record.Height};
  for (const auto& poi : atMost(mostElementsOfASort, record.Pois)) slide.Pois.push_back({toModel(poi), poi.Image});
  for (const auto& poi : atMost(mostElementsOfASort, record.PolygonalPois)) {
    QPolygonF corners;
    for (const auto& point : atMost(mostCorners, poi.Points)) corners.append({point.X, point.Y});
    slide.PolygonalPois.push_back({toModel(poi), corners, poi.Color});
  }
  std::ranges::copy(atMost(mostElementsOfASort, record.TextBoxes), std::back_inserter(slide.TextBoxes));
  return slide;
}

Slide Shifted(Slide slide, int offset) {
  const auto shift = [offset](PoiBase& poi) {
    if (leadsInside(poi.Type) && poi.TargetSlideIndex) *poi.TargetSlideIndex += offset;
  };
  slide.Index += offset;
  slide.Label.clear();  // Another document may have the same.
  std::ranges::for_each(slide.Pois, shift);
  std::ranges::for_each(slide.PolygonalPois, shift);
  for (Poi& poi : slide.Pois) poi.Image.clear();  // It names a side file of the inner item.
  return slide;
}

std::optional<int> AnchorOf(const QString& link) {
  if (!link.contains('#')) return std::nullopt;
  const QString anchor = link.section('#', -1);
  if (anchor.contains('.') || !anchor.contains(',')) {
    const std::optional<int> number = parseIndex(anchor.section('.', 0, 0));
    return number ? std::optional(*number - 1) : std::nullopt;
  }
  const QStringList parts = anchor.split(',', Qt::SkipEmptyParts);
  const int first = parseIndex(parts.value(0)).value_or(-1);
  const int second = parseIndex(parts.value(1)).value_or(1);
  return first == -1 && second == 1 ? parseIndex(parts.value(2)).value_or(1) - 1 : first + second;
}

}  // namespace Ivra::Slides
