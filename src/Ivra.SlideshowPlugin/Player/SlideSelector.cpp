#include "Ivra.SlideshowPlugin/Player/SlideSelector.h"

#include "Ivra.Core/Actions/ActionDetails.h"
#include "Ivra.Core/Actions/MenuAction.h"
#include "Ivra.Core/Items/Item.h"
#include "Ivra.Framework/Core/Logger.h"
#include "Ivra.Framework/Services/Res.h"

namespace Ivra::SlideshowPlugin::SlideSelector {
namespace {

constexpr Logger logger{"SlideshowViewModel"};
const QString pagePrefix = "slideSelector";

void toggle(IWorkspaceItemInstance& instance) {
  const QString slide = SlidePageId(instance);
  if (IsShown(instance))
    instance.ChangeCurrentPage(slide.isEmpty() ? instance.Item()->DefaultPageId : slide);
  else
    instance.ChangeCurrentPage(pagePrefix + ':' + slide);
}

/// Now, and at each change of the instance's data or page.
void follow(MenuAction& action, IWorkspaceItemInstance& instance, const std::function<void()>& update) {
  action.Listening += instance.Data().ValueChanged.Subscribe([update](const QString&) { update(); });
  action.Listening += instance.CurrentPageChanged.Subscribe(update);
  update();
}

}  // namespace

bool IsShown(const IWorkspaceItemInstance& instance) {
  return instance.CurrentPageId().startsWith(pagePrefix, Qt::CaseInsensitive);
}

QString SlidePageId(const IWorkspaceItemInstance& instance) {
  const QString& id = instance.CurrentPageId();
  return IsShown(instance) ? id.mid(pagePrefix.size()).remove(':') : id;
}

void EnsureSelectorAction(IWorkspaceItemInstance& instance) {
  instance.EnsureAction("slides", [&](MenuAction& action) {
    action.SetLabel(Res::Get("Slideshow.Menu.Slides"));
    action.SetIcon("grid_view");
    follow(action, instance, [&] {
      action.SetIsVisible(!instance.Data().HasValue("remote.controlledBy"));
      action.SetIsEnabled(action.IsVisible());
    });
    action.OnAction([&] {
      logger.UIAction("SlideSelector", DetailsOf(instance));
      toggle(instance);
      action.GoBackOrCloseMenu();
    });
  });
}

void EnsureCaptureAction(IWorkspaceItemInstance& instance) {
  instance.EnsureAction("slideCapture", [&](MenuAction& action) {
    action.SetLabel(Res::Get("Slideshow.Menu.Capture"));
    action.SetIcon("add_photo_alternate");
    action.SetIsToggle(true);
    action.DefaultLocation = ActionLocation::Shortcut;
    action.FollowsMetadata = false;
    follow(action, instance, [&] {
      action.SetIsVisible(IsShown(instance));
      action.SetIsChecked(instance.Data().GetValue(CaptureModeKey, false));
    });
    action.OnAction([&] {
      UIActionDetails details = DetailsOf(instance);
      details.Properties.emplace_back("Toggled", Json(!action.IsChecked()).ToText());
      logger.UIAction("ToggleCapture", details);
      instance.Data().SetValue(CaptureModeKey, action.IsChecked() ? Json() : Json(true));
    });
  });
}

}  // namespace Ivra::SlideshowPlugin::SlideSelector
