#pragma once
#include <QColor>
#include <QSizeF>
#include <QUrl>

#include "Ivra.Framework/Core/Clock.h"
#include "Ivra.Framework/Core/Json/EnumNames.h"

namespace Ivra::BasePlugin {

/// How fingers reach a page. Integrated: taps do, and a drag moves the item. Toggle: the user switches between using
/// the page and moving the item.
enum class ManipulationMode { Integrated, Toggle };
constexpr auto NamesOf(ManipulationMode) {
  return EnumNames<ManipulationMode>(
      {{ManipulationMode::Integrated, "integrated"}, {ManipulationMode::Toggle, "toggle"}});
}

/// How one item shows its pages.
struct WebSettings {
  static constexpr QSizeF DefaultViewport{1000, 800};
  static constexpr double LargestViewport = 8192;

  /// The pages are files of the item, and no site.
  bool IsLocal = false;
  /// The host of its local pages; empty without any.
  QString LocalStreamDomain;
  ManipulationMode Mode = ManipulationMode::Integrated;
  bool ShowChrome = false;
  QColor BackgroundColor = Qt::black;
  bool TransparentBackground = false;
  /// Where its first page is said to be linked from.
  QUrl Referer;
  /// In pixels of the page, whatever size the item has.
  QSizeF Viewport = DefaultViewport;
  bool NewWindowOnNavigation = false;
  /// Its own pages may call the application.
  bool InjectKOVA = false;
  bool AllowAllPermissionRequests = false;
  bool OpenDevTools = false;
  /// Both apply to every page that it shows.
  QString ExternalCSS;
  QString ExternalScript;
  /// It can be exported as one HTML file, or as a PDF of all its pages.
  bool AllowStandaloneExport = false;
  bool LocalPdfExport = false;

  // Only for items that ask for the legacy engine.
  bool UseLegacyEngine = false;
  bool SslDisabled = false;
  Milliseconds LongRunningScriptTimeout = 5s;
  QStringList StoreCookiesFrom;

  /// "web.storeCookiesFrom" names that very host.
  bool ShouldStoreCookies(const QString& host) const {
    return UseLegacyEngine && !IsLocal && StoreCookiesFrom.contains(host);
  }
};

/// An item's extension that lets a `WebViewModelBase` show pages.
class IWebViewCoreContext {
 public:
  virtual ~IWebViewCoreContext() = default;
  /// Once the item is prepared.
  virtual WebSettings Web() const = 0;
};

}  // namespace Ivra::BasePlugin
