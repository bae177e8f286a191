#pragma once
#include <QPointF>
#include <memory>

#include "Ivra.Sdk/Board/InteractionState.h"

namespace Ivra::Sdk {

/// An item view that takes one-finger drags for itself, to turn a model or look around a panorama.
class ICustomManipulationHandler {
 public:
  virtual ~ICustomManipulationHandler() = default;

  virtual void OnEnter(const InteractionState& previous) = 0;
  virtual void OnLeave(const InteractionState& next) = 0;
  /// One step of a drag, in the item's own unrotated frame. Pinches and turns never arrive: they move the item.
  virtual void ApplyManipulationDelta(QPointF translation, bool inertial) = 0;
};

struct CustomInteraction {
  std::weak_ptr<ICustomManipulationHandler> Handler;
  bool ReportsManipulation = false;   // The item counts as manipulated during a drag, and so hides its chrome.
  bool KeepAfterManipulation = true;  // The interaction goes on after a pinch has moved the item.
  bool AcceptInertia = false;         // The handler also gets the glide after a flick.
};

/// What holds the keyboard while text is typed into an item.
class ITextInput {
 public:
  virtual ~ITextInput() = default;

  virtual void GetFocus() = 0;
  virtual void ReleaseFocus() = 0;
};

/// What an item's view may ask of the board item that shows it.
class IInteractionManager {
 public:
  virtual ~IInteractionManager() = default;

  /// From now on, one-finger drags go to the handler: until `StopCustomInteraction`, or until nobody has used the item
  /// for ten seconds.
  virtual void StartCustomInteraction(CustomInteraction interaction) = 0;
  virtual void StopCustomInteraction() = 0;
  virtual void StartTextInput(std::weak_ptr<ITextInput> input) = 0;
  /// To be called by a text box that has let go of the keyboard by itself.
  virtual void StopTextInput() = 0;
  /// Tells the board that somebody is still using the item, so that it doesn't count as left alone.
  virtual void KeepAlive() = 0;
};

}  // namespace Ivra::Sdk
