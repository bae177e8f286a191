#include "Ivra.BasePlugin/Web/HtmlExtensionBase.h"

#include <QCryptographicHash>
#include <QRegularExpression>
#include <QUrlQuery>

#include "Ivra.BasePlugin/Web/HtmlPluginBase.h"
#include "Ivra.Common/Web/LocalSites.h"
#include "Ivra.Core/Images/ImageInfo.h"
#include "Ivra.Core/Items/Item.h"
#include "Ivra.Core/Items/ItemExtensions.h"
#include "Ivra.Core/Resources/ItemLinks.h"
#include "Ivra.Core/Resources/Resource.h"
#include "Ivra.Framework/Core/Colors/ColorHelper.h"
#include "Ivra.Framework/Core/Logger.h"
#include "Ivra.Framework/Core/Text/StringExtensions.h"
#include "Ivra.Framework/Core/Web/WebAddress.h"
#include "Ivra.Framework/Services/Res.h"
#include "Ivra.Framework/Storage/Disk/Disk.h"
#include "Ivra.Framework/Storage/ReadDisk.h"

namespace Ivra::BasePlugin {
namespace {

constexpr Logger logger{"HtmlExtensionBase"};
constexpr qsizetype LongestName = 38;  // With what is added, a label may have 63 letters.

HtmlPluginBase& pluginOf(const Item& item) { return dynamic_cast<HtmlPluginBase&>(*item.ExtensionInfo().Plugin); }

QString safeIdentifierOf(const QString& name) {
  if (name.isEmpty()) return "empty";
  return Framework::RemoveDiacritics(name).toLower().remove(QRegularExpression("[^a-z]"));
}

/// It may come from a stranger, and beside it lie the files of others.
bool isImport(const Item& item) {
  using enum Core::ItemRelativeOriginType;
  const auto source = item.RelativeOrigin().Type;
  return source == Imported || source == Captured;
}

/// One label of a host's name, so that an item can claim no other host. Items that share it read each other's files:
/// none does with an import, or with another source.
QString asHostLabel(const QString& id, const Item& item) {
  static const QRegularExpression foreign("[^a-z0-9-]");
  const QString name = id.toLower().remove(foreign).left(LongestName);
  const auto source = item.RelativeOrigin().Type;
  if (source == Core::ItemRelativeOriginType::Universe) return name;
  const QString sourceName = NameOf(source).toLower();
  if (!isImport(item)) return name + '_' + sourceName;

  QString place = sourceName + '/' + item.Id();
  for (std::shared_ptr<const Item> around = item.shared_from_this(); around; around = around->Parent())
    if (const auto& resource = around->Resource(); resource && resource->StandIn)  // What it holds may have any name.
      place += '/' + resource->StandIn->Name();
  return QCryptographicHash::hash(place.toUtf8(), QCryptographicHash::Sha1).toHex();
}

double boundedLength(double length, double standard) {
  return length > 0 ? std::min(length, WebSettings::LargestViewport) : standard;
}

/// From the top of the source. Nothing where ".." leads out of it.
std::optional<QStringList> namesOf(QString path) {
  QStringList names;
  for (const QString& name : SplitPath(path.replace(u':', u'.'))) {
    if (name == u"." || name.isEmpty()) continue;
    if (name != u"..")
      names.append(name);
    else if (names.isEmpty())
      return std::nullopt;
    else
      names.removeLast();
  }
  return names;
}

/// What lies in a zip can lead nowhere else.
Task<bool> isWithinAsync(std::shared_ptr<IIvraFile> file, std::shared_ptr<IIvraFolder> folder) {
  const std::optional<FilePath> path = file->DiskPath();
  const std::optional<FilePath> root = folder->DiskPath();
  if (!path || !root) co_return true;
  co_return co_await ReadDisk(*path, [path, root] { return Disk::Canonical(*path).IsInside(Disk::Canonical(*root)); });
}

}  // namespace

void HtmlExtensionBase::Setup(Item& item) {
  item.CanCapture = true;
  item.CanDuplicate = true;
  item.CanHostStickedItems = true;
  item.CanHostTapedItems = true;
  item.CanAnnotate = true;
  item.AllowAspectRatioModification = true;
  item.CanExportAsFile = true;
}

WebSettings HtmlExtensionBase::Web() const {
  WebSettings settings = Settings;
  const auto asked = GetItem().Metadata().TryGetValue<bool>("web.legacy");
  settings.UseLegacyEngine = asked.value_or(pluginOf(GetItem()).UsesLegacyEngine(settings.Mode));
  return settings;
}

QSizeF HtmlExtensionBase::DefaultViewport() const {
  return Core::IsBackground(GetItem()) ? QSizeF(1920, 1080) : WebSettings::DefaultViewport;
}

void HtmlExtensionBase::ReadMetadata() {
  Item& item = GetItem();
  const MetadataContainer& metadata = item.Metadata();
  WebSettings settings;
  settings.IsLocal = item.Resource() && !Core::ItemLinks::IsLink(item.Resource()->StoreExtension);
  const QString id = metadata.GetValue("web.fixedId", safeIdentifierOf(item.Name()));
  settings.LocalStreamDomain = Common::LocalSites::HostOf(asHostLabel(id, item));
  const bool isPlain = settings.IsLocal || Core::IsBackground(item);
  settings.Mode =
      metadata.GetValue("web.manipulationMode", isPlain ? ManipulationMode::Integrated : ManipulationMode::Toggle);
  settings.ShowChrome = metadata.GetValue("web.showChrome", !isPlain);
  const QString color = metadata.GetValue("web.background.color", "#000000");
  const auto friendly = ColorHelper::ParseFriendlyString(color);
  settings.BackgroundColor = friendly ? *friendly : ColorHelper::ParseHexa(color).value_or(Qt::black);
  settings.TransparentBackground = metadata.GetValue("web.background.transparent", false);
  if (const QUrl referer(metadata.GetValue<QString>("web.referer")); referer.isValid() && !referer.isRelative())
    settings.Referer = referer;

  const QSizeF standard = DefaultViewport();
  settings.Viewport = {boundedLength(metadata.GetValue("web.viewport.width", standard.width()), standard.width()),
                       boundedLength(metadata.GetValue("web.viewport.height", standard.height()), standard.height())};
  item.InitialAspectRatio = settings.Viewport.width() / settings.Viewport.height();

  settings.NewWindowOnNavigation = metadata.GetValue("web.newWindowOnNavigation", false);
  settings.InjectKOVA = metadata.GetValue("web.injectKova", settings.IsLocal);
  settings.SslDisabled = metadata.GetValue("web.nossl", false);
  settings.AllowAllPermissionRequests = metadata.GetValue("web.allowAllPermissionRequests", false);
  settings.LongRunningScriptTimeout =
      std::chrono::seconds(std::max(1, metadata.GetValue("web.longRunningScriptTimeout", 5)));
  settings.OpenDevTools = metadata.GetValue("web.opendevtools", false);
  settings.StoreCookiesFrom = metadata.GetValue<QString>("web.storeCookiesFrom").split(u';');
  if (settings.IsLocal) {
    settings.AllowStandaloneExport = metadata.GetValue("web.allowStandaloneExport", false);
    settings.LocalPdfExport = metadata.GetValue("web.allowPdfExport", false);
  }
  Settings = settings;
}

Task<> HtmlExtensionBase::PrepareAsync(ItemProgressInfo) {
  const auto item = shared_from_this();
  ReadMetadata();
  if (item->Resource()) {
    co_await PrepareFromResourceAsync();
  } else {
    SetUriSource(QUrl(item->Id()));
    Settings.ExternalScript = item->Metadata().GetValue<QString>("web.script");
  }
  if (Settings.IsLocal) item->CanExportAsFile = Settings.AllowStandaloneExport || Settings.LocalPdfExport;
}

Task<std::shared_ptr<IIvraFile>> HtmlExtensionBase::ChoosePageAsync(std::shared_ptr<IIvraFolder> folder) {
  std::vector<std::shared_ptr<IIvraFile>> pages = co_await folder->GetFilesAsync();
  std::erase_if(pages, [](const auto& file) { return !file->FileType().contains(u"htm"); });
  if (pages.empty()) throw Exception(Res::Get("Web.NoPageInFolder"));
  const auto index = std::ranges::find_if(
      pages, [](const auto& file) { return file->Name().startsWith(u"index", Qt::CaseInsensitive); });
  co_return index == pages.end() ? pages.front() : *index;
}

void HtmlExtensionBase::SetLocalPage(std::shared_ptr<IIvraFile> file, const QString& path) {
  _localFile = std::move(file);
  _localPath = path;
  QUrl address("webview:///");
  address.setPath('/' + path, QUrl::DecodedMode);
  _uriSource = address;
}

void HtmlExtensionBase::SetUriSource(const QUrl& address) {
  // What a link file says must not lead to a file, a script or a program.
  if (address.isEmpty()) throw Exception(Res::Get("Web.EmptyLink"));
  if (!IsWebAddress(address)) throw Exception(Res::Format("Web.NoAddress", address.toDisplayString()));
  _uriSource = address;
  if (address.path().isEmpty()) _uriSource.setPath("/");  // As the engine will call it.
  GetItem().SetPublicWebUrl(_uriSource);
}

Task<QString> HtmlExtensionBase::ReadAddedTextAsync(QString key, QString sideFile, QString logText) const {
  const auto item = shared_from_this();
  QString text = item->Metadata().GetValue<QString>(key);
  const auto file = text.isEmpty() ? item->Metadata().GetFileResource(sideFile) : nullptr;
  if (!file || !file->File()) co_return text;
  try {
    text = co_await file->File()->ReadTextAsync();
  } catch (const Exception&) {
    logger.Warn(logText, std::current_exception());
  }
  co_return text;
}

// Its files.

std::shared_ptr<IIvraFolder> HtmlExtensionBase::sourceFolder() const {
  const std::shared_ptr<Item> top = Core::RootOf(shared_from_this());
  const bool isOwnTop = top == shared_from_this();
  const auto folder = top->Resource() && !isOwnTop ? top->Resource()->Folder() : nullptr;
  return folder ? folder : GetItem().RelativeOrigin().Folder;
}

Task<std::shared_ptr<IIvraFile>> HtmlExtensionBase::findFileAsync(QString path) const {
  const auto item = shared_from_this();
  const std::optional<QStringList> names = namesOf(std::move(path));
  if (!names || names->isEmpty() || !item->Resource()) co_return nullptr;

  // Its own files are looked for in its folder, and those of a packed folder in that: to their source it is a file.
  const bool isAlone = isImport(*item);
  std::shared_ptr<IIvraFolder> folder;
  QString within = names->join(u'/');
  for (std::shared_ptr<Item> around = item; around && !folder; around = around->Parent()) {
    const auto& resource = around->Resource();
    const bool mayBePacked =
        resource && resource->Folder() && (isAlone ? resource->IsArchived() : around == item || resource->StandIn);
    const QString own = around->Id() + '/';
    if (!mayBePacked || !within.startsWith(own, Qt::CaseInsensitive)) continue;
    folder = resource->Folder();
    within.remove(0, own.size());
  }
  if (!folder && isAlone) co_return within.compare(_localPath, Qt::CaseInsensitive) == 0 ? _localFile : nullptr;
  if (!folder) folder = sourceFolder();
  if (!folder) co_return nullptr;
  const auto found = co_await folder->TryGetWrittenItemAsync(within);
  const auto file = found ? found->AsFile() : nullptr;
  if (!file || !co_await isWithinAsync(file, folder)) co_return nullptr;
  co_return file;
}

Task<std::shared_ptr<ByteStream>> HtmlExtensionBase::GetFileStreamAsync(QString path, QString query) const {
  const auto item = shared_from_this();
  try {
    if (QUrlQuery(query).hasQueryItem("_preview")) {
      const std::optional<QStringList> names = namesOf(path);
      const auto shown =
          names ? item->TryFindRelativeItem(QString("../").repeated(item->Id().count(u'/') + 1) + names->join(u'/'))
                : nullptr;
      if (!shown) co_return nullptr;
      co_await shown->EnsurePreviewLoadedAsync();
      const auto preview = shown->Preview() ? shown->Preview() : shown->Icon();
      co_return preview ? co_await preview->GetStreamAsync() : nullptr;
    }
    const auto file = co_await findFileAsync(std::move(path));
    co_return file ? co_await file->OpenReadWithContentTypeAsync() : nullptr;
  } catch (const std::exception&) {
    logger.Debug("A page's file could not be opened", std::current_exception());
  }
  co_return nullptr;
}

// The two kinds.

Task<> WebExtension::PrepareFromResourceAsync() {
  const auto item = shared_from_this();
  const auto resource = item->Resource();
  if (!Settings.IsLocal) {
    const MetadataContainer& metadata = item->Metadata();
    QString address = resource->Uri;
    if (address.isEmpty()) address = metadata.GetValue("url", metadata.GetValue<QString>("uri"));
    SetUriSource(QUrl(address));
  } else if (const auto folder = resource->Folder()) {
    const auto page = co_await ChoosePageAsync(folder);
    SetLocalPage(page, item->Id() + '/' + page->Name());
  } else {
    SetLocalPage(resource->File(), item->Id());
  }
  Settings.ExternalCSS =
      co_await ReadAddedTextAsync("web.style", "style", "failed to read webview external stylesheet");
  Settings.ExternalScript =
      co_await ReadAddedTextAsync("web.script", "script", "failed to read webview external script");
}

Task<> HtmlAppExtension::PrepareFromResourceAsync() {
  const auto item = shared_from_this();
  const auto folder = item->Resource()->Folder();
  if (!folder) throw Exception(Res::Get("Web.NoPageInFolder"));
  const QString name = "_view.html";
  if (const auto file = co_await folder->TryGetFileAsync(name)) {
    SetLocalPage(file, item->Id() + '/' + name);
  } else if (const auto view = co_await folder->TryGetFolderAsync(name)) {
    const auto page = co_await ChoosePageAsync(view);
    SetLocalPage(page, item->Id() + '/' + name + '/' + page->Name());
  }
}

}  // namespace Ivra::BasePlugin
