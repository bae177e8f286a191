#pragma once
#include <QQuickItem>

#include "Ivra.Core/Actions/MenuAction.h"
#include "Ivra.Framework/UI/Lists/ObservableCollectionMapper.h"
#include "Ivra.Framework/UI/ViewModels/PageViewModelBase.h"
#include "Ivra.Sdk/Activities/IActivitiesService.h"
#include "Ivra.Sdk/Project/IProject.h"

namespace Ivra::UI {

class ParticipantViewModel final : public Ivra::Framework::ObservableObject {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("The dashboard makes it.")
  IVRA_READONLY_PROPERTY(QString, Name, name)
  IVRA_READONLY_PROPERTY(QString, ShortName, shortName)
  IVRA_READONLY_PROPERTY(QColor, Color, color)

 public:
  explicit ParticipantViewModel(const Sdk::IUser& user);
};

/// Starts the session with the audience, hands out its link, and shows who has come.
class ActivitiesDashboardViewModel final : public Ivra::Framework::UI::PageViewModelBase {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("A side bar makes it.")

 public:
  enum class DashboardSessionState { Introduction, Connected, Connecting, Error };
  Q_ENUM(DashboardSessionState)

  IVRA_READONLY_PROPERTY(DashboardSessionState, SessionState, sessionState, DashboardSessionState::Introduction)
  IVRA_READONLY_PROPERTY(QString, ErrorGlyph, errorGlyph)
  IVRA_READONLY_PROPERTY(QString, ErrorMessage, errorMessage)
  /// The technical cause; may be empty.
  IVRA_READONLY_PROPERTY(QString, LastExceptionMessage, lastExceptionMessage)
  /// One for each person, in the order of their coming.
  IVRA_LIST(participants)
  IVRA_LIST(dashboardActions)

  IVRA_COMMAND(StartSessionCommand, startSessionCommand)
  /// Takes the button, out of which the card with the link grows. Both need a link.
  IVRA_COMMAND(QRCodeCommand, qrCodeCommand)
  IVRA_COMMAND(ShareCommand, shareCommand)

 public:
  static constexpr auto View = "qrc:/Ivra/UI/Pages/Project/SideBar/Activities/ActivitiesDashboardView.qml";

  explicit ActivitiesDashboardViewModel(std::shared_ptr<IProject> project);

  /// Runs one of the dashboard's actions.
  Q_INVOKABLE void Run(int index, QQuickItem* button);

 private:
  void updateDashboardSessionState();
  bool hasLink() const;

  const std::shared_ptr<IProject> _project;
  const std::shared_ptr<Sdk::IActivitySession> _session;
  ObservableCollectionMapper<std::shared_ptr<Sdk::IUser>, ParticipantViewModel> _participants;
  ViewModelList<MenuAction> _dashboardActions;
  Subscription _following;
};

}  // namespace Ivra::UI
