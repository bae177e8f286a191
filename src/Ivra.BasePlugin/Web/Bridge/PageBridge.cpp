#include "Ivra.BasePlugin/Web/Bridge/PageBridge.h"

#include <QRegularExpression>

#include "Ivra.BasePlugin/Web/Bridge/ItemData.h"
#include "Ivra.BasePlugin/Web/Bridge/KeptByPages.h"
#include "Ivra.Core/Items/Item.h"
#include "Ivra.Core/Metadata/ItemDataKeys.h"
#include "Ivra.Core/Metadata/MetadataContainer.h"
#include "Ivra.Framework/Core/Ioc.h"
#include "Ivra.Framework/Core/Json/JsonText.h"
#include "Ivra.Framework/Core/Logger.h"
#include "Ivra.Sdk/Services/ISessionService.h"

namespace Ivra::BasePlugin {
namespace {

constexpr Logger logger{"PageBridge"};

// The table of operations.

/// In a copy that is only drawn for an export, the page runs again: what it does there must not count.
enum class Effect { Reads, Acts };
/// Whether there is a message of that name, and whether it is answered.
enum class AsMessage { None, Silent, Replies };

struct Operation {
  const char* Name;
  std::vector<const char*> Arguments;
  Effect Does;
  AsMessage Message;
  /// Gives no text where the operation has no result.
  std::function<std::optional<QString>(PageBridge&, const std::vector<Json>& arguments)> Run;
};

template <class T>
T argument(const std::vector<Json>& arguments, size_t index) {
  const Json value = index < arguments.size() ? arguments[index] : Json();
  return value.IsNull() ? T() : TryFromJson<T>(value).value_or(T());
}

template <class Result, class... Args>
Operation operation(const char* name, Result (PageBridge::*method)(Args...), std::vector<const char*> arguments,
                    Effect does, AsMessage message) {
  const auto run = [method]<size_t... Index>(PageBridge& bridge, const std::vector<Json>& given,
                                             std::index_sequence<Index...>) -> std::optional<QString> {
    if constexpr (std::is_void_v<Result>) {
      (bridge.*method)(argument<std::decay_t<Args>>(given, Index)...);
      return std::nullopt;
    } else {
      return (bridge.*method)(argument<std::decay_t<Args>>(given, Index)...);
    }
  };
  Q_ASSERT(arguments.size() == sizeof...(Args));
  return {name, std::move(arguments), does, message, [run](PageBridge& bridge, const std::vector<Json>& given) {
            return run(bridge, given, std::index_sequence_for<Args...>());
          }};
}

const std::vector<Operation>& operations() {
  using enum Effect;
  using enum AsMessage;
  using B = PageBridge;
#define OPERATION(Name, ...) operation(#Name, &B::Name, __VA_ARGS__)
  static const std::vector<Operation> all{
      OPERATION(OpenItem, {"RelativePath"}, Acts, Silent),
      OPERATION(ImportItem, {"Base64", "Filename"}, Acts, Silent),
      OPERATION(GetInstanceData, {"DataKey"}, Reads, None),
      OPERATION(SetInstanceData, {"DataKey", "Value"}, Acts, None),
      OPERATION(GetProjectData, {"DataKey"}, Reads, None),
      OPERATION(SetProjectData, {"DataKey", "Value"}, Acts, None),
      OPERATION(GetUniverseData, {"DataKey"}, Reads, None),
      OPERATION(GetData, {"DataKey"}, Reads, None),
      OPERATION(SetJsonProjectData, {"DataKey", "Json"}, Acts, Silent),
      OPERATION(GetJsonProjectData, {"DataKey"}, Reads, Replies),
      OPERATION(SetJsonInstanceData, {"DataKey", "Json"}, Acts, Silent),
      OPERATION(GetJsonInstanceData, {"DataKey"}, Reads, Replies),
      OPERATION(GetJsonUniverseData, {"DataKey"}, Reads, Replies),
      OPERATION(RegisterProjectDataChangedCallback, {"DataKey", "CallBackFunctionName", "SendNewValueAsArgument"},
                Reads, Silent),
      OPERATION(UnRegisterProjectDataChangedCallback, {"DataKey"}, Reads, None),
      OPERATION(GetSessionSettings, {}, Reads, Replies),
      OPERATION(RegisterSessionSettingsChangedCallback, {"CallBackFunctionName"}, Reads, Silent),
      OPERATION(UnRegisterSessionSettingsChangedCallback, {}, Reads, Silent),
      OPERATION(RegisterInstanceDataChangedCallback, {"DataKey", "CallBackFunctionName", "SendNewValueAsArgument"},
                Reads, Silent),
      OPERATION(UnRegisterInstanceDataChangedCallback, {"DataKey"}, Reads, None),
      OPERATION(GetCurrentItem, {"IncludeMetadata", "IncludeResources"}, Reads, Replies),
      OPERATION(FindItems, {"RelativePath", "IncludeMetadata", "IncludeResources"}, Reads, Replies),
      OPERATION(ClearWorkspace, {"KeepInstance"}, Acts, Silent),
      OPERATION(SendHTTPRequest, {"Method", "Url", "HeadersJson", "Content", "CallBackFunctionName"}, Reads, Silent),
      OPERATION(SetCurrentPage, {"PageId"}, Acts, Silent),
      OPERATION(GetCurrentPage, {}, Reads, Replies),
      OPERATION(GetCurrentInstance, {}, Reads, Replies),
      OPERATION(GetCurrentSelection, {}, Reads, Replies),
      OPERATION(RegisterSelectionChangedCallback, {"CallBackFunctionName"}, Reads, Silent),
      OPERATION(UnRegisterSelectionChangedCallback, {}, Reads, Silent),
      OPERATION(GetJsonInstanceDataFor, {"InstanceId", "DataKey"}, Reads, Replies),
      OPERATION(OpenInstance, {"InstanceId"}, Acts, Silent),
  };
#undef OPERATION
  return all;
}

const Operation* find(const QString& name) {
  const auto found = std::ranges::find_if(operations(), [&](const Operation& each) {
    return name.compare(QLatin1String(each.Name), Qt::CaseInsensitive) == 0;
  });
  return found == operations().end() ? nullptr : &*found;
}

// Values as texts.

QString asText(const std::optional<Json>& value) {
  if (!value) return {};
  return value->AsString() ? *value->AsString() : PrintJsonText(*value);
}

QString asJson(const std::optional<Json>& value, const char* missing) {
  return value ? PrintJsonText(*value) : QString(missing);
}

std::optional<Json> valueOf(const MetadataContainer& data, const QString& key) {
  return key == u"$" ? std::optional<Json>(data.GetInternalStore()) : data.TryGetValue<Json>(key);
}

/// The page's own, in a form that can be nothing else than a call.
const QString& functionName(const QString& name) {
  static const QRegularExpression path("^[\\p{L}_$][\\p{L}\\p{N}_$]*(\\.[\\p{L}_$][\\p{L}\\p{N}_$]*)*$");
  if (!name.isEmpty() && !path.match(name).hasMatch()) throw ArgumentException("\"" + name + "\" names no function.");
  return name;
}

/// Makes the page's answer to a request. Header names have no letter case, and servers and Qt write them as they like.
constexpr auto asAnswer = R"((answer => {
  const find = (all, name) => all[Object.keys(all).find(key => key.toLowerCase() === String(name).toLowerCase()) ?? name];
  if (answer.Headers) answer.Headers = new Proxy(answer.Headers, {get: find});
  return answer;
}))";

