#pragma once
#include "Ivra.Framework/UI/ViewModels/ViewModelBase.h"
#include "Ivra.UI.Editor.Model/UniverseEditor.h"

namespace Ivra::UI::Editor {

/// What an author does with the selected item: the page's bar and the tree's menu offer the same.
class ItemCommands final : public Ivra::Framework::UI::ViewModelBase {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("The editor's page makes it.")
  IVRA_COMMAND(OpenCommand, openCommand)
  IVRA_COMMAND(RefreshCommand, refreshCommand)
  IVRA_COMMAND(RenameCommand, renameCommand)
  IVRA_COMMAND(MoveUpCommand, moveUpCommand)
  IVRA_COMMAND(MoveDownCommand, moveDownCommand)
  IVRA_COMMAND(DeleteCommand, deleteCommand)
  IVRA_COMMAND(UndoCommand, undoCommand)
  /// Whether a single folder is selected, or a file in one: what was just added is.
  IVRA_COMPUTED_PROPERTY(bool, CanAdd, canAdd)

 public:
  explicit ItemCommands(std::shared_ptr<UniverseEditor> universe);

  /// What can be added to that folder, for a `CommandMenu`.
  Q_INVOKABLE QVariantList AddEntries();
  Q_INVOKABLE QVariantList MenuEntries();

  /// Copies files into that folder, or into the one around that item. Folders among them are left out.
  Task<> AddFilesAsync(ItemsSelection::Element target, std::vector<FilePath> files);
  /// The item is selected once it is there.
  Task<> MoveToAsync(ItemsSelection::Element item, ItemsSelection::Element target);

 Q_SIGNALS:
  /// Something is about to happen to the universe: whoever holds text that was typed and not yet written writes it.
  void commitRequested();

 private:
  using Action = ItemContainerEditorBase::Action;
  struct Addition;

  /// `canExecute` and `run` get the selected editor.
  RelayCommand* command(const QString& name, std::function<bool(const ItemsSelection::Element&)> canExecute,
                        std::function<Task<>(ItemsSelection::Element)> run);
  ItemsSelection::Element folderToAddTo() const;
  std::vector<Addition> additionsTo(const ItemsSelection::Element& folder);
  RelayCommand* addCommand();
  Task<> pickFilesAsync();
  Task<> deleteAsync();
  void watchSiblings();

  std::shared_ptr<UniverseEditor> _universe;
  std::vector<std::function<Task<>()>> _additions;  // Of the menu that was opened last.
  std::optional<std::chrono::milliseconds> _deletedAt;
  Subscriptions _siblings;
  Subscriptions _subscriptions;
};

}  // namespace Ivra::UI::Editor
