#include "Ivra.SlideshowPlugin/Extensions/SlideshowExtensions.h"

#include "Ivra.Core/Images/ImageService.h"
#include "Ivra.Core/Items/ItemExtensions.h"
#include "Ivra.Core/Resources/Resource.h"
#include "Ivra.Framework/Core/Async/ResultOr.h"
#include "Ivra.Framework/Core/Async/Safe.h"
#include "Ivra.Framework/Core/Ioc.h"
#include "Ivra.Framework/Storage/IIvraCloudItem.h"
#include "Ivra.Sdk/Items/IImageExtension.h"
#include "Ivra.Slides/Model/FolderSlides.h"

namespace Ivra::SlideshowPlugin {

using Slides::CommandsPosition, Slides::Slide;

// What all share.

const std::vector<Slide>& SlideshowExtensionBase::Slides() const {
  static const std::vector<Slide> none;
  return _imported ? *_imported : none;
}

const Slide* SlideshowExtensionBase::SlideOf(const QString& pageId) const {
  bool isNumber = false;
  const size_t index = pageId.toUInt(&isNumber);
  return isNumber && index < Slides().size() ? &Slides()[index] : nullptr;
}

Task<> SlideshowExtensionBase::EnsureSlidesAsync() {
  const auto self = SharedFrom(this);
  const auto importing = _importing.GetAsync();
  if (co_await FailureOf(importing)) _importing.Reset();
  _imported = importing.Result();
}

bool SlideshowExtensionBase::IsBackground() const {
  const auto& resource = GetItem().Resource();
  return resource && resource->StoreName.startsWith("_background", Qt::CaseInsensitive);
}

bool SlideshowExtensionBase::ControlsHide() const {
  const MetadataContainer& metadata = GetItem().Metadata();
  return IsBackground() || metadata.GetValue("slideshow.controls.hide", false) ||
         metadata.GetValue("table.hideCommands", false);
}

std::optional<CommandsPosition> SlideshowExtensionBase::ControlsPosition() const {
  const MetadataContainer& metadata = GetItem().Metadata();
  if (const auto own = metadata.TryGetValue<CommandsPosition>("slideshow.controls.position")) return own;
  const auto menu = metadata.TryGetValue<Core::ItemMenuPosition>("menu.position");
  if (menu == Core::ItemMenuPosition::Left) return CommandsPosition::Left;
  if (menu == Core::ItemMenuPosition::Right) return CommandsPosition::Right;
  return std::nullopt;
}

void SlideshowExtensionBase::Setup(Item& item) {
  item.CanAnnotate = true;
  item.CanExportAsFile = true;
  item.CanCapture = true;
  item.CanHostTapedItems = true;
  item.IsRemotelyControllable = true;
}

Task<> SlideshowExtensionBase::PrepareAsync(ItemProgressInfo) {
  const auto self = SharedFrom(this);
  co_await EnsureSlidesAsync();
  if (Slides().empty()) co_return;
  const Slide& first = Slides().front();
  GetItem().InitialAspectRatio = first.GetAspectRatio();
  co_await (IsAwaited() ? first.Image->HurryToSketchAsync() : first.Image->EnsureVisibleAsync());
  GetItem().InitialAspectRatio = first.GetAspectRatio();
}

/// Preparing would hurry too, but it waits for the preview.
void SlideshowExtensionBase::Hurry() {
  *_urgency = Slides::SlideImage::NextUrgency();  // Also of a document that is still being read for its tile.
  // What has failed is tried once more. All slides forget it first: they may share one conversion.
  for (const Slide& slide : Slides()) slide.Image->ForgetFailure();
  if (_importing.IsStarted()) Safe::Forget(FailureOf(hurryAsync()));
}

Task<> SlideshowExtensionBase::hurryAsync() {
  const auto self = SharedFrom(this);
  co_await EnsureSlidesAsync();
  if (!Slides().empty()) co_await Slides().front().Image->HurryAsync();
}

Task<std::shared_ptr<ImageInfo>> SlideshowExtensionBase::GetPreviewAsync() {
  const auto self = SharedFrom(this);
  if (!GetItem().Resource()) co_return nullptr;
  co_await SlideshowExtensionBase::PrepareAsync({});
  if (Slides().empty()) co_return nullptr;
  const auto image = Slides().front().Image;
  if (image->State() == Slides::SlideImageState::Sketched)
    co_return co_await ImageService::GetInfoAsync(image->Sketch());
  co_await image->EnsureInitializedAsync();
  co_return image->Info();
}

Task<> SlideshowExtensionBase::EnsureFullyPreparedAsync(ItemProgressInfo progress) {
  return drawAllAsync(progress.CancellationToken, /*leavesRoom=*/false);
}

Task<> SlideshowExtensionBase::drawAllAsync(std::stop_token token, bool leavesRoom) {
  const auto self = SharedFrom(this);
  co_await EnsureSlidesAsync();
  Task<> previous = CompletedTask();  // It is stored while the next one is drawn.
  for (const Slide& slide : Slides()) {
    if (leavesRoom && !co_await RunInBackground(&SlideshowService::HasRoom)) break;
    if (token.stop_requested()) co_return;
    co_await std::exchange(previous, slide.Image->EnsureInitializedAsync());
  }
  co_await previous;
}

Task<std::optional<QColor>> SlideshowExtensionBase::GetBackgroundColorAsync() {
  const auto file = co_await GetBackgroundImageSourceAsync();
  if (!file) co_return std::nullopt;
  co_return co_await ImageService::GetAverageColorAsync(file);
}

Task<std::shared_ptr<IIvraFile>> SlideshowExtensionBase::GetBackgroundImageSourceAsync() {
  if (Slides().empty()) co_return nullptr;
  const auto image = Slides().front().Image;
  co_await image->HurryAsync();
  co_return image->Info() ? image->Info()->StorageFile() : nullptr;
}

// Documents.

std::shared_ptr<IIvraFile> SlideshowFileExtension::Source() const {
  const auto resource = _shadow ? _shadow : GetItem().Resource();
  return resource ? resource->File() : nullptr;
}

Task<bool> SlideshowFileExtension::HasChangedAsync() {
  const auto self = SharedFrom(this);
  const auto drawn = co_await GetBackgroundImageSourceAsync();
  const auto place = SlideshowService::CacheFolderOfAsync(Source(), importedAs());
  co_return drawn && drawn->Path().Parent() != co_await ResultOr(place, FilePath());
}

void SlideshowFileExtension::Setup(Item& item) {
  SlideshowExtensionBase::Setup(item);
  const auto& own = item.Resource();
  if (!own || own->InToolbox || own->StoreExtension == u".pdf") return;
  if (const auto folder = item.Parent() ? item.Parent()->Resource() : nullptr) {
    if (folder->StoreExtension.endsWith("report", Qt::CaseInsensitive)) return;  // A PDF has no text boxes.
    for (const auto& other : folder->Children)
      if (other->StoreExtension == u".pdf" && other->StoreName == own->StoreName) _shadow = other;
  }
  if (_shadow)
    _shadow->IsShadow = true;
  else
    own->SetFileProviderPreferedCacheFormat("pdf");
}

Task<std::shared_ptr<ImageInfo>> SlideshowFileExtension::GetPreviewAsync() {
  const auto self = SharedFrom(this);
  // A tile is no reason to download a document.
  const auto cloudFile = std::dynamic_pointer_cast<IIvraCloudFile>(Source());
  if (cloudFile && Slides().empty() && !co_await cloudFile->IsLocallyCachedAsync())
    if (const std::optional<QImage> thumbnail = co_await cloudFile->GetScaledImageAsThumbnailAsync(200))
      co_return co_await ImageService::GetInfoAsync(*thumbnail);
  co_return co_await SlideshowExtensionBase::GetPreviewAsync();
}

Task<SlideshowService::Imported> SlideshowFileExtension::InitializeSlidesCoreAsync() {
  const Item& item = GetItem();
  if (!Source()) throw InvalidOperationException(item.ToString() + " has no file.");
  return Resolve<SlideshowService>()->ImportSlideshowFileAsync(
      Source(), item.Metadata().TryGetValue<int>("slideshow.dpi"), importedAs(), Urgency());
}

QString SlideshowFileExtension::importedAs() const {
  return GetItem().RelativeOrigin().Type == ItemRelativeOriginType::Imported ? GetItem().Id() : QString();
}

// Folders.

void SlideshowFolderExtension::Setup(Item& item) {
  SlideshowExtensionBase::Setup(item);
  item.ContentHandledByExtension = true;
}

Task<> SlideshowFolderExtension::PrepareAsync(ItemProgressInfo progress) {
  const auto self = SharedFrom(this);
  co_await SlideshowExtensionBase::PrepareAsync(progress);
  GetItem().ClearContent();
}

Task<SlideshowService::Imported> SlideshowFolderExtension::InitializeSlidesCoreAsync() {
  const auto self = SharedFrom(this);
  if (!GetItem().Resource()) throw InvalidOperationException(GetItem().ToString() + " has no folder.");
  const SlideshowData folderData = co_await Slides::GetFolderDataAsync(shared_from_this());

  const auto slides = std::make_shared<std::vector<Slide>>();
  int pictures = 0;
  for (const auto& child : GetSlideItemsContent()) {
    const int offset = static_cast<int>(slides->size());
    if (const auto nested = child->Extension<SlideshowExtensionBase>()) {
      if (IsAwaited()) nested->Hurry();
      co_await nested->EnsureSlidesAsync();
      for (const Slide& slide : nested->Slides()) slides->push_back(Slides::Shifted(slide, offset));
    } else if (child->Extension<Sdk::IImageExtension>() && child->Resource()) {
      slides->push_back(Slides::CreateImageSlide(folderData, offset, pictures++, *child));
    }
  }
  co_return slides;
}

Item::List ReportFolderExtension::GetSlideItemsContent() const {
  Item::List templates = GetItem().VisibleContent();
  std::erase_if(templates, [](const auto& child) {
    const auto& file = child->Resource();
    return !file || !file->StoreName.startsWith("template", Qt::CaseInsensitive) || !file->Identifier ||
           file->Identifier->NameExtension() != u"pptx";
  });
  return templates;
}

}  // namespace Ivra::SlideshowPlugin
