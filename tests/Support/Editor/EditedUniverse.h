#pragma once
#include <gmock/gmock.h>

#include "Ivra.Core.UI/Storage/Universes/UniverseInfo.h"
#include "Ivra.Core.UI/Storage/Universes/UniverseSource.h"
#include "Ivra.Core/Resources/ResourceService.h"
#include "Ivra.Framework/Core/Ioc.h"
#include "Ivra.UI.Editor.Model/Items/EditorItemStoreSource.h"
#include "Ivra.UI.Editor.Model/Items/ItemEditor.h"
#include "Ivra.UI.Editor.Model/UniverseEditor.h"
#include "Support/FakeUI.h"
#include "Support/LogRecorder.h"
#include "Support/TempFolder.h"
#include "Support/Waiting.h"

namespace Ivra::Testing {

using UI::Editor::ItemContainerEditorBase, UI::Editor::ItemEditor, UI::Editor::UniverseEditor;

/// Shows the document of its name in its place, and so hides that.
struct DeckExtension final : Sdk::IItemExtension {
  void Setup(Item& item) override {
    const auto& own = item.Resource();
    if (own->StoreExtension == u".pdf" || !item.Parent()) return;
    for (const auto& other : item.Parent()->Resource()->Children)
      if (other->StoreExtension == u".pdf" && other->StoreName == own->StoreName) other->IsShadow = true;
  }
};

/// The universe "Show" on a disk, and an editor on it. There are pictures, decks, films and web links; numbered are
/// plain and hidden folders, but no reports.
class EditedUniverse {
 public:
  EditedUniverse() {
    if (!Ioc::Instance().IsRegistered<Core::ResourceService>()) {
      FakeUI::Install();
      Ioc::Instance().Register<Core::ResourceService>();
      using enum ResourceStoreType;
      addKind<Sdk::IItemExtension>("Folder", Directory, {}, true);
      addKind<Sdk::IItemExtension>("Hidden", Directory, {"hidden"}, true);
      addKind<Sdk::IItemExtension>("Report", Directory, {"report"}, false);
      addKind<Sdk::IItemExtension>("Picture", File, {"jpg", "png"}, false);
      addKind<DeckExtension>("Deck", File, {"pptx", "pdf"}, false);
      addKind<Sdk::IItemExtension>("Film", File, {"mp4"}, false);
      addKind<Sdk::IItemExtension>("Web", File, {"kvurl"}, false);
    }
    Drive.MakeFolder("Show");
  }

  TempFolder Drive;
  std::shared_ptr<UniverseEditor> Editor;

  void Write(const QString& name, const QByteArray& contents = {}) const {
    Drive.Write("Show/" + name, contents.isEmpty() ? name.toUtf8() : contents);
  }
  void WriteAll(const QStringList& names) const {
    for (const QString& name : names) Write(name);
  }
  QByteArray Read(const QString& name) const { return Drive.Read("Show/" + name); }

  std::shared_ptr<IUniverseInfo> Info() const {
    const auto source = MakeShared<LocalUniverseSource>(nullptr, Drive.Folder(), UniverseOrigin::Local,
                                                        UniverseSourceNames{.Name = "Source"});
    return MakeShared<UniverseInfo>(source, Drive.Folder("Show"));
  }
  void Open() {
    Editor = MakeShared<UniverseEditor>(Info());
    WaitFor(Editor->EnsureRootLoadedAsync());
  }
  void Close() {
    if (const auto closed = std::exchange(Editor, {})) WaitFor(closed->CleanupAsync());
  }
  ~EditedUniverse() { Close(); }

  /// By the names of its files: "" is the root.
  std::shared_ptr<ItemContainerEditorBase> At(const QString& path) const {
    std::shared_ptr<ItemContainerEditorBase> editor = Editor->RootItem();
    for (const QString& name : SplitPath(path)) {
      const auto children = editor->ChildEditors();
      const auto child = std::ranges::find(children, name, &ItemEditor::ResourceName);
      if (child == children.end()) throw ArgumentException("There is no " + path);
      editor = *child;
    }
    return editor;
  }
  std::shared_ptr<ItemEditor> ItemAt(const QString& path) const { return ItemEditor::From(At(path)); }

  static void Do(const std::shared_ptr<IDoAction>& action) { WaitFor(action->DoAsync()); }
  void Undo() const { WaitFor(Editor->History()->UndoAsync()); }

  std::shared_ptr<IDoAction> Delete(const QStringList& paths) const {
    select(paths);
    return Editor->SelectedItems()->CreateDeleteAction();
  }
  std::shared_ptr<IDoAction> Move(const QStringList& paths, const QString& target) const {
    select(paths);
    return Editor->SelectedItems()->CreateMoveAction(At(target));
  }

  /// All files with their content, but for what waits in the recycle bin.
  QStringList Files() const {
    QStringList files;
    for (const QString& line : Drive.Tree())
      if (line.startsWith(u"Show/") && !line.startsWith(u"Show/._RecycleBin")) files.append(line.sliced(5));
    return files;
  }
  /// Only the names.
  QStringList Names() const {
    QStringList names;
    for (const QString& file : Files()) names.append(file.section('=', 0, 0));
    return names;
  }
  bool HasBin() const {
    return !QDir((Drive / "Show").ToString())
                .entryList({"._RecycleBin*"}, QDir::Dirs | QDir::Hidden | QDir::NoSymLinks)
                .isEmpty();
  }

  /// What the editors say of the universe, and what a new reader finds. They should always be the same.
  QStringList Shown() const { return describe(*Editor->RootItem()); }
  QStringList Fresh() const {
    const auto source = std::make_shared<UI::Editor::EditorItemStoreSource>(Drive.Folder("Show"));
    WaitFor(source->EnsureInitializedAsync());
    return describe(*source->RootItem());
  }

 private:
  template <class Extension>
  static void addKind(const QString& id, ResourceStoreType type, const QStringList& patterns, bool numbersChildren) {
    const auto kind = std::make_shared<Sdk::ItemExtensionInfo>();
    kind->Id = kind->ItemTypeName = id;
    kind->NumbersChildren = numbersChildren;
    kind->SetExtension<Extension>();
    if (!patterns.isEmpty()) kind->AddIdentifier(type, patterns);
    Resolve<Core::ResourceService>()->RegisterItemExtension(kind);
  }

  void select(const QStringList& paths) const {
    Editor->SetSelectedItem(nullptr);
    for (const QString& path : paths) Editor->SelectedItems()->Add(At(path));
  }

  static QString describe(const Item& item, const QString& depth) {
    QStringList values;
    for (const auto& [key, value] : item.Metadata().GetDirectValues()) values.append(key + "=" + value);
    return depth + item.Id() + " '" + item.Name() + "' " + (item.IsVisible() ? "" : "hidden ") + values.join(", ");
  }
  static QStringList describe(const ItemContainerEditorBase& editor, const QString& depth = {}) {
    QStringList lines{describe(*editor.EditedItem(), depth)};
    for (const auto& child : editor.ChildEditors()) lines += describe(*child, depth + "  ");
    return lines;
  }
  static QStringList describe(const Item& item) { return describeTree(item, {}); }
  static QStringList describeTree(const Item& item, const QString& depth) {
    QStringList lines{describe(item, depth)};
    for (const auto& child : item.Content()) lines += describeTree(*child, depth + "  ");
    return lines;
  }
};

}  // namespace Ivra::Testing
