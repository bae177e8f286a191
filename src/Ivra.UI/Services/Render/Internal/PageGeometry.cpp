#include "Ivra.UI/Services/Render/Internal/PageGeometry.h"

#include <cmath>

#include "Ivra.Core/Items/ItemExtensions.h"
#include "Ivra.Core/Metadata/ItemDataKeys.h"
#include "Ivra.Sdk/Board/BoardTransform.h"
#include "Ivra.Sdk/Export/IExportableItemPlugin.h"
#include "Ivra.UI/Controls/Board/Geometry/SizeRules.h"

namespace Ivra::UI::Render {
namespace {

using Sdk::BoardTransform;

constexpr double Farthest = 1e6;  // A stored place may be any number.

std::optional<BoardTransform> placeOf(const IItemInstance& instance) {
  return BoardTransform::TryDeserialize(instance.Data().GetValue(BoardTransform::PositionKey, ""));
}

int toPixels(double length) { return static_cast<int>(std::nearbyint(std::clamp(length, 1.0, Farthest))); }

QMargins marginsAround(QSize page, const std::vector<TransformedInstancePage>& entries) {
  QRectF all({}, page);
  for (const TransformedInstancePage& entry : entries) all |= entry.Transform.mapRect(QRectF({}, entry.Size));
  const auto margin = [](double length) { return static_cast<int>(std::ceil(std::min(length, Farthest) - 1e-6)); };
  return {margin(-all.left()), margin(-all.top()), margin(all.right() - page.width()),
          margin(all.bottom() - page.height())};
}

}  // namespace

ItemInstances AttachedTo(const InstancePage& page) {
  const auto stored = page.Find();
  return stored ? stored->Instances() : ItemInstances();
}

double AspectRatioOf(const InstancePage& page) {
  const Item& item = *page.Instance->Item();
  const auto* const plugin = dynamic_cast<Sdk::IExportableItemPlugin*>(item.ExtensionInfo().Plugin.get());
  const std::optional<BoardTransform> place = placeOf(*page.Instance);

  double ratio = ContentTurnOf(*page.Instance) % 180 == 0 ? item.InitialAspectRatio : 1 / item.InitialAspectRatio;
  if (place && (!plugin || item.AllowAspectRatioModification))
    ratio = place->Width / place->Height;
  else if (plugin)
    ratio = plugin->GetInstanceAspectRatio(page);
  return std::isfinite(ratio) && ratio > 0 ? ratio : 1;
}

int ContentTurnOf(const IItemInstance& instance) {
  return ToQuarterTurn(instance.Item()->Metadata().GetValue(ItemDataKeys::Orientation, 0));
}

QSizeF NaturalSizeOf(const InstancePage& page) {
  const std::optional<BoardTransform> place = placeOf(*page.Instance);
  const QSizeF size = place ? QSizeF(place->Width, place->Height) : page.Instance->Item()->GetIdealSize();
  return SquareFit(AspectRatioOf(page), toPixels(std::max(size.width(), size.height())));
}

QSizeF SquareFit(double ratio, double side) {
  return ratio > 1 ? QSizeF(side, side / ratio) : QSizeF(side * ratio, side);
}

std::vector<TransformedInstancePage> GetAllAttachedInstances(const ItemInstances& attached, QSize host, bool forExport,
                                                             const QTransform& hostTransform) {
  std::multimap<double, std::shared_ptr<IItemInstance>> stack;  // Equals keep their order.
  for (const auto& instance : attached)
    if (!forExport || !Core::IsExportDisabled(*instance->Item()))
      stack.emplace(std::trunc(instance->Data().GetValue(BoardTransform::ZIndexKey, 0.0)), instance);

  std::vector<TransformedInstancePage> entries;
  for (const auto& [zIndex, instance] : stack) {
    const std::optional<BoardTransform> place = placeOf(*instance);
    if (!place) continue;
    const InstancePage page = InstancePage::CurrentOf(instance);
    const int width = toPixels(host.width() * place->RelativeWidthToParent);
    const QSize size(width, toPixels(width / AspectRatioOf(page)));

    QTransform transform = hostTransform;
    transform.translate(place->X * host.width(), place->Y * host.height())
        .rotate(place->Angle)
        .translate(-size.width() / 2.0, -size.height() / 2.0);
    entries.push_back({page, size, transform});
    std::ranges::move(GetAllAttachedInstances(AttachedTo(page), size, forExport, transform),
                      std::back_inserter(entries));
  }
  return entries;
}

PageLayout LayOut(double ratio, const ItemInstances& attached, int length, int limit, Sdk::PageRendering how) {
  const auto at = [&](double side) {
    const QSizeF fit = SquareFit(ratio, side);
    PageLayout layout{.Size = {toPixels(fit.width()), toPixels(fit.height())}};
    layout.Entries = GetAllAttachedInstances(attached, layout.Size, how.ForExport);
    if (!how.ClipToPage) layout.Margins = marginsAround(layout.Size, layout.Entries);
    return layout;
  };
  const auto extentOf = [](const PageLayout& layout) {
    const QSize whole = layout.Size.grownBy(layout.Margins);
    return std::max(whole.width(), whole.height());
  };

  PageLayout layout = at(length);
  if (extentOf(layout) > limit) layout = at(std::floor(1.0 * length * limit / extentOf(layout)));
  if (extentOf(layout) <= 2 * limit) return layout;
  how.ClipToPage = true;  // Something lies miles away.
  return LayOut(ratio, attached, length, limit, how);
}

}  // namespace Ivra::UI::Render
