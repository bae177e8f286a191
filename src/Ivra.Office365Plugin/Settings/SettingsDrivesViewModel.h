#pragma once
#include "Ivra.Framework/Core/Async/LatestRun.h"
#include "Ivra.Framework/UI/Lists/ViewModelList.h"
#include "Ivra.Framework/UI/ViewModels/DialogViewModelBase.h"
#include "Ivra.Office365Plugin/IOneDriveForBusinessService.h"

namespace Ivra::Office365Plugin {

class SiteViewModel final : public Ivra::Framework::ObservableObject {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("SettingsDrivesViewModel makes it.")
  Q_PROPERTY(QString name READ Name CONSTANT)
  Q_PROPERTY(QString address READ Address CONSTANT)

 public:
  using Site = IOneDriveForBusinessService::Site;

  explicit SiteViewModel(Site model) : Model(std::move(model)) {}
  const QString& Name() const { return Model.DisplayName; }
  QString Address() const;

  const Site Model;
};

/// What can be added of a site: a library, or the folder of a channel.
class SitePlaceViewModel final : public Ivra::Framework::ObservableObject {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("SettingsDrivesViewModel makes it.")
  Q_PROPERTY(QString name READ Name CONSTANT)

 public:
  using Drive = IOneDriveForBusinessService::Drive;
  using Channel = std::shared_ptr<IvraCloudFolder>;

  explicit SitePlaceViewModel(std::variant<Drive, Channel> model) : Model(std::move(model)) {}
  QString Name() const;
  QUrl Address() const;

  const std::variant<Drive, Channel> Model;
};

/// The dialog in which the user finds a site, by name or address, and adds one of its places as a source.
class SettingsDrivesViewModel : public Ivra::Framework::UI::DialogViewModelBase {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("ShowAsync makes it.")
  IVRA_READONLY_PROPERTY(QString, Query, query)
  /// What the search has found. Empty once a site is chosen.
  IVRA_LIST(sites)
  IVRA_LIST(places)
  IVRA_READONLY_PROPERTY(bool, ShowTeamsChannelFolders, showTeamsChannelFolders, false)
  IVRA_PROPERTY(Ivra::Office365Plugin::SitePlaceViewModel*, Place, place, nullptr)
  IVRA_READONLY_PROPERTY(bool, Loading, loading, false)
  IVRA_READONLY_PROPERTY(bool, HasFoundNothing, hasFoundNothing, false)
  /// Why the last search or listing has failed; else empty.
  IVRA_READONLY_PROPERTY(QString, Failure, failure)
  IVRA_COMMAND(AddCommand, addCommand)

 public:
  static Task<> ShowAsync();

  SettingsDrivesViewModel();

  /// For a text, or the address of a site, a library or a folder. The same is looked for once more only if `again`.
  Q_INVOKABLE void Search(QString query, bool again = false);
  Q_INVOKABLE void ChooseSite(Ivra::Office365Plugin::SiteViewModel* site);

 private:
  Task<> loadAsync(std::stop_token run, std::function<Task<>(std::stop_token)> load);
  Task<> loadSitesAsync(QString query, std::stop_token run);
  Task<> loadSiteByUriAsync(QUrl address, std::stop_token run);
  Task<> loadPlacesAsync(std::shared_ptr<SiteViewModel> site, QUrl address, std::stop_token run);
  std::stop_token begin(const std::shared_ptr<SiteViewModel>& site, bool isLoading);
  void present(const std::shared_ptr<SiteViewModel>& site);

  const std::shared_ptr<IOneDriveForBusinessService> _service;
  ViewModelList<SiteViewModel> _sites;
  ViewModelList<SitePlaceViewModel> _places;
  std::shared_ptr<SiteViewModel> _site;
  LatestRun _run;
};

}  // namespace Ivra::Office365Plugin