JsonObject describe(const IItemInstance& instance) {
  return {{"Id", instance.Id()}, {"ItemPath", instance.Item()->Id()}};
}

}  // namespace

PageBridge::PageBridge(std::shared_ptr<IWorkspaceItemInstance> instance) : _instance(std::move(instance)) {}

// Calls.

QString PageBridge::Script() {
  QStringList names;
  for (const Operation& each : operations()) names.append('"' + QString(each.Name) + '"');
  return QString(R"(
    const ask = (name, content) => {
      const reply = send(name, JSON.stringify(content));
      if (reply === null || reply[0] === '!') throw new Error(reply === null ? 'KOVA does not answer.' : reply.slice(1));
      return reply[0] === '=' ? reply.slice(1) : undefined;
    };
    const KOVA = {postMessage: message => {
      const reply = ask('post', message);
      return reply === undefined ? undefined : JSON.parse(reply);
    }};
    for (const name of [%1])
      KOVA[name] = KOVA[name[0].toLowerCase() + name.slice(1)] = (...args) => ask('call', [name, ...args]);
    window.KOVA = KOVA;)")
      .arg(names.join(','));
}

QString PageBridge::Answer(const QString& name, const QString& text) {
  const std::optional<Json> content = TryParseJson(QStringView(text));
  const auto run = [this](const Operation& operation, const std::vector<Json>& arguments) -> std::optional<QString> {
    const bool isIgnored = operation.Does == Effect::Acts && _instance->RenderOnly();
    return isIgnored ? std::nullopt : operation.Run(*this, arguments);
  };
  const auto give = [](const std::optional<QString>& result) { return result ? '=' + *result : QString("-"); };

  if (name == u"call") {
    const JsonArray* const call = content ? content->AsArray() : nullptr;
    const Operation* const operation = call && !call->isEmpty() ? find(call->first().ToText()) : nullptr;
    if (!operation) return "!KOVA has no such function.";
    try {
      return give(run(*operation, std::vector<Json>(call->begin() + 1, call->end())));
    } catch (const std::exception&) {
      return '!' + MessageOf(std::current_exception());
    }
  }

  const QString message = content ? (*content)["Name"].ToText() : QString();
  const JsonObject* const given = content ? (*content)["Args"].AsObject() : nullptr;
  const Operation* const operation = find(message);
  if (!content || !content->AsObject() || !given || !operation || operation->Message == AsMessage::None) return "-";
  const auto reply = [&](const QString& result) {
    return give(PrintJsonText(JsonObject{{"Name", message}, {"Result", result}, {"Args", nullptr}}));
  };
  try {
    std::vector<Json> arguments;
    for (const char* argumentName : operation->Arguments) arguments.push_back((*given)[argumentName]);
    const std::optional<QString> result = run(*operation, arguments);
    return operation->Message == AsMessage::Replies ? reply(result.value_or(QString())) : "-";
  } catch (const std::exception&) {
    logger.Error("KOVA." + message + " script error", std::current_exception());
    return reply("null");
  }
}

