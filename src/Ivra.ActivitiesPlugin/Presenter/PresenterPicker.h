#pragma once
#include "Ivra.ActivitiesPlugin/Presenter/PresentersActivity.h"
#include "Ivra.Core/Actions/MenuAction.h"
#include "Ivra.Framework/UI/Lists/ObservableCollectionMapper.h"
#include "Ivra.Framework/UI/ViewModels/ViewModelBase.h"

namespace Ivra::ActivitiesPlugin {

/// Somebody who could present.
class CandidateViewModel final : public Ivra::Framework::ObservableObject {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("The picker makes it.")
  IVRA_READONLY_PROPERTY(QString, Name, name)
  IVRA_READONLY_PROPERTY(QString, ShortName, shortName)
  IVRA_READONLY_PROPERTY(QColor, Color, color)

 public:
  explicit CandidateViewModel(std::shared_ptr<Sdk::IUser> user);
  const std::shared_ptr<Sdk::IUser> User;
};

/// Behind the button by which an item is handed to somebody in the audience: who has it, and who could.
class PresenterPicker : public Ivra::Framework::ObservableObject {
  Q_OBJECT
  QML_ELEMENT
  /// The menu's action. It is checked while its picker is wanted.
  Q_PROPERTY(QObject* action READ Action WRITE SetAction NOTIFY actionChanged REQUIRED)
  /// Of whoever presents the item; empty while nobody does.
  IVRA_READONLY_PROPERTY(QString, ShortName, shortName)
  IVRA_READONLY_PROPERTY(QString, PresenterName, presenterName)
  IVRA_READONLY_PROPERTY(bool, IsPresented, isPresented, false)
  IVRA_READONLY_PROPERTY(bool, IsOpen, isOpen, false)
  IVRA_LIST(people)

 public:
  QObject* Action() const { return _action; }
  void SetAction(QObject* action);
  Q_SIGNAL void actionChanged();

  Q_INVOKABLE void Close();
  Q_INVOKABLE void Start(Ivra::ActivitiesPlugin::CandidateViewModel* candidate);
  Q_INVOKABLE void Stop();

 private:
  static std::shared_ptr<Sdk::IActivitySession> currentSession();
  void open(const Sdk::IActivitySession& session);
  void start(const std::shared_ptr<Sdk::IUser>& user);
  void follow();

  QPointer<MenuAction> _action;
  std::weak_ptr<IWorkspaceItemInstance> _instance;
  std::shared_ptr<PresentersActivity> _activity;
  ObservableCollectionMapper<std::shared_ptr<Sdk::IUser>, CandidateViewModel> _people;
  Subscriptions _following;
};

}  // namespace Ivra::ActivitiesPlugin
