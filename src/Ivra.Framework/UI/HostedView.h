#pragma once
#include <QtQml/qqmlregistration.h>
#include <QObject>
#include <memory>

namespace Ivra::Framework::UI {

/// What a `ViewHost` shows: the QML file at `Address`, whose `viewModel` lives for at least as long as the view does.
struct HostedView {
  Q_GADGET
  QML_ANONYMOUS

 public:
  QString Address;
  std::shared_ptr<QObject> ViewModel;

  bool operator==(const HostedView&) const = default;
};

}  // namespace Ivra::Framework::UI
