#include "Ivra.UI.Editor.Model/Settings/SettingsText.h"

#include "Ivra.Core/Metadata/EncodingHelper.h"
#include "Ivra.Framework/Core/Collections/Sequences.h"
#include "Ivra.Framework/Core/Json/JsonText.h"
#include "Ivra.Framework/Core/Text/StringExtensions.h"
#include "Ivra.Framework/Services/Res.h"
#include "Ivra.Framework/Storage/StorageItemExtensions.h"
#include "Ivra.Framework/Storage/TextCoding.h"

namespace Ivra::UI::Editor {
namespace {

using Framework::KeyValuePair, Framework::ParseKeyValueLines;
using KeyValuePairs = std::vector<KeyValuePair>;

/// Of a key whose value is JSON.
constexpr QStringView JsonSuffix = u".json";

bool IsSame(const QString& a, const QString& b) { return a.compare(b, Qt::CaseInsensitive) == 0; }

QString KeyOf(const QByteArray& line) {
  const auto pairs = ParseKeyValueLines(Framework::DecodeText(line));
  return pairs.empty() ? QString() : pairs.front().first;
}

/// Each with its end.
QByteArrayList LinesOf(const QByteArray& text) {
  QByteArrayList lines;
  for (qsizetype start = 0; start < text.size();) {
    qsizetype end = start;
    while (end < text.size() && text[end] != '\n' && text[end] != '\r') ++end;
    if (text.sliced(end).startsWith("\r\n")) ++end;
    end = std::min(end + 1, text.size());
    lines.append(text.sliced(start, end - start));
    start = end;
  }
  return lines;
}

QByteArray EndOf(const QByteArray& line) {
  qsizetype length = line.size();
  while (length > 0 && (line[length - 1] == '\n' || line[length - 1] == '\r')) --length;
  return line.sliced(length);
}

/// Old tools wrote in other character sets. A single line could be taken for another one than the whole file.
QByteArray AsUtf8(const QByteArray& text) {
  return text.isValidUtf8() ? text : Core::EncodingHelper::Decode(text).toUtf8();
}

/// A text that no line can hold stands there as JSON.
KeyValuePair AsLine(const QString& key, const QString& text) {
  if (text == text.trimmed() && Framework::SplitLines(text).size() == 1) return {key, text};
  return {key + JsonSuffix.toString(), PrintJsonText(text)};
}

/// What lines would say in place of that JSON.
KeyValuePairs LinesFor(const JsonObject& content) {
  KeyValuePairs lines;
  JsonObject own;
  for (const auto& [name, value] : content) {
    if (!name.startsWith('/'))
      own.Set(name, value);
    else if (const JsonObject* assigned = value.AsObject())
      for (const auto& [key, text] : LinesFor(*assigned)) lines.emplace_back(name + ':' + key, text);
    else
      lines.push_back(AsLine(name, value.ToText()));
  }
  for (const auto& [key, text] : MetadataContainer(own).GetDirectValues()) lines.push_back(AsLine(key, text));
  return lines;
}

/// Whether JSON was typed behind the value: `Films{"video": {"loop": true}}`.
bool EndsInJson(const QString& value) {
  const qsizetype start = value.indexOf('{');
  return start > 0 && TryParseJson(QStringView(value).sliced(start));
}

/// An empty value is one that was deleted.
bool IsSetting(const QString& line) {
  const qsizetype sign = line.indexOf('=');
  if (sign <= 0) return false;
  const QString key = line.first(sign).trimmed(), value = line.sliced(sign + 1).trimmed();
  if (key.endsWith(JsonSuffix) && !value.isEmpty()) return TryParseJson(value).has_value();
  return !key.startsWith('{') && !EndsInJson(value);
}

KeyValuePairs ReadTyped(const QString& text, const QString& before) {
  if (text.trimmed().startsWith('{')) return LinesFor(Framework::ParseJsonObject(text));
  const QStringList shown = Framework::SplitLines(before);
  for (const QString& line : Framework::SplitLines(text))
    if (!line.trimmed().isEmpty() && !IsSetting(line) && !shown.contains(line))
      throw ArgumentException(Res::Format("Editor.NoSetting", line.trimmed()));
  return ParseKeyValueLines(text);
}

void RemoveFrom(JsonObject& object, QString key) {
  if (key.endsWith(JsonSuffix)) key.chop(JsonSuffix.size());
  MetadataContainer values;
  values.AddInitialValue(u"$", Json(object));
  const Json value = values.GetValue<Json>(key);
  values.Remove(value.AsObject() ? key + ".value" : key);
  object = values.GetInternalStore();
}

/// From what the member `name` hands down to other items.
void RemoveFromMember(JsonObject& content, const QString& name, const QString& key) {
  const JsonObject* found = content[name].AsObject();
  if (!found) return;
  JsonObject handedDown = *found;
  RemoveFrom(handedDown, key);
  if (handedDown.IsEmpty())
    content.Remove(name);
  else
    content.Set(name, handedDown);
}

}  // namespace

bool HoldsAddress(const QString& key) { return IsSame(key, "url") || IsSame(key, "uri"); }

void CheckSettings(const SettingChanges& changes) {
  for (const auto& [key, value] : changes) {
    const QString text = value.value_or(QString());
    const auto pairs = ParseKeyValueLines(key + " = " + text);
    if (pairs.size() != 1 || pairs.front() != std::pair(key.trimmed(), text.trimmed()))
      throw ArgumentException(Res::Format("Editor.NotOneLine", key));
  }
}

QByteArray WithSettings(const QByteArray& text, const SettingChanges& changes, bool isLink) {
  QByteArrayList lines = LinesOf(AsUtf8(text));
  const QByteArray lineEnd = lines.isEmpty() || EndOf(lines.first()).isEmpty() ? "\r\n" : EndOf(lines.first());
  for (const auto& [key, value] : changes) {
    if (isLink && !value && HoldsAddress(key)) continue;
    const QByteArray written = value ? (key + " = " + *value).toUtf8() : QByteArray();
    bool isWritten = !value;
    for (qsizetype i = lines.size() - 1; i >= 0; --i) {
      if (!IsSame(KeyOf(lines[i]), key)) continue;
      if (isWritten)
        lines.removeAt(i);
      else
        lines[i] = written + EndOf(lines[i]);
      isWritten = true;
    }
    if (isWritten) continue;
    if (!lines.isEmpty() && EndOf(lines.last()).isEmpty()) lines.last() += lineEnd;
    lines.append(written);
  }
  return lines.join();
}

bool IsBlank(const QByteArray& text) { return Framework::DecodeText(text).trimmed().isEmpty(); }

JsonObject WithoutRemoved(const JsonObject& content, const SettingChanges& changes) {
  JsonObject rest = content;
  for (const auto& [key, value] : changes) {
    if (value) continue;
    if (key.startsWith(u"*."))
      RemoveFromMember(rest, "*", key.sliced(2));
    else if (key.startsWith('/'))
      RemoveFromMember(rest, key.section(':', 0, 0), key.section(':', 1));
    else
      RemoveFrom(rest, key);
  }
  return rest;
}

QString SettingsAsText(const MetadataContainer& settings) {
  QStringList lines;
  for (const auto& [key, value] : settings.GetDirectValues()) {
    const auto [name, text] = AsLine(key, value);
    lines.append(name + " = " + text);
  }
  return lines.join("\r\n");
}

SettingChanges DifferenceOf(const QString& before, const QString& after) {
  const KeyValuePairs old = ParseKeyValueLines(before), current = ReadTyped(after, before);
  const auto isNamed = [](const QString& key) {
    return [&key](const std::pair<QString, QString>& pair) { return IsSame(pair.first, key); };
  };
  SettingChanges changes;
  for (const auto& pair : current)
    if (!Contains(old, pair)) changes.push_back({pair.first, pair.second});
  for (const auto& [key, value] : old)
    if (std::ranges::none_of(current, isNamed(key))) changes.push_back({key, std::nullopt});
  return changes;
}

}  // namespace Ivra::UI::Editor
