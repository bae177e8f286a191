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
  /// The names of a playlist's entries; none for a single file.
  IVRA_PROPERTY(QStringList, Sources, sources)
  IVRA_PROPERTY(int, SourceIndex, sourceIndex)
  IVRA_READONLY_PROPERTY(bool, IsListOpen, isListOpen, false)
  /// In pixels: what stays free for the item's buttons.
  IVRA_PROPERTY(double, LeftShortcutActionsLength, leftShortcutActionsLength, 20)
  IVRA_PROPERTY(double, RightShortcutActionsLength, rightShortcutActionsLength, 50)
  /// False until the host has told a time: a live picture has none.
  IVRA_READONLY_PROPERTY(bool, HasTimeLine, hasTimeLine, false)
  /// In seconds. While the slider is held, the position is the finger's.
  IVRA_READONLY_PROPERTY(double, Position, position)
  IVRA_READONLY_PROPERTY(double, Duration, duration)
  IVRA_READONLY_PROPERTY(QString, PositionText, positionText)
  IVRA_READONLY_PROPERTY(QString, DurationText, durationText)

 public:
  explicit ControlBarViewModel(bool isAlwaysShown);

  /// Keeps clear of the item's buttons, for as long as the subscription lives.
  Subscription AvoidMenuOf(const IWorkspaceItemInstance& instance);
  void ShowTime(Milliseconds position, Milliseconds duration);
  /// A bar that shows already gets no more time.
  Q_INVOKABLE void Show();

  // What people do. Each gives the bar its whole time again.
  Q_INVOKABLE void KeepShown();
  Q_INVOKABLE void HoldSlider(bool isHeld);
  Q_INVOKABLE void MoveSlider(double seconds);
  Q_INVOKABLE void ToggleMute();
  Q_INVOKABLE void ToggleList();
  Q_INVOKABLE void Choose(int index);
  Q_INVOKABLE void Next();
  Q_INVOKABLE void Previous();

  /// Of a slider that is held, only when it is let go.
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
