#include "Ivra.Core.UI/Model/Import/ItemImportedSource.h"

#include <QCryptographicHash>

#include "Ivra.Core.UI/Model/Import/DownloadBrokenException.h"
#include "Ivra.Core/Resources/ResourceService.h"
#include "Ivra.Framework/Core/Clock.h"
#include "Ivra.Framework/Core/Text/Format.h"
#include "Ivra.Framework/Core/Web/WebAddress.h"

namespace Ivra::Core::UI {
namespace {

constexpr Logger logger{"ItemImportSource"};
/// From one server. A crowd that sends pictures must not slow down whatever else the network does: Qt has six lines to
/// a server, and all further requests wait.
constexpr int MostStrangersFiles = 4;
/// Whoever names a new one each time gets one line for all further ones.
constexpr int MostServers = 16;
/// Before a broken download is tried again: first this, then twice as long each time.
constexpr Milliseconds FirstPause = 1s, LongestPause = 30s;
/// Of all pauses. A cut that lasts longer is no cut.
constexpr Milliseconds PatienceWithNetwork = 10min;

QString absoluteText(const QUrl& uri) { return uri.toString(QUrl::FullyEncoded); }

QString hashOf(const QUrl& uri) {
  return QCryptographicHash::hash(absoluteText(uri).toUtf8(), QCryptographicHash::Sha256).toHex();
}

/// Who gets the project must not get the keys of files that others have sent. The hash still tells these apart.
void hideKeys(MetadataContainer& origin, const QUrl& uri) {
  origin.SetValue("origin.url",
                  absoluteText(uri.adjusted(QUrl::RemoveUserInfo | QUrl::RemoveQuery | QUrl::RemoveFragment)));
  origin.SetValue("origin.hash", hashOf(uri));
}

QString getCaptureFileName(const QString& baseName, const QString& extension) {
  const QString time = Clock::Current().Now().toString("yy.MM.dd_HH'h'mm");
  return (baseName.isEmpty() ? time : baseName + u'_' + time) + extension;
}

}  // namespace

std::shared_ptr<Item> ItemImportedSource::CreateFileImportItem(const std::shared_ptr<IIvraFile>& file, bool move) {
  return CreateImportItem(file->Name(), move ? MoveFileImportLoader(file) : CopyFileImportLoader(file));
}

std::shared_ptr<Item> ItemImportedSource::CreateBitmapImportItem(std::shared_ptr<ByteStream> bitmap) {
  return CreateImportItem("image.jpg", BitmapImportLoader(std::move(bitmap)));
}

std::shared_ptr<Item> ItemImportedSource::CreateGraphicsCaptureImportItem(
    const Platform::GraphicsCaptureItem& capture) {
  return CreateImportItem(capture.DisplayName + ".jpg", GraphicsCaptureItemLoader(capture));
}

std::shared_ptr<Item> ItemImportedSource::CreateUriImportItem(const QUrl& uri) {
  if (uri.host().endsWith(u"sharepoint.com")) {
    logger.Warn("''");
    return nullptr;
  }
  if (auto document = CreateUriFileImportItem(uri)) return document;

  const auto metadata = describeOrigin(uri);
  metadata->SetValue("url", absoluteText(uri));
  const QString name = uri.host().isEmpty() ? uri.scheme() : uri.host();
  return CreateImportItem(name + ".kvurl", UriLinkImportLoader(uri), metadata.get());
}

std::shared_ptr<Item> ItemImportedSource::CreateUriFileImportItem(const QUrl& uri, QString fileName,
                                                                  std::optional<qint64> expectedSize,
                                                                  std::optional<Sdk::DownloadGuard> guard) {
  if (fileName.isEmpty()) fileName = uri.fileName();
  if (!IsWebAddress(uri) || ExtensionOf(fileName).isEmpty()) return nullptr;
  const ProjectEnvironment environment = project()->Environment();
  const auto kind = environment.Resources->GetFileExtensionInfo(fileName);
  if (!kind || !kind->CanImportFromUri) return nullptr;
  const auto origin = describeOrigin(uri);
  ImportLoader loader = UriFileImportLoader(environment.Http, uri, expectedSize, guard);
  if (guard) {
    hideKeys(*origin, uri);
    loader.ImportAsync = std::bind_front(&ItemImportedSource::importInTurnAsync, this, uri.host(), loader);
  }
  return CreateImportItem(fileName, loader, origin.get());
}

/// A file that waits here counts as on its way. Whoever has sent it believes that it has arrived, so a cut of the
/// network must not end it.
Task<std::shared_ptr<IIvraFile>> ItemImportedSource::importInTurnAsync(QString server, ImportLoader loader,
                                                                       ImportTarget target) {
  const auto self = SharedFrom(this);
  const std::stop_token token = target.Progress.CancellationToken;
  Milliseconds waited{0};
  for (Milliseconds pause = FirstPause;; pause = std::min(2 * pause, LongestPause)) {
    Subscription turn = co_await WaitAsync(waitForTurnAsync(server), token);
    const Task<std::shared_ptr<IIvraFile>> loading = loader.ImportAsync(target);
    const std::exception_ptr failure = co_await FailureOf(loading);
    if (!Framework::Is<DownloadBrokenException>(failure) || waited >= PatienceWithNetwork) co_return loading.Result();
    turn.Reset();  // The others need not wait for this one.
    co_await Delay(pause, token);
    waited += pause;
  }
}

/// The turn lasts as long as the subscription. A server that takes for ever holds up only its own files.
Task<Subscription> ItemImportedSource::waitForTurnAsync(QString server) {
  const auto self = SharedFrom(this);
  Turns& turns = _turns[_turns.contains(server) || _turns.size() < MostServers ? server : QString()];
  if (turns.Taken < MostStrangersFiles)
    ++turns.Taken;
  else
    co_await turns.Waiting.emplace_back().GetTask();
  co_return Subscription([self, &turns] {
    if (turns.Waiting.empty()) {
      --turns.Taken;
      return;
    }
    const TaskSource<> next = turns.Waiting.front();  // It takes this turn over, before anybody new can.
    turns.Waiting.pop_front();
    next.SetResult();
  });
}

std::shared_ptr<Item> ItemImportedSource::GetOrCreateUriImportItem(const QUrl& uri) {
  const auto known = findByOrigin(uri);
  return known ? known : CreateUriImportItem(uri);
}

std::shared_ptr<Item> ItemImportedSource::GetOrCreateUriFileImportItem(const QUrl& uri, const QString& fileName,
                                                                       std::optional<qint64> expectedSize,
                                                                       std::optional<Sdk::DownloadGuard> guard) {
  const auto known = findByOrigin(uri);
  return known ? known : CreateUriFileImportItem(uri, fileName, expectedSize, guard);
}

/// On top of the universe's settings, but not under its name.
std::shared_ptr<MetadataContainer> ItemImportedSource::describeOrigin(const QUrl& uri) const {
  const auto metadata = project()->UniverseMetadata().Copy();
  metadata->Remove("name");
  metadata->Remove("subname");
  metadata->SetValue("origin.url", absoluteText(uri));
  metadata->SetValue("origin.date", FormatInvariant("{0:o}", Clock::Current().Now()));
  return metadata;
}

std::shared_ptr<Item> ItemImportedSource::findByOrigin(const QUrl& uri) const {
  Item::List all = Items().Snapshot();
  std::ranges::copy(ArrivingItems(), std::back_inserter(all));
  const QString wantedText = absoluteText(uri), wantedHash = hashOf(uri);
  for (const auto& item : all) {
    const QString hash = item->Metadata().GetValue<QString>("origin.hash");
    if (hash.isEmpty() ? item->Metadata().GetValue<QString>("origin.url") == wantedText : hash == wantedHash)
      return item;
  }
  return nullptr;
}

std::shared_ptr<Item> ItemCapturesSource::CreateFileCaptureItem(const std::shared_ptr<IIvraFile>& file,
                                                                const QString& baseName) {
  ImportLoader loader = CopyFileImportLoader(file);
  loader.IsNamedHere = true;  // It is a page of a document.
  return CreateImportItem(getCaptureFileName(baseName, ExtensionOf(file->Name())), loader);
}

std::shared_ptr<Item> ItemCapturesSource::CreateItemViewCaptureItem(RenderItemView render, const QString& baseName) {
  return CreateImportItem(getCaptureFileName(baseName, ".jpg"), CaptureItemViewLoader(std::move(render)));
}

}  // namespace Ivra::Core::UI
