#include "Ivra.UI/Services/Render/Internal/LiveCapture.h"

#include <private/qquickitem_p.h>
#include <private/qquickshadereffectsource_p.h>

#include <QGuiApplication>
#include <QQuickItemGrabResult>
#include <QQuickWindow>
#include <deque>

#include "Ivra.Core/Items/ItemExtensions.h"
#include "Ivra.Framework/Core/Logger.h"
#include "Ivra.Framework/Core/Text/Format.h"
#include "Ivra.Framework/UI/NextSignal.h"
#include "Ivra.Framework/UI/Readiness.h"
#include "Ivra.UI/Controls/Board/Board.h"
#include "Ivra.UI/Controls/Board/BoardItem.h"
#include "Ivra.UI/Controls/Board/Chrome/ItemChrome.h"
#include "Ivra.UI/Controls/Board/ContentHost.h"
#include "Ivra.UI/Services/Render/Internal/Layers.h"

namespace Ivra::UI::Render {
namespace {

constexpr Logger logger{"RenderService"};

bool isDrawn(const QQuickItem* item) { return item && item->window() && item->window()->isExposed(); }

BoardItem* findOnBoard(const InstancePage& page) {
  const Board* const board = page.Id == page.Instance->CurrentPageId() ? FindBoard() : nullptr;
  if (!isDrawn(board)) return nullptr;
  for (BoardItem* item : board->AllItems())
    if (item->Instance().Instance() == page.Instance)
      return item->Instance().ExtensionView() && !item->Content().size().isEmpty() ? item : nullptr;
  return nullptr;
}

/// Keeps it from being drawn, and leaves alone the properties that its view and the board have bound.
Subscription hide(QPointer<QQuickItem> item) {
  if (!item) return {};
  QQuickItemPrivate::get(item)->refFromEffectItem(true);
  return Subscription([item] {
    if (item) QQuickItemPrivate::get(item)->derefFromEffectItem(true);
  });
}

/// Paper has no round corners.
Subscription squareCorners(QPointer<ItemView> view) {
  const float radius = view->Radius();
  view->SetRadius(0);
  return Subscription([view, radius] {
    if (view) view->SetRadius(radius);
  });
}

/// What the window shows behind the page, where that is transparent; null where there is nothing.
QQuickItem* findBackdrop(const Board& board) {
  for (const QQuickItem* above = board.parentItem(); above; above = above->parentItem())
    for (QQuickItem* child : above->childItems())
      if (child->objectName() == "backdrop") return child;
  return nullptr;
}

/// Draws the view so much larger, or its letters would be blurred and its pictures coarse. People go on seeing it as it
/// was, by the picture in its place that this gives.
QQuickItem* enlarge(ContentHost& content, double factor, QSize pixels, Subscriptions& changes) {
  const QPointer standIn = new QQuickShaderEffectSource(content.parentItem());
  standIn->setSourceItem(&content);
  standIn->setSourceRect({{}, content.size() * factor});
  standIn->setTextureSize(pixels);
  standIn->setHideSource(true);
  standIn->setPosition(content.position());
  standIn->setSize(content.size());
  standIn->setRotation(content.rotation());
  standIn->setZ(content.z());
  standIn->stackAfter(&content);
  const QPointer view = content.View();
  view->setTransformOrigin(QQuickItem::TopLeft);
  view->setScale(factor);
  changes += Subscription([view, standIn] {
    if (view) view->setScale(1);
    delete standIn.data();
  });
  return standIn;
}

/// A picture is drawn at the end of a frame, on the window's own thread, and has to live until then. A frame that has
/// not begun leaves it out.
Subscription keepWhileDrawn(QSharedPointer<QQuickItemGrabResult> grab, QPointer<QQuickWindow> window) {
  return Subscription([grab, window]() mutable {
    if (!window) return;
    QObject::disconnect(window, &QQuickWindow::beforeSynchronizing, grab.get(), nullptr);
    auto afterTheFrame = [grab = std::move(grab)]() mutable { PostHome([grab = std::move(grab)] {}); };
    window->scheduleRenderJob(QRunnable::create(std::move(afterTheFrame)), QQuickWindow::NoStage);
  });
}

/// Never with fewer pixels than the screen gives it: the pool shrinks a picture better than the scene does.
Task<QImage> grabAsync(QQuickItem* item, QSize pixels, std::stop_token token) {
  if (!isDrawn(item)) co_return QImage();
  const auto grab = item->grabToImage(pixels.expandedTo(PixelsOf(*item, item->size())));
  if (!grab) co_return QImage();
  const Subscription hold = keepWhileDrawn(grab, item->window());
  const auto isReady = std::make_shared<bool>(false);
  QObject::connect(grab.get(), &QQuickItemGrabResult::ready, [isReady] { *isReady = true; });
  NextSignal end;
  end.Watch(grab.get(), &QQuickItemGrabResult::ready);
  end.Watch(item, &QQuickItem::windowChanged);
  end.Watch(item->window(), &QWindow::visibilityChanged);
  co_await end.WaitAsync(token);
  co_return *isReady ? grab->image() : QImage();
}

}  // namespace

void HideControls(const IWorkspaceItemInstance& instance, Subscriptions& hidden) {
  for (QObject* element : instance.GetElementsWithInteractiveBehavior(VisualBehavior::HideOnRender))
    hidden += hide(qobject_cast<QQuickItem*>(element));
}

Board* FindBoard() {
  std::deque<QQuickItem*> open;  // Broad first: it lies near the root.
  for (QWindow* window : QGuiApplication::topLevelWindows())
    if (auto* quick = qobject_cast<QQuickWindow*>(window)) open.push_back(quick->contentItem());
  for (; !open.empty(); open.pop_front()) {
    if (auto* board = qobject_cast<Board*>(open.front())) return board;
    std::ranges::copy(open.front()->childItems(), std::back_inserter(open));
  }
  return nullptr;
}

QSize PixelsOf(const QQuickItem& item, QSizeF size) {
  return (size * (item.window() ? item.window()->effectiveDevicePixelRatio() : 1)).toSize();
}

std::optional<int> LengthOnBoard(const InstancePage& page) {
  const BoardItem* const item = findOnBoard(page);
  if (!item) return std::nullopt;
  const QSize pixels = PixelsOf(*item, item->Content().size());
  return std::max(pixels.width(), pixels.height());
}

Task<QImage> CapturePageAsync(InstancePage page, QSize pixels, std::stop_token token) {
  if (const BoardItem* const loading = findOnBoard(page))
    co_await WaitUntilLoadedAsync(loading->Content().View(), token);
  const QPointer<BoardItem> item = findOnBoard(page);
  if (!item) co_return QImage();
  logger.Info(Format("Render view onscreen for {0} at target max size {1}", item->Instance().ToString(),
                     std::max(pixels.width(), pixels.height())));

  const QPointer<ContentHost> content = &item->Content();
  const int turn = qRound(content->rotation());
  const QSize unturned = turn % 180 == 0 ? pixels : pixels.transposed();
  Subscriptions changes;
  QPointer<QQuickItem> seen = content.data();
  if (const double factor = 1.0 * unturned.width() / std::max(1, PixelsOf(*item, content->size()).width());
      factor > SharpEnlargement)
    seen = enlarge(*content, factor, unturned, changes);
  co_await SharpenAsync(content, token);
  if (!item || findOnBoard(page) != item) co_return QImage();

  HideControls(item->Instance(), changes);
  changes += squareCorners(content->View());
  const QImage grabbed = co_await grabAsync(seen, unturned, token);
  changes.Clear();
  if (grabbed.isNull()) co_return QImage();
  co_return co_await RunInBackground([=] {
    QImage picture = grabbed.scaled(unturned, Qt::IgnoreAspectRatio, Qt::SmoothTransformation)
                         .transformed(QTransform().rotate(turn))
                         .convertToFormat(QImage::Format_ARGB32_Premultiplied);
    picture.setDevicePixelRatio(1);
    return picture;
  });
}

Task<QImage> CaptureBoardAsync(QSize pixels, bool forExport, std::stop_token token) {
  const Board* const board = FindBoard();
  if (!isDrawn(board)) co_return QImage();
  Subscriptions hidden;
  for (BoardItem* item : board->AllItems()) {
    if (forExport && Core::IsExportDisabled(*item->Instance().Item())) hidden += hide(item);
    HideControls(item->Instance(), hidden);
    hidden += hide(item->Chrome().Buttons());
    if (!item->IsHeld()) hidden += hide(item->Chrome().Fittings());  // Else they are only its pin or its tape.
  }
  const Task<QImage> grabbing = grabAsync(findBackdrop(*board), pixels, token);
  const QImage page = co_await grabAsync(board->parentItem(), pixels, token);
  const QImage backdrop = co_await grabbing;
  if (page.isNull() || backdrop.isNull()) co_return page;
  hidden.Clear();
  co_return co_await RunInBackground([=] {
    const Layer above{.Picture = page, .Size = backdrop.size()};
    return Compose({.Picture = backdrop, .Size = backdrop.size()}, {&above, 1}, {}, Qt::transparent);
  });
}

}  // namespace Ivra::UI::Render
