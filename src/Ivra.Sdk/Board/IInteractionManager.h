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
  bool ReportsManipulation = false;   // The item counts as manipulated meanwhile, and so hides its chrome.
  bool KeepAfterManipulation = true;  // It goes on after a pinch has moved the item.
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

  /// Lasts until it is stopped, or for ten seconds after the last sign of life.
  virtual void StartCustomInteraction(CustomInteraction interaction) = 0;
  virtual void StopCustomInteraction() = 0;
  virtual void StartTextInput(std::weak_ptr<ITextInput> input) = 0;
  /// The text box has let go of the keyboard by itself.
  virtual void StopTextInput() = 0;
  /// Somebody is still using the item.
  virtual void KeepAlive() = 0;
};

}  // namespace Ivra::Sdk
