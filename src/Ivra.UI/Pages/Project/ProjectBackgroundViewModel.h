#pragma once
#include <QtQml/qqmlregistration.h>

#include "Ivra.Framework/Core/ObservableObject.h"
#include "Ivra.Framework/Imaging/PictureSource.h"
#include "Ivra.Framework/UI/HostedView.h"
#include "Ivra.Sdk/Project/IProject.h"

namespace Ivra::UI {

/// What a universe puts behind the board. Where it has nothing, the window's own background shows.
class ProjectBackgroundViewModel final : public Ivra::Framework::ObservableObject {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("The project page makes it.")
  /// The one that suits the screen.
  IVRA_READONLY_PROPERTY(Ivra::Framework::PictureSource, Picture, picture)
  /// The view of the background item.
  IVRA_READONLY_PROPERTY(Ivra::Framework::UI::HostedView, Item, item)
  /// It is scaled from this size until it fits. Empty for one that takes any shape, and fills the page.
  IVRA_READONLY_PROPERTY(QSizeF, ItemSize, itemSize)

 public:
  explicit ProjectBackgroundViewModel(std::shared_ptr<IProject> project) : _project(std::move(project)) {}

  void Initialize();
  void Cleanup() { _subscriptions.Clear(); }

 private:
  void choosePicture();
  Task<> loadBackgroundItemInstanceAsync();

  const std::shared_ptr<IProject> _project;
  Subscriptions _subscriptions;
};

}  // namespace Ivra::UI
