#include "Ivra.Core/Metadata/Internal/DottedKeys.h"

#include "Ivra.Framework/Core/Json/JsonText.h"
#include "Ivra.Framework/Core/Text/Format.h"

namespace Ivra::Core {
namespace {

constexpr QChar Separator = u'.';

/// Keys come from files too, and what they build must be readable again inside a project's state.
constexpr qsizetype MaxSegments = Framework::MaxJsonDepth / 4;

JsonObject& MakeObject(Json& slot) {
  if (!slot.AsObject()) slot = slot.IsNull() ? JsonObject() : JsonObject{{DirectValueName.toString(), slot}};
  return *slot.AsObject();
}

void Insert(Json& slot, const Json& value) {
  if (const JsonObject* incoming = value.AsObject())
    MakeObject(slot).Merge(*incoming);
  else if (slot.AsObject() && !value.AsArray())
    slot.AsObject()->Edit(DirectValueName) = value;
  else
    slot = value;
}

QString KeyOf(const QString& parent, const QString& name, Lists lists) {
  if (lists == Lists::ByElement && (name.contains(Separator) || name.contains('['))) return parent + "['" + name + "']";
  return parent.isEmpty() ? name : parent + Separator + name;
}

void VisitLeaves(const QString& key, const Json& value, Lists lists,
                 const std::function<void(const QString&, const Json&)>& visit) {
  if (const JsonObject* object = value.AsObject(); object && !object->IsEmpty()) {
    for (const auto& [name, member] : *object) VisitLeaves(KeyOf(key, name, lists), member, lists, visit);
  } else if (const JsonArray* array = value.AsArray(); array && !array->isEmpty() && lists == Lists::ByElement) {
    for (qsizetype i = 0; i < array->size(); ++i) VisitLeaves(Format("{0}[{1}]", key, i), array->at(i), lists, visit);
  } else {
    visit(key, value);
  }
}

/// Where the first name of the key ends: at the first dot behind which the key leads somewhere. -1 for the whole key.
qsizetype EndOfName(const JsonObject& root, QStringView key) {
  for (qsizetype dot = key.indexOf(Separator); dot >= 0; dot = key.indexOf(Separator, dot + 1))
    if (const JsonObject* object = root[key.first(dot)].AsObject())
      if (FindAt(*object, key.sliced(dot + 1))) return dot;
  return -1;
}

}  // namespace

const Json* FindAt(const JsonObject& root, QStringView key) {
  if (root.IsEmpty()) return nullptr;
  for (auto dot = std::find(key.begin(), key.end(), Separator); dot != key.end();
       dot = std::find(dot + 1, key.end(), Separator)) {
    const Json* const member = root.Find(QStringView(key.begin(), dot));
    if (const JsonObject* object = member ? member->AsObject() : nullptr)
      if (const Json* value = FindAt(*object, QStringView(dot + 1, key.end()))) return value;
  }
  return root.Find(key);
}

const JsonObject* FindObjectAt(const JsonObject& root, QStringView key) {
  if (key.isEmpty()) return &root;
  const Json* value = FindAt(root, key);
  return value ? value->AsObject() : nullptr;
}

JsonObject& EditObjectAt(JsonObject& root, QStringView key) {
  qsizetype dot = EndOfName(root, key);
  if (dot < 0 && !root.Find(key)) dot = key.indexOf(Separator);
  JsonObject& object = MakeObject(root.Edit(dot < 0 ? key : key.first(dot)));
  return dot < 0 ? object : EditObjectAt(object, key.sliced(dot + 1));
}

void WriteAt(JsonObject& root, QStringView key, const Json& value) {
  if (key.count(Separator) >= MaxSegments)
    throw ArgumentException(Format("The key \"{0}…\" has too many parts.", key.first(MaxSegments - 1)));

  const bool isJsonText = value.AsString() && key.endsWith(u".json", Qt::CaseInsensitive);
  const Json parsed = isJsonText ? ParseJson(*value.AsString()) : Json();
  if (isJsonText) key.truncate(key.lastIndexOf(Separator));

  const qsizetype lastDot = key.lastIndexOf(Separator);
  JsonObject& parent = lastDot < 0 ? root : EditObjectAt(root, key.first(lastDot));
  const QStringView name = key.sliced(lastDot + 1);
  if (isJsonText)
    parent.Edit(name) = parsed;
  else if (!value.IsNull())
    Insert(parent.Edit(name), value);
  else if (parent.FindExact(name))
    parent.Remove(name);
}

void RemoveAt(JsonObject& root, QStringView key) {
  const qsizetype dot = EndOfName(root, key);
  const QStringView name = dot < 0 ? key : key.first(dot);
  if (dot >= 0) {
    JsonObject& child = *root.Edit(name).AsObject();
    RemoveAt(child, key.sliced(dot + 1));
    if (!child.IsEmpty()) return;
  }
  root.Remove(name);
}

void ForEachLeaf(const JsonObject& root, Lists lists, const std::function<void(const QString&, const Json&)>& visit) {
  if (!root.IsEmpty()) VisitLeaves({}, root, lists, visit);
}

}  // namespace Ivra::Core
