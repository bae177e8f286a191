#pragma once
#include <map>

#include "Ivra.BasePlugin/Web/Bridge/HTTPProxy.h"
#include "Ivra.Sdk/Project/IWorkspaceItemInstance.h"

namespace Ivra::Core {
class MetadataContainer;
}

namespace Ivra::BasePlugin {

/// What an item's own pages may ask of the application, as the object "KOVA". Who calls is checked before.
///
/// Each operation stands once in the table of PageBridge.cpp, with the names of its arguments. A page calls it as
/// `KOVA.GetData(key)` or `KOVA.getData(key)`, gets the answer at once, and an exception where it fails; or it posts
/// `KOVA.postMessage({Name: "GetJsonProjectData", Args: {DataKey: key}})`, and gets a message back.
class PageBridge final : public std::enable_shared_from_this<PageBridge> {
 public:
  /// A function of the page that hears of changes. Without a key it hears of all.
  struct JsCallback {
    QString DataKey;
    QString FunctionName;
    bool SendNewValueAsArgument = false;
  };

  explicit PageBridge(std::shared_ptr<IWorkspaceItemInstance> instance);

  /// Defines "KOVA" in a page. It needs `send(name, text)`.
  static QString Script();
  /// What `send` gives. Never fails: the text says whether the operation has.
  QString Answer(const QString& name, const QString& text);

  HTTPProxy& Proxy() const { return *_proxy; }
  /// From now on changes reach the page's functions, until `Stop`.
  void Start();
  void Stop() { _listening.Clear(); }

  /// By somebody. What the page keeps of itself from then on is their work.
  bool IsTouched = false;

  // What the page asks for; the page still waits, and may be gone soon: act from the event loop.
  Event<QString> OpenItemRequested;
  Event<QString> OpenInstanceRequested;
  Event<QString, QString> ImportItemRequested;
  Event<bool> ClearWorkspaceRequested;
  /// The page is about to read or replace what the project keeps at that key.
  Event<QString> AnswerWanted;
  /// A call of a function of the page, which only the item's own pages may get.
  Event<QString> ScriptWanted;

  // The operations. Keys are those of the containers, and "$" is all of a container.
  void OpenItem(const QString& relativePath) { OpenItemRequested.Raise(relativePath); }
  void ImportItem(const QString& base64, const QString& filename) { ImportItemRequested.Raise(base64, filename); }
  QString GetInstanceData(const QString& key);
  void SetInstanceData(const QString& key, const QString& value);
  QString GetProjectData(const QString& key);
  void SetProjectData(const QString& key, const QString& value);
  QString GetUniverseData(const QString& key);
  QString GetData(const QString& key);
  void SetJsonProjectData(const QString& key, const QString& json);
  QString GetJsonProjectData(const QString& key);
  void SetJsonInstanceData(const QString& key, const QString& json);
  QString GetJsonInstanceData(const QString& key);
  QString GetJsonUniverseData(const QString& key);
  void RegisterProjectDataChangedCallback(const QString& key, const QString& function, bool sendNewValue);
  void UnRegisterProjectDataChangedCallback(const QString& key);
  QString GetSessionSettings();
  void RegisterSessionSettingsChangedCallback(const QString& function);
  void UnRegisterSessionSettingsChangedCallback() { _settingsCallback.reset(); }
  void RegisterInstanceDataChangedCallback(const QString& key, const QString& function, bool sendNewValue);
  void UnRegisterInstanceDataChangedCallback(const QString& key);
  QString GetCurrentItem(bool includeMetadata, bool includeResources);
  QString FindItems(const QString& relativePath, bool includeMetadata, bool includeResources);
  void ClearWorkspace(bool keepInstance) { ClearWorkspaceRequested.Raise(keepInstance); }
  void SendHTTPRequest(const QString& method, const QString& url, const QString& headersJson, const QString& content,
                       const QString& function);
  void SetCurrentPage(QString pageId);
  QString GetCurrentPage() { return _instance->CurrentPageId(); }
  QString GetCurrentInstance();
  QString GetCurrentSelection();
  void RegisterSelectionChangedCallback(const QString& function);
  void UnRegisterSelectionChangedCallback() { _selectionCallback.reset(); }
  QString GetJsonInstanceDataFor(const QString& instanceId, const QString& key);
  void OpenInstance(const QString& instanceId) { OpenInstanceRequested.Raise(instanceId); }

 private:
  using Callbacks = std::map<QString, JsCallback>;

  Core::MetadataContainer& instanceData() const { return _instance->Data(); }
  std::shared_ptr<IProject> project() const;
  std::shared_ptr<IProject> projectWith(const QString& key);
  void makeRoom(const Core::MetadataContainer& data, const QString& key, const Json& value);
  void setJson(Core::MetadataContainer& data, const QString& key, const QString& json);
  void noteWork(const QString& key, const std::optional<Json>& before);
  void onDataChanged(const Core::MetadataContainer& data, const QString& key, const Callbacks& callbacks);
  void call(const QString& function, const QString& argument = {});

  std::shared_ptr<IWorkspaceItemInstance> _instance;
  std::shared_ptr<HTTPProxy> _proxy = std::make_shared<HTTPProxy>();
  qint64 _room = 0;  // What the page may store before all that pages keep is counted again.
  Callbacks _projectCallbacks;
  Callbacks _instanceCallbacks;
  std::optional<JsCallback> _selectionCallback;
  std::optional<JsCallback> _settingsCallback;
  QSet<QString> _ownTexts;  // The keys at which the page itself has set what reports show.
  Subscriptions _listening;
};

}  // namespace Ivra::BasePlugin
