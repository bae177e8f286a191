#include "Ivra.BasePlugin/Sequence/SequenceExtension.h"

#include <QRegularExpression>
#include <map>

#include "Ivra.Core/Items/Item.h"
#include "Ivra.Core/Resources/Resource.h"
#include "Ivra.Framework/Core/Web/WebAddress.h"
#include "Ivra.Framework/Services/Res.h"
#include "Ivra.Framework/Storage/Tools.h"
#include "Ivra.Sdk/Items/IImageExtension.h"
#include "Ivra.Slides/Hotspots/OpenLink.h"
#include "Ivra.Slides/Model/FolderSlides.h"

namespace Ivra::BasePlugin {
namespace {

using Sdk::PoiDataBase, Sdk::SlideshowSlideData;

/// By the whole number that a name begins or else ends with, however long: "view_2" comes before "view_100". Names
/// without one come first.
std::pair<qsizetype, QString> orderOf(const std::shared_ptr<Item>& picture) {
  static const QRegularExpression atStart("^[0-9]+"), atEnd("[0-9]+$");
  const QString name = picture->Resource()->StoreName;
  QString digits = atStart.match(name).captured();
  if (digits.isEmpty()) digits = atEnd.match(name).captured();
  if (digits.isEmpty()) return {-1, {}};
  while (digits.startsWith('0')) digits.remove(0, 1);
  return {digits.size(), digits};
}

std::optional<int> layerOrderOf(const std::shared_ptr<Item>& layer) {
  return layer->Resource() ? Tools::GetSortNumber(layer->Resource()->StoreName) : std::nullopt;
}

/// Equals keep their order.
Item::List sortedBy(auto key, const Item::List& items) {
  std::multimap<decltype(key(items.front())), std::shared_ptr<Item>> sorted;
  for (const auto& item : items) sorted.emplace(key(item), item);
  Item::List result;
  for (const auto& [order, item] : sorted) result.push_back(item);
  return result;
}

// Hotspots.

bool isFor(const PoiDataBase& hotspot, const QString& title) { return !title.isNull() && hotspot.Title == title; }

/// What lies in the sequence itself is no item any more once that is shown.
bool canBeOpened(const std::shared_ptr<Item>& target, const Item& sequence) {
  if (!target) return false;
  for (auto around = target->Parent(); around; around = around->Parent())
    if (around.get() == &sequence) return false;
  return true;
}

/// Those that lead nowhere are taken from all pictures, by their titles. Only the first picture's are tried, and of
/// several with one title the first.
void removeDeadHotspots(SlideshowData& data, const Item& from) {
  if (data.Slides.empty()) return;
  std::vector<const PoiDataBase*> tried;
  const auto consider = [&](const PoiDataBase& hotspot) {
    if (std::ranges::none_of(tried, [&](const auto* other) { return isFor(hotspot, other->Title); }))
      tried.push_back(&hotspot);
  };
  std::ranges::for_each(data.Slides.front().Pois, consider);
  std::ranges::for_each(data.Slides.front().PolygonalPois, consider);

  QStringList dead;
  for (const PoiDataBase* hotspot : tried)
    if (!Framework::IsWebAddress(QUrl(hotspot->Args)) &&
        !canBeOpened(Slides::FindLinkedItem(from, hotspot->Args), from))
      dead << hotspot->Title;
  const auto isDead = [&](const PoiDataBase& hotspot) {
    return std::ranges::any_of(dead, [&](const QString& title) { return isFor(hotspot, title); });
  };
  for (SlideshowSlideData& slide : data.Slides) {
    std::erase_if(slide.Pois, isDead);
    std::erase_if(slide.PolygonalPois, isDead);
  }
}

/// The item whose instances show these pictures, and from which they open others.
std::shared_ptr<Item> outermostSequence(std::shared_ptr<Item> item) {
  while (item->Parent() && item->Parent()->Extension<SequenceExtension>()) item = item->Parent();
  return item;
}

}  // namespace

SequencePage SequenceHelper::ParsePageId(const QString& id) {
  const auto numberAt = [parts = id.split('_')](int index) { return parts.value(index).trimmed().toInt(); };
  return {numberAt(0), numberAt(1)};
}

void SequenceExtension::Setup(Item& item) {
  item.DefaultPageId = SequencePage().Id();
  item.CanAnnotate = false;
  item.CanCapture = true;
  item.CanDuplicate = true;
  item.CanExportAsFile = true;
  item.ContentHandledByExtension = true;
}

Task<> SequenceExtension::PrepareAsync(ItemProgressInfo) {
  const auto item = shared_from_this();
  co_await ensureSequencesAsync();
  if (_sequences.empty()) throw Exception(Res::Get("Sequence.NoPictures"));
  const Slides::Slide first = SlideAt({});
  co_await first.Image->HurryAsync();
  item->InitialAspectRatio = first.GetAspectRatio();
  item->ClearContent();
}

Task<std::shared_ptr<ImageInfo>> SequenceExtension::GetPreviewAsync() {
  const auto item = shared_from_this();
  co_await ensureSequencesAsync();
  if (_sequences.empty()) co_return nullptr;
  const auto image = SlideAt({}).Image;
  co_await image->HurryAsync();
  co_return image->Info();
}

QString SequenceExtension::RestoredPageId(const QString& current, const QStringList& pages) const {
  const QString first = SequencePage().Id();
  const bool isFirst = current.isEmpty() || current == first;
  return isFirst && pages.contains(FormerFirstPage) && !pages.contains(first) ? FormerFirstPage : current;
}

SequencePage SequenceExtension::PageShownFor(const QString& pageId) const {
  const auto isIn = [](int index, const auto& list) { return index >= 0 && index < std::ssize(list); };
  SequencePage page = SequenceHelper::ParsePageId(pageId);
  if (!isIn(page.Layer, _sequences)) page.Layer = 0;
  if (!isIn(page.Picture, _sequences[page.Layer].Slides)) page.Picture = 0;
  return page;
}

const Slides::Slide* SequenceExtension::SlideOf(const QString& pageId) const {
  if (_sequences.empty()) return nullptr;
  const SequencePage page = PageShownFor(pageId);
  return page == SequenceHelper::ParsePageId(pageId) ? &SlideAt(page) : nullptr;
}

// Reading the folder.

Task<> SequenceExtension::ensureSequencesAsync() {
  const auto item = shared_from_this();
  const auto reading = _reading.GetAsync();
  if (co_await FailureOf(reading)) _reading.Reset();
  _sequences = reading.Result();
}

Task<std::vector<Sequence>> SequenceExtension::readSequencesAsync() {
  const auto item = shared_from_this();
  Item::List layers = item->VisibleContent();
  std::erase_if(layers, [](const auto& child) { return !child->template Extension<SequenceExtension>(); });

  std::vector<Sequence> sequences;
  if (layers.empty()) sequences.push_back(co_await readPicturesAsync());
  for (const auto& layer : sortedBy(layerOrderOf, layers)) {
    const auto part = layer->Extension<SequenceExtension>();
    co_await part->ensureSequencesAsync();
    std::ranges::copy(part->_sequences, std::back_inserter(sequences));
  }
  std::erase_if(sequences, [](const Sequence& sequence) { return sequence.Slides.empty(); });
  std::ranges::reverse(sequences);
  co_return sequences;
}

Task<Sequence> SequenceExtension::readPicturesAsync() {
  const auto item = shared_from_this();
  Item::List pictures = item->Content().Snapshot();
  std::erase_if(pictures, [](const auto& child) {
    return !child->template Extension<Sdk::IImageExtension>() || !child->Resource() || !child->Resource()->File();
  });

  SlideshowData data = co_await Slides::GetFolderDataAsync(item);
  removeDeadHotspots(data, *outermostSequence(item));
  Sequence sequence{.Name = item->Resource() ? item->Resource()->FriendlyName : item->Name()};
  for (int index = 0; const auto& picture : sortedBy(orderOf, pictures)) {
    sequence.Slides.push_back(Slides::CreateImageSlide(data, index, index, *picture));
    sequence.Pictures.emplace_back(picture->Resource()->File());
    ++index;
  }
  co_return sequence;
}

}  // namespace Ivra::BasePlugin
