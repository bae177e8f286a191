#include "Ivra.Media/Controls/ControlBarViewModel.h"

#include "Ivra.Core/Items/Item.h"

namespace Ivra::Media {
namespace {

constexpr Milliseconds timeShown = 5s;

double inSeconds(Milliseconds time) { return std::chrono::duration<double>(time).count(); }

}  // namespace

QString FormatTime(Milliseconds time) {
  const qint64 seconds = time / 1s;
  const QString rest = QString::asprintf("%02lld:%02lld", seconds / 60 % 60, seconds % 60);
  return time < 1h ? rest : QString::number(time / 1h) + ':' + rest;
}

ControlBarViewModel::ControlBarViewModel(bool isAlwaysShown) : _isAlwaysShown(isAlwaysShown) { KeepShown(); }

Subscription ControlBarViewModel::AvoidMenuOf(const IWorkspaceItemInstance& instance) {
  const auto avoid = [this, &instance] {
    constexpr double margin = 20;
    const bool isLeft = instance.MenuPosition() == Core::ItemMenuPosition::Left;
    SetLeftShortcutActionsLength(margin + (isLeft ? instance.ShortcutWidth() : 0));
    SetRightShortcutActionsLength(margin + (isLeft ? 0 : instance.ShortcutWidth()));
  };
  avoid();
  return instance.MenuPositionChanged.Subscribe(avoid);
}

void ControlBarViewModel::ShowTime(Milliseconds position, Milliseconds duration) {
  SetHasTimeLine(true);
  SetDuration(inSeconds(duration));
  SetDurationText(FormatTime(duration));
  if (!_isSliderHeld) showPosition(position);
}

void ControlBarViewModel::showPosition(Milliseconds position) {
  SetPosition(inSeconds(position));
  SetPositionText(FormatTime(position));
}

void ControlBarViewModel::Show() {
  if (SetIsShown(true)) KeepShown();
}

void ControlBarViewModel::KeepShown() {
  if (_isAlwaysShown || _isSliderHeld) return _hiding.Stop();
  _hiding.Start(timeShown, [this] {
    SetIsShown(false);
    SetIsListOpen(false);
  });
}

void ControlBarViewModel::HoldSlider(bool isHeld) {
  _isSliderHeld = isHeld;
  KeepShown();
  if (!isHeld && _target) SeekRequested.Raise(*std::exchange(_target, {}));
}

void ControlBarViewModel::MoveSlider(double seconds) {
  _target = Milliseconds(qRound64(seconds * 1000));
  showPosition(*_target);
  HoldSlider(_isSliderHeld);
}

void ControlBarViewModel::ToggleMute() {
  KeepShown();
  if (HasAudio()) SetIsMuted(!IsMuted());
}

void ControlBarViewModel::ToggleList() {
  KeepShown();
  SetIsListOpen(!IsListOpen());
}

void ControlBarViewModel::Choose(int index) {
  KeepShown();
  SetIsListOpen(false);
  SourceChosen.Raise(index);
}

void ControlBarViewModel::Next() {
  KeepShown();
  NextRequested.Raise();
}

void ControlBarViewModel::Previous() {
  KeepShown();
  PreviousRequested.Raise();
}

}  // namespace Ivra::Media
