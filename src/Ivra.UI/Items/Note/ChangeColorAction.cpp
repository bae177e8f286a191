/*
 * Builds the menu of a note's colours, with one toggle for each colour. Choosing one only writes
 * it into the note's data; the data's change signal then leads to showCurrent, which sets the
 * ticks and the menu's own colour. A change made elsewhere therefore shows in the same way.
 */
#include "Ivra.UI/Items/Note/ChangeColorAction.h"

#include "Ivra.Core/Actions/ActionDetails.h"
#include "Ivra.Core/Actions/MenuAction.h"
#include "Ivra.Core/Metadata/MetadataContainer.h"
#include "Ivra.Framework/Core/Logger.h"
#include "Ivra.Framework/Services/Res.h"
#include "Ivra.UI/Items/Note/NotePlugin.h"

namespace Ivra::UI::Items {
namespace {

constexpr Logger logger{"ChangeColorAction"};
constexpr auto swatch = "circle";

std::shared_ptr<MenuAction> choiceOf(const NamedColor& color, IWorkspaceItemInstance& note) {
  const auto choice = MakeShared<MenuAction>();
  choice->SetLabel(color.Name);
  choice->SetFillIcon(swatch);
  choice->SetFillColor(QColor(color.Color));
  choice->SetIsToggle(true);
  choice->FollowsMetadata = false;
  // The action is held by reference, since a shared pointer to itself would keep it alive for
  // good. The colour is copied, because the list it comes from is temporary.
  choice->OnAction([&action = *choice, &note, color] {
    UIActionDetails details = DetailsOf(note);
    details.Properties = {{"Label", color.Name}};
    logger.UIAction("Note.ChangeColor", details);
    action.GoBackOrCloseMenu();
    note.Data().ChangeValue(NoteExtension::ColorKey, color.Color);
  });
  return choice;
}

void showCurrent(MenuAction& menu, const IWorkspaceItemInstance& note) {
  const QColor current(note.Data().GetValue(NoteExtension::ColorKey, ""));
  // Needs at least one choice. The first colour stands unless a choice below matches; an empty
  // stored value makes an invalid colour, which matches none and leaves all unticked.
  menu.SetFillColor(menu.Children.front()->FillColor());
  for (const auto& choice : menu.Children) {
    choice->SetIsChecked(choice->FillColor() == current);
    if (choice->IsChecked()) menu.SetFillColor(current);
  }
}

}  // namespace

void EnsureChangeColorAction(IWorkspaceItemInstance& note) {
  note.EnsureAction("noteColor", [&note](MenuAction& menu) {
    menu.SetLabel(Res::Get("Menu.NoteColor.Label"));
    menu.SetFillIcon(swatch);
    menu.FollowsMetadata = false;
    for (const NamedColor& color : NoteExtension::Colors()) menu.Children.push_back(choiceOf(color, note));
    showCurrent(menu, note);
    // Comes after the choices are in place, and is kept by the menu whose reference it uses.
    menu.Listening += note.Data().ValueChanged.Subscribe([&](const QString&) { showCurrent(menu, note); });
  });
}

}  // namespace Ivra::UI::Items