/// For a page that reads or replaces what is there at that key.
std::shared_ptr<IProject> PageBridge::projectWith(const QString& key) {
  AnswerWanted.Raise(key);
  return project();
}

std::shared_ptr<IProject> PageBridge::project() const {
  if (auto project = _instance->Project()) return project;
  throw InvalidOperationException("No project is open.");
}

// Data.

QString PageBridge::GetInstanceData(const QString& key) { return instanceData().GetValue<QString>(key); }
QString PageBridge::GetProjectData(const QString& key) { return projectWith(key)->Data().GetValue<QString>(key); }
QString PageBridge::GetUniverseData(const QString& key) { return asText(valueOf(project()->UniverseData(), key)); }

/// For a value that is about to take that key. A project that grows without end could not be opened again.
void PageBridge::makeRoom(const MetadataContainer& data, const QString& key, const Json& value) {
  const std::optional<Json> old = valueOf(data, key);
  const qint64 growth = PrintedSize(key) + PrintedSize(value) - (old ? PrintedSize(*old) : 0);
  if (growth <= 0 || (_room -= growth) >= 0) return;
  _room = 0;
  const qint64 left = MostKeptByPages - KeptByPages(*project()) - growth;
  if (left < 0) throw Exception("The pages of this project keep as much as it can hold.");
  _room = left / 64;  // Other pages count for themselves.
}

/// A text that is no JSON changes nothing. Nor does a value that is there already: a page that writes its state as it
/// loads would else make a change of each opening.
void PageBridge::setJson(MetadataContainer& data, const QString& key, const QString& json) {
  const Json value = ParseJson(QStringView(json));
  makeRoom(data, key, value);
  if (key != u"$") {
    if (valueOf(data, key) != value) data.SetValue(key + ".json", json);
    return;
  }
  const JsonObject* const all = value.AsObject();
  if (!all) throw ArgumentException("All of the data can only be an object.");
  for (const QString& name : data.GetInternalStore().Names())
    if (!all->Contains(name) && name != QLatin1String(ItemDataKeys::HoldsWork)) data.Remove(name);
  for (const auto& [name, member] : *all)  // At once: while it was away, forms would remove what hangs on it.
    if (valueOf(data, name) != member) data.SetValue(name + ".json", PrintJsonText(member));
}

