#pragma once
#include <QtQml/qqmlregistration.h>

#include "Ivra.Framework/UI/HostedView.h"
#include "Ivra.Sdk/Project/IWorkspaceItemInstance.h"

namespace Ivra::UI {

/// Stands in for the view of an item that is being prepared, or that cannot be shown.
class PlaceholderViewModel final : public QObject {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("The board makes it.")
  Q_PROPERTY(QString name MEMBER _name CONSTANT)
  Q_PROPERTY(bool hasFailed MEMBER _hasFailed CONSTANT)
  Q_PROPERTY(QString errorDescription MEMBER _errorDescription CONSTANT)

 public:
  static Framework::UI::HostedView Preparing(const std::shared_ptr<IWorkspaceItemInstance>& instance);
  static Framework::UI::HostedView Error(const std::shared_ptr<IWorkspaceItemInstance>& instance);

  PlaceholderViewModel(const IWorkspaceItemInstance& instance, bool hasFailed);

 private:
  QString _name;
  bool _hasFailed;
  QString _errorDescription;
};

}  // namespace Ivra::UI
