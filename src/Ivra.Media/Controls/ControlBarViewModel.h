#pragma once
#include "Ivra.Framework/Core/Clock.h"
#include "Ivra.Framework/UI/ViewModels/ViewModelBase.h"
#include "Ivra.Sdk/Project/IWorkspaceItemInstance.h"

namespace Ivra::Media {

/// "04:05", and from an hour on "1:04:05".
QString FormatTime(Milliseconds time);

/// The strip along the bottom of an item that plays. It shows what its host sets, tells the host what people do, and
/// hides when it is left alone. It knows no player.
class ControlBarViewModel : public Ivra::Framework::UI::ViewModelBase {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("")
  IVRA_READONLY_PROPERTY(bool, IsShown, isShown, true)
  IVRA_PROPERTY(bool, HasAudio, hasAudio, false)
  IVRA_PROPERTY(bool, IsMuted, isMuted, false)
  /// The names of a playlist's entries; empty for a single file.
  IVRA_PROPERTY(QStringList, Sources, sources)
  IVRA_PROPERTY(int, SourceIndex, sourceIndex)
  IVRA_READONLY_PROPERTY(bool, IsListOpen, isListOpen, false)
  /// How much of the bar's ends stays free for the item's buttons, in pixels.
  IVRA_PROPERTY(double, LeftShortcutActionsLength, leftShortcutActionsLength, 20)
  IVRA_PROPERTY(double, RightShortcutActionsLength, rightShortcutActionsLength, 50)
  /// Whether the bar has a slider for the time. False until `ShowTime` is called: a live picture has no time.
  IVRA_READONLY_PROPERTY(bool, HasTimeLine, hasTimeLine, false)
  /// How far the film has come, in seconds. While somebody holds the slider, this is where they hold it.
  IVRA_READONLY_PROPERTY(double, Position, position)
  IVRA_READONLY_PROPERTY(double, Duration, duration)
  IVRA_READONLY_PROPERTY(QString, PositionText, positionText)
  IVRA_READONLY_PROPERTY(QString, DurationText, durationText)

 public:
  explicit ControlBarViewModel(bool isAlwaysShown);

  /// Keeps clear of the item's buttons, for as long as the subscription lives.
  Subscription AvoidMenuOf(const IWorkspaceItemInstance& instance);
  void ShowTime(Milliseconds position, Milliseconds duration);
  /// Shows the bar for a while. If it is shown already, it does not stay longer for that.
  Q_INVOKABLE void Show();

  // Called by the view for what people do with the bar. Each call lets it stay for its whole time again.
  Q_INVOKABLE void KeepShown();
  Q_INVOKABLE void HoldSlider(bool isHeld);
  Q_INVOKABLE void MoveSlider(double seconds);
  Q_INVOKABLE void ToggleMute();
  Q_INVOKABLE void ToggleList();
  Q_INVOKABLE void Choose(int index);
  Q_INVOKABLE void Next();
  Q_INVOKABLE void Previous();

  /// Raised when somebody chooses a time with the slider: not while they hold it, but when they let go.
  Event<Milliseconds> SeekRequested;
  Event<int> SourceChosen;
  Event<> NextRequested, PreviousRequested;

 private:
  void showPosition(Milliseconds position);

  const bool _isAlwaysShown;
  bool _isSliderHeld = false;
  std::optional<Milliseconds> _target;
  Timer _hiding;
};

}  // namespace Ivra::Media