void PageBridge::SetInstanceData(const QString& key, const QString& value) {
  const std::optional<Json> before = valueOf(instanceData(), key);
  makeRoom(instanceData(), key, value);
  instanceData().ChangeValue(key, value);
  noteWork(key, before);
}
void PageBridge::SetProjectData(const QString& key, const QString& value) {
  MetadataContainer& data = projectWith(key)->Data();
  makeRoom(data, key, value);
  const bool isSame = data.GetValue<QString>(key) == value && !data.GetValue(key + ".novalue", false);
  data.ChangeValue(key, value);
  if (key.endsWith(u".valueString")) _ownTexts.insert(key);
  if (isSame) return;
  // A form has stored these beside the last answer. Reports would go on showing it, and so would the form.
  for (const char* detail : {".valueString", ".novalue"})
    if (!_ownTexts.contains(key + detail)) data.Remove(key + detail);
}

QString PageBridge::GetData(const QString& key) {
  const auto found = projectWith(key)->FindData<Json>(key, _instance->Item().get());
  return found ? asText(found) : "null";
}
QString PageBridge::GetJsonProjectData(const QString& key) {
  const auto asked = projectWith(key);
  if (key == u"$") return PrintJsonText(asked->Data().GetInternalStore());
  return asJson(asked->FindData<Json>(key, _instance->Item().get()), "null");
}
QString PageBridge::GetJsonInstanceData(const QString& key) { return asJson(valueOf(instanceData(), key), ""); }
QString PageBridge::GetJsonUniverseData(const QString& key) {
  return asJson(valueOf(project()->UniverseData(), key), "");
}

void PageBridge::SetJsonProjectData(const QString& key, const QString& json) {
  setJson(projectWith(key)->Data(), key, json);
}
void PageBridge::SetJsonInstanceData(const QString& key, const QString& json) {
  const std::optional<Json> before = valueOf(instanceData(), key);
  setJson(instanceData(), key, json);
  noteWork(key, before);
}

/// Many pages store the same state again and again.
void PageBridge::noteWork(const QString& key, const std::optional<Json>& before) {
  if (IsTouched && valueOf(instanceData(), key) != before) instanceData().ChangeValue(ItemDataKeys::HoldsWork, true);
}

QString PageBridge::GetJsonInstanceDataFor(const QString& instanceId, const QString& key) {
  const ItemInstances all = project()->AllInstances();
  const auto found = std::ranges::find(all, instanceId, [](const auto& instance) { return instance->Id(); });
  return found == all.end() ? "{}" : asJson(valueOf((*found)->Data(), key), "null");
}

// Items.

QString PageBridge::GetCurrentItem(bool includeMetadata, bool includeResources) {
  return PrintJsonText(DescribeItem(*_instance->Item(), *_instance->Item(), includeMetadata, includeResources));
}

QString PageBridge::FindItems(const QString& relativePath, bool includeMetadata, bool includeResources) {
  const auto item = _instance->Item()->TryFindRelativeItem(QString(relativePath).replace("::", ".."));
  if (!item) return "[]";
  const auto describeOne = [&](const Item& each) {
    return DescribeItem(each, *_instance->Item(), includeMetadata, includeResources);
  };
  JsonObject found = describeOne(*item);
  JsonArray content;
  for (const auto& child : item->Content()) content.append(describeOne(*child));
  if (!content.isEmpty()) found.Set("Content", content);
  return PrintJsonText(JsonArray{found});
}

QString PageBridge::GetCurrentInstance() { return PrintJsonText(describe(*_instance->Instance())); }

QString PageBridge::GetCurrentSelection() {
  JsonArray selection;
  for (const auto& instance : project()->Favorites()) selection.append(describe(*instance));
  return PrintJsonText(selection);
}

