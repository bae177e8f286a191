#include "Ivra.Common/Actions/RotationAction.h"

#include "Ivra.Core/Actions/ActionDetails.h"
#include "Ivra.Core/Actions/MenuAction.h"
#include "Ivra.Core/Metadata/ItemDataKeys.h"
#include "Ivra.Core/Metadata/MetadataContainer.h"
#include "Ivra.Framework/Core/Logger.h"
#include "Ivra.Framework/Core/Text/Glyphs.h"
#include "Ivra.Framework/Services/Res.h"
#include "Ivra.Ink/InkAnnotation.h"
#include "Ivra.Sdk/Project/IWorkspaceItemInstance.h"

namespace Ivra::Common {
namespace {

/// What keeps the instance from turning, or nothing: all its pages turn, but neither their ink nor what sticks there.
QString obstacleOf(const IWorkspaceItemInstance& instance) {
  bool isFixed = instance.HasParent() || !instance.Children().empty();
  for (const auto& page : instance.Instance()->Pages()) {
    if (!page->Annotation()->IsEmpty()) return "Ink";
    // Of the current page the children count: the page still lists one that is just leaving.
    isFixed |= page->Id() != instance.CurrentPageId() && !page->Instances().empty();
  }
  return isFixed ? "Fixed" : QString();
}

void enableWhileBare(MenuAction& action, IWorkspaceItemInstance& instance) {
  const auto update = [&] {
    const QString obstacle = obstacleOf(instance);
    action.SetIsEnabled(obstacle.isEmpty());
    action.SetLabel(Res::Get("Common.Menu.Rotate" + obstacle));
  };
  // Only a page that exists can be listened to, and a pen may be the one to create it.
  const auto followInk = [&instance, update, ink = std::make_shared<Subscription>()] {
    const auto page = instance.Instance()->FindPage(instance.CurrentPageId());
    *ink = page ? page->Annotation()->Invalidated.Subscribe(update) : Subscription();
    update();
  };
  action.Listening += instance.ParentChanged.Subscribe(update);
  action.Listening += instance.ChildrenChanged.Subscribe(update);
  action.Listening += instance.CurrentPageChanged.Subscribe(followInk);
  action.Listening += instance.InteractionStateChanged.Subscribe(followInk);
  followInk();
}

}  // namespace

void EnsureRotationAction(IWorkspaceItemInstance& instance, std::function<bool()> canTurn) {
  instance.EnsureAction("rotate", [&](MenuAction& action) {
    action.SetIcon(Glyphs::Rotate);
    enableWhileBare(action, instance);
    action.OnAction([&instance, canTurn] {
      if (!obstacleOf(instance).isEmpty() || (canTurn && !canTurn())) return;
      Logger("RotationActionViewModel").UIAction("Rotate", DetailsOf(instance));
      instance.Data().SetValue(ItemDataKeys::Orientation, (instance.Instance()->Orientation() + 90) % 360);
    });
  });
}

int OwnTurnOf(const IWorkspaceItemInstance& instance) {
  const int degrees =
      instance.Instance()->Orientation() - instance.Metadata().GetValue(ItemDataKeys::Orientation, 0) % 360;
  return (degrees + 720) % 360 / 90 * 90;
}

void RequestTurn(IWorkspaceItemInstance& instance, int degrees, double aspectRatio) {
  const double stretch = std::sqrt(aspectRatio / instance.AspectRatio());
  instance.RequestSizeChange(
      {.RelativeCenter = {0.5, 0.5}, .ScaleX = stretch, .ScaleY = 1 / stretch, .Rotation = degrees});
}

}  // namespace Ivra::Common
