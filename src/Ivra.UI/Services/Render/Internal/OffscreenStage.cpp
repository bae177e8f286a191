#include "Ivra.UI/Services/Render/Internal/OffscreenStage.h"

#include <private/qquickrendercontrol_p.h>
#include <private/qrhi_p.h>

#include <QQmlComponent>
#include <QQuickRenderTarget>
#include <QTimer>

#include "Ivra.Framework/Core/Async/Safe.h"
#include "Ivra.Framework/Core/Ioc.h"
#include "Ivra.Framework/Services/IUIService.h"
#include "Ivra.Framework/Services/Res.h"
#include "Ivra.Framework/UI/Readiness.h"
#include "Ivra.Framework/UI/VisualTreeExtensions.h"
#include "Ivra.Platform/OpenGLTurn.h"
#include "Ivra.Sdk/Export/ICustomRenderExtensionView.h"
#include "Ivra.UI/Controls/Board/ContentHost.h"
#include "Ivra.UI/Services/Render/Internal/LiveCapture.h"
#include "Ivra.UI/Services/Render/Internal/PageGeometry.h"

namespace Ivra::UI::Render {
namespace {

// While a page of the web loads. Its own process needs the time more than its pictures do, and nobody sees them.
constexpr auto FrameTime = 80ms;
constexpr QSize FrameSize(16, 16);

bool usesSoftware(const QQuickWindow& window) {
  return window.rendererInterface()->graphicsApi() == QSGRendererInterface::Software;
}

void require(bool isDone) {
  if (!isDone) throw Exception(Res::Get("Render.Failed"));
}

/// A copy that shows that page, so that neither turning to it nor what its view stores changes the project.
std::shared_ptr<WorkspaceItemInstance> standInFor(const InstancePage& page) {
  const auto original = ItemInstance::From(page.Instance);
  const auto copy = std::make_shared<ItemInstance>(
      original->Item(), ItemInstanceSetup{original->Data().GetInternalStore(), page.Id, original->Id()},
      original->OwningProject());
  if (const auto stored = page.Find()) copy->GetOrCreatePage(page.Id, {}, stored->Data().GetInternalStore());
  return WorkspaceItemInstance::Create(copy, {}, true);
}

}  // namespace

OffscreenStage::OffscreenStage() {
  _engine.addImportPath("qrc:/");
  _window = std::make_unique<QQuickWindow>(&_control);
  _window->setColor(Qt::transparent);
  require(usesSoftware(*_window) || _control.initialize());

  QQmlComponent root(&_engine, QUrl("qrc:/Ivra/UI/Services/Render/Internal/OffscreenRoot.qml"));
  _root.reset(qobject_cast<QQuickItem*>(root.create()));
  require(_root != nullptr);
  _root->setParentItem(_window->contentItem());
}

Task<QImage> OffscreenStage::RenderAsync(InstancePage page, QSize pixels, std::stop_token token) {
  // Laid out as on the board and then scaled, so that text wraps as people have seen it.
  const double scale = pixels.width() / NaturalSizeOf(page).width();
  _window->resize(pixels);
  _root->setScale(scale);
  _root->setProperty("theme", QVariant::fromValue(Resolve<IUIService>()->CurrentTheme()));

  const auto instance = standInFor(page);
  const Subscription closing([instance] { instance->Close(); });
  if (!instance->View()) co_return QImage();
  ContentHost content(*_root, instance, [] {});
  content.setParentItem(_root.get());
  content.Fit(QSizeF(pixels) / scale, ContentTurnOf(*page.Instance));
  content.Update(0);
  if (instance->State() != ItemInstanceState::Prepared) co_return QImage();

  // A page of the web goes on only as it is drawn, as it would in a window.
  QTimer frame;
  frame.setSingleShot(true);
  frame.setInterval(FrameTime);
  QObject::connect(&frame, &QTimer::timeout, [&] { Safe::Run([&] { drawFrame(FrameSize); }); });
  const std::vector<QQuickItem*> parts = FindChildrenImplementing<QQuickItem>(content.View());
  if (std::ranges::any_of(parts, [](const QQuickItem* part) { return Framework::UI::IsWebPage(*part); }))
    for (const auto signal : {&QQuickRenderControl::renderRequested, &QQuickRenderControl::sceneChanged})
      QObject::connect(&_control, signal, &frame, [&frame] {
        if (!frame.isActive()) frame.start();
      });

  _control.polishItems();
  co_await WaitUntilLoadedAsync(content.View(), token);
  if (const auto custom = std::dynamic_pointer_cast<Sdk::ICustomRenderExtensionView>(instance->ExtensionView()))
    co_return co_await WaitAsync(custom->RenderAsync(pixels, token), token);

  _control.polishItems();
  co_await SharpenAsync(content.View(), token);
  Subscriptions hidden;
  HideControls(*instance, hidden);
  const QImage drawn = drawFrame(pixels);
  co_return co_await RunInBackground([drawn] { return drawn.convertToFormat(QImage::Format_ARGB32_Premultiplied); });
}

QImage OffscreenStage::drawFrame(QSize pixels) {
  return usesSoftware(*_window) ? drawInSoftware(pixels) : draw(pixels);
}

QImage OffscreenStage::draw(QSize pixels) {
  const Platform::OpenGLTurn turn;
  QQuickRenderControlPrivate& control = *QQuickRenderControlPrivate::get(&_control);
  QRhi& rhi = *control.rhi;
  const std::unique_ptr<QRhiTexture> texture(
      rhi.newTexture(QRhiTexture::RGBA8, pixels, 1, QRhiTexture::RenderTarget | QRhiTexture::UsedAsTransferSource));
  const std::unique_ptr<QRhiRenderBuffer> depth(rhi.newRenderBuffer(QRhiRenderBuffer::DepthStencil, pixels));
  require(texture->create() && depth->create());
  const std::unique_ptr<QRhiTextureRenderTarget> target(
      rhi.newTextureRenderTarget({QRhiColorAttachment(texture.get()), depth.get()}));
  const std::unique_ptr<QRhiRenderPassDescriptor> pass(target->newCompatibleRenderPassDescriptor());
  target->setRenderPassDescriptor(pass.get());
  require(target->create());

  _window->setRenderTarget(QQuickRenderTarget::fromRhiRenderTarget(target.get()));
  _control.polishItems();
  _control.beginFrame();
  _control.sync();
  _control.render();
  QRhiReadbackResult read;
  QRhiResourceUpdateBatch* const reading = rhi.nextResourceUpdateBatch();
  reading->readBackTexture(texture.get(), &read);
  control.cb->resourceUpdate(reading);
  _control.endFrame();
  _window->setRenderTarget({});

  require(read.pixelSize == pixels);
  const QImage lent(reinterpret_cast<const uchar*>(read.data.constData()), pixels.width(), pixels.height(),
                    QImage::Format_RGBA8888_Premultiplied);
  return rhi.isYUpInFramebuffer() && pixels.height() > 1 ? lent.mirrored() : lent.copy();
}

QImage OffscreenStage::drawInSoftware(QSize pixels) {
  QImage picture(pixels, QImage::Format_ARGB32_Premultiplied);
  picture.fill(Qt::transparent);
  _window->setRenderTarget(QQuickRenderTarget::fromPaintDevice(&picture));
  _control.polishItems();
  _control.sync();
  _control.render();
  _window->setRenderTarget({});
  return picture;
}

}  // namespace Ivra::UI::Render
