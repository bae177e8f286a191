#pragma once
#include <QQuickItem>

#include "Ivra.Core/Metadata/MetadataContainer.h"
#include "Ivra.Framework/Core/Colors/Theme.h"
#include "Ivra.Framework/UI/ViewModels/ViewModelBase.h"
#include "Ivra.Sdk/Items/IItemInstanceExtensionView.h"
#include "Ivra.Sdk/Project/IWorkspaceItemInstance.h"
#include "Ivra.Sdk/Services/ISessionService.h"

namespace Ivra::Common {

/// The base of the view-model behind a kind's view: it keeps the instance, reaches the open project, and cleans up what
/// belongs to it when the view goes.
class ItemViewModelBase : public Ivra::Framework::UI::ViewModelBase, public Sdk::IItemInstanceExtensionView {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("The board makes those of the kinds.")
  IVRA_READONLY_PROPERTY(Ivra::Framework::Theme, Theme, theme)
  /// Shows another instance of the same item, as from a pad. `AddButton` runs it, and is its parameter: the new
  /// instance grows out of the button.
  IVRA_COMMAND(AddCommand, addCommand)
  /// The item's menu takes the lower left corner, and not the right one.
  IVRA_READONLY_PROPERTY(bool, IsMenuLeft, isMenuLeft, false)

 public:
  void Initialize(const std::shared_ptr<IWorkspaceItemInstance>& instance) final;
  void Cleanup() final;

  /// The place from which a new instance grows if this element of the view asks for it.
  static ItemInstanceShowSource ShowSourceOf(const QQuickItem* element);

  /// From now on the board fades, hides and scales that element of the view as it does the item's own buttons.
  Q_INVOKABLE void TreatAsItemButton(QQuickItem* element);

 protected:
  /// What `AddCommand` does besides.
  struct Adding {
    /// The user action that is logged; none for an empty name.
    QString ActionName;
    /// What the new instance's data begins with.
    JsonObject Data;
  };

  /// Called once. The instance's item is prepared by then, and its view does not exist yet.
  virtual void OnInitialize() = 0;
  /// What `Own` and `Listening` hold is taken care of.
  virtual void OnCleanup() {}
  /// Asked at each use of `AddCommand`.
  virtual Adding WhatToAdd() const { return {}; }

  /// The instance that is shown. It can be asked for from `OnInitialize` on, and even after `OnCleanup`.
  IWorkspaceItemInstance& Instance() const { return *_instance; }
  const std::shared_ptr<IWorkspaceItemInstance>& SharedInstance() const { return _instance; }

  /// How an item opens others, imports and shares. What needs a project fails on the standby screen.
  static std::shared_ptr<ISessionService> Session();

  /// Keeps a view-model that serves a part of the view, and cleans it up with this one.
  template <std::derived_from<ViewModelBase> Part>
  Part* Own(std::shared_ptr<Part> part) {
    _parts.push_back(part);
    return part.get();
  }

  /// Runs `react` whenever the value of that key in the instance's data may have changed.
  void OnDataChanged(const QString& key, std::function<void()> react);

  Subscriptions Listening;

 private:
  std::shared_ptr<IWorkspaceItemInstance> _instance;
  std::vector<std::shared_ptr<ViewModelBase>> _parts;
};

}  // namespace Ivra::Common
