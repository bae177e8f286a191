#include "Ivra.UI/Pages/Project/SideBar/Activities/ActivitiesDashboardViewModel.h"

#include "Ivra.Common/UI/ItemViewModelBase.h"
#include "Ivra.Framework/Core/Ioc.h"
#include "Ivra.Framework/Core/Text/Glyphs.h"
#include "Ivra.Framework/Core/Text/StringExtensions.h"
#include "Ivra.Framework/Services/Res.h"
#include "Ivra.Sdk/Services/ISessionService.h"
#include "Ivra.UI/Items/ActivitiesLink/ActivityLinkPlugin.h"
#include "Ivra.UI/Items/ActivitiesLink/SessionLink.h"
#include "Ivra.UI/Services/Export/ShareSheet.h"

namespace Ivra::UI {
namespace {

/// More than any row can show, and little enough to be laid out.
constexpr qsizetype LongestName = 100;

}  // namespace

ParticipantViewModel::ParticipantViewModel(const Sdk::IUser& user) {
  SetName(Framework::Truncate(user.Name(), LongestName));
  SetShortName(user.ShortName());
  SetColor(user.Theme().BaseColor);
}

ActivitiesDashboardViewModel::ActivitiesDashboardViewModel(std::shared_ptr<IProject> project)
    : _project(std::move(project)), _session(Resolve<Sdk::IActivitiesService>()->Session()) {
  _dashboardActions.Reset(Resolve<Sdk::IActivitiesService>()->GetOrCreateDashboardActions());
  _following = _session->StateChanged.Subscribe([this] { updateDashboardSessionState(); });
  _participants.Follow(_session->Users(), [](const auto& user) { return MakeShared<ParticipantViewModel>(*user); });
  updateDashboardSessionState();
}

void ActivitiesDashboardViewModel::updateDashboardSessionState() {
  const Sdk::ActivityException failure = _session->LastActivityException().value_or(Sdk::ActivityException());
  SetErrorGlyph(failure.Glyph.isEmpty() ? Glyphs::ServerError : failure.Glyph);
  SetErrorMessage(failure.Message.isEmpty() ? Res::Get("Activities.Dashboard.ServerError") : failure.Message);
  SetLastExceptionMessage(MessageOf(failure.Exception));

  using enum DashboardSessionState;
  const Sdk::SessionState state = _session->State();
  const bool hasFailed = state == Sdk::SessionState::Error && failure.Type != Sdk::ActivityExceptionType::None;
  SetSessionState(state == Sdk::SessionState::Creating  ? Connecting
                  : state == Sdk::SessionState::Created ? Connected
                  : hasFailed                           ? Error
                                                        : Introduction);
}

bool ActivitiesDashboardViewModel::hasLink() const { return !Items::SessionUriOf(_session->PublicUri()).isEmpty(); }

RelayCommand* ActivitiesDashboardViewModel::StartSessionCommand() {
  return GetCheckCommand("Activities.Dashboard.StartSession", [this] { Safe::Forget("Start", _session->Start()); });
}

RelayCommand* ActivitiesDashboardViewModel::QRCodeCommand() {
  const auto show = [this](QQuickItem* button) {
    if (const auto card =
            _project->GetOrCreatePluginItem<Items::ActivitiesLinkExtension>(Items::ActivityLinkPlugin::Id))
      Resolve<ISessionService>()->ShowItem(card, Common::ItemViewModelBase::ShowSourceOf(button));
  };
  return GetCheckCommand<QQuickItem*>("Activities.Dashboard.QRCode", show,
                                      {.CanExecute = [this](QQuickItem*) { return hasLink(); }});
}

RelayCommand* ActivitiesDashboardViewModel::ShareCommand() {
  const auto share = [this] {
    return ShareSheet::ShareLinkAsync(Res::Get("Activities.Share.Title"), Res::Get("Activities.Share.Text"),
                                      Items::SessionUriOf(_session->PublicUri()));
  };
  return GetCheckCommand("Activities.Dashboard.ShareSessionLink", share, {.CanExecute = [this] { return hasLink(); }});
}

void ActivitiesDashboardViewModel::Run(int index, QQuickItem* button) {
  _dashboardActions[index]->Invoke(Common::ItemViewModelBase::ShowSourceOf(button));
}

}  // namespace Ivra::UI
