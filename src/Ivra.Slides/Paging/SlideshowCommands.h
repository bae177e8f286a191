#pragma once
#include <QtQml/qqmlregistration.h>

#include "Ivra.Framework/Core/Colors/Theme.h"
#include "Ivra.Framework/Core/Json/EnumNames.h"
#include "Ivra.Framework/UI/ViewModels/ViewModelBase.h"

namespace Ivra::Sdk {
class IWorkspaceItemInstance;
}

namespace Ivra::Slides {

/// The view-model of a `SlideshowCommandsControl`: the commands that turn pages, and where their buttons lie. Knows no
/// slides.
class SlideshowCommands : public Ivra::Framework::UI::ViewModelBase {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("Whoever has pages makes it.")

 public:
  enum class CommandsPosition { Auto, Left, Right, Bottom, LeftAndRight };
  Q_ENUM(CommandsPosition)

 private:
  IVRA_READONLY_PROPERTY(Ivra::Framework::UI::RelayCommand*, PreviousCommand, previousCommand)
  IVRA_READONLY_PROPERTY(Ivra::Framework::UI::RelayCommand*, NextCommand, nextCommand)
  IVRA_PROPERTY(Ivra::Framework::Theme, Theme, theme)
  /// Where the buttons lie. Never `Auto`.
  IVRA_READONLY_PROPERTY(CommandsPosition, Position, position, CommandsPosition::Bottom)
  /// Whether the buttons have a solid ground: they do where items may be turned, because people then stand on all
  /// sides.
  IVRA_READONLY_PROPERTY(bool, ShowSolidButtons, showSolidButtons, false)

 public:
  /// The commands must outlive this object. The buttons lie at the bottom until `SetInstance` is called.
  SlideshowCommands(RelayCommand* previous, RelayCommand* next);

  /// From now on the buttons wear the instance's theme, and hide, fade and scale with it.
  /// Without a position of their own they follow the presenter's side.
  void SetInstance(const std::shared_ptr<Sdk::IWorkspaceItemInstance>& instance,
                   std::optional<CommandsPosition> position = {});
  /// Called by the control for each of its buttons.
  Q_INVOKABLE void ApplyVisualBehavior(QObject* button) const;

 private:
  std::weak_ptr<Sdk::IWorkspaceItemInstance> _instance;
  Subscription _settings;
};

using CommandsPosition = SlideshowCommands::CommandsPosition;

}  // namespace Ivra::Slides
