#pragma once
#include <QtQml/qqmlregistration.h>
#include <QHash>
#include <QStringList>

#include "Ivra.Framework/Core/Clock.h"
#include "Ivra.Framework/Core/ObservableObject.h"
#include "Ivra.Framework/Services/INoticeService.h"

namespace Ivra::UI {

/// The banner high in the window: one notice at a time, each until it was read or closed.
class NoticeService : public Ivra::Framework::ObservableObject, public INoticeService {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("The shell shows it.")
  /// Empty while there is none.
  IVRA_READONLY_PROPERTY(QString, Message, message)

 public:
  void Tell(QString message, std::function<void()> onClosed = {}) override;
  void TakeBack(const QString& message) override;
  /// For its user: goes on to the next.
  Q_INVOKABLE void Dismiss();

 private:
  void showNext();

  QStringList _waiting;
  QHash<QString, std::function<void()>> _untilClosed;
  Timer _reading;
};

}  // namespace Ivra::UI
