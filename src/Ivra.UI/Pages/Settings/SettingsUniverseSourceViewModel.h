#pragma once
#include "Ivra.Framework/UI/ViewModels/ViewModelBase.h"
#include "Ivra.Sdk/Universes/IUniverseSource.h"

namespace Ivra::UI {

/// One location in the settings' list.
class SettingsUniverseSourceViewModel : public Ivra::Framework::UI::ViewModelBase {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("The settings page makes it.")
  IVRA_COMPUTED_PROPERTY(QString, Name, name)
  IVRA_COMPUTED_PROPERTY(QString, Description, description)
  IVRA_COMPUTED_PROPERTY(QString, OriginIcon, originIcon)
  IVRA_PROPERTY(bool, IsSelected, isSelected, false)
  IVRA_COMPUTED_PROPERTY(bool, IsStartingSource, isStartingSource)
  IVRA_COMMAND(StartingSourceCommand, startingSourceCommand)
  IVRA_COMMAND(InstallCommand, installCommand)
  IVRA_COMMAND(RemoveCommand, removeCommand)

 public:
  /// `canRemoveSource` is false for the source of a project that waits behind the page.
  SettingsUniverseSourceViewModel(std::shared_ptr<IUniverseSource> model, bool canRemoveSource);

  bool CanBeStartingSource() const;
  bool CanInstall() const;
  bool IsRemovable() const;

 private:
  UIActionDetails identification(const QString& key) const;

  const std::shared_ptr<IUniverseSource> _model;
  const bool _canRemoveSource;
  Subscription _followingSettings;
};

}  // namespace Ivra::UI