QString PageBridge::GetSessionSettings() {
  const ISessionSettings& settings = Resolve<ISessionService>()->Settings();
  JsonObject values;
  if (const auto side = settings.PresenterPosition(); side && *side != Sdk::SideBarSide::None)
    values.Set("PresenterPosition", *side == Sdk::SideBarSide::Left ? 0 : 1);
  values.Set("EnableItemRotation", settings.EnableItemRotation());
  values.Set("EnableTape", settings.EnableTape());
  return PrintJsonText(values);
}

void PageBridge::SetCurrentPage(QString pageId) {
  if (pageId.isEmpty()) throw ArgumentException("A page needs an identifier.");
  QStringList pages = instanceData().GetValue<QStringList>("web.pages");
  if (!pages.contains(pageId)) {
    makeRoom(instanceData(), pageId, pageId);  // It is stored twice: in this list, and as a page of the instance.
    instanceData().SetValue("web.pages", pages << pageId);
  }
  instanceData().ChangeValue("web.currentPage", pageId);  // The instance follows it.
  if (_instance->CurrentPageId() != pageId) _instance->ChangeCurrentPage(pageId);
}

void PageBridge::SendHTTPRequest(const QString& method, const QString& url, const QString& headersJson,
                                 const QString& content, const QString& function) {
  functionName(function);
  const bool onlyReads = method.compare(u"GET", Qt::CaseInsensitive) == 0;
  if (!_instance->RenderOnly() || onlyReads) _proxy->SendHTTPRequest(method, url, headersJson, content, function);
}

// Callbacks.

void PageBridge::RegisterProjectDataChangedCallback(const QString& key, const QString& function, bool sendNewValue) {
  if (function.isEmpty()) return;
  if (key.isNull()) throw ArgumentException("DataKey");
  _projectCallbacks[key] = {key, functionName(function), sendNewValue};
}
void PageBridge::RegisterInstanceDataChangedCallback(const QString& key, const QString& function, bool sendNewValue) {
  if (function.isEmpty()) return;
  if (key.isNull()) throw ArgumentException("DataKey");
  _instanceCallbacks[key] = {key, functionName(function), sendNewValue};
}
void PageBridge::UnRegisterProjectDataChangedCallback(const QString& key) { _projectCallbacks.erase(key); }
void PageBridge::UnRegisterInstanceDataChangedCallback(const QString& key) { _instanceCallbacks.erase(key); }
void PageBridge::RegisterSessionSettingsChangedCallback(const QString& function) {
  _settingsCallback = JsCallback{.FunctionName = functionName(function)};
}
void PageBridge::RegisterSelectionChangedCallback(const QString& function) {
  _selectionCallback = JsCallback{.FunctionName = functionName(function)};
}

void PageBridge::Start() {
  _listening += instanceData().ValueChanged.Subscribe(
      [this](const QString& key) { onDataChanged(instanceData(), key, _instanceCallbacks); });
  _listening += _proxy->ResponseReceived.Subscribe([this](const HTTPResponseCallback& answer) {
    call(answer.FunctionName, asAnswer + ('(' + PrintJsonText(ToJson(answer)) + ')'));
  });
  const auto session = Resolve<ISessionService>();
  _listening += session->Settings().ParameterChanged.Subscribe([this](const QString&) {
    if (_settingsCallback) call(_settingsCallback->FunctionName, GetSessionSettings());
  });
  const auto open = _instance->Project();
  if (!open) return;
  _listening += open->Data().ValueChanged.Subscribe(
      [this, data = &open->Data()](const QString& key) { onDataChanged(*data, key, _projectCallbacks); });
  _listening += open->Favorites().CollectionChanged.Subscribe([this](const auto&...) {
    if (_selectionCallback) call(_selectionCallback->FunctionName);
  });
}

void PageBridge::onDataChanged(const MetadataContainer& data, const QString& key, const Callbacks& callbacks) {
  for (const auto& [watched, callback] : Callbacks(callbacks))
    if (key == watched || key.startsWith(watched + '.'))
      call(callback.FunctionName, callback.SendNewValueAsArgument ? asJson(valueOf(data, watched), "null") : QString());
}

void PageBridge::call(const QString& function, const QString& argument) {
  if (!function.isEmpty()) ScriptWanted.Raise(function + '(' + argument + ");");
}

}  // namespace Ivra::BasePlugin
