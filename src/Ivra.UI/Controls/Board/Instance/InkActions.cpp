/*
 * Builds the ink sub-menu of one item instance, whose entries read and write that instance's
 * current ink. Each choice goes through one builder, which pairs a function that shows the ink
 * with one that alters it. Choosing an entry copies the current ink, changes one part of the copy
 * and sets it back, and a change of the ink refreshes the entries. Input, colour and pen therefore
 * live in the ink, not in the menu; only the eraser keeps something of its own, the pen to return
 * to.
 */
#include "Ivra.UI/Controls/Board/Instance/InkActions.h"

#include "Ivra.Core/Actions/ActionDetails.h"
#include "Ivra.Core/Actions/MenuAction.h"
#include "Ivra.Core/Items/Item.h"
#include "Ivra.Framework/Core/Logger.h"
#include "Ivra.Framework/Core/Ownership.h"
#include "Ivra.Framework/Core/Text/Glyphs.h"
#include "Ivra.Framework/Services/Res.h"

// The instance owns these actions and cleans them up when it is closed, so their functions refer to it plainly.
namespace Ivra::UI {
namespace {

using Ink::InkColor, Ink::InkInput, Ink::Pen;

constexpr Logger logger{"InkActionViewModel"};

// Metadata without the value counts as disabled, because the default is true. Without a project
// only the item's own metadata can enable ink, and an item that cannot be annotated is not offered
// it in either case.
bool isOffered(const IWorkspaceItemInstance& instance) {
  const auto enablesInk = [](const std::shared_ptr<Core::Item>& item) {
    return item && !item->Metadata().GetValue("actions.ink.disabled", true);
  };
  const auto project = instance.Project();
  return instance.Item()->CanAnnotate &&
         (enablesInk(instance.Item()) || (project && enablesInk(project->UniverseRootItem())));
}

/// An entry that `show`s the current ink whenever that changes, and lets `change` alter it when it is chosen.
std::shared_ptr<MenuAction> entry(IWorkspaceItemInstance& instance,
                                  std::function<void(MenuAction&, const Ink::Ink&)> show,
                                  std::function<void(Ink::Ink&)> change) {
  const auto action = MakeShared<MenuAction>();
  // Holds the action by plain reference: a shared pointer here would let the subscription keep
  // alive the very action that holds it in Listening. The first call sets the look before any
  // change arrives.
  const auto refresh = [&instance, &shown = *action, show] { show(shown, instance.CurrentInk()); };
  refresh();
  action->Listening += instance.CurrentInkChanged.Subscribe(refresh);
  action->OnAction([&instance, change] {
    Ink::Ink ink = instance.CurrentInk();
    change(ink);
    instance.SetCurrentInk(ink);
  });
  return action;
}

std::shared_ptr<MenuAction> asToggle(std::shared_ptr<MenuAction> action, const QString& label, const QString& icon) {
  action->SetIsToggle(true);
  action->SetLabel(Res::Get(label));
  action->SetIcon(icon);
  return action;
}

std::shared_ptr<MenuAction> touchInput(IWorkspaceItemInstance& instance) {
  const auto show = [](MenuAction& action, const Ink::Ink& ink) { action.SetIsChecked(ink.Input == InkInput::Touch); };
  const auto change = [&instance](Ink::Ink& ink) {
    // Read before the input is changed, since both the log entry and the new value depend on it.
    // Switching off gives Pen, whatever was set before Touch.
    const bool wasOn = ink.Input == InkInput::Touch;
    logger.UIAction(wasOn ? "TouchPen.Deactivate" : "TouchPen.Activate", DetailsOf(instance));
    ink.Input = wasOn ? InkInput::Pen : InkInput::Touch;
  };
  return asToggle(entry(instance, show, change), "Menu.Ink.Touch", Glyphs::TouchInk);
}

std::shared_ptr<MenuAction> colorGroup(IWorkspaceItemInstance& instance, std::initializer_list<InkColor> colors) {
  const auto group = MakeShared<MenuAction>();
  group->SetLabel("Color group");
  group->DefaultLocation = ActionLocation::InPlace;
  for (const InkColor color : colors) {
    const auto show = [color](MenuAction& action, const Ink::Ink& ink) {
      const bool isCurrent = ink.InkColor == color;
      action.SetIcon(isCurrent ? Glyphs::CurrentInkColor : Glyphs::InkColor);
      // The shade depends on the Highlight of the current pen, so choosing another pen can
      // recolour these entries too.
      action.SetIconColor(Ink::Ink::GetColor(color, ink.Pen.Highlight, !isCurrent));
      action.SetFillIcon(isCurrent ? Glyphs::InkColorRing : "");
      action.SetFillColor(Ink::Ink::GetColor(color, ink.Pen.Highlight, true));
    };
    const auto& action =
        group->Children.emplace_back(entry(instance, show, [color](Ink::Ink& ink) { ink.InkColor = color; }));
    action->DefaultLocation = ActionLocation::InPlace;
    action->FollowsMetadata = false;
  }
  return group;
}

std::shared_ptr<MenuAction> penChoice(IWorkspaceItemInstance& instance, const Pen& pen, const QString& icon,
                                      const QString& fillIcon) {
  const auto show = [pen, fillIcon](MenuAction& action, const Ink::Ink& ink) {
    action.SetIsChecked(ink.Pen == pen);
    action.SetFillIcon(fillIcon);
    // Takes Highlight from this entry's own pen, not from the current one, so the fill previews
    // the current colour as this pen would show it.
    action.SetFillColor(Ink::Ink::GetColor(ink.InkColor, pen.Highlight));
  };
  // The pen's name completes the resource key, so a further pen needs a text under its own key.
  return asToggle(entry(instance, show, [pen](Ink::Ink& ink) { ink.Pen = pen; }), "Ink.Pen." + pen.Name, icon);
}

std::shared_ptr<MenuAction> eraser(IWorkspaceItemInstance& instance) {
  const auto show = [](MenuAction& action, const Ink::Ink& ink) { action.SetIsChecked(ink.Pen == Pen::Eraser()); };
  // Shared, because the function is copied into the action and its captures are constant there.
  // With the marker current, the first choice stores it and sets the eraser, and the second brings
  // the marker back. If the eraser was already current when the menu was built, the fine pen
  // follows.
  const auto change = [&instance, replaced = std::make_shared<Pen>(Pen::Fine())](Ink::Ink& ink) {
    const bool wasOn = ink.Pen == Pen::Eraser();
    logger.UIAction(wasOn ? "Eraser.Deactivate" : "Eraser.Activate", DetailsOf(instance));
    if (!wasOn) *replaced = ink.Pen;
    ink.Pen = wasOn ? *replaced : Pen::Eraser();
  };
  return asToggle(entry(instance, show, change), "Ink.Pen.Eraser", Glyphs::Eraser);
}

}  // namespace

void EnsureInkAction(IWorkspaceItemInstance& instance) {
  instance.EnsureAction("ink", [&instance](MenuAction& action) {
    using enum InkColor;
    action.SetLabel(Res::Get("Menu.Ink.Label"));
    action.SetIcon(Glyphs::Ink);
    // A function and not a stored result, so the answer reflects the metadata and the project at
    // the time of asking.
    action.IsActiveOverride = [&instance] { return isOffered(instance); };
    action.Children = {touchInput(instance),
                       colorGroup(instance, {Yellow, Black, White}),
                       colorGroup(instance, {Orange, Blue, Pink}),
                       colorGroup(instance, {Red, Green, Turquoise}),
                       penChoice(instance, Pen::Fine(), Glyphs::FinePen, Glyphs::FinePenColor),
                       penChoice(instance, Pen::Thick(), Glyphs::ThickPen, Glyphs::ThickPenColor),
                       penChoice(instance, Pen::Marker(), Glyphs::Marker, Glyphs::MarkerColor),
                       eraser(instance)};
  });
}

}  // namespace Ivra::UI
