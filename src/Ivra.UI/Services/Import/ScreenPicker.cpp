/*
 * Finds the screens and windows that can be captured and returns the one to take. No list at all
 * ends quietly with no item, an empty list is an error, and a single item is taken without asking;
 * only for several does a dialog open, where Choose stores the index.
 */
#include "Ivra.UI/Services/Import/ScreenPicker.h"

#include "Ivra.Framework/Services/IDialogService.h"
#include "Ivra.Framework/Services/Res.h"
#include "Ivra.UI/Services/Shell/UIService.h"

namespace Ivra::UI {
namespace {

using Platform::GraphicsCaptureItem;

Task<std::optional<std::vector<GraphicsCaptureItem>>> findItemsAsync() {
  // The callback holds its own copy, so it may also come after this function has returned.
  const TaskSource<std::optional<std::vector<GraphicsCaptureItem>>> found;
  Resolve<Platform::IScreenCapture>()->FindItems([found](auto items) { found.SetResult(std::move(items)); });
  return found.GetTask();
}

}  // namespace

Task<std::optional<GraphicsCaptureItem>> ScreenPicker::PickSingleItemAsync() {
  const auto items = co_await findItemsAsync();
  if (!items) co_return std::nullopt;
  if (items->empty()) throw Exception(Res::Get("ImportSources.ApplicationCapture.None"));

  const auto picker = MakeShared<ScreenPicker>(*items);
  constexpr auto view = "qrc:/Ivra/UI/Services/Import/ScreenPickerDialog.qml";
  if (items->size() > 1)
    if (co_await Resolve<IDialogService>()->ShowAsync(view, picker) != DialogResult::Primary) co_return std::nullopt;
  co_await Resolve<UIService>()->NextFrameAsync();
  co_return items->at(picker->_chosen);
}

ScreenPicker::ScreenPicker(const std::vector<GraphicsCaptureItem>& items) {
  QStringList names;
  // Same order as the items, since Choose gets an index that is later used on them.
  for (const GraphicsCaptureItem& item : items) names << item.DisplayName;
  SetNames(names);
}

void ScreenPicker::Choose(int index) {
  _chosen = index;
  ChoosePrimary();
}

}  // namespace Ivra::UI
