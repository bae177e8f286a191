#include "Ivra.Framework/UI/ViewHost.h"

#include <QQmlComponent>
#include <QQmlContext>

#include "Ivra.Framework/Core/Logger.h"

namespace Ivra::Framework::UI {
namespace {

constexpr Logger logger{"ViewHost"};

}  // namespace

void ViewHost::SetAddress(const QString& address) {
  if (_address == address) return;
  _address = address;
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
  if (!_address.isEmpty()) {
    QQmlComponent component(qmlEngine(this), QUrl(_address));
    QObject* made = component.isReady() ? component.createWithInitialProperties(_initialProperties) : nullptr;
    _view = qobject_cast<QQuickItem*>(made);
    if (_view) {
      _view->setParent(this);
      _view->setParentItem(this);
      _view->setSize(size());
    } else {
      delete made;
      _failure = component.isError() ? component.errorString() : "It is not an item.";
      logger.Error("Cannot show " + _address + ": " + _failure);
    }
  }
  Q_EMIT viewChanged();
}

}  // namespace Ivra::Framework::UI
