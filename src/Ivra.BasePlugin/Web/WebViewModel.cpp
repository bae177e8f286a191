#include "Ivra.BasePlugin/Web/WebViewModel.h"

#include "Ivra.BasePlugin/Web/CookieService.h"
#include "Ivra.BasePlugin/Web/HtmlExtensionBase.h"
#include "Ivra.Common/Web/LocalSites.h"
#include "Ivra.Common/Web/WebProfile.h"
#include "Ivra.Core/Actions/ActionDetails.h"
#include "Ivra.Core/Actions/MenuAction.h"
#include "Ivra.Core/Items/Item.h"
#include "Ivra.Core/Resources/ItemLinks.h"
#include "Ivra.Framework/Core/Async/Safe.h"
#include "Ivra.Framework/Core/Ioc.h"
#include "Ivra.Framework/Core/Text/Glyphs.h"
#include "Ivra.Framework/Core/Web/WebAddress.h"
#include "Ivra.Framework/Services/Res.h"
#include "Ivra.Framework/Storage/StorageItemExtensions.h"
#include "Ivra.Framework/Storage/Streams/MemoryStream.h"

namespace Ivra::BasePlugin {
namespace {

constexpr auto CurrentUriKey = "web.currentUri";
constexpr auto UrlParametersKey = "web.urlParameters";

bool isSite(const QUrl& address) { return IsWebAddress(address) && !Common::LocalSites::IsLocal(address); }

/// From any item to what lies at that path from the top of its source.
QString pathFrom(const Item& item, const QString& path) {
  return QString("../").repeated(item.Id().count(u'/') + 1) + path;
}

}  // namespace

void WebViewModel::OnInitialized() {
  _extension = Instance().Item()->Extension<HtmlExtensionBase>();
  if (Web.UseLegacyEngine) _cookies = Resolve<CookieService>();
  if (Web.IsLocal) {
    _site = Common::LocalSites::Instance().Open(
        Web.LocalStreamDomain,
        [extension = _extension](QString path, QString query) { return extension->GetFileStreamAsync(path, query); });
    Bridge()->Proxy().AddWhiteList(Instance().Metadata().GetValue<QStringList>("web.http.allowedHosts"));
  }
  // The page waits for its call to end, and may clear the board, itself included.
  const auto later = [weak = WeakFrom(this)](auto act) {
    Framework::PostHome([weak, act] {
      if (const auto self = weak.lock()) Safe::Run("KOVA", [&] { act(*self); });
    });
  };
  Listening += Bridge()->OpenItemRequested.Subscribe(
      [later](const QString& link) { later([link](WebViewModel& self) { self.openItem(link); }); });
  Listening += Bridge()->OpenInstanceRequested.Subscribe(
      [later](const QString& id) { later([id](WebViewModel& self) { self.openInstance(id); }); });
  Listening += Bridge()->ClearWorkspaceRequested.Subscribe([later](bool keeps) {
    later([keeps](WebViewModel& self) { Session()->ClearWorkspace(keeps ? self.SharedInstance() : nullptr); });
  });
  Listening += Bridge()->ImportItemRequested.Subscribe([later](const QString& base64, const QString& name) {
    later([=](WebViewModel& self) { Safe::Forget("ImportItem", self.importItemAsync(base64, name)); });
  });
  if (IsCopy() || IsBackground()) return;
  Instance().EnsureAction("home", [this](MenuAction& action) {
    action.SetLabel(Res::Get("WebView.Menu.Home"));
    action.SetIcon(Glyphs::Home);
    action.OnAction([this, &action] {
      ClassLogger().UIAction("Home", DetailsOf(Instance()));
      goHome();
      action.CloseMenu();
    });
  });
}

void WebViewModel::OnCleanup() {
  WebViewModelBase::OnCleanup();
  if (!IsCopy() && Web.UseLegacyEngine) Safe::Forget("Cleanup", saveCookiesAsync(ShownAddress().host()));
  _site.Reset();
}

// Addresses. The item's own files have one that is stored, "webview:///PATH", and one that the engine knows.

QUrl WebViewModel::engineAddressOf(const QUrl& address) const {
  if (address.scheme() != u"webview") return address;
  QUrl local;
  local.setScheme("http");
  local.setHost(Web.LocalStreamDomain);
  local.setPath(address.path(QUrl::FullyDecoded), QUrl::DecodedMode);
  if (const QString query = Instance().Data().GetValue<QString>(UrlParametersKey); !query.isEmpty())
    local.setQuery(query);
  return local;
}

QString WebViewModel::localPathOf(const QUrl& address) const { return address.path(QUrl::FullyDecoded).mid(1); }

bool WebViewModel::IsOwnFile(const QUrl& address) const {
  return Web.IsLocal && address.host() == Web.LocalStreamDomain;
}

QUrl WebViewModel::CurrentUri() const {
  const QUrl stored(Instance().Data().GetValue<QString>(CurrentUriKey));
  if (!isSite(stored) || Web.IsLocal) return _extension->UriSource();
  if (!IsCopy()) return stored;
  // A copy may show another page than the instance is at. A site's page is named by its address.
  if (Instance().CurrentPageId() == Instance().Item()->DefaultPageId) return _extension->UriSource();
  const QUrl page(Instance().CurrentPageId());
  return isSite(page) ? page : stored;
}

QString WebViewModel::pageIdOf(const QUrl& address) const {
  return address == _extension->UriSource() ? Instance().Item()->DefaultPageId : address.toString(QUrl::FullyEncoded);
}

void WebViewModel::setCurrentUri(const QUrl& address) {
  Remember(CurrentUriKey, address.toString(QUrl::FullyEncoded));
  const QString page = pageIdOf(address);
  if (Instance().CurrentPageId() != page) Instance().ChangeCurrentPage(page);
}

// Navigation.

void WebViewModel::OnCoreReady() {
  const QUrl start = _extension->UriSource();
  if (start.isEmpty()) return Fail(Res::Get("Web.NoPage"), Res::Get("Web.NoPageAdvice"));
  Trust(engineAddressOf(start));
  Safe::Forget("OnCoreReady", startAsync());
}

Task<> WebViewModel::startAsync() {
  const auto self = SharedFrom(this);
  if (Web.UseLegacyEngine && !Web.IsLocal && !IsCopy()) {
    for (const QString& host : Web.StoreCookiesFrom) {
      const QList<QNetworkCookie> stored = co_await _cookies->GetCookiesAsync(SharedProfile().Folder(), host);
      const QList<QNetworkCookie> live = SharedProfile().CookiesOf(host);
      for (const QNetworkCookie& cookie : stored)
        if (std::ranges::none_of(live, [&](const auto& each) { return each.hasSameIdentifier(cookie); }))
          SharedProfile().SetCookie(cookie);
    }
  }
  const QUrl home = _extension->UriSource(), failed = TakeFailedAddress();
  const bool triesAgain = !Web.IsLocal && !failed.isEmpty() && failed != home;
  QUrl address = std::exchange(_goesHome, false) ? home : triesAgain ? failed : CurrentUri();
  _goesOnTo.clear();
  // Only the start page's redirects tell which other site has the item's rights.
  if (hasRights() && !Web.IsLocal && !IsCopy() && !IsOwn(address)) _goesOnTo = std::exchange(address, home);
  if (address == home) {
    TrustRedirects();
    if (!Web.Referer.isEmpty()) SharedProfile().SetReferrer(address, Web.Referer);
  }
  NavigateTo(address);
}

void WebViewModel::NavigateTo(QUrl address) {
  ClassLogger().Debug("requesting navigation to '" + address.toDisplayString(QUrl::RemoveQuery) + "'");
  if (!address.isEmpty()) Open(engineAddressOf(address));
}

void WebViewModel::goHome() {
  const QUrl home = engineAddressOf(_extension->UriSource());
  if (ShownAddress() == home) return;
  Use();
  if (Web.IsLocal || !hasRights()) return NavigateTo(_extension->UriSource());
  _goesHome = true;  // In a new page, in which nobody else can lead to another site.
  LoadAgain();
}

void WebViewModel::OnPageShown(const QUrl& place) {
  if (IsCopy()) return;
  if (!_goesOnTo.isEmpty()) return NavigateTo(std::exchange(_goesOnTo, {}));
  if (!Instance().Item()->Resource() && place == _extension->UriSource() && !Title().isEmpty())
    Instance().Item()->Metadata().SetValue("name", Title());
  if (Web.IsLocal) {
    if (!IsOwnFile(place) || localPathOf(place) != _extension->LocalPath()) return;
    Remember(CurrentUriKey, _extension->UriSource().toString(QUrl::FullyEncoded));
    const QString query = place.query(QUrl::FullyEncoded);
    if (Instance().Data().GetValue<QString>(UrlParametersKey) != query) Remember(UrlParametersKey, query);
    return;
  }
  // Older versions have kept ink at the address that a page gives itself while it loads.
  const auto hasInk = [&](const QUrl& address) {
    const auto page = Instance().Instance()->FindPage(pageIdOf(address));
    return page && !page->IsEmpty();
  };
  const QUrl address = hasInk(ShownAddress()) && !hasInk(place) ? ShownAddress() : place;
  if (IsUsed() && isSite(address) && address != CurrentUri()) setCurrentUri(address);
  Safe::Forget("onNavigationCompleted", saveCookiesAsync(address.host()));
}

Task<> WebViewModel::saveCookiesAsync(QString host) {
  if (!Web.ShouldStoreCookies(host)) return CompletedTask();
  return _cookies->UpdateCookiesAsync(SharedProfile().Folder(), SharedProfile().CookiesOf(host));
}

// Links to files, and new windows.

bool WebViewModel::ShouldHandleNavigation(const QUrl& address) const {
  const QString extension = ExtensionOf(address.fileName()).mid(1);
  return !IsCopy() && !extension.isEmpty() && Session()->IsFileTypeHandled(extension);
}

void WebViewModel::OnNewWindowRequested(const QUrl& address) {
  if (IsOwnFile(address)) {
    const auto item =
        Instance().Item()->TryFindRelativeItem(pathFrom(*Instance().Item(), localPathOf(address).replace("::", "..")));
    if (!item || item == Instance().Item()) return Open(address);  // Another page of the item's own.
    const QString query = address.query(QUrl::FullyEncoded);
    return openItem(pathFrom(*Instance().Item(), localPathOf(address)) + (query.isEmpty() ? QString() : '?' + query));
  }

  if (Instance().Metadata().GetValue<QString>("web.newWindow.table.viewer").compare(u"extern", Qt::CaseInsensitive) ==
      0)
    return WebViewModelBase::OnNewWindowRequested(address);
  const auto granted = Instance().Metadata().GetData("web.newWindow");
  const auto metadata = granted ? granted->Copy() : Instance().Metadata().Copy();
  const bool isForeign = !HaveSameOrigin(address, engineAddressOf(_extension->UriSource()));
  for (const char* right : {"web.injectKova", "web.nossl", "web.allowAllPermissionRequests"})
    if (isForeign) metadata->SetValue(right, granted && granted->GetValue(right, false));
  metadata->SetValue("web.referer", ShownAddress().toString(QUrl::FullyEncoded | QUrl::RemoveQuery));
  for (const char* own : {"url", "uri", "publicWebUrl"}) metadata->Remove(own);
  if (!granted) metadata->Remove("web.title");
  metadata->SetValue("name", address.host());  // Until the page has told its title.
  const auto item =
      Instance().GetOrCreatePluginItem<WebExtension>(address.toString(QUrl::FullyEncoded), metadata.get());
  if (!item) return;
  UIActionDetails details = DetailsOf(Instance());
  details.ShownItem = DetailsOf(*item).Item;
  ClassLogger().UIAction("NewWindow.Show", details);
  JsonObject data;  // Other sites that open this address get the same item.
  if (!Site.isEmpty() && !Web.IsLocal) data.Set(SiteKey, Site);  // A page of links may stay open all day.
  Session()->ShowNewItemInstance(item, ShowSource(), std::move(data));
}

// What the page asks for.

void WebViewModel::openItem(const QString& link) {
  const QString path = link.section(u'?', 0, 0).replace("::", "..");
  const QString query = link.section(u'?', 1, 1);
  const auto item = path.isEmpty() ? nullptr : Instance().Item()->TryFindRelativeItem(path);
  if (!item) return;
  UIActionDetails details = DetailsOf(Instance());
  details.ShownItem = DetailsOf(*item).Item;
  ClassLogger().UIAction("Show", details);
  if (query.isEmpty())
    Session()->ShowItem(item, ShowSource());
  else
    Session()->ShowNewItemInstance(item, ShowSource(), {{"web", JsonObject{{"urlParameters", query}}}});
}

void WebViewModel::openInstance(const QString& id) {
  const auto project = Instance().Project();
  const ItemInstances all = project ? project->AllInstances() : ItemInstances();
  const auto found = std::ranges::find(all, id, [](const auto& instance) { return instance->Id(); });
  if (found != all.end()) Session()->ShowItemInstance(*found, ShowSource());
}

Task<> WebViewModel::importItemAsync(QString base64, QString filename) {
  const auto self = SharedFrom(this);
  const QString name = SplitPath(filename).value(SplitPath(filename).size() - 1);
  if (base64.isEmpty() || name.isEmpty()) co_return;
  if (base64.size() / 4 * 3 > LargestImport) throw ArgumentException("The file is too large to be imported.");
  QByteArray bytes = co_await RunInBackground([base64] {
    const auto decoded = QByteArray::fromBase64Encoding(base64.toLatin1(), QByteArray::AbortOnBase64DecodingErrors);
    if (!decoded) throw ArgumentException("The file to be imported is no Base64 text.");
    return *decoded;
  });
  const bool isPacked = ExtensionOf(name).startsWith(u".kv", Qt::CaseInsensitive) && !Core::ItemLinks::IsLink(name);
  if (isPacked) throw ArgumentException("A page can't import packed items: they bring settings of their own.");
  if (Core::ItemLinks::IsLink(name)) {
    // Its other lines would be settings, and could grant its pages what these here may not do.
    const QUrl target(Core::ItemLinks::Read(Framework::ParseKeyValueLines(QString::fromUtf8(bytes))).Target);
    if (!isSite(target)) throw ArgumentException("The link to be imported leads to no site.");
    bytes = "uri=" + target.toEncoded();
  }
  ClassLogger().UIAction("Import.Stream", {.Properties = {{"Filename", name, ""}}});
  Session()->ImportStream(std::make_shared<Framework::MemoryStream>(bytes), name, ShowSource());
}

}  // namespace Ivra::BasePlugin
