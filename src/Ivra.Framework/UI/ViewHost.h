#pragma once
#include <QtQml/qqmlregistration.h>
#include <QPointer>
#include <QQuickItem>
#include <QVariantMap>

#include "Ivra.Framework/UI/HostedView.h"

namespace Ivra::Framework::UI {

/// Shows the view at a QML address, over the whole of this item. Give it either an `address` or a `content`, which is
/// an address and a view-model that change together. The view is made anew when the address changes, with the initial
/// properties of that moment. If it cannot be made, that is logged, and `failure` says why.
class ViewHost : public QQuickItem {
  Q_OBJECT
  QML_ELEMENT
  Q_PROPERTY(QString address READ Address WRITE SetAddress NOTIFY addressChanged)
  Q_PROPERTY(QVariantMap initialProperties MEMBER _initialProperties)
  Q_PROPERTY(Ivra::Framework::UI::HostedView content READ Content WRITE SetContent NOTIFY addressChanged)
  Q_PROPERTY(QQuickItem* view READ View NOTIFY viewChanged)
  Q_PROPERTY(QString failure READ Failure NOTIFY viewChanged)

 public:
  using QQuickItem::QQuickItem;
  ~ViewHost() override { delete _view; }

  QString Address() const { return _content.Address; }
  void SetAddress(const QString& address) { SetContent({.Address = address}); }
  HostedView Content() const { return _content; }
  void SetContent(const HostedView& content);
  QQuickItem* View() const { return _view; }
  QString Failure() const { return _failure; }

 Q_SIGNALS:
  void addressChanged();
  void viewChanged();

 protected:
  void componentComplete() override;
  void geometryChange(const QRectF& now, const QRectF& before) override;

 private:
  void dropView();
  void load();

  HostedView _content;
  QString _failure;
  QVariantMap _initialProperties;
  QPointer<QQuickItem> _view;  // Not among the children: of those, QML ends only the objects, and their bindings go on.
};

}  // namespace Ivra::Framework::UI
