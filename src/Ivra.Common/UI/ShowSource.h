#pragma once
#include <QtQml/qqmlregistration.h>

#include "Ivra.Common/UI/ItemViewModelBase.h"

namespace Ivra::Common {

/// Tells a command where its new instance comes from: `onClicked: command.Execute(ShowSource.Of(button))`.
class ShowSource : public QObject {
  Q_OBJECT
  QML_ELEMENT
  QML_SINGLETON

 public:
  Q_INVOKABLE QVariant Of(QQuickItem* element) const {
    return QVariant::fromValue(ItemViewModelBase::ShowSourceOf(element));
  }
};

}  // namespace Ivra::Common
