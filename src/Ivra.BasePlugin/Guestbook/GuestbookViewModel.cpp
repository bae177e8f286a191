#include "Ivra.BasePlugin/Guestbook/GuestbookViewModel.h"

#include "Ivra.Common/Data/ProjectValue.h"
#include "Ivra.Core/Actions/ActionDetails.h"
#include "Ivra.Core/Items/Item.h"
#include "Ivra.Framework/Core/Async/Safe.h"
#include "Ivra.Framework/Core/Ioc.h"
#include "Ivra.Ink/InkAnnotation.h"
#include "Ivra.Ink/Strokes/InkStrokeContainer.h"
#include "Ivra.Sdk/Settings/ISettings.h"
#include "Ivra.Sdk/Settings/Settings.h"

namespace Ivra::BasePlugin {

using Ink::InkStroke, Ink::InkStrokeContainer;

void GuestbookViewModel::OnInitialize() {
  _book = Instance().Item()->Extension<GuestbookExtension>();
  SetBackground(GetImageSource(_book->Background()));
  Instance().SetAspectRatio(_book->AspectRatio());
  if (const auto project = Instance().Project())
    Listening += project->Data().ValueChanged.Subscribe([this](const QString& changed) {
      if (!IsConcerned(Instance().Item()->Id(), changed)) return;
      show(Index(), /*isChanged=*/true);
    });
  show(0);
}

bool GuestbookViewModel::KeepsPages() {
  const auto settings = TryResolve<ISettings>();
  return !settings || !settings->Get(Settings::Kiosk);
}

// The left page.

void GuestbookViewModel::show(int index, bool isChanged) {
  _isStale |= isChanged;
  Safe::Forget("showPage", showAsync(index, _showing.Restart()));
}

/// The nearest page that there is. Where the book has changed elsewhere, the page at that place may have moved.
Task<> GuestbookViewModel::showAsync(int index, std::stop_token run) {
  const auto self = SharedFrom(this);
  SetIsLoadingPage(true);
  if (_isStale) {
    GuestbookPages pages = co_await _book->LoadPagesAsync(Instance().Project());
    if (run.stop_requested()) co_return;
    if (index >= 0 && index < _pages.Count()) index = pages.Find(_pages[index], index);
    _pages = std::move(pages);
    _isStale = false;
  }
  SetPageCount(_pages.Count());
  SetIndex(std::min(std::max(index, 0), PageCount() - 1));

  GuestbookPage page;
  if (Index() >= 0) {
    const double inkUnits = 1 / GuestbookService::PageUnitsPerInkUnit(_book->AspectRatio());
    page = co_await RunInBackground([text = _pages[Index()], inkUnits] {
      GuestbookPage read = GuestbookService::DeserializePage(text);
      read.Strokes = GuestbookService::Scaled(read.Strokes, inkUnits);
      return read;
    });
    if (run.stop_requested()) co_return;
  }
  SetIsDamaged(page.IsDamaged);
  SetCurrentPage(page.Strokes.empty() ? QVariant()
                                      : QVariant::fromValue(std::make_shared<InkStrokeContainer>(page.Strokes)));
  SetIsLoadingPage(false);
}

RelayCommand* GuestbookViewModel::PreviousAnnotationCommand() {
  return GetCheckCommand("PreviousPage", [this] { show(Index() - 1); },
                         {.CanExecute = [this] { return HasPrevious(); },
                          .Details = [this] { return details("PreviousPage", QString::number(Index())); }});
}

RelayCommand* GuestbookViewModel::NextAnnotationCommand() {
  return GetCheckCommand("NextPage", [this] { show(Index() + 1); },
                         {.CanExecute = [this] { return HasNext(); },
                          .Details = [this] { return details("NextPage", QString::number(Index())); }});
}

RelayCommand* GuestbookViewModel::RemovePageCommand() {
  return GetCheckCommand("RemovePage", [this] { return removeCurrentPageAsync(); },
                         {.CanExecute = [this] { return Index() >= 0 && !IsLoadingPage(); },
                          .Details = [this] { return details("RemovedIndex", QString::number(Index())); }});
}

Task<> GuestbookViewModel::removeCurrentPageAsync() {
  const auto self = SharedFrom(this);
  if (Index() < 0 || Index() >= _pages.Count()) co_return;
  co_await _book->DeletePageAsync(Instance().Project(), Index(), _pages[Index()]);
}

// The right page.

void GuestbookViewModel::AttachInk(AnnotationSite* site) {
  const auto follow = [this, site] { followInk(site->StrokeContainer()); };
  connect(site, &AnnotationSite::strokeContainerChanged, this, follow);
  follow();
}

void GuestbookViewModel::followInk(const std::shared_ptr<InkStrokeContainer>& writing) {
  _writing = writing;
  _writingChanges.Clear();
  const auto look = [this] { SetHasAnnotation(_writing && !_writing->IsEmpty()); };
  look();
  if (!writing) return;
  _writingChanges += writing->StrokeAdded.Subscribe([look](const InkStroke&) { look(); });
  _writingChanges += writing->StrokeRemoved.Subscribe([look](const InkStroke&) { look(); });
}

RelayCommand* GuestbookViewModel::SaveAnnotationCommand() {
  return GetCheckCommand("Ink.Save", [this] { return saveAsync(); },
                         {.Details = [this] { return details("HasAnnotations", HasAnnotation() ? "True" : "False"); }});
}

/// What is written meanwhile stays on the right page.
Task<> GuestbookViewModel::saveAsync() {
  const auto self = SharedFrom(this);
  const auto writing = _writing;
  if (!writing || writing->IsEmpty()) co_return;
  const auto saved = writing->ById();
  const double pageUnits = GuestbookService::PageUnitsPerInkUnit(_book->AspectRatio());
  std::vector<InkStroke> strokes = co_await RunInBackground(
      [ink = writing->GetStrokes(), pageUnits] { return GuestbookService::Scaled(ink, pageUnits); });
  co_await _book->SavePageAsync(Instance().Project(), std::move(strokes));

  for (const auto& [id, stroke] : saved) writing->Remove(id);
  Instance().Annotation()->Invalidate();
  show(std::numeric_limits<int>::max());
}

void GuestbookViewModel::TreatAsPageButton(QQuickItem* element) {
  Instance().SetVisualBehavior(element, VisualBehavior::HideOnManipulationOrAnimation | VisualBehavior::HideOnRender |
                                            VisualBehavior::ScaleWithItem);
}

UIActionDetails GuestbookViewModel::details(const QString& key, const QString& value) const {
  UIActionDetails all = DetailsOf(Instance());
  all.Properties = {{key, value}};
  return all;
}

}  // namespace Ivra::BasePlugin
