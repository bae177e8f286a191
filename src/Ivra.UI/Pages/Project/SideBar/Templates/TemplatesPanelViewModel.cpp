/*
 * Fills the templates panel once, when it is made. The built-in notes, sheets and boards are
 * gathered first, then the toolbox folders are sorted: some join the notes or sheets, the others
 * become groups of their own. Everything passes through add, which drops unusable entries and puts
 * each new group on top, so the order of the calls is the reverse of the order on the screen.
 */
#include "Ivra.UI/Pages/Project/SideBar/Templates/TemplatesPanelViewModel.h"

#include "Ivra.Core/Items/Item.h"
#include "Ivra.Framework/Core/Async/Safe.h"
#include "Ivra.Framework/Core/Ioc.h"
#include "Ivra.Framework/Services/Res.h"
#include "Ivra.Sdk/Settings/Settings.h"
#include "Ivra.UI/Items/Blanksheet/BlanksheetPlugin.h"
#include "Ivra.UI/Items/CorkBoard/CorkBoardPlugin.h"
#include "Ivra.UI/Items/Note/NotePlugin.h"
#include "Ivra.UI/Pages/Project/SideBar/Templates/ToolboxHelper.h"

namespace Ivra::UI {
namespace {

using namespace Items;
using Entries = std::vector<ToolboxEntry>;

// All colours share one plug-in item and differ in the data that a new note begins with. The valid
// RoundColor also spares the tile from loading a picture.
Entries noteEntries(IProject& project) {
  Entries entries;
  for (const auto& [color, name] : NoteExtension::Colors())
    entries.push_back({.TemplateItem = project.GetOrCreatePluginItem<NoteExtension>(NotePlugin::Id),
                       .InitialData = {{NoteExtension::ColorKey, color}},
                       .Name = Res::Format("ProjectPage.Templates.Note", name),
                       .RoundColor = QColor(color)});
  return entries;
}

// Unlike notes and boards, each style has a plug-in item of its own, so no initial data is needed
// to tell them apart.
Entries blanksheetEntries(IProject& project) {
  Entries entries;
  for (const BlanksheetStyle& style : BlanksheetPlugin::Styles)
    entries.push_back({.TemplateItem = project.GetOrCreatePluginItem<BlanksheetExtension>(style.ExtensionId),
                       .Name = Res::Get(QString("ProjectPage.Templates.Blanksheet.") + style.Id),
                       .Preview = PictureSource(QString(style.Preview))});
  return entries;
}

Entries boardEntries(IProject& project) {
  Entries entries;
  for (const CorkBoardStyle& style : CorkBoardPlugin::Styles)
    entries.push_back({.TemplateItem = project.GetOrCreatePluginItem<CorkBoardExtension>(CorkBoardPlugin::Id),
                       .InitialData = {{CorkBoardStyle::Key, style.Id}},
                       .Name = Res::Get(QString("ProjectPage.Templates.Board.") + style.Id),
                       .Preview = PictureSource(QString(style.Preview))});
  return entries;
}

// These entries bring no picture and no colour, so their tiles load the item's own preview.
Entries& append(Entries& entries, const Item& folder) {
  for (const auto& item : folder.VisibleContent())
    entries.push_back({.TemplateItem = item, .Name = Res::Get("ItemName." + item->Name(), item->Name())});
  return entries;
}

}  // namespace

TemplatesPanelViewModel::TemplatesPanelViewModel(const std::shared_ptr<IProject>& project) {
  try {
    // An error must not stop the side bar from showing the panel. Groups that were added before it
    // remain.
    populate(*project);
  } catch (const std::exception&) {
    Logger("TemplatesPanelViewModel").Error("Error while populating toolbox", std::current_exception());
  }
}

void TemplatesPanelViewModel::populate(IProject& project) {
  const auto settings = Resolve<ISettings>();
  Entries notes, sheets, boards;
  if (!settings->Get(Settings::Workspace::Ui::DisableStandardToolbox)) {
    notes = noteEntries(project);
    sheets = blanksheetEntries(project);
    boards = boardEntries(project);
  }

  Item::List folders, others;
  if (!settings->Get(Settings::Workspace::Ui::DisableIntegratedToolbox)) folders = project.IntegratedToolboxItems();
  std::ranges::move(project.LocalToolboxItems(), std::back_inserter(folders));
  // Names are compared in lower case, so "Notes" and "NOTES" both join the notes. This works with
  // the standard toolbox disabled too: the group then holds the folder's items alone.
  for (const auto& folder : folders) {
    const QString name = folder->Name().toLower();
    if (name == ToolboxHelper::Notes || name == ToolboxHelper::Papers)
      append(name == ToolboxHelper::Notes ? notes : sheets, *folder);
    else
      others.push_back(folder);
  }

  // With two other folders A and B, the list ends up as B, A, boards, sheets, notes.
  add(Res::Get("ProjectPage.Templates.Notes"), "sticky_note_2", notes);
  add(Res::Get("ProjectPage.Templates.Blanksheets"), "description", sheets);
  add(Res::Get("ProjectPage.Templates.Boards"), "push_pin", boards);
  for (const auto& folder : others) {
    Entries entries;
    // A folder without usable entries gives no group, and then there is nothing to load an icon
    // for.
    if (const auto group = add(folder->Name(), "folder", append(entries, *folder)))
      Safe::Forget(group->ShowFolderAsync(folder));
  }
}

std::shared_ptr<ActionGroupViewModel> TemplatesPanelViewModel::add(const QString& key, const QString& glyph,
                                                                   Entries entries) {
  // This has to come before the tiles are made, because their constructor reads the item without a
  // check for null.
  std::erase_if(entries, [](const ToolboxEntry& entry) { return !entry.TemplateItem; });  // Its plug-in is missing.
  if (entries.empty()) return nullptr;
  const auto group = MakeShared<ActionGroupViewModel>(key, glyph, entries);
  _actionGroups.Insert(0, group);
  return group;
}

}  // namespace Ivra::UI
