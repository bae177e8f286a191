/*
 * Turns toolbox entries into tiles, and lists of entries into groups that can be expanded. A tile
 * takes name, picture and colour from its entry and falls back on the item where they are missing;
 * pictures are loaded when LoadPreview asks for them. Pressing a tile has the session service show
 * a new instance of the item, begun with the entry's data.
 */
#include "Ivra.UI/Pages/Project/SideBar/Templates/ToolboxEntries.h"

#include "Ivra.Common/UI/ItemTextViewModel.h"
#include "Ivra.Core/Actions/ActionDetails.h"
#include "Ivra.Core/Images/FileMaskInfo.h"
#include "Ivra.Core/Images/ImageInfo.h"
#include "Ivra.Core/Items/Item.h"
#include "Ivra.Framework/Core/Async/Safe.h"
#include "Ivra.Framework/Core/Ioc.h"
#include "Ivra.Sdk/Services/ISessionService.h"

namespace Ivra::UI {
namespace {

constexpr QColor Placeholder{255, 255, 255, 0x44};

int maxSizeOf(const Item& item) {
  // The first match wins: a sticker that can also stick gets 45, not 56, and a ScaleRuler gets 86
  // whatever its metadata says.
  if (item.TypeName() == "ScaleRuler") return 86;
  if (item.Metadata().GetValue("isSticker", false)) return 45;
  return item.CanStick() || item.Metadata().GetValue("canStick", false) ? 56 : 86;
}

}  // namespace

// The entry must have an item, which is read here without a check.
CreateTemplateActionViewModel::CreateTemplateActionViewModel(ToolboxEntry entry) : _entry(std::move(entry)) {
  SetName(_entry.Name.isEmpty() ? _entry.TemplateItem->Name() : _entry.Name);
  SetPreview(_entry.Preview);
  SetRoundColor(_entry.RoundColor.isValid() ? _entry.RoundColor : Placeholder);
  SetMaxSize(maxSizeOf(*_entry.TemplateItem));
}

void CreateTemplateActionViewModel::LoadPreview() {
  // The entry's colour is asked, not the property, which is valid even without one because of the
  // placeholder.
  if (Preview().IsEmpty() && !_entry.RoundColor.isValid()) Safe::Forget(initPreviewAsync());
}

Task<> CreateTemplateActionViewModel::initPreviewAsync() {
  // Nobody waits for this task, so it keeps the tile alive itself, and with it the entry that owns
  // the item.
  const auto self = SharedFrom(this);
  Item& item = *_entry.TemplateItem;
  co_await item.EnsurePreviewLoadedAsync();
  // Full preparation is left out for an item that has a preview and no mask file.
  if (!item.Preview() || item.Metadata().GetFileResource("mask")) co_await item.EnsurePreparedAsync();
  if (item.UIMask()) SetUIMask(item.UIMask()->GetXaml());
  SetPreview(GetImageSource(item.Preview() ? item.Preview() : item.Icon()));
}

RelayCommand* CreateTemplateActionViewModel::ActionCommand() {
  const auto show = [this](QQuickItem* tile) {
    Common::ItemTextViewModel::GoOnWith(Resolve<ISessionService>()->ShowNewItemInstance(
        _entry.TemplateItem, Common::ItemViewModelBase::ShowSourceOf(tile), _entry.InitialData));
  };
  return GetCheckCommand<QQuickItem*>("NewFromTemplates", show,
                                      {.Details = [this](QQuickItem*) { return DetailsOf(*_entry.TemplateItem); }});
}

ActionGroupViewModel::ActionGroupViewModel(const QString& key, const QString& glyph,
                                           const std::vector<ToolboxEntry>& entries) {
  SetKey(key);
  SetGlyph(glyph);
  for (const ToolboxEntry& entry : entries) _actions.Add(MakeShared<CreateTemplateActionViewModel>(entry));
}

Task<> ActionGroupViewModel::ShowFolderAsync(std::shared_ptr<Item> folder) {
  const auto self = SharedFrom(this);
  // A missing value closes the group, while groups without a folder keep the default and begin
  // open.
  SetIsExpanded(folder->Metadata().GetValue("toolbox.startOpened", false));
  co_await folder->EnsureLoadedAsync();
  co_await folder->EnsurePreviewLoadedAsync();
  SetIcon(GetImageSource(folder->Icon()));
}

RelayCommand* ActionGroupViewModel::ExpandCommand() {
  return GetCheckCommand("Templates.Expand", [this] { SetIsExpanded(!IsExpanded()); });
}

}  // namespace Ivra::UI
