#include "Ivra.BasePlugin/Quizz/QuizzViewModel.h"

#include "Ivra.BasePlugin/Quizz/QuizzExtension.h"
#include "Ivra.Core/Items/Item.h"
#include "Ivra.Framework/Core/Colors/ColorExtensions.h"
#include "Ivra.Framework/Core/Colors/ColorHelper.h"
#include "Ivra.Framework/Core/Text/StringExtensions.h"
#include "Ivra.Framework/Services/Res.h"
#include "Ivra.Slides/Hotspots/OpenLink.h"

namespace Ivra::BasePlugin {
namespace {

constexpr int mostSteps = 12;
constexpr double menuWidth = 48;  // For which the view has room.
/// After this, the hand that has just tapped is not disturbed by the making of a page.
constexpr Milliseconds restBeforePreparing = 250ms;

bool isStep(const AnyQuizzPage& page) { return !BaseOf(page).IsEndPage; }

int directionOfNext(const QuizzPageViewModelBase& from) {
  const auto* video = std::get_if<QuizzVideoPage>(&from.GenericModel());
  return video && video->EndAction == VideoEndAction::FadeToNextPage ? 0 : 1;
}

}  // namespace

void QuizzViewModel::OnInitialize() {
  const auto quizz = Instance().Item()->Extension<QuizzExtension>()->Quizz();
  _runner = std::make_unique<QuizzRunner>(quizz, Instance().Instance(), !Instance().RenderOnly());
  setColors();
  const auto followMenu = [this] { SetMenuShift(std::max(0.0, Instance().ShortcutWidth() - menuWidth)); };
  followMenu();
  Listening += Instance().MenuPositionChanged.Subscribe(followMenu);
  Listening += _runner->CurrentPageChanged.Subscribe([this] { showCurrentPage(); });
  Listening += _runner->WaysChanged.Subscribe([this] { updateButtons(); });
  showCurrentPage();
}

void QuizzViewModel::OnCleanup() {
  _preparing.Stop();
  _filmListening.Reset();
  if (_shown) _shown->StopFilm();
}

void QuizzViewModel::setColors() {
  const Quizz& quizz = _runner->Model();
  const std::optional<QColor> own = ColorHelper::ParseHexa(quizz.Color);
  const auto shade = [&](double luminance) { return ToRgb(ToHsl(*own, {}, luminance)); };
  SetBaseColor(own ? *own : Theme().BaseColor);
  SetLightColor(own ? shade(0.8) : Theme().LightColor);
  SetDarkColor(own ? shade(0.3) : Theme().DarkColor);
  SetTextColor(ColorHelper::ParseHexa(quizz.TextColor).value_or(Qt::white));
}

double QuizzViewModel::TitleSize() const {
  const double size = Instance().Item()->Metadata().GetValue("Quiz.TitleSize", 1.0);
  return size > 0 ? std::clamp(size, 0.25, 4.0) : 1;
}

Framework::PictureSource QuizzViewModel::Background() const {
  return PictureSource(Instance().Item()->Extension<QuizzExtension>()->Background());
}

// Pages.

void QuizzViewModel::showCurrentPage() {
  if (_shown) _shown->StopFilm();
  _shown = _runner->CurrentPage();
  if (_pages.IndexOf(_shown.get()) < 0) _pages.Add(_shown);
  if (_ahead == _shown) _ahead = nullptr;
  _filmListening = _shown->FilmOver.Subscribe([this](bool hasFailed) {
    SetDirection(directionOfNext(*_shown));
    _runner->OnFilmOver(hasFailed);
  });
  _shown->StartFilm(/*isStill=*/Instance().RenderOnly());
  SetCurrentPage(_shown.get());
  updateButtons();
}

void QuizzViewModel::prepareNextPage() {
  const QuizzRunner::Page next = _runner->PrepareNextPage();
  if (next == _ahead) return;
  if (_ahead) _pages.Remove(_ahead.get());
  _ahead = next;
  if (_ahead) _pages.Add(_ahead);
}

void QuizzViewModel::Drop(QuizzPageViewModelBase* page) {
  if (page == _shown.get() || page == _ahead.get()) return;
  page->DropFilm();
  _pages.Remove(page);
}

// Buttons.

void QuizzViewModel::updateButtons() {
  RaisePropertiesChanged(&QuizzViewModel::nextCommandEnabledChanged, &QuizzViewModel::previousCommandEnabledChanged,
                         &QuizzViewModel::validateCommandEnabledChanged, &QuizzViewModel::showNextButtonChanged,
                         &QuizzViewModel::showPreviousButtonChanged, &QuizzViewModel::showValidateButtonChanged,
                         &QuizzViewModel::showCommandButtonsChanged, &QuizzViewModel::showProgressBarChanged,
                         &QuizzViewModel::currentStepChanged, &QuizzViewModel::nextTextChanged);
  if (!Instance().RenderOnly()) _preparing.Start(restBeforePreparing, [this] { prepareNextPage(); });
}

bool QuizzViewModel::NextCommandEnabled() const { return _runner->CanGoNext(); }
bool QuizzViewModel::PreviousCommandEnabled() const { return _runner->CanGoPrevious(); }
bool QuizzViewModel::ValidateCommandEnabled() const { return _runner->CurrentPage()->CanGoNext(); }
bool QuizzViewModel::ShowPreviousButton() const { return _runner->CurrentPage()->Index() != 0; }
bool QuizzViewModel::ShowValidateButton() const { return _runner->CurrentPage()->HasCloseMarker(); }
bool QuizzViewModel::ShowCommandButtons() const { return _runner->CanSkip(); }
bool QuizzViewModel::ShowProgressBar() const { return !_runner->CurrentPage()->HideProgressBar(); }

QString QuizzViewModel::NextText() const {
  const QString id = _runner->CurrentPage()->NextPageId();
  const bool isPage = !id.isEmpty() && id != Quizz::EndId && id != Quizz::CloseId;
  return isPage && !_runner->NextPage() ? Res::Format("Quiz.NoPage", Framework::Truncate(id, 16, u'…'))
                                        : Res::Get("Quiz.Next");
}

bool QuizzViewModel::ShowNextButton() const {
  const QuizzPageBase& page = _runner->CurrentPage()->Common();
  const bool mayBeLast = page.IsEndPage || page.HasCloseMarker || page.Index + 1 == std::ssize(_runner->Model().Pages);
  return ShowValidateButton() || NextCommandEnabled() || !mayBeLast;
}

int QuizzViewModel::ProgressBarSteps() const {
  const auto steps = std::ranges::count_if(_runner->Model().Pages, isStep);
  return _runner->Model().IsLinear && steps <= mostSteps ? static_cast<int>(steps) : 0;
}

int QuizzViewModel::CurrentStep() const {
  const QuizzPageBase& page = _runner->CurrentPage()->Common();
  if (page.IsEndPage || page.HasCloseMarker) return ProgressBarSteps();
  const auto& pages = _runner->Model().Pages;
  return ProgressBarSteps() == 0 ? -1
                                 : static_cast<int>(std::count_if(pages.begin(), pages.begin() + page.Index, isStep));
}

void QuizzViewModel::Next() {
  ClassLogger().UIAction("Next");
  SetDirection(directionOfNext(*_shown));
  _runner->GoNext();
}

void QuizzViewModel::Previous() {
  ClassLogger().UIAction("Previous");
  SetDirection(-1);
  _runner->GoPrevious();
}

void QuizzViewModel::Validate() {
  if (!ShowValidateButton() || !ValidateCommandEnabled()) return;
  ClassLogger().UIAction("Validate");
  Instance().RequestClose();
}

void QuizzViewModel::OpenLink(QQuickItem* from) {
  Slides::PoiBase link;
  link.ExternalLink = _runner->CurrentPage()->Common().Link.trimmed();
  link.TargetSlideIndex = Slides::AnchorOf(link.ExternalLink);
  Slides::OpenLink(Instance(), link, ShowSourceOf(from));
}

}  // namespace Ivra::BasePlugin
