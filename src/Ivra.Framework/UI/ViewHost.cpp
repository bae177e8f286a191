#include "Ivra.Framework/UI/ViewHost.h"

#include <QQmlComponent>
#include <QQmlContext>

#include "Ivra.Framework/Core/Async/HomeThread.h"
#include "Ivra.Framework/Core/Logger.h"

namespace Ivra::Framework::UI {
namespace {

constexpr Logger logger{"ViewHost"};

/// The views inside a view read its view-model until they are gone too, and a `Repeater` deletes its own
/// later. The posted function holds the view-model until those deletions have run.
void releaseAfterItsViews(std::shared_ptr<QObject> viewModel) {
  if (viewModel) PostHome([viewModel] { QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete); });
}

}  // namespace

void ViewHost::SetContent(const HostedView& content) {
  if (_content == content) return;
  _content = content;
  Q_EMIT addressChanged();
  if (isComponentComplete()) load();
}

void ViewHost::componentComplete() {
  QQuickItem::componentComplete();
  load();
}

void ViewHost::geometryChange(const QRectF& now, const QRectF& before) {
  QQuickItem::geometryChange(now, before);
  if (_view) _view->setSize(now.size());
}

void ViewHost::dropView() {
  if (!_view) return;
  _view->setParentItem(nullptr);
  _view->deleteLater();  // One of its own handlers may have changed the address.
  _view = nullptr;
}

void ViewHost::load() {
  dropView();
  _failure.clear();
  if (!Address().isEmpty()) {
    QVariantMap properties = _initialProperties;
    if (_content.ViewModel) properties.insert("viewModel", QVariant::fromValue(_content.ViewModel.get()));
    QQmlComponent component(qmlEngine(this), QUrl(Address()));
    QObject* made = component.isReady() ? component.createWithInitialProperties(properties) : nullptr;
    _view = qobject_cast<QQuickItem*>(made);
    if (_view) {
      connect(_view, &QObject::destroyed, [kept = _content.ViewModel] { releaseAfterItsViews(kept); });
      _view->setParentItem(this);
      _view->setSize(size());
    } else {
      delete made;
      _failure = component.isError() ? component.errorString() : "It is not an item.";
      logger.Error("Cannot show " + Address() + ": " + _failure);
    }
  }
  Q_EMIT viewChanged();
}

}  // namespace Ivra::Framework::UI
