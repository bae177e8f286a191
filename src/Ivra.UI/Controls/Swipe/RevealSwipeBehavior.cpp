/*
 * Turns a drag into an offset for the face. The last progress reported decides at the end whether
 * the command runs, so dragging back below the threshold calls it off.
 */
#include "Ivra.UI/Controls/Swipe/RevealSwipeBehavior.h"

namespace Ivra::UI {

void RevealSwipeBehavior::Start() {
  _offset = 0;
  SetOverThreshold(false);
}

double RevealSwipeBehavior::Swipe(double distance, double progress) {
  if (progress < 1) _offset = distance;
  SetOverThreshold(progress > RelativeActivationThreshold());
  return std::max(0.0, _offset);
}

void RevealSwipeBehavior::Stop() {
  if (OverThreshold() && _command && _command->CanExecute(CommandParameter())) _command->Execute(CommandParameter());
}

}  // namespace Ivra::UI
