#include "Ivra.UI/Controls/Board/Interaction/Internal/State.h"

#include <QGuiApplication>
#include <QInputMethod>

#include "Ivra.UI/Controls/Board/Interaction/Internal/DrawingStates.h"

namespace Ivra::UI {

State::State(InteractionManager& manager, Sdk::InteractionState flags, Permissions allows)
    : Flags(flags),
      AllowManipulation(allows.Manipulation),
      AllowAttach(allows.Attach),
      _manager(manager),
      _item(manager.Item) {}

void State::Leave(const State& next) {
  _timer.Stop();
  _frames.Reset();
  onLeave(next);
}

void State::play(Milliseconds duration, std::function<void(Milliseconds)> frame, std::function<void()> done) {
  frame(0ms);
  _frames = _manager.Frames.EachFrame(std::move(frame));
  _timer.Start(duration, std::move(done));
}

bool State::tryStartPenDrawing(const Pointer& pointer) {
  const bool mayDraw =
      pointer.Kind == PointerKind::VirtualPen || (pointer.Kind == PointerKind::Pen && !_item.IsPenDisabled());
  if (!mayDraw || !pointer.IsOverInk || !_manager.TakesInk()) return false;
  const bool isTypedOnBeside = Flags.IsTextInput && !QGuiApplication::inputMethod()->isVisible();
  if (!isTypedOnBeside) _manager.Enter<PenDrawingState>();
  return true;
}

}  // namespace Ivra::UI
