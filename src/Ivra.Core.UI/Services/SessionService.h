#pragma once
#include "Ivra.Core.UI/Services/App/AppService.h"
#include "Ivra.Core.UI/Services/App/NativeOpening.h"

namespace Ivra::Core::UI {

/// The settings, under what the current project's universe presets.
class SessionSettings final : public ISessionSettings {
 public:
  explicit SessionSettings(std::shared_ptr<ISettings> settings);

  /// A project has been opened. Null stands for one without presets.
  void Reset(const IProject* project);

  bool EnableItemRotation() const override { return _settings->Get(Settings::Workspace::EnableItemRotation); }
  bool EnableTape() const override;
  std::optional<SideBarSide> PresenterPosition() const override;

 private:
  std::shared_ptr<ISettings> _settings;
  /// Each is empty once it follows the settings.
  std::optional<bool> _tape;
  std::optional<SideBarSide> _position;
  Subscription _following;
};

class SessionService final : public ISessionService {
 public:
  using Dependencies = Needs<AppService, ISettings>;
  SessionService(std::shared_ptr<AppService> app, std::shared_ptr<ISettings> settings);

  std::shared_ptr<IProject> Project() const override { return _app->CurrentProject(); }
  const ISessionSettings& Settings() const override { return _settings; }

  Shown ShowItem(const std::shared_ptr<Item>& item, ShownFrom from) override { return _app->ShowItem(item, from); }
  Shown ShowNewItemInstance(const std::shared_ptr<Item>& item, ShownFrom from, JsonObject data,
                            const QString& pageId) override {
    return _app->ShowNewItemInstance(item, from, std::move(data), pageId);
  }
  Shown ShowItemInstance(const std::shared_ptr<IItemInstance>& instance, ShownFrom from) override {
    return _app->ShowItemInstance(instance, from);
  }
  std::shared_ptr<IItemInstance> TryGetItemInstance(const QString& id) const override {
    return _app->TryGetItemInstance(id);
  }
  void ClearWorkspace(const Shown& keep) override { _app->ClearWorkspace(keep); }
  void ShowBottomBar(BottomBarPanel panel) override { _app->ShowBottomBar(panel); }
  Task<> OpenNativeUrl(QString url, std::shared_ptr<IIvraStoreItem> relativeTo) override {
    return UI::OpenNativeUrl(url, relativeTo);
  }

  void ImportCapture(const std::shared_ptr<IIvraFile>& file, const QString& baseName, ShownFrom from,
                     JsonObject data) override {
    _app->ImportCapture(file, baseName, from, std::move(data));
  }
  void ImportStream(std::shared_ptr<Framework::ByteStream> stream, const QString& name, ShownFrom from,
                    const QUrl& origin) override {
    _app->ImportStream(std::move(stream), name, from, origin);
  }
  std::shared_ptr<Item> ImportFileUrl(const QUrl& url, const QString& name, std::optional<qint64> size,
                                      std::optional<Sdk::DownloadGuard> guard) override {
    return _app->ImportFileUrl(url, name, size, guard);
  }
  std::shared_ptr<Item> ImportUrl(const QUrl& url, ShownFrom from) override { return _app->ImportUrl(url, from); }
  bool IsFileTypeHandled(const QString& extension) const override;

  Task<> ShareFavoritesAsync(QString targetId, std::stop_token token, std::shared_ptr<IExportUIContext> ui) override;
  std::shared_ptr<IExportTarget> GetMailExportTarget() const override {
    return _app->GetExportTarget(Sharing::MailTargetId);
  }
  Task<> ShowComposeMailAsync(std::shared_ptr<IExportUIContext> ui, std::stop_token token, QString title, QString body,
                              ItemInstances instances, QImage image) override {
    return _app->ShowComposeMailAsync(ui, token, title, body, std::move(instances), image);
  }

 private:
  std::shared_ptr<AppService> _app;
  SessionSettings _settings;
  Subscriptions _subscriptions;
};

}  // namespace Ivra::Core::UI
