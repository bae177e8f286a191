#include "Ivra.Core.UI/Services/App/NativeOpening.h"

#include "Ivra.Framework/Core/Async/Safe.h"
#include "Ivra.Framework/Core/Async/TaskSource.h"
#include "Ivra.Framework/Core/Ioc.h"
#include "Ivra.Framework/Core/Logger.h"
#include "Ivra.Framework/Core/Web/WebAddress.h"
#include "Ivra.Framework/Services/INoticeService.h"
#include "Ivra.Framework/Services/Res.h"
#include "Ivra.Framework/Storage/IIvraCloudItem.h"
#include "Ivra.Framework/Storage/ReadDisk.h"
#include "Ivra.Platform/Launcher.h"

namespace Ivra::Core::UI {
namespace {

constexpr Logger logger{"AppService"};

/// Other schemes can name programs, or files that we cannot look into.
bool leadsToPageOrPerson(const QUrl& address) {
  return QStringList{"http", "https", "mailto", "tel", "callto", "sip", "sms", "geo", "kova"}.contains(
      address.scheme());
}

Task<> launchAsync(QUrl address) {
  if (!address.isValid() || address.isRelative()) throw ArgumentException("That is no absolute address.");
  if (address.isLocalFile()) {
    const FilePath file = FilePath::FromUrl(address);
    if (!file.IsAbsolute() || co_await ReadDisk(file, [file] { return Platform::IsRunnable(file); }))
      throw NotSupportedException("Programs are not started: " + file.ToString());
    address = file.ToUrl();  // Exactly what was checked.
  } else if (!leadsToPageOrPerson(address)) {
    throw NotSupportedException("Addresses of the scheme \"" + address.scheme() + "\" are not opened.");
  }
  if (!co_await LaunchAsync(address)) throw Exception("The desktop did not open it.");
}

Task<> openItemAsync(std::shared_ptr<IIvraStoreItem> item) {
  if (const std::optional<FilePath> path = item->DiskPath()) {
    logger.Info((item->AsFile() ? "Lauching native file " : "Lauching native folder ") + path->ToString());
    co_await launchAsync(path->ToUrl());
  } else if (const auto cloud = std::dynamic_pointer_cast<IIvraCloudItem>(item); cloud && !cloud->WebUri().isEmpty()) {
    logger.Info("Lauching cloud item " + item->Path().ToString());
    co_await launchAsync(cloud->WebUri());
  }
}

QUrl addressOf(const QString& url) { return QUrl(CompleteAddress(url)); }

Task<> openUrlAsync(QString url, std::shared_ptr<IIvraStoreItem> relativeTo) {
  if (url.isEmpty()) co_return;
  logger.Info("Lauching native uri " + url);
  if (relativeTo && !url.startsWith(u"www") && !url.startsWith(u"http"))
    if (const auto folder = co_await relativeTo->GetParentFolderAsync())
      if (const auto near = co_await folder->GetItemFromRelativePathAsync(url); near && near->AsFile())
        co_return co_await launchAsync((co_await near->AsFile()->AsStorageFileAsync()).Path.ToUrl());
  co_await launchAsync(addressOf(url));
}

/// `name` is what the user knows it by.
Task<> tryAsync(QString context, QString name, std::function<Task<>()> open) {
  const auto tell = [name](const Framework::SafeCheckExceptionArgs& failed) {
    if (!IsCancellation(failed.Exception)) TellNotice(Res::Format("AppService.NotOpened", name));
  };
  return Safe::Check(std::move(open), context).OnException(tell).RunAsync();
}

}  // namespace

Task<bool> LaunchAsync(QUrl address) {
  const TaskSource<bool> taken;
  Resolve<Platform::Launcher>()->Launch(address, [taken](bool isTaken) { taken.SetResult(isTaken); });
  return taken.GetTask();
}

Task<> OpenNativeStoreItem(std::shared_ptr<IIvraStoreItem> item) {
  return tryAsync("OpenNativeStoreItem " + item->Path().ToString(), item->Name(),
                  [item] { return openItemAsync(item); });
}

Task<> OpenNativeUrl(QString url, std::shared_ptr<IIvraStoreItem> relativeTo) {
  const QUrl address = addressOf(url);
  return tryAsync("OpenNativeUrl", address.host().isEmpty() ? address.fileName() : address.host(),
                  [=] { return openUrlAsync(url, relativeTo); });
}

}  // namespace Ivra::Core::UI
