#pragma once
#include <QUrl>
#include <set>

#include "Ivra.UI.Editor/Items/ItemCommands.h"
#include "Ivra.UI.Editor/Items/ItemTreeViewModel.h"
#include "Ivra.UI.Editor/Items/SyncedViewModelList.h"

namespace Ivra::UI::Editor {

/// The universe as one list of the rows that are open. Rows are named by their place in it.
class ItemsTreeViewModel final : public Ivra::Framework::UI::ViewModelBase {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("The editor's page makes it.")
  IVRA_LIST(rows)
  /// -1 unless one item is selected. Folders around it open by themselves.
  IVRA_READONLY_PROPERTY(int, SelectedRow, selectedRow, -1)
  /// The folder that would take what is dragged now, or -1.
  IVRA_READONLY_PROPERTY(int, TargetRow, targetRow, -1)

 public:
  /// The universe must have been loaded.
  ItemsTreeViewModel(std::shared_ptr<UniverseEditor> universe, std::shared_ptr<ItemCommands> commands);

  Q_INVOKABLE void Select(int row);
  /// Opens a folder, or closes it.
  Q_INVOKABLE void Toggle(int row);
  Q_INVOKABLE void OpenSelected(bool open);
  /// For a `CommandMenu`. The row is selected first.
  Q_INVOKABLE QVariantList MenuEntries(int row);

  // Dragging a row. Outside all rows, the place is -1.

  /// False where the item cannot be moved.
  Q_INVOKABLE bool Lift(int row);
  Q_INVOKABLE void DragOver(int row);
  /// Moves the item, if a folder would take it.
  Q_INVOKABLE void Drop();
  Q_INVOKABLE void CancelDrag();

  // Files from another program.

  Q_INVOKABLE void DragFilesOver(int row);
  Q_INVOKABLE void DropFiles(const QList<QUrl>& files);

  const SyncedViewModelList<std::pair<ItemsSelection::Element, int>, ItemTreeViewModel>& Rows() const { return _rows; }

 Q_SIGNALS:
  /// Another item was selected: its row should be seen.
  void rowSelected(int row);

 private:
  using Element = ItemsSelection::Element;
  using Row = std::pair<Element, int>;

  Element editorAt(int row) const;
  int rowOf(const Element& editor) const;
  void scheduleUpdate();
  void update();
  void onSelected();
  std::shared_ptr<ItemTreeViewModel> makeRow(const Row& row);

  std::shared_ptr<UniverseEditor> _universe;
  std::shared_ptr<ItemCommands> _commands;
  std::set<Element> _open;
  bool _isOutdated = false;
  SyncedViewModelList<Row, ItemTreeViewModel> _rows{[this](const Row& row) { return makeRow(row); }};
  Subscriptions _folders;
  Subscription _selection;
};

}  // namespace Ivra::UI::Editor
