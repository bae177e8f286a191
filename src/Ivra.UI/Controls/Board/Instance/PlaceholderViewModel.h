#pragma once
#include <QtQml/qqmlregistration.h>

#include "Ivra.Core/Images/ImageInfo.h"
#include "Ivra.Framework/Core/ObservableObject.h"
#include "Ivra.Framework/Imaging/PictureSource.h"
#include "Ivra.Framework/UI/HostedView.h"
#include "Ivra.Sdk/Project/IWorkspaceItemInstance.h"

namespace Ivra::UI {

/// Stands in for the view of an item that is being prepared, or that cannot be shown.
class PlaceholderViewModel : public Ivra::Framework::ObservableObject {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("The board makes it.")
  IVRA_READONLY_PROPERTY(bool, HasFailed, hasFailed, false)
  /// "Loading Sunset"; after a failure, the name alone.
  IVRA_READONLY_PROPERTY(QString, Action, action)
  /// The step that is under way, or what went wrong.
  IVRA_READONLY_PROPERTY(QString, Details, details)
  /// From 0 to 1; negative while it is not known.
  IVRA_READONLY_PROPERTY(double, Progress, progress, -1)
  IVRA_READONLY_PROPERTY(QString, ProgressString, progressString)
  IVRA_READONLY_PROPERTY(QColor, AccentColor, accentColor)
  /// The user's own, while a slow disk takes its copy.
  IVRA_READONLY_PROPERTY(Ivra::Framework::PictureSource, Picture, picture)

 public:
  /// Its wait ends when the instance is closed, and not when the view goes. A preparation that is called off from
  /// elsewhere closes the instance.
  static Framework::UI::HostedView Preparing(const std::shared_ptr<IWorkspaceItemInstance>& instance);
  static Framework::UI::HostedView Error(const std::shared_ptr<IWorkspaceItemInstance>& instance);

 private:
  static Task<> followAsync(std::weak_ptr<PlaceholderViewModel> self, std::shared_ptr<IWorkspaceItemInstance> instance);
  static Task<> showOriginalAsync(std::weak_ptr<PlaceholderViewModel> self,
                                  std::weak_ptr<IWorkspaceItemInstance> preparing);
  void report(const IItemInstance& instance, const QString& details, std::optional<double> fraction);
};

}  // namespace Ivra::UI
