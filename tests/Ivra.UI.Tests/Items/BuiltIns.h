#pragma once
#include <gmock/gmock.h>

#include "Ivra.Core/Items/Item.h"
#include "Ivra.UI/Items/Blanksheet/BlanksheetPlugin.h"
#include "Ivra.UI/Items/CorkBoard/CorkBoardPlugin.h"
#include "Ivra.UI/Items/Note/NotePlugin.h"
#include "Ivra.UI/Items/PluginRegistar.h"
#include "Support/Board/ServedBoard.h"

namespace Ivra::UI::Items {

/// The built-in kinds on a board with the real services.
class BuiltIns : public testing::Test {
 protected:
  BuiltIns() { Resolve<PluginService>()->RegisterPlugins<PluginRegistar>("Built-in items"); }

  template <class Extension>
  BoardItem& show(const QString& id, const Placement& place, const QString& data = "{}") {
    MetadataContainer values;
    values.SetJsonObject(data);
    return _board.Show(_board.Project->GetOrCreatePluginItem<Extension>(id), place, values.GetInternalStore());
  }
  BoardItem& showNote(const QString& data = "{}", QPointF centre = {400, 300}) {
    return show<NoteExtension>(NotePlugin::Id, {centre, {240, 240}}, data);
  }
  BoardItem& showSheet(const QString& data = "{}") {
    return show<BlanksheetExtension>(BlanksheetPlugin::Horizontal.ExtensionId, {{500, 300}, {450, 300}}, data);
  }
  BoardItem& showCork(const QString& data = "{}") {
    return show<CorkBoardExtension>(CorkBoardPlugin::Id, {{500, 350}, {750, 500}}, data);
  }

  /// Opens the item's ring, and taps these entries.
  void choose(const BoardItem& item, const QStringList& labels) {
    item.ViewModel().Menu()->ShortcutActions()[0]->Invoke();
    Testing::WaitUntil([&] { return _hands.Property("menu", "scale") == 1; });
    for (const QString& label : labels) _hands.Tap(label);
    Testing::Settle();
  }
  static QString ringOf(const BoardItem& item) {
    QStringList labels;
    for (const auto& action : item.ViewModel().Menu()->CurrentMenuActions().Snapshot()) labels << action->Label();
    return labels.join(", ");
  }
  std::shared_ptr<IWorkspaceItemInstance> newest() const { return _board.Project->Workspace().Snapshot().back(); }
  void reopen() {
    _board.Project.SaveAndReopen();
    _board.ShowAnew();
    Testing::Settle();
    _board.Rest();
  }

  Testing::ServedBoard _board;
  Testing::WindowDriver& _hands = _board.Hands;
};

}  // namespace Ivra::UI::Items
