#pragma once
#include <QTimer>

#include "Ivra.Framework/Core/Async/AsyncLazy.h"
#include "Ivra.Sdk/Universes/IUniverseInfo.h"
#include "Ivra.UI.Editor.Model/Files/BinOwner.h"
#include "Ivra.UI.Editor.Model/History/UndoRedoHistory.h"
#include "Ivra.UI.Editor.Model/Items/ItemsSelection.h"
#include "Ivra.UI.Editor.Model/Items/RootItemEditor.h"

namespace Ivra::UI::Editor {

class EditorItemStoreSource;

/// One universe that is being edited. What was deleted waits in its recycle bin for as long as that can be undone.
class UniverseEditor final : public Framework::ObservableObject, public ICoreUniverseEditor {
 public:
  using Container = ItemContainerEditorBase::Container;

  /// Its folder must lie on a disk. It is not touched before `folderIsFree` has ended.
  explicit UniverseEditor(std::shared_ptr<IUniverseInfo> universe, Task<> folderIsFree = CompletedTask());
  ~UniverseEditor() override;

  const std::shared_ptr<IUniverseInfo>& Info() const { return _universe; }
  const std::shared_ptr<UndoRedoHistory>& History() const { return _history; }
  /// Reads the universe, once. A failure stays.
  Task<> EnsureRootLoadedAsync() { return _loading.EnsureInitializedAsync(); }
  /// Null until it is loaded, and once it is closed.
  const std::shared_ptr<RootItemEditor>& RootItem() const { return _root; }
  /// As it was last read whole: see `Core::MistakesInAsync`.
  const QString& Mistakes() const { return _mistakes; }
  /// The universe's own, or else made from its background. It tells when that changes.
  const Framework::Theme& Theme() const { return _theme; }

  const std::shared_ptr<ItemsSelection>& SelectedItems() const { return _selected; }
  std::shared_ptr<ICoreItemContainerEditor> SelectedItem() const override { return _selected->Single(); }
  void SetSelectedItem(const std::shared_ptr<ICoreItemContainerEditor>& editor) override;
  std::shared_ptr<ICoreItemContainerEditor> DraggedItem() const override { return _dragged->Single(); }
  void SetDraggedItem(const std::shared_ptr<ICoreItemContainerEditor>& editor);
  std::shared_ptr<ICoreItemEditor> GetItemEditor(const Core::Item& item) const override;

  /// Raised before an action asks for its turn: whoever holds text that was typed and not yet written writes it first.
  Event<> Changing;
  /// Raised after "Refresh", which may have read no more than a folder.
  Event<> Refreshed;

  /// Waits for what is under way, and then makes all deletions final.
  Task<> CleanupAsync();

  // For the actions.

  /// Keeps all others out. Fails if the universe has been closed meanwhile.
  Task<Subscription> EnterAsync();
  const FilePath& RootPath() const { return _rootPath; }
  /// On which its folder was when it was opened.
  quint64 Drive() const { return _drive; }
  /// Where this editor's recycle bin is, or would be.
  FilePath BinPath() const { return _bin->BinIn(_rootPath); }
  const Resource::List& AttachedResources(const ItemContainerEditorBase& editor) const;
  /// Says where the editor's file or folder is now. Without a parent the editor leaves the universe.
  void Place(const std::shared_ptr<ItemEditor>& editor, const Container& parent, const QString& name);
  /// Gives the universe's folder that name, and tells its old one. What was done before can be undone once it is
  /// called so again.
  Task<QString> RenameAsync(QString name);
  /// Gives the editor, and all below it, what any reader would now find.
  Task<> ReadAgainAsync(Container changed);

 private:
  Task<> initializeAsync();
  Task<> readAllAsync();
  Task<> showAsync(Container top, std::shared_ptr<Core::Item> item);
  std::vector<std::shared_ptr<ItemEditor>> showChildren(const Container& editor);
  Task<> loadTemplatesAsync(Container editor);
  Task<Framework::Theme> themeOfAsync(std::shared_ptr<EditorItemStoreSource> source);

  std::shared_ptr<IUniverseInfo> _universe;
  Task<> _folderIsFree;
  FilePath _rootPath;
  quint64 _drive = 0;
  std::shared_ptr<BinOwner> _bin;  // Null until it is loaded, and once it is closed.
  QTimer _hourly;
  std::shared_ptr<UndoRedoHistory> _history;
  std::shared_ptr<ItemsSelection> _selected;
  std::shared_ptr<ItemsSelection> _dragged;
  std::shared_ptr<EditorItemStoreSource> _source;
  std::shared_ptr<RootItemEditor> _root;
  QString _mistakes;
  Framework::Theme _theme;
  QString _themedBy;  // The background from which the theme was made.
  bool _isClosed = false;
  AsyncInitializer _loading{[this] { return initializeAsync(); }};
};

}  // namespace Ivra::UI::Editor
