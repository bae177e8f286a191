#include "Ivra.UI/Services/Render/RenderService.h"

#include "Ivra.Core.UI/Model/WorkspaceOrderHelper.h"
#include "Ivra.Core/Images/ImageInfo.h"
#include "Ivra.Core/Items/Item.h"
#include "Ivra.Framework/Core/Ioc.h"
#include "Ivra.Framework/Core/Logger.h"
#include "Ivra.Framework/Imaging/Imaging.h"
#include "Ivra.Framework/Services/IUIService.h"
#include "Ivra.Framework/Services/Res.h"
#include "Ivra.Ink/InkAnnotation.h"
#include "Ivra.Sdk/Export/IExportableItemPlugin.h"
#include "Ivra.UI/Controls/Board/Board.h"
#include "Ivra.UI/Services/Render/Internal/Layers.h"
#include "Ivra.UI/Services/Render/Internal/LiveCapture.h"
#include "Ivra.UI/Services/Render/Internal/OffscreenStage.h"
#include "Ivra.UI/Services/Render/Internal/PageGeometry.h"

namespace Ivra::UI {
namespace {

using namespace Render;

constexpr Logger logger{"RenderService"};
constexpr int DefaultSize = 800;
constexpr int LargestSize = 8192;
constexpr auto RenderTimeout = 15s;

Sdk::ICustomRenderItemPlugin* customRendererOf(const InstancePage& page) {
  const Item& item = *page.Instance->Item();
  auto* const plugin = dynamic_cast<Sdk::ICustomRenderItemPlugin*>(item.ExtensionInfo().Plugin.get());
  return plugin && !item.UIMask() && plugin->CanRender(page) ? plugin : nullptr;
}

/// An item's shape is known only once it is prepared.
Task<> ensurePreparedAsync(ItemInstances instances) {
  for (const auto& instance : instances) {
    co_await instance->Item()->EnsurePreparedAsync();
    co_await ensurePreparedAsync(AttachedTo(InstancePage::CurrentOf(instance)));
  }
}

Task<Layer> withInkAsync(QImage picture, InstancePage page, QSize size) {
  Layer layer{.Picture = std::move(picture), .Size = size, .InkTurn = ContentTurnOf(*page.Instance)};
  const auto& plugin = page.Instance->Item()->ExtensionInfo().Plugin;
  if (const auto* const placing = dynamic_cast<Sdk::IInkSitePlugin*>(plugin.get())) layer.InkSite = placing->InkSite();
  if (const auto stored = page.Find(); stored && !stored->Annotation()->IsEmpty())
    layer.Strokes = co_await stored->Annotation()->GetStrokesAsync();
  co_return layer;
}

Task<QImage> composeAsync(Layer page, std::vector<Layer> attached, QMargins margins = {},
                          QColor ground = Qt::transparent) {
  return RunInBackground([page = std::move(page), attached = std::move(attached), margins, ground] {
    return Compose(page, attached, margins, ground);
  });
}

}  // namespace

RenderService::RenderService() = default;
RenderService::~RenderService() = default;

double RenderService::BoardRatio() {
  const Board* const board = FindBoard();
  return board && !board->Size().isEmpty() ? board->Size().width() / board->Size().height() : 16.0 / 9;
}

QSizeF RenderService::GetRenderSize(const InstancePage& page, QSizeF box) {
  if (std::isnan(box.width()) && std::isnan(box.height())) throw ArgumentException("size");
  const double ratio = AspectRatioOf(page);
  const QSizeF byWidth = SquareFit(ratio, box.width());
  return std::isnan(box.width()) || byWidth.height() > box.height() ? SquareFit(ratio, box.height()) : byWidth;
}

ItemInstances RenderService::AttachedInReadingOrder(const InstancePage& page) {
  return Core::UI::WorkspaceOrderHelper::OrderByNaturalReadingOrder(AttachedTo(page), AspectRatioOf(page));
}

Task<QImage> RenderService::RenderPageAsync(std::shared_ptr<IItemInstancePage> page, Sdk::PageRendering how) {
  const auto instance = page->Parent();
  return instance ? RenderPageAsync(InstancePage{instance, page->Id()}, how) : TaskFromResult(QImage());
}

Task<QImage> RenderService::RenderPageAsync(InstancePage page, Sdk::PageRendering how) {
  const auto self = shared_from_this();
  const auto attached = [&] { return how.IncludeAttachedItems ? AttachedTo(page) : ItemInstances(); };
  co_await page.Instance->Item()->EnsurePreparedAsync();
  co_await ensurePreparedAsync(attached());

  const std::optional<int> onBoard = LengthOnBoard(page);
  const int length = std::clamp(how.MaxSize.value_or(onBoard.value_or(DefaultSize)), 1, LargestSize);
  const int limit = onBoard && !how.MaxSize ? LargestSize : length;
  const PageLayout layout = LayOut(AspectRatioOf(page), attached(), length, limit, how);

  const Layer own = co_await renderAloneAsync(page, layout.Size);
  if (own.Picture.isNull() || (own.Strokes.empty() && layout.Entries.empty())) co_return own.Picture;
  const QColor ground = layout.Margins.isNull() ? Qt::transparent : page.Instance->Item()->Theme().DarkDarkColor;
  co_return co_await composeAsync(own, co_await renderAttachedItemsAsync(layout.Entries), layout.Margins, ground);
}

Task<PageOverlay> RenderService::RenderAnnotationAndAttachedItemsToImageAsync(QImage image, InstancePage page,
                                                                              QSize size) {
  const auto self = shared_from_this();
  co_await ensurePreparedAsync(AttachedTo(page));
  const QSizeF shape = image.isNull() ? size : image.size();
  const PageLayout layout = LayOut(shape.width() / shape.height(), AttachedTo(page),
                                   std::max(size.width(), size.height()), LargestSize, {.ForExport = true});
  const Layer own = co_await withInkAsync(image, page, layout.Size);
  if (own.Strokes.empty() && layout.Entries.empty()) co_return PageOverlay{image, {}};
  const Layers attached = co_await renderAttachedItemsAsync(layout.Entries);
  co_return PageOverlay{co_await composeAsync(own, attached, layout.Margins), layout.Margins};
}

Task<QImage> RenderService::RenderCurrentWorkspaceViewAsync(WorkspaceItemInstances instances,
                                                            std::optional<int> maxSize, bool forExport) {
  const auto self = shared_from_this();
  try {
    co_return co_await renderBoardAsync(std::move(instances), maxSize, forExport);
  } catch (const std::exception&) {
    logger.Error("failed to render workspace view", std::current_exception());
  }
  co_return QImage();
}

Task<QImage> RenderService::renderBoardAsync(WorkspaceItemInstances instances, std::optional<int> maxSize,
                                             bool forExport) {
  const Board* const board = FindBoard();
  if (!board || board->Size().isEmpty()) co_return QImage();
  logger.Debug("Render workspace view at " + (maxSize ? Format("target max size {0}", *maxSize) : "original size"));
  const QSize natural = PixelsOf(*board, board->Size());
  const QSize size = maxSize ? Framework::WithLongerSide(natural, *maxSize) : natural;
  const QColor ground = Resolve<IUIService>()->CurrentTheme().DarkDarkColor;

  const QImage seen =
      co_await exclusivelyAsync([=](std::stop_token token) { return CaptureBoardAsync(size, forExport, token); });
  ItemInstances unseen;  // A minimised window draws nothing.
  for (const auto& shown : instances)
    if (seen.isNull() && shown->State() == ItemInstanceState::Prepared) unseen.push_back(shown->Instance());
  const Layers items = co_await renderAttachedItemsAsync(GetAllAttachedInstances(unseen, size, forExport));
  co_return co_await composeAsync({.Picture = seen, .Size = size}, items, {}, ground);
}

Task<Layer> RenderService::renderAloneAsync(InstancePage page, QSize size) {
  if (page.Instance->Item()->State() != ItemState::Prepared) co_return Layer();
  const QSize pixels = Framework::FitWithin(size, LargestSize);
  const int length = std::max(pixels.width(), pixels.height());
  Sdk::ICustomRenderItemPlugin* const plugin = customRendererOf(page);

  if (const auto onBoard = LengthOnBoard(page); onBoard && (!plugin || length <= *onBoard * SharpEnlargement)) {
    const QImage seen =
        co_await exclusivelyAsync([=](std::stop_token token) { return CapturePageAsync(page, pixels, token); });
    if (!seen.isNull()) co_return Layer{.Picture = seen, .Size = size};
  }

  logger.Info(Format("Render view offscreen for {0} with {1} at size {2}x{3}", page.Instance->Item()->ToString(),
                     plugin ? "plugin" : "extension view", pixels.width(), pixels.height()));
  QImage picture;
  if (!plugin)
    picture = co_await renderViewOffScreenAsync(page, pixels);
  else if (const std::shared_ptr<ImageInfo> image = co_await plugin->RenderAsync(page, {}))
    picture = co_await image->GetSoftwareBitmapAsync(length);
  co_return co_await withInkAsync(std::move(picture), page, size);
}

Task<QImage> RenderService::renderViewOffScreenAsync(InstancePage page, QSize pixels) {
  return exclusivelyAsync([=, this](std::stop_token token) {
    if (!_stage) _stage = std::make_unique<OffscreenStage>();
    return _stage->RenderAsync(page, pixels, token);
  });
}

/// One that cannot be drawn is left out.
Task<RenderService::Layers> RenderService::renderAttachedItemsAsync(Entries entries) {
  Layers layers;
  for (const TransformedInstancePage& entry : entries) {
    const QString name = entry.Page.Instance->Item()->ToString();
    try {
      Layer layer = co_await renderAloneAsync(entry.Page, entry.Size);
      layer.Transform = entry.Transform;
      if (layer.Picture.isNull())
        logger.Info("no render obtained from instance " + name);
      else
        layers.push_back(std::move(layer));
    } catch (const std::exception&) {
      logger.Error("failed to render obtained from instance " + name, std::current_exception());
    }
  }
  co_return layers;
}

Task<QImage> RenderService::exclusivelyAsync(std::function<Task<QImage>(std::stop_token)> capture) {
  const Subscription hold = co_await _renderLock.LockAsync();
  std::stop_source late;
  const Subscription alarm = Clock::Current().After(RenderTimeout, [late]() mutable { late.request_stop(); });
  try {
    co_return co_await capture(late.get_token());
  } catch (const OperationCanceledException&) {
    if (!late.stop_requested()) throw;
  }
  throw TimeoutException(Res::Get("Render.TooSlow"));
}

}  // namespace Ivra::UI
