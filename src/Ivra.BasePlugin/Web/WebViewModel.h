#pragma once
#include "Ivra.BasePlugin/Web/WebViewModelBase.h"

namespace Ivra::BasePlugin {

class HtmlExtensionBase;
class CookieService;

/// Shows a web page or an HTML application, and reopens it where it was.
class WebViewModel : public Ivra::BasePlugin::WebViewModelBase {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("")

 public:
  static constexpr qint64 LargestImport = 100 * 1000 * 1000;

  /// Where it opens. Only a site's page or the item's own, whatever the instance's data says.
  QUrl CurrentUri() const;
  void NavigateTo(QUrl address);

 private:
  void OnInitialized() override;
  void OnCleanup() override;
  void OnCoreReady() override;
  bool ShouldHandleNavigation(const QUrl& address) const override;
  bool NewWindowOnNavigation() const override { return Web.NewWindowOnNavigation; }
  void OnNewWindowRequested(const QUrl& address) override;
  void OnPageShown(const QUrl& place) override;
  bool IsOwnFile(const QUrl& address) const override;

  void goHome();
  /// Beyond those of any site.
  bool hasRights() const { return Web.InjectKOVA || Web.AllowAllPermissionRequests; }
  QUrl engineAddressOf(const QUrl& address) const;
  QString localPathOf(const QUrl& address) const;
  QString pageIdOf(const QUrl& address) const;
  void setCurrentUri(const QUrl& address);
  Task<> startAsync();
  Task<> saveCookiesAsync(QString host);

  void openItem(const QString& link);
  void openInstance(const QString& id);
  Task<> importItemAsync(QString base64, QString filename);

  std::shared_ptr<HtmlExtensionBase> _extension;
  std::shared_ptr<CookieService> _cookies;  // Held: as the program ends, the item may go after all services.
  Subscription _site;
  bool _goesHome = false;
  QUrl _goesOnTo;  // Once the start page has come.
};

}  // namespace Ivra::BasePlugin
