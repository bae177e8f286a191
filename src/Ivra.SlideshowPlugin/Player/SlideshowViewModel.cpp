#include "Ivra.SlideshowPlugin/Player/SlideshowViewModel.h"

#include "Ivra.Common/Actions/RotationAction.h"
#include "Ivra.Core/Actions/ActionDetails.h"
#include "Ivra.Core/Metadata/ItemDataKeys.h"
#include "Ivra.Core/Resources/Resource.h"
#include "Ivra.Framework/Core/Async/Safe.h"
#include "Ivra.Framework/Core/Async/TaskExtensions.h"
#include "Ivra.Framework/Core/Ioc.h"
#include "Ivra.Framework/Services/ITaskService.h"
#include "Ivra.Sdk/Board/BoardTransform.h"
#include "Ivra.Slides/Hotspots/OpenLink.h"
#include "Ivra.SlideshowPlugin/Player/SlideSelector.h"

namespace Ivra::SlideshowPlugin {
namespace {

using namespace Slides;

constexpr Logger logger{"SlideshowViewModel"};
constexpr Milliseconds longSlide = 1s;  // Such a one is not waited for.

/// Of all documents on the board, the foremost: every touch brings an item to the front, with what it sticks on. Of
/// those that stick on one item, the one that was touched last. A single page is no document.
std::shared_ptr<IWorkspaceItemInstance> latestDocument(const WorkspaceItemInstances& all) {
  const auto rankOf = [](const auto& shown) {
    const auto slideshow = shown->Item()->template Extension<SlideshowExtensionBase>();
    const bool hasPages = slideshow && slideshow->Slides().size() != 1;
    return std::tuple(hasPages, shown->Root()->Data().GetValue(Sdk::BoardTransform::ZIndexKey, 0),
                      shown->IsLastTouched());
  };
  const auto latest = std::ranges::max_element(all, {}, rankOf);
  return latest == all.end() ? nullptr : *latest;
}

/// Whether that instance has the keyboard and needs it for itself, as a web page that scrolls. A note that is typed on
/// shares these keys.
bool keepsPagingKeys(const IWorkspaceItemInstance& shown, const QQuickItem* focused) {
  // Once somebody has typed there, the focus rests on a scope: nothing in it has the keyboard.
  if (focused && (focused->isFocusScope() || focused->property("sharesPagingKeys").toBool())) return false;
  const auto view = shown.ExtensionView();
  for (; view && focused; focused = focused->parentItem())
    if (focused->property("viewModel").value<QObject*>() == view.get()) return true;
  return false;
}

}  // namespace

// Its life.

void SlideshowViewModel::OnInitialize() {
  _extension = Instance().Item()->Extension<SlideshowExtensionBase>();
  const std::vector<Slide>& slides = _extension->Slides();
  _texts = std::make_shared<TextBoxValues>(Instance(), slides);
  _slides.resize(slides.size());
  SetSlideCount(static_cast<int>(slides.size()));
  if (!Instance().RenderOnly()) Instance().Data().AddInitialValue(ItemDataKeys::PageCount, SlideCount());
  SetRotation(Common::OwnTurnOf(Instance()));

  Listening += Instance().CurrentPageChanged.Subscribe([this] { onCurrentPageChanged(); });
  Listening += Instance().ShowRequested.Subscribe([this] {
    if (!CacheError()) return;
    _extension->Hurry();
    onCurrentPageChanged();
  });
  OnDataChanged(ItemDataKeys::Orientation, [this] { onOrientationChanged(); });
  onCurrentPageChanged();
  if (Instance().RenderOnly()) return;

  for (const Slide& slide : slides)  // A report keeps all its texts up to date, whichever page is shown.
    if (std::ranges::any_of(slide.TextBoxes, HasValueKey)) SlideAt(slide.Index);
  if (Instance().Data().HasValue(SlideSelector::CaptureModeKey))  // Each opening ends that mode, and changes nothing.
    Instance().Data().AddInitialValue(SlideSelector::CaptureModeKey, Json());
  offerControls();
  Safe::Forget("drawAhead", _extension->DrawAheadAsync(_preparing.Restart()));
}

void SlideshowViewModel::offerControls() {
  if (SlideCount() > 1 && !_extension->ControlsHide()) {
    _bar = MakeShared<SlideshowCommands>(PreviousCommand(), NextCommand());
    _bar->SetInstance(SharedInstance(), _extension->ControlsPosition());
    SetCommands(_bar.get());
  }
  if (_extension->IsBackground()) return;
  if (SlideCount() > 1) SlideSelector::EnsureSelectorAction(Instance());
  SlideSelector::EnsureCaptureAction(Instance());
  Common::EnsureRotationAction(Instance(), [this] { return CurrentSlide() != nullptr; });
}

void SlideshowViewModel::OnCleanup() {
  _showing.Stop();
  _leafing.Stop();
  _preparing.Stop();
  for (const auto& slide : _slides)
    if (slide) slide->Cleanup();
}

// Following the instance.

SlideViewModel* SlideshowViewModel::SlideAt(int index) {
  if (index < 0 || index >= SlideCount()) return nullptr;
  if (!_slides[index]) _slides[index] = MakeShared<SlideViewModel>(_extension->Slides()[index], WeakFrom(this), _texts);
  return _slides[index].get();
}

void SlideshowViewModel::onCurrentPageChanged() {
  if (SlideCount() == 0) {
    SetCacheError(true);
    return;
  }
  int index = SlideSelector::SlidePageId(Instance()).toInt();
  if (!SlideAt(index)) {
    const QString& defaultPage = Instance().Item()->DefaultPageId;
    logger.Warn(QString("invalid index %1/%2, resetting to default %3").arg(index).arg(SlideCount()).arg(defaultPage));
    index = SlideAt(defaultPage.toInt()) ? defaultPage.toInt() : 0;
    if (!Instance().RenderOnly()) return void(Instance().ChangeCurrentPage(QString::number(index)));
  }
  SetIndex(index);
  SetCurrentSlide(SlideAt(index));
  SetIsSlideSelector(SlideSelector::IsShown(Instance()));
  Safe::Forget(showAsync(_showing.Restart()));
}

Task<> SlideshowViewModel::showAsync(std::stop_token run) {
  const auto self = shared_from_this();
  showPictures();
  for (const int step : {0, 1, -1}) {
    SlideViewModel* const slide = SlideAt(Index() + step);
    if (!slide || (step != 0 && Instance().RenderOnly())) continue;
    co_await slide->HurryAsync();
    if (run.stop_requested()) co_return;
    showPictures();
  }
}

void SlideshowViewModel::LoadSlides(int first, int last) {
  Safe::Forget(loadSlidesAsync(first, last, _leafing.Restart()));
}

Task<> SlideshowViewModel::loadSlidesAsync(int first, int last, std::stop_token run) {
  const auto self = shared_from_this();
  for (int index = std::max(0, first); index <= last && SlideAt(index) && !run.stop_requested(); ++index)
    co_await FailureOf(WithTimeout(SlideAt(index)->LoadAsync(), longSlide, {}));
}

void SlideshowViewModel::showPictures() {
  const auto enough = Instance().RenderOnly() ? SlideImageState::Ready : SlideImageState::Sketched;
  SetShowLoadingProgress(CurrentSlide()->Model().Image->State() < enough);
  SetCacheError(CurrentSlide()->CacheError());
  if (ShowLoadingProgress()) return;

  Instance().SetAspectRatio(turnedAspectRatio());
  const auto pictureAt = [this](int index) { return SlideAt(index) ? SlideAt(index)->Picture() : PictureSource(); };
  SetPicture(pictureAt(Index()));
  if (Instance().RenderOnly()) return;
  SetPreviousPicture(pictureAt(Index() - 1));
  SetNextPicture(pictureAt(Index() + 1));
}

void SlideshowViewModel::onOrientationChanged() {
  const int before = Rotation();
  if (SetRotation(Common::OwnTurnOf(Instance())) && CurrentSlide())
    Common::RequestTurn(Instance(), Rotation() - before, turnedAspectRatio());
}

double SlideshowViewModel::turnedAspectRatio() const {
  const double ratio = CurrentSlide()->Model().GetAspectRatio();
  return Rotation() % 180 == 0 ? ratio : 1 / ratio;
}

// What people ask for.

void SlideshowViewModel::goTo(int index) {
  if (!SlideAt(index) || (index == Index() && !IsSlideSelector())) return;
  leaveCaptureMode();
  Instance().ChangeCurrentPage(QString::number(index));
}

void SlideshowViewModel::leaveCaptureMode() {
  if (Instance().Data().HasValue(SlideSelector::CaptureModeKey))
    Instance().Data().Remove(SlideSelector::CaptureModeKey);
}

RelayCommand* SlideshowViewModel::PreviousCommand() {
  return GetCheckCommand("Previous", [this] { goTo(Index() - 1); },
                         {.CanExecute = [this] { return Index() > 0; }, .Details = [this] { return details(); }});
}

RelayCommand* SlideshowViewModel::NextCommand() {
  return GetCheckCommand(
      "Next", [this] { goTo(Index() + 1); },
      {.CanExecute = [this] { return Index() < SlideCount() - 1; }, .Details = [this] { return details(); }});
}

void SlideshowViewModel::TurnByKey(bool forward, QQuickItem* focused) {
  if (!Instance().Project() || IsSlideSelector() || _extension->IsBackground()) return;
  const WorkspaceItemInstances all = Instance().Project()->AllWorkspaceInstances();
  const auto isTaken = [&](const auto& shown) {
    return shown.get() != &Instance() && shown->IsLastTouched() && keepsPagingKeys(*shown, focused);
  };
  if (latestDocument(all).get() != &Instance() || std::ranges::any_of(all, isTaken)) return;
  if (RelayCommand* const command = forward ? NextCommand() : PreviousCommand(); command->CanExecute())
    command->Execute();
}

void SlideshowViewModel::ChooseSlide(int index, const QVariant& from) {
  if (!SlideAt(index)) return;
  logger.UIAction("Slide", details({{"ToIndex", QString::number(index)}}));
  std::ignore = Resolve<ITaskService>()->CheckAsync([self = SharedFrom(this), index, from] {
    return self->showSlideAsync(index, from.value<ItemInstanceShowSource>());
  });
}

Task<> SlideshowViewModel::showSlideAsync(int index, ItemInstanceShowSource from) {
  if (!Instance().Data().GetValue(SlideSelector::CaptureModeKey, false)) co_return goTo(index);
  const auto image = SlideAt(index)->Model().Image;
  co_await image->HurryAsync();
  if (!image->Info()) throw InvalidOperationException(image->Failure());
  if (!Instance().Project()) co_return;  // It was closed meanwhile.
  const QString name = Instance().Item()->Name() + u'_' + SlideAt(index)->PageLabel();
  Session()->ImportCapture(image->Info()->StorageFile(), name, from,
                           {{ItemDataKeys::Orientation, Instance().Instance()->Orientation()}});
}

void SlideshowViewModel::PoiAction(const PoiBase& poi, ItemInstanceShowSource from) {
  const int target = poi.TargetSlideIndex.value_or(0);
  const auto log = [&](UIActionProperties properties = {}) {
    logger.UIAction("Poi." + NameOf(poi.Type), details(properties));
  };
  const auto jump = [&](int index) {
    log();
    goTo(index);
  };
  switch (poi.Type) {
    using enum PoiActionType;
    case OpenFile:
    case Hyperlink:
      return OpenLink(Instance(), poi, from);
    case JumpFirstSlide:
      return jump(0);
    case JumpPreviousSlide:
      return jump(Index() - 1);
    case JumpNextSlide:
      return jump(Index() + 1);
    case JumpLastSlide:
      return jump(SlideCount() - 1);
    case JumpSpecificSlide:
      log({{"Index", QString::number(target)}});
      return goTo(target);
    case ZoomSpecificSlide:
      log({{"Index", QString::number(target)}});
      Session()->ShowNewItemInstance(Instance().Item(), from, {}, QString::number(target));
      return;
  }
  logger.Warn(QString("Unknown POI type: %1").arg(static_cast<int>(poi.Type)));
}

std::shared_ptr<Resource> SlideshowViewModel::GetFileResource(const QString& name) const {
  return Instance().Item()->Metadata().GetFileResource(name);
}

UIActionDetails SlideshowViewModel::details(UIActionProperties properties) const {
  UIActionDetails all = DetailsOf(Instance());
  all.Properties = std::move(properties);
  return all;
}

}  // namespace Ivra::SlideshowPlugin
