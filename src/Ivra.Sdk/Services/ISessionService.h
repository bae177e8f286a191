#pragma once
#include <QUrl>

#include "Ivra.Sdk/Export/IExportService.h"
#include "Ivra.Sdk/Import/DownloadGuard.h"
#include "Ivra.Sdk/Project/IWorkspaceItemInstance.h"
#include "Ivra.Sdk/Settings/Settings.h"

namespace Ivra::Framework {
class ByteStream;
class IIvraFile;
}  // namespace Ivra::Framework

namespace Ivra::Sdk {

enum class BottomBarPanel { Universe, History, Favorites, Imported, None };

/// The settings that a universe may preset for its projects. A preset holds until the user changes the setting while
/// the project is open.
class ISessionSettings {
 public:
  virtual bool EnableItemRotation() const = 0;
  virtual bool EnableTape() const = 0;
  virtual std::optional<SideBarSide> PresenterPosition() const = 0;

  /// Raised like `ISettings::ParameterChanged`, with the key of the setting that was changed, or "*" when any may have
  /// been. The three values above are up to date by then.
  Event<QString> ParameterChanged;

 protected:
  ~ISessionSettings() = default;
};

/// How plug-ins and item views act on the open project. What needs a project fails while none is open.
class ISessionService {
 public:
  using Shown = std::shared_ptr<IWorkspaceItemInstance>;
  using ShownFrom = std::optional<ItemInstanceShowSource>;

  virtual ~ISessionService() = default;

  /// The open project; null while none is open.
  virtual std::shared_ptr<IProject> Project() const = 0;
  virtual const ISessionSettings& Settings() const = 0;
  Event<> ProjectOpened;
  Event<> ProjectClosed;

  // The board.
  /// Brings the item's instance into view, or makes one. Null where the item is opened with the system instead.
  virtual Shown ShowItem(const std::shared_ptr<Core::Item>& item, ShownFrom from = {}) = 0;
  virtual Shown ShowNewItemInstance(const std::shared_ptr<Core::Item>& item, ShownFrom from = {}, JsonObject data = {},
                                    const QString& pageId = {}) = 0;
  virtual Shown ShowItemInstance(const std::shared_ptr<IItemInstance>& instance, ShownFrom from = {}) = 0;
  virtual std::shared_ptr<IItemInstance> TryGetItemInstance(const QString& id) const = 0;
  /// Asks all other instances on the board to close, in the event loop's next turn.
  virtual void ClearWorkspace(const Shown& keep = {}) = 0;
  virtual void ShowBottomBar(BottomBarPanel panel) = 0;
  /// Opens an address, or a file near that store item, with the system; never a program. A failure is only logged.
  virtual Task<> OpenNativeUrl(QString url, std::shared_ptr<Framework::IIvraStoreItem> relativeTo = {}) = 0;

  // Imports. All but `ImportFileUrl` show the new item, if it is of a known kind.
  virtual void ImportCapture(const std::shared_ptr<Framework::IIvraFile>& file, const QString& baseName,
                             ShownFrom from = {}, JsonObject data = {}) = 0;
  /// With the address that it comes from, `ImportFileUrl` finds it there.
  virtual void ImportStream(std::shared_ptr<Framework::ByteStream> stream, const QString& name, ShownFrom from = {},
                            const QUrl& origin = {}) = 0;
  /// Imports a document from the web without showing it. Gives null where the address leads to no document that can be
  /// downloaded. The download begins when the item is loaded. One that a stranger has named takes a guard.
  virtual std::shared_ptr<Core::Item> ImportFileUrl(const QUrl& url, const QString& name = {},
                                                    std::optional<qint64> size = {},
                                                    std::optional<DownloadGuard> guard = {}) = 0;
  /// Imports what lies at the address: a document is downloaded, and anything else becomes a link.
  virtual std::shared_ptr<Core::Item> ImportUrl(const QUrl& url, ShownFrom from = {}) = 0;
  /// Whether files with that extension can be imported from an address.
  virtual bool IsFileTypeHandled(const QString& extension) const = 0;

  // Sharing.
  virtual Task<> ShareFavoritesAsync(QString targetId, std::stop_token token = {},
                                     std::shared_ptr<IExportUIContext> ui = {}) = 0;
  /// The target that sends by mail; null where there is none.
  virtual std::shared_ptr<IExportTarget> GetMailExportTarget() const = 0;
  /// Writes a mail with these instances. Does nothing where there is no target that sends by mail.
  virtual Task<> ShowComposeMailAsync(std::shared_ptr<IExportUIContext> ui, std::stop_token token, QString title,
                                      QString body, ItemInstances instances, QImage image = {}) = 0;
};

}  // namespace Ivra::Sdk

namespace Ivra {
using Sdk::BottomBarPanel, Sdk::ISessionService, Sdk::ISessionSettings;
}
