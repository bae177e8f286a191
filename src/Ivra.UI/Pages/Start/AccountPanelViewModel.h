/*
 * Declares a view-model that exposes an optional Microsoft account to QML as a name, initials and
 * a picture, with flags for what the panel shows.
 */
#pragma once
#include "Ivra.Framework/Core/Async/LatestRun.h"
#include "Ivra.Framework/Imaging/PictureSource.h"
#include "Ivra.Framework/UI/ViewModels/ViewModelBase.h"
#include "Ivra.Sdk/Accounts/IMicrosoftAccountsService.h"

namespace Ivra::UI {

/// Who is signed in with a work or school account.
class AccountPanelViewModel : public Ivra::Framework::UI::ViewModelBase {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("The start page makes it.")
  IVRA_COMPUTED_PROPERTY(bool, IsOffered, isOffered)
  IVRA_COMPUTED_PROPERTY(bool, HasAccount, hasAccount)
  IVRA_COMPUTED_PROPERTY(QString, Name, name)
  IVRA_COMPUTED_PROPERTY(QString, Initials, initials)
  IVRA_READONLY_PROPERTY(Ivra::Framework::PictureSource, Picture, picture)
  IVRA_COMPUTED_PROPERTY(bool, ShowConnectionHelp, showConnectionHelp)

 public:
  /// Follows accounts and settings until `Cleanup`.
  void Initialize();
  void Cleanup() override;

 private:
  Task<> onCurrentMSAccountUpdated();

  // An empty optional is distinct from an account whose fields are empty.
  std::optional<MSAccount> _account;
  LatestRun _pictureLoad;
  // Declared last and so destroyed first, while the account and the picture load still exist.
  Subscriptions _subscriptions;
};

}  // namespace Ivra::UI
