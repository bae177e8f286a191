#include "Ivra.Media/Actions/MediaActions.h"

#include <QScopedValueRollback>

#include "Ivra.Core/Actions/ActionDetails.h"
#include "Ivra.Core/Actions/MenuAction.h"
#include "Ivra.Core/Metadata/MetadataContainer.h"
#include "Ivra.Framework/Core/Logger.h"
#include "Ivra.Framework/Core/Text/Glyphs.h"
#include "Ivra.Framework/Services/Res.h"
#include "Ivra.Media/Items/MediaData.h"

namespace Ivra::Media {
namespace {

/// Empty where there is nothing to press.
QString iconOf(PlayerState state) {
  if (state == PlayerState::None || state == PlayerState::Error) return {};
  if (state == PlayerState::Playing) return Glyphs::Pause;
  return state == PlayerState::Ended ? Glyphs::PlayAgain : Glyphs::Play;
}

/// Runs `show` now, and at each change of the data.
void follow(MenuAction& action, const MetadataContainer& data, const std::function<void()>& show) {
  action.Listening += data.ValueChanged.Subscribe([show](const QString&) { show(); });
  show();
}

}  // namespace

void EnsurePlayPauseAction(IWorkspaceItemInstance& instance) {
  instance.EnsureAction("playPause", [&](MenuAction& action) {
    const auto state = [&instance] { return instance.Data().GetValue(PlayerStateKey, PlayerState::Paused); };
    action.DefaultLocation = ActionLocation::Shortcut;
    action.FollowsMetadata = false;
    follow(action, instance.Data(), [&action, state] {
      action.SetIcon(iconOf(state()));
      action.SetLabel(Res::Get(state() == PlayerState::Playing ? "Media.Pause" : "Media.Play"));
      action.SetIsVisible(!action.Icon().isEmpty());
    });
    action.OnAction([&instance, state] {
      Logger("PlayPauseActionViewModel").UIAction("Media.PlayPause");
      const bool isPlaying = state() == PlayerState::Playing;
      const QScopedValueRollback isModified(instance.Data().Modified);  // It is never restored.
      instance.Data().SetValue(PlayerStateKey, isPlaying ? PlayerState::Paused : PlayerState::Playing);
    });
  });
}

void EnsureLoopAction(IWorkspaceItemInstance& instance) {
  instance.EnsureAction("loop", [&](MenuAction& action) {
    action.SetLabel(Res::Get("Video.Menu.Loop"));
    action.SetIcon(Glyphs::Loop);
    action.SetIsToggle(true);
    action.FollowsMetadata = false;
    follow(action, instance.Data(), [&] { action.SetIsChecked(instance.Data().GetValue(LoopKey, false)); });
    action.OnAction([&] {
      const bool loops = !action.IsChecked();
      Logger("LoopActionViewModel").UIAction(loops ? "Loop.Activate" : "Loop.Deactivate", DetailsOf(instance));
      instance.Data().SetValue(LoopKey, loops);
    });
  });
}

}  // namespace Ivra::Media
