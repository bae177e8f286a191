#pragma once
#include <QColor>
#include <QUrl>

#include "Ivra.Framework/Core/Async/TaskExtensions.h"
#include "Ivra.Framework/Core/Json/EnumNames.h"
#include "Ivra.Framework/Core/ObservableObject.h"
#include "Ivra.Sdk/Board/IActionHost.h"
#include "Ivra.Sdk/Project/ItemInstanceShowSource.h"

namespace Ivra::Core {

class MetadataContainer;

enum class ActionLocation { Menu, Shortcut, InPlace };

constexpr auto NamesOf(ActionLocation) {
  using enum ActionLocation;
  return EnumNames<ActionLocation>({{Menu, "Menu"}, {Shortcut, "Shortcut"}, {InPlace, "InPlace"}});
}

/// One entry of a board item's ring, or one of its shortcuts. It is filled in, not derived from:
///
///     instance->EnsureAction("roll", [this](MenuAction& action) {
///       action.SetLabel(Res::Get("Dice.Roll"));
///       action.SetIcon(Glyphs::Play);
///       action.OnAction([this] { Roll(); });
///     });
///
/// Its functions may capture the view-model and the action itself: they are dropped when the instance is closed.
class MenuAction : public Ivra::Framework::ObservableObject {
  Q_OBJECT
  Q_PROPERTY(QString key READ Key CONSTANT)
  IVRA_PROPERTY(QString, Label, label)
  IVRA_PROPERTY(bool, IsEnabled, isEnabled, true)
  IVRA_PROPERTY(bool, IsVisible, isVisible, true)
  /// A toggle shows `IsChecked`, which only its owner changes.
  IVRA_PROPERTY(bool, IsToggle, isToggle, false)
  IVRA_PROPERTY(bool, IsChecked, isChecked, false)

  // Icons are glyphs or path data. A fill icon lies under the icon, a status icon on its corner.
  IVRA_PROPERTY(QString, Icon, icon)
  /// Where it is not valid, the menu chooses.
  IVRA_PROPERTY(QColor, IconColor, iconColor)
  IVRA_PROPERTY(QString, FillIcon, fillIcon)
  IVRA_PROPERTY(QColor, FillColor, fillColor)
  IVRA_PROPERTY(QString, StatusIcon, statusIcon)
  IVRA_PROPERTY(QString, StatusIconBackground, statusIconBackground)
  IVRA_PROPERTY(QColor, StatusIconBackgroundColor, statusIconBackgroundColor)
  /// A view that stands in for all of these. It gets this object as `required property var action`, and may have a
  /// `color` for the menu to set.
  IVRA_PROPERTY(QUrl, IconView, iconView)

 public:
  using List = std::vector<std::shared_ptr<MenuAction>>;

  /// The key tells the actions of an instance apart, and names this one in its item's metadata.
  explicit MenuAction(QString key = {}) : _key(std::move(key)) {}
  const QString& Key() const { return _key; }

  /// Its sub-menu, which opens when it is chosen unless it has a handler.
  List Children;
  /// Its own condition for being offered. Asked when it is placed, so with a host.
  std::function<bool()> IsActiveOverride;
  ActionLocation DefaultLocation = ActionLocation::Menu;
  /// Whether "actions.disabled", "actions.<key>.disabled" and "actions.<key>.location" of the item apply to it.
  bool FollowsMetadata = true;
  /// What it listens to, until it is cleaned up.
  Subscriptions Listening;

  /// What it does: a function or a coroutine, which may take the `ItemInstanceShowSource` of the pressed button.
  void OnAction(auto handler) {
    _handler = [handler](ItemInstanceShowSource from) {
      if constexpr (std::is_invocable_v<decltype(handler), ItemInstanceShowSource>)
        return InvokeAsync(handler, from);
      else
        return InvokeAsync(handler);
    };
  }

  /// Runs it, unless it is disabled. A failure is logged and shown to the user.
  Q_INVOKABLE void Invoke(Ivra::Sdk::ItemInstanceShowSource from = {});

  bool IsActive() const;
  ActionLocation Location() const;

  // Its place. The three that steer the menu do nothing without a host.
  /// The host serves it for as long as the handle lives, or until another takes over. Children are hosted one by one.
  Subscription Initialize(Sdk::IActionHost& host);
  /// Null without a host.
  std::shared_ptr<Sdk::IWorkspaceItemInstance> Instance() const;
  void OpenMenu();
  void GoBackOrCloseMenu();
  void CloseMenu();

  /// Lets go of its host, its functions and its subscriptions, and cleans its children up.
  void Cleanup();

 private:
  const MetadataContainer* rules() const;

  QString _key;
  std::function<Task<>(ItemInstanceShowSource)> _handler;
  std::weak_ptr<Sdk::IActionHost> _host;
};

}  // namespace Ivra::Core

namespace Ivra {
using Core::ActionLocation, Core::MenuAction;
}
