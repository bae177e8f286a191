#include "Ivra.BasePlugin/Sequence/SequenceViewModel.h"

#include "Ivra.Core/Items/Item.h"
#include "Ivra.Framework/Core/Async/Safe.h"
#include "Ivra.Slides/Hotspots/OpenLink.h"

namespace Ivra::BasePlugin {
namespace {

using Slides::Slide;

constexpr double besideTheShortcuts = 20;

}  // namespace

void SequenceViewModel::OnInitialize() {
  _sequence = Instance().Item()->Extension<SequenceExtension>();
  QStringList names;
  std::vector<Slide> all;
  for (const Sequence& sequence : _sequence->Sequences()) {
    names << sequence.Name;
    std::ranges::copy(sequence.Slides, std::back_inserter(all));
  }
  SetLayers(names);
  _texts = std::make_shared<Slides::TextBoxValues>(Instance(), all);

  Listening += Instance().CurrentPageChanged.Subscribe([this] { followPage(); });
  Listening += Instance().MenuPositionChanged.Subscribe([this] { followMenu(); });
  followPage();
  followMenu();
}

void SequenceViewModel::OnCleanup() {
  for (const auto& [model, slide] : _slides) slide->Cleanup();
}

// The picture.

void SequenceViewModel::Turn(int index) {
  if (index != Index() && index >= 0 && index <= IndexMaximum()) goTo({LayerIndex(), index});
}

void SequenceViewModel::ActivateLayer(int index) {
  if (index == LayerIndex() || index < 0 || index >= Layers().size()) return;
  ClassLogger().UIAction("ActivateLayer", {.Properties = {{"Layer", Layers()[index], "anonym"}}});
  goTo(_sequence->PageShownFor(SequencePage{index, Index()}.Id()));
}

void SequenceViewModel::goTo(SequencePage page) {
  QStringList used;
  for (const auto& each : Instance().Instance()->Pages())
    if (!each->IsEmpty()) used << each->Id();
  Instance().ChangeCurrentPage(_sequence->RestoredPageId(page.Id(), used));
  if (const auto interaction = Instance().Interaction()) interaction->KeepAlive();
}

void SequenceViewModel::followPage() {
  const SequencePage page = _sequence->PageShownFor(Instance().CurrentPageId());
  SetLayerIndex(page.Layer);
  SetIndexMaximum(static_cast<int>(_sequence->Sequences()[page.Layer].Slides.size()) - 1);
  SetIndex(page.Picture);
  SetPicture(_sequence->PictureAt(page));
  SetCurrentSlide(slideFor(_sequence->SlideAt(page)));
}

Slides::SlideViewModel* SequenceViewModel::slideFor(const Slide& slide) {
  if (slide.Pois.empty() && !slide.HasVisibleInteractiveComponents()) return nullptr;
  std::shared_ptr<Slides::SlideViewModel>& shown = _slides[&slide];
  if (!shown) {
    shown = MakeShared<Slides::SlideViewModel>(slide, WeakFrom(this), _texts);
    Safe::Forget(shown->HurryAsync());  // The picture's size may be the unit of all that lies on it.
  }
  return shown.get();
}

void SequenceViewModel::FollowShape(double aspectRatio) { Instance().SetAspectRatio(aspectRatio); }

// Hotspots.

void SequenceViewModel::PoiAction(const Slides::PoiBase& poi, ItemInstanceShowSource from) {
  if (poi.Type == PoiActionType::OpenFile || poi.Type == PoiActionType::Hyperlink)
    Slides::OpenLink(Instance(), poi, from);
}

std::shared_ptr<Core::Resource> SequenceViewModel::GetFileResource(const QString& name) const {
  return Instance().Item()->Metadata().GetFileResource(name);
}

// Controls.

void SequenceViewModel::followMenu() {
  const double covered = Instance().ShortcutWidth() + besideTheShortcuts;
  SetLeftShortcutActionsLength(IsMenuLeft() ? covered : besideTheShortcuts);
  SetRightShortcutActionsLength(IsMenuLeft() ? besideTheShortcuts : covered);
}

void SequenceViewModel::TreatAsOverlay(QQuickItem* element) {
  Instance().SetVisualBehavior(element, VisualBehavior::Default);
}

}  // namespace Ivra::BasePlugin
