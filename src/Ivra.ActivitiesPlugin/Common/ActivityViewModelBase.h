#pragma once
#include "Ivra.Common/UI/ItemViewModelBase.h"
#include "Ivra.Core/Metadata/ItemDataKeys.h"
#include "Ivra.Framework/Core/Clock.h"
#include "Ivra.Sdk/Activities/IActivitiesService.h"
#include "Ivra.Sdk/Items/IGatheredData.h"

namespace Ivra::ActivitiesPlugin {

/// Where an activity's board keeps its results, in its instance's data.
namespace ActivityDataKeys {
inline constexpr auto& Data = ItemDataKeys::Answers;
inline constexpr char Users[] = "activity.users";
/// The session in which the results came together.
inline constexpr char SessionId[] = "activity.sessionId";
inline constexpr char Running[] = "activity.running";
}  // namespace ActivityDataKeys

/// Ties a board item to its activity in the session with the audience: its name, its state, its menu and its results.
///
/// A kind's `OnInitialize` calls `Attach` for its activity, fills it, and then calls `Follow`. Where the view is only
/// drawn, it shows the results, and neither stops the activity nor writes anything.
class ActivityViewModelBase : public Ivra::Common::ItemViewModelBase, public Sdk::IGatheredData {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("The board makes those of the kinds.")

 public:
  /// As `Sdk::ActivityState`.
  enum class Phase { Created, Starting, Started, Stopped, Disabled, Error };
  Q_ENUM(Phase)

  IVRA_READONLY_PROPERTY(QString, ActivityName, activityName)
  IVRA_READONLY_PROPERTY(Phase, CurrentPhase, phase, Phase::Created)
  /// Why the session has failed, while the activity suffers from it.
  IVRA_READONLY_PROPERTY(QString, ErrorGlyph, errorGlyph)
  IVRA_READONLY_PROPERTY(QString, ErrorLabel, errorLabel)
  IVRA_READONLY_PROPERTY(bool, IsSessionAlive, isSessionAlive, false)
  /// The name of the item's kind, with which the keys of its texts begin.
  IVRA_READONLY_PROPERTY(QString, Tag, tag)
  IVRA_COMMAND(StartActivityCommand, startActivityCommand)

 public:
  /// While somebody types. An empty name is not kept.
  Q_INVOKABLE void Rename(const QString& name);
  /// Somebody has typed: a board without a name gets its item's, or else its kind's.
  Q_INVOKABLE void EndRenaming();

  /// From now on, pictures of the board show what lies below that element of the view.
  Q_INVOKABLE void KeepOutOfPictures(QQuickItem* element) {
    Instance().SetVisualBehavior(element, VisualBehavior::HideOnRender | VisualBehavior::ShowWhenSmall);
  }

  void StoreGatheredData() final;

 protected:
  /// The activity of this item: the one that the session knows, or a new one. Null without a session.
  template <std::derived_from<Sdk::ActivityBase> Activity>
  std::shared_ptr<Activity> Attach() {
    if (!prepare()) return nullptr;
    const auto activity = _activitySession->GetOrCreateActivity<Activity>(
        Instance().Id(), isOfThisSession(), Instance().Data().HasValue(ActivityDataKeys::Data));
    attachTo(activity);
    return activity;
  }
  /// Shows the activity's state from now on, and offers to pause it.
  void Follow();

  const std::shared_ptr<Sdk::IActivitySession>& ActivitySession() const { return _activitySession; }
  bool IsCurrentActivity() const;

  /// The results have changed: they are written before long, and before anybody reads the data.
  void SaveSoon();
  /// The record of all results; null where there are none.
  virtual Json Results() const { return {}; }

  void OnCleanup() override;

 private:
  bool prepare();
  bool isOfThisSession() const;
  void attachTo(std::shared_ptr<Sdk::ActivityBase> activity);
  void followSession();
  void followActivity();
  void ensureStateAction();
  Task<> startAsync();

  std::shared_ptr<Sdk::IActivitySession> _activitySession;
  std::shared_ptr<Sdk::ActivityBase> _activity;
  bool _hasGathered = false;
  Timer _saving;
};

}  // namespace Ivra::ActivitiesPlugin
