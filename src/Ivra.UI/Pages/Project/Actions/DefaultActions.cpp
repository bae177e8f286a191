#include "Ivra.UI/Pages/Project/Actions/DefaultActions.h"

#include "Ivra.Core.UI/Services/App/AppService.h"
#include "Ivra.Core/Actions/ActionDetails.h"
#include "Ivra.Core/Items/Item.h"
#include "Ivra.Core/Items/ItemExtensions.h"
#include "Ivra.Framework/Core/Text/Glyphs.h"
#include "Ivra.Framework/Services/Res.h"
#include "Ivra.Sdk/Export/DefaultShareTargets.h"
#include "Ivra.UI/Pages/Project/Share/ShareDialog.h"

// The instance outlives the functions of these actions, so they refer to it plainly until they await something.
namespace Ivra::UI {
namespace {

namespace Ui = Settings::Workspace::Ui;
using Core::UI::ItemExportOptions;

constexpr Logger logger{"DefaultActions"};

bool isSet(const auto& setting) { return Resolve<ISettings>()->Get(setting); }

void name(MenuAction& action, const QString& labelKey, const QString& icon) {
  action.SetLabel(Res::Get(labelKey));
  action.SetIcon(icon);
}

void fillShare(IWorkspaceItemInstance& instance, MenuAction& action) {
  name(action, "Menu.Share.Label", Glyphs::Share);
  action.IsActiveOverride = [&] { return instance.Item()->CanExport() && !isSet(Ui::DisableShare); };
  action.OnAction([&] {
    logger.UIAction("Share", DetailsOf(instance));
    action.CloseMenu();
    return ShareDialog::ShowAsync(ShareMode::Instances, instance.Instance());
  });
}

void fillDuplicate(IWorkspaceItemInstance& instance, MenuAction& action) {
  name(action, "Menu.Duplicate.Label", Glyphs::Duplicate);
  action.IsActiveOverride = [&] { return instance.Item()->CanDuplicate && !isSet(Ui::DisableDuplicate); };
  action.OnAction([&](ItemInstanceShowSource from) -> Task<> {
    logger.UIAction("Duplicate", DetailsOf(instance));
    if (action.Location() == ActionLocation::Menu) action.GoBackOrCloseMenu();
    co_await Resolve<AppService>()->DuplicateInstanceAndShowAsync(action.Instance(), from);
  });
}

void fillFavorites(IWorkspaceItemInstance& instance, MenuAction& action) {
  const auto isFavorite = [&] {
    return instance.Project() && instance.Project()->Favorites().Contains(instance.Instance());
  };
  const auto refresh = [&action, isFavorite](const auto&...) {
    name(action, isFavorite() ? "Menu.Selection.Remove" : "Menu.Selection.Add",
         isFavorite() ? Glyphs::InSelection : Glyphs::AddToSelection);
  };
  refresh();
  if (const auto project = instance.Project())
    action.Listening += project->Favorites().CollectionChanged.Subscribe(refresh);
  if (isSet(Ui::DisableFavoriteActionAsMenuAction)) action.DefaultLocation = ActionLocation::Shortcut;
  action.IsActiveOverride = [&] {
    return instance.Item()->CanBelongToSelection && !instance.CanStick() && !isSet(Ui::DisableSelection);
  };
  action.OnAction([&, isFavorite] {
    logger.UIAction(isFavorite() ? "RemoveFromFavorites" : "AddToFavorites", DetailsOf(instance));
    if (!isFavorite()) return Resolve<AppService>()->AddItemInstanceToFavoritesAsync(action.Instance());
    Resolve<AppService>()->RemoveItemInstanceFromFavorites(instance.Instance());
    return CompletedTask();
  });
}

void fillCapture(IWorkspaceItemInstance& instance, MenuAction& action) {
  name(action, "Menu.Capture.Label", Glyphs::Capture);
  action.IsActiveOverride = [&] { return instance.Item()->CanCapture && !isSet(Ui::DisableCapture); };
  action.OnAction([&](ItemInstanceShowSource from) {
    logger.UIAction("DefaultActions.Capture", DetailsOf(instance));
    Resolve<AppService>()->Capture(action.Instance(), from);
    action.CloseMenu();
  });
}

// Leaving the board as a file

struct Export {
  const char* Key;
  const char* Label;
  const char* Icon;
  const char* LogName;
};

std::shared_ptr<MenuAction> exportAction(const Export& what, const QString& target, ItemExportOptions options = {}) {
  const auto made = MakeShared<MenuAction>(what.Key);
  name(*made, what.Label, what.Icon);
  made->OnAction([&action = *made, what, target, options] {
    const auto instance = action.Instance();
    logger.UIAction(what.LogName, DetailsOf(*instance));
    if (!action.Children.empty() && !instance->Children().empty()) {
      action.OpenMenu();
      return CompletedTask();
    }
    action.CloseMenu();
    return Resolve<AppService>()->ExportItemInstancesAsync({instance}, target, options);
  });
  return made;
}

/// Where things are pinned to the item, it asks whether they leave as one document or one by one.
std::shared_ptr<MenuAction> fileAction(const IWorkspaceItemInstance& instance, const Export& what,
                                       const QString& target, const Sdk::Setting<bool>& disabling) {
  const auto action = exportAction(what, target);
  action->IsActiveOverride = [&] {
    return instance.Item()->CanExportAsFile && !Core::IsExportDisabled(*instance.Item()) && !isSet(disabling);
  };
  if (!instance.Item()->CanHostPinnedItems) return action;
  action->Children = {
      exportAction({"", "Menu.ExportReport", Glyphs::ExportReport, "ExportReport"}, target,
                   {.IsPinnedItems = true, .ConcatInPdf = true}),
      MakeShared<MenuAction>(),  // Two blank slots keep the choices apart.
      MakeShared<MenuAction>(),
      exportAction({"", "Menu.ExportAll", Glyphs::Duplicate, "ExportAll"}, target, {.IsPinnedItems = true}),
  };
  return action;
}

}  // namespace

void EnsureDefaultActions(IWorkspaceItemInstance& instance, MenuAction& more) {
  instance.EnsureAction("share", std::bind_front(fillShare, std::ref(instance)));
  instance.EnsureAction("duplicate", std::bind_front(fillDuplicate, std::ref(instance)));
  instance.EnsureAction("selection", std::bind_front(fillFavorites, std::ref(instance)));
  instance.EnsureAction("capture", std::bind_front(fillCapture, std::ref(instance)));
  more.Children = {
      fileAction(instance, {"saveas", "Menu.SaveAs.Label", Glyphs::Save, "SaveAs"},
                 DefaultShareTargets::WindowsFilePickerTarget, Ui::DisableSaveAs),
      fileAction(instance, {"open", "Menu.Open.Label", Glyphs::OpenElsewhere, "Open"},
                 DefaultShareTargets::WindowsOpenFileTarget, Ui::DisableOpenExternal),
  };
}

}  // namespace Ivra::UI
