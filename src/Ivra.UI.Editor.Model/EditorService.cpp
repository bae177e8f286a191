#include "Ivra.UI.Editor.Model/EditorService.h"

#include "Ivra.Framework/Core/Json/JsonConvert.h"
#include "Ivra.Framework/Core/Text/DateCulture.h"
#include "Ivra.Framework/Services/Res.h"
#include "Ivra.Framework/Storage/ApplicationDataContainer.h"
#include "Ivra.UI.Editor.Model/Files/StoreNames.h"

namespace Ivra::UI::Editor {
namespace {

constexpr auto DesignerSizeKey = "Editor.CurrentDesignerSizeId";

}  // namespace

QString DesignerSize::ToString() const {
  return QString("%1 %2\" (%3:%4)")
      .arg(Label,
           Framework::DateCulture(Res::GetCurrentCulture()).toString(Diagonal, 'f', QLocale::FloatingPointShortest))
      .arg(AspectRatio.width())
      .arg(AspectRatio.height());
}

EditorService::EditorService() {
  const auto stored = Framework::TryFromJson<int>(ApplicationDataContainer().Value(DesignerSizeKey));
  _designerSize = &sizeOf(stored.value_or(1));
}

const std::vector<DesignerSize>& EditorService::DesignerSizes() const {
  static const QString laptop = Res::Get("Editor.Screen.Laptop"), wall = Res::Get("Editor.Screen.Wall");
  static const std::vector<DesignerSize> sizes{
      {0, laptop, {1920, 1080}, 13.3, 1.5, {16, 9}},
      {1, laptop, {1920, 1080}, 14, 1.25, {16, 9}},
      {2, laptop, {3840, 2160}, 15.6, 2.5, {16, 9}},
      {10, wall, {3840, 2160}, 65, 2.5, {16, 9}},
      {11, wall, {3840, 2160}, 75, 2, {16, 9}},
      {20, "Microsoft Surface Go", {1920, 1280}, 10.5, 1.5, {3, 2}},
      {21, "Microsoft Surface Pro 7", {2736, 1824}, 12.3, 2, {3, 2}},
      {22, "Microsoft Surface Pro 8", {2880, 1920}, 13, 2, {3, 2}},
      {30, "Microsoft Surface Book", {3000, 2000}, 13.5, 2, {3, 2}},
      {31, "Microsoft Surface Book", {3240, 2160}, 15, 2, {3, 2}},
      {40, "Microsoft Surface Laptop", {2256, 1504}, 13.5, 1.5, {3, 2}},
      {41, "Microsoft Surface Laptop", {2496, 1664}, 15, 1.5, {3, 2}},
      {42, "Microsoft Surface Laptop Studio", {2400, 1600}, 14.4, 1.5, {3, 2}},
      {50, "Microsoft Surface Studio", {4500, 3000}, 28, 2.5, {3, 2}},
      {60, "Microsoft Surface Hub 2S", {3840, 2560}, 50, 2, {3, 2}},
      {61, "Microsoft Surface Hub 2S", {3840, 2160}, 85, 2, {16, 9}},
  };
  return sizes;
}

const DesignerSize& EditorService::sizeOf(int id) const {
  const auto found = std::ranges::find(DesignerSizes(), id, &DesignerSize::Id);
  return found == DesignerSizes().end() ? DesignerSizes().front() : *found;
}

void EditorService::SetCurrentDesignerSize(const DesignerSize& size) {
  _designerSize = &sizeOf(size.Id);
  ApplicationDataContainer().SetValue(DesignerSizeKey, size.Id);
  notifySubscribers("CurrentDesignerSize");
}

bool EditorService::IsValidUniverseName(const QString& name) const { return StoreNames::IsValid(name); }

Task<> EditorService::CloseUniverseAsync() {
  const auto closed = std::exchange(_current, nullptr);
  if (!closed) co_return;
  notifySubscribers("CurrentUniverse");
  co_await closed->CleanupAsync();
}

void EditorService::EditUniverse(std::shared_ptr<IUniverseInfo> universe) {
  // The same folder may be edited again at once, while its last change is still under way.
  _current = MakeShared<UniverseEditor>(std::move(universe), CloseUniverseAsync());
  notifySubscribers("CurrentUniverse");
}

Task<> EditorService::EditNewUniverseAsync(std::shared_ptr<IUniverseSource> source, QString name) {
  const auto self = SharedFrom(this);
  EditUniverse(co_await source->CreateUniverseAsync(name));
}

}  // namespace Ivra::UI::Editor
