/*
 * Offers commands for the single selected item, and runs them as actions of its editor. Those for
 * an item are built by one helper that looks up the selection anew at each check and each run, so
 * a command isn't tied to the item that was selected when it was made. Subscriptions to the
 * selection, the history, the item and its siblings raise all properties when the answers may have
 * changed. Before a command acts, `commitRequested` gives typed text the chance to be written.
 */
#include "Ivra.UI.Editor/Items/ItemCommands.h"

#include "Ivra.Core/Items/ItemExtensions.h"
#include "Ivra.Framework/Core/Clock.h"
#include "Ivra.Framework/Core/Ioc.h"
#include "Ivra.Framework/Services/IDialogService.h"
#include "Ivra.Framework/UI/ViewModels/MenuEntry.h"
#include "Ivra.UI.Editor.Model/Items/ItemEditor.h"
#include "Ivra.UI.Editor/Items/NameDialogViewModel.h"

namespace Ivra::UI::Editor {
namespace {

using Element = ItemsSelection::Element;

// An editor that is no `ItemEditor` passes. An item passes unless it is a link or a background.
bool CanRename(const Element& editor) {
  const auto item = ItemEditor::From(editor);
  return !item || (!item->IsLink() && !Core::IsBackground(*item->Item()));
}

// The editor is captured by value, so the new name goes to this item even if another is selected
// while the dialog is open.
Task<> RenameAsync(Element editor) {
  co_await AskNameAsync({.Title = Res::Get("Editor.Rename"),
                         .Name = editor->Name(),
                         .IsValid = &ItemContainerEditorBase::IsValidName,
                         .Use = [editor](const QString& name) { return editor->CreateRenameAction(name)->DoAsync(); }});
}

}  // namespace

ItemCommands::ItemCommands(std::shared_ptr<UniverseEditor> universe) : _universe(std::move(universe)) {
  // Another selection has another parent, so the watches are moved before the properties are
  // raised.
  const auto refresh = [this] {
    watchSiblings();
    RaiseAllPropertyChanged();
  };
  _subscriptions +=
      _universe->SelectedItems()->Items().CollectionChanged.Subscribe([refresh](const auto&) { refresh(); });
  // A step in the history doesn't need other watches, so raising the properties is enough.
  _subscriptions += _universe->History()->PropertyChanged.Subscribe([this](auto) { RaiseAllPropertyChanged(); });
  watchSiblings();
}

/// Whether an item can move up depends on those beside it.
void ItemCommands::watchSiblings() {
  // Cleared before the check below, so that a former item raises nothing here once the selection
  // is empty.
  _siblings.Clear();
  const Element selected = _universe->SelectedItems()->Single();
  if (!selected) return;
  _siblings += selected->PropertyChanged.Subscribe([this](auto) { RaiseAllPropertyChanged(); });
  // An item without a parent has no siblings to watch.
  if (const auto parent = selected->ParentEditor())
    _siblings += parent->Children().CollectionChanged.Subscribe([this](const auto&) { RaiseAllPropertyChanged(); });
}

// The name gets a prefix: "Open" becomes "Editor.Open". `canExecute` is asked only about a
// selected item that is editable, so it may use its argument without a null check.
RelayCommand* ItemCommands::command(const QString& name, std::function<bool(const Element&)> canExecute,
                                    std::function<Task<>(Element)> run) {
  const auto selected = [this] { return _universe->SelectedItems()->Single(); };
  const auto isEnabled = [selected, canExecute] {
    const Element editor = selected();
    return editor && editor->IsEditable() && canExecute(editor);
  };
  // The signal goes out first: handlers connected directly run before the emit returns, so typed
  // text is written before `run` creates its action.
  const auto commitAndRun = [this, selected, run] {
    Q_EMIT commitRequested();
    return run(selected());
  };
  return GetCheckCommand("Editor." + name, commitAndRun, {.CanExecute = isEnabled});
}

RelayCommand* ItemCommands::OpenCommand() {
  return command("Open", [](const Element&) { return true; }, [](Element item) { return item->SystemLaunchAsync(); });
}

RelayCommand* ItemCommands::RefreshCommand() {
  return command(
      "Refresh", [](const Element&) { return true; },
      [](Element item) { return item->CreateRefreshAction()->DoAsync(); });
}

RelayCommand* ItemCommands::RenameCommand() { return command("Rename", CanRename, RenameAsync); }

// `CanMoveBy(-1)` asks for one place further up. `From` gives null for an editor of another kind,
// which disables the command, so `run` uses the result without a check.
RelayCommand* ItemCommands::MoveUpCommand() {
  return command(
      "MoveUp", [](const Element& item) { return ItemEditor::From(item) && ItemEditor::From(item)->CanMoveBy(-1); },
      [](Element item) { return ItemEditor::From(item)->CreateMoveUpAction()->DoAsync(); });
}

RelayCommand* ItemCommands::MoveDownCommand() {
  return command(
      "MoveDown", [](const Element& item) { return ItemEditor::From(item) && ItemEditor::From(item)->CanMoveBy(1); },
      [](Element item) { return ItemEditor::From(item)->CreateMoveDownAction()->DoAsync(); });
}

// What has no parent, such as the root, cannot be deleted.
RelayCommand* ItemCommands::DeleteCommand() {
  return command(
      "Delete", [](const Element& item) { return item->ParentEditor() != nullptr; },
      [this](const Element&) { return deleteAsync(); });
}

/// Then its neighbour is selected, and the second of two taps would delete that, too.
Task<> ItemCommands::deleteAsync() {
  // Keeps this object alive across the waits, since `_deletedAt` is still written after the last
  // one.
  const auto self = SharedFrom(this);
  // The time counts from the end of the last deletion: a call 300 ms after it is dropped, one 500
  // ms after it goes on.
  if (_deletedAt && Clock::Current().Elapsed() - *_deletedAt < 500ms) co_return;
  const auto action = _universe->SelectedItems()->CreateDeleteAction();
  const Element item = _universe->SelectedItems()->Single();
  // Asks only if there are children that can be edited; an empty folder goes at once. Any answer
  // but the primary one leaves the item alone.
  if (item->AreChildrenEditable() && !item->Children().IsEmpty()) {
    const Question question{.Title = item->Name(),
                            .Text = Res::Get("Editor.ConfirmDelete"),
                            .Primary = Res::Get("Editor.Delete"),
                            .IsDestructive = true};
    if (co_await Resolve<IDialogService>()->AskAsync(question) != DialogResult::Primary) co_return;
  }
  co_await action->DoAsync();
  // Set only after the action is through, so a refused deletion doesn't hold up the next try.
  _deletedAt = Clock::Current().Elapsed();
}

// Not built with `command`, because undoing needs no selected item, only a history that has
// something to undo.
RelayCommand* ItemCommands::UndoCommand() {
  const auto undo = [this] {
    Q_EMIT commitRequested();
    return _universe->History()->UndoAsync();
  };
  return GetCheckCommand("Editor.Undo", undo, {.CanExecute = [this] { return _universe->History()->CanUndo(); }});
}

// The entries reuse the commands above, and with them their conditions for the current selection.
QVariantList ItemCommands::MenuEntries() {
  return {SubMenu(Res::Get("Editor.Add"), "add", AddEntries()),
          MenuEntry(Res::Get("Editor.OpenExternal"), "open_in_new", OpenCommand()),
          MenuEntry(Res::Get("Editor.Refresh"), "refresh", RefreshCommand()),
          MenuEntry(Res::Get("Editor.Rename"), "edit", RenameCommand()),
          MenuEntry(Res::Get("Editor.MoveUp"), "arrow_upward", MoveUpCommand()),
          MenuEntry(Res::Get("Editor.MoveDown"), "arrow_downward", MoveDownCommand()),
          MenuEntry(Res::Get("Editor.Delete"), "delete", DeleteCommand())};
}

// A dragged item need not be the selected one, so the action is made from a selection of its own.
// The universe's selection is set only afterwards, and not here at all if the move throws.
Task<> ItemCommands::MoveToAsync(Element item, Element target) {
  const auto self = SharedFrom(this);
  Q_EMIT commitRequested();
  const auto moved = MakeShared<ItemsSelection>();
  moved->SetSingle(item);
  co_await moved->CreateMoveAction(target)->DoAsync();
  _universe->SetSelectedItem(item);
}

}  // namespace Ivra::UI::Editor
