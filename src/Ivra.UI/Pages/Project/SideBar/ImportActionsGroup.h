#pragma once
#include "Ivra.Framework/UI/ViewModels/ViewModelBase.h"
#include "Ivra.Sdk/Import/IImportService.h"
#include "Ivra.Sdk/Project/IProject.h"

namespace Ivra::UI {

/// A side bar's import menu: what the import service offers at the moment that the menu opens.
class ImportActionsGroup final : public Ivra::Framework::UI::ViewModelBase {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("A side bar makes it.")
  IVRA_READONLY_PROPERTY(bool, IsAvailable, isAvailable)
  /// Its menu is open.
  IVRA_READONLY_PROPERTY(bool, IsActive, isActive, false)
  /// Each with its `icon`, its `name`, `isEnabled` and `isGroup`.
  IVRA_READONLY_PROPERTY(QVariantList, Entries, entries)
  /// Of the collection whose sources are listed; empty at the top.
  IVRA_READONLY_PROPERTY(QString, GroupName, groupName)

 public:
  explicit ImportActionsGroup(const IProject& project);

  /// Also leads back to the top.
  Q_INVOKABLE void OnFlyoutOpening();
  Q_INVOKABLE void OnFlyoutClosed() { SetIsActive(false); }
  /// Imports from a source, or lists the sources of a collection.
  Q_INVOKABLE void Choose(int index);

 private:
  using Offers = std::vector<std::shared_ptr<Sdk::IImportSourceInfo>>;

  void list(Offers offers);

  Offers _offers;
};

}  // namespace Ivra::UI
