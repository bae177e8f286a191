#include "Ivra.UI/Pages/Project/BottomBar/LinkViewModels.h"

#include "Ivra.Common/UI/ItemViewModelBase.h"
#include "Ivra.Core.UI/Model/HoldsWork.h"
#include "Ivra.Core.UI/Services/App/AppService.h"
#include "Ivra.Core/Actions/ActionDetails.h"
#include "Ivra.Core/Images/ImageInfo.h"
#include "Ivra.Core/Metadata/ItemDataKeys.h"
#include "Ivra.Framework/Core/Async/Safe.h"
#include "Ivra.Framework/Core/Text/Glyphs.h"
#include "Ivra.Framework/Core/Text/StringExtensions.h"
#include "Ivra.Framework/Services/IDialogService.h"
#include "Ivra.Framework/Services/Res.h"
#include "Ivra.UI/Controls/Board/Instance/ItemInstanceViewModel.h"

namespace Ivra::UI {
namespace {

using Common::ItemViewModelBase;

std::optional<Theme> themeOf(const IItemInstance& instance) {
  return instance.ThemeColor().isEmpty() ? std::nullopt : std::optional(Theme(instance.ThemeColor()));
}

/// Itself, or what it is attached to.
std::shared_ptr<IItemInstance> rootOf(std::shared_ptr<IItemInstance> instance) {
  while (const auto parent = instance->Parent()) instance = parent;
  return instance;
}

/// Strangers may have chosen the name, of any length: the buttons must stay in the window.
Task<bool> mayDeleteAsync(QString name, QString whatIsLost) {
  const Question question{.Title = Res::Format("ProjectPage.BottomBar.Remove", Framework::Truncate(name, 80, u'…')),
                          .Text = whatIsLost,
                          .Primary = Res::Get("Delete"),
                          .IsDestructive = true};
  co_return co_await Resolve<IDialogService>()->AskAsync(question) == DialogResult::Primary;
}

}  // namespace

// An item

BarLinkViewModel::BarLinkViewModel(std::shared_ptr<Item> item, std::optional<Framework::Theme> theme)
    : LinkedItem(std::move(item)), _ownTheme(std::move(theme)) {}

void BarLinkViewModel::OnLoaded() {
  Present(*LinkedItem);
  Safe::Forget(LoadAsync());
}

void BarLinkViewModel::Present(const Item& item) {
  ItemLinkViewModel::Present(item);
  if (_ownTheme) SetTheme(*_ownTheme);
  SetLabels(item.Name(), item.Subname());
}

void BarLinkViewModel::SetLabels(const QString& name, const QString& subname) {
  const bool isHidden = LinkedItem->Metadata().GetValue("hideLinkLabel", false);
  SetName(isHidden ? QString() : name);
  SetSubname(isHidden ? QString() : subname);
}

RelayCommand* BarLinkViewModel::ShowCommand() {
  return GetCheckCommand<QQuickItem*>("Show", [this](QQuickItem* tile) { Show(ItemViewModelBase::ShowSourceOf(tile)); },
                                      {.Details = [this](QQuickItem*) { return DetailsOf(*LinkedItem); }});
}

void BarLinkViewModel::Show(ItemInstanceShowSource from) { Resolve<AppService>()->ShowItem(LinkedItem, from); }

// An imported item

RelayCommand* ImportedItemLinkViewModel::RemoveCommand() {
  return GetCheckCommand<QQuickItem*>("RemoveFromImported", [this](QQuickItem* button) { return removeAsync(button); });
}

Task<> ImportedItemLinkViewModel::removeAsync(const QQuickItem* button) {
  const auto self = SharedFrom(this);
  const auto app = Resolve<AppService>();
  const auto project = app->RequireProject();
  ItemInstances uses = project->AllInstances();
  std::erase_if(uses, [&](const auto& each) { return each->Item() != LinkedItem; });
  bool isOnBoard = false, isInSelection = false, isInHistory = false;
  for (const auto& instance : uses) {
    if (project->IsRootWorkspaceInstance(*rootOf(instance))) {
      isOnBoard = true;
      app->ShowItemInstance(instance, ItemViewModelBase::ShowSourceOf(button));
    } else if (project->Favorites().Contains(rootOf(instance))) {
      isInSelection = true;
    } else {
      isInHistory |= HoldsWork(*rootOf(instance));
    }
  }
  if (isOnBoard)
    Q_EMIT removalRefused(Res::Get("ImportedItemLinkView.Used"));
  else if (isInSelection)
    Q_EMIT removalRefused(Res::Get("ImportedItemLinkView.InSelection"));
  else if (isInHistory)
    Q_EMIT removalRefused(Res::Get("ImportedItemLinkView.InHistory"));
  else if (!LinkedItem->Metadata().HasValue(ItemDataKeys::Sender) ||
           co_await mayDeleteAsync(LinkedItem->Name(), Res::Get("ImportedItemLinkView.DeleteSent")))
    app->RemoveImportedItem(LinkedItem);
}

// An instance

ItemInstanceLinkViewModel::ItemInstanceLinkViewModel(std::shared_ptr<IItemInstance> instance, InitialStateSource list)
    : BarLinkViewModel(instance->Item(), themeOf(*instance)), _instance(std::move(instance)), _list(list) {}

Task<> ItemInstanceLinkViewModel::LoadAsync() {
  const auto self = SharedFrom(this);
  co_await ShowAsync(LinkedItem);
  if (wantsThumbnail()) co_await _thumbnailLoader.EnsureInitializedAsync();
}

bool ItemInstanceLinkViewModel::wantsThumbnail() const {
  return LinkedItem->TypeId().startsWith("Ivra.UI") || (!LinkedItem->Preview() && !LinkedItem->Icon());
}

Task<> ItemInstanceLinkViewModel::loadThumbnailAsync() {
  try {
    _thumbnail = GetImageSource(co_await Resolve<AppService>()->GetItemInstanceThumbnailAsync(_instance));
    Present(*LinkedItem);
  } catch (const std::exception&) {
    Logger("ItemInstanceLinkViewModel").Warn("Failed to load thumbnail", std::current_exception());
  }
}

void ItemInstanceLinkViewModel::Present(const Item& item) {
  BarLinkViewModel::Present(item);
  SetLabels(LabelOf(*_instance), _instance->Subname());
  // Its preview is the clean file: among a hundred closed ones, nobody would find those that were written on.
  if (_list == InitialStateSource::History && HoldsWork(*_instance)) SetExtensionIcon(Glyphs::ThickPen);
  if (_thumbnail.IsEmpty()) return;
  SetPreview(_thumbnail);
  SetHasPreview(true);
  SetHasIcon(false);
}

void ItemInstanceLinkViewModel::Show(ItemInstanceShowSource from) {
  from.Source = _list;
  Resolve<AppService>()->ShowItemInstance(_instance, from);
}

RelayCommand* ItemInstanceLinkViewModel::RemoveCommand() {
  const bool isHistory = _list == InitialStateSource::History;
  const auto remove = [this, isHistory] {
    if (isHistory) return removeFromHistoryAsync();
    Resolve<AppService>()->RemoveItemInstanceFromFavorites(_instance);
    return CompletedTask();
  };
  return GetCheckCommand(isHistory ? "RemoveFromHistory" : "RemoveFromFavorites", remove,
                         {.Details = [this] { return DetailsOf(*LinkedItem); }});
}

/// People's work goes with it, unless the selection has it, too.
Task<> ItemInstanceLinkViewModel::removeFromHistoryAsync() {
  const auto self = SharedFrom(this);
  const auto app = Resolve<AppService>();
  if (HoldsWork(*_instance) && !app->RequireProject()->Favorites().Contains(_instance) &&
      !co_await mayDeleteAsync(LabelOf(*_instance), Res::Get("ProjectPage.BottomBar.DeleteWork")))
    co_return;
  app->RemoveItemInstanceFromHistory(_instance);
}

}  // namespace Ivra::UI
