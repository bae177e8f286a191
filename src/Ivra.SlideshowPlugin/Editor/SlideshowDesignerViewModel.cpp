#include "Ivra.SlideshowPlugin/Editor/SlideshowDesignerViewModel.h"

#include "Ivra.Framework/Core/Async/Safe.h"
#include "Ivra.Framework/UI/ViewModels/MenuEntry.h"

namespace Ivra::SlideshowPlugin {

using namespace Slides;

void SlideshowDesignerViewModel::Initialize(const std::shared_ptr<ICoreItemEditor>& editor,
                                            const std::weak_ptr<IItemEditorDesignerCustomViewHost>&) {
  _editor = editor;
  const auto load = [this] { Safe::Forget("Initialize", loadAsync(_loading.Restart())); };
  load();
  _changes = editor->MetadataTextChanged.Subscribe(load);  // The item is a new one after each change.
}

Task<> SlideshowDesignerViewModel::loadAsync(std::stop_token run) {
  const auto self = SharedFrom(this);
  const std::shared_ptr<Item> item = _editor.lock()->Item();
  co_await item->EnsurePreparedAsync({.CancellationToken = run});
  if (run.stop_requested()) co_return;
  const auto extension = item->Extension<SlideshowExtensionBase>();
  const bool hasSlides = item->State() != ItemState::Error && extension && !extension->Slides().empty();
  std::vector<std::shared_ptr<SlideViewModel>> slides;
  if (hasSlides)
    for (Slide slide : extension->Slides()) {
      slide.PolygonalPois.clear();
      slides.push_back(MakeShared<SlideViewModel>(std::move(slide), WeakFrom(this)));
    }
  _extension = extension;
  SetTheme(item->Theme());
  SetIndex(std::clamp(Index(), 0, std::max(0, static_cast<int>(slides.size()) - 1)));
  SetCurrentSlide(hasSlides ? slides[Index()].get() : nullptr);
  for (auto& old : std::exchange(_slides, slides)) ReleaseLater(old);
  offerControls(hasSlides && slides.size() > 1 && !extension->ControlsHide());
  if (hasSlides) co_return co_await showAsync(_showing.Restart());
  SetCurrentSlideImage({});
  SetFailure(item->ErrorDescription().isEmpty() ? Res::Get("Slideshow.Empty") : item->ErrorDescription());
}

void SlideshowDesignerViewModel::offerControls(bool hasAny) {
  if (!_bar) _bar = MakeShared<SlideshowCommands>(PreviousCommand(), NextCommand());
  _bar->SetTheme(Theme());
  SetCommands(hasAny ? _bar.get() : nullptr);
}

Task<> SlideshowDesignerViewModel::showAsync(std::stop_token run) {
  const auto self = SharedFrom(this);
  const std::shared_ptr<SlideViewModel> slide = _slides.at(Index());
  co_await slide->HurryAsync();
  if (run.stop_requested()) co_return;
  if (const auto editor = _editor.lock()) editor->SetCustomSize(slide->Size());
  SetCurrentSlideImage(slide->Picture());
  SetFailure(slide->CacheError() ? slide->Failure() : QString());
}

// Turning pages.

bool SlideshowDesignerViewModel::canGoTo(int index) const {
  return index >= 0 && index < std::ssize(_slides) && index != Index();
}

void SlideshowDesignerViewModel::goTo(int index) {
  if (!canGoTo(index)) return;
  SetIndex(index);
  SetCurrentSlide(_slides[index].get());
  Safe::Forget("Index", showAsync(_showing.Restart()));
}

RelayCommand* SlideshowDesignerViewModel::NextCommand() {
  return GetCheckCommand("Next", [this] { goTo(Index() + 1); },
                         {.CanExecute = [this] { return canGoTo(Index() + 1); }});
}

RelayCommand* SlideshowDesignerViewModel::PreviousCommand() {
  return GetCheckCommand("Previous", [this] { goTo(Index() - 1); },
                         {.CanExecute = [this] { return canGoTo(Index() - 1); }});
}

// Following hotspots.

void SlideshowDesignerViewModel::PoiAction(const PoiBase& poi, ItemInstanceShowSource from) {
  _currentPoi = poi;
  const PoiViewModel description(Poi{poi, {}}, {});
  const QString label = linkedItem(poi) ? Res::Get("Editor.ItemLink.Show") : description.Link();
  Q_EMIT menuRequested(from.RelativePosition, {MenuEntry(label, description.LinkIcon(), ShowCurrentPoiCommand())});
}

RelayCommand* SlideshowDesignerViewModel::ShowCurrentPoiCommand() {
  return GetCheckCommand({}, [this] { follow(_currentPoi); });
}

void SlideshowDesignerViewModel::follow(const PoiBase& poi) {
  switch (poi.Type) {
    using enum PoiActionType;
    case OpenFile:
    case Hyperlink:
      if (const auto linked = linkedItem(poi)) _editor.lock()->Universe()->SetSelectedItem(linked);
      return;
    case JumpFirstSlide:
      return goTo(0);
    case JumpPreviousSlide:
      return goTo(Index() - 1);
    case JumpNextSlide:
      ClassLogger().UIAction("Poi.JumpNextSlide", {});
      return goTo(Index() + 1);
    case JumpLastSlide:
      ClassLogger().UIAction("Poi.JumpLastSlide", {});
      return goTo(static_cast<int>(_slides.size()) - 1);
    case JumpSpecificSlide:
    case ZoomSpecificSlide:
      return goTo(poi.TargetSlideIndex.value_or(0));
  }
  ClassLogger().Warn(QString("Unknown POI type: %1").arg(static_cast<int>(poi.Type)));
}

std::shared_ptr<ICoreItemEditor> SlideshowDesignerViewModel::linkedItem(const PoiBase& poi) const {
  const auto editor = _editor.lock();
  const auto universe = editor ? editor->Universe() : nullptr;
  const QString path =
      QUrl::fromPercentEncoding(poi.ExternalLink.toUtf8()).section('?', 0, 0, QString::SectionSkipEmpty);
  if (!universe || path.isEmpty()) return nullptr;
  const auto item = editor->Item()->TryFindRelativeItem(path);
  return item ? universe->GetItemEditor(*item) : nullptr;
}

}  // namespace Ivra::SlideshowPlugin
