#include "Ivra.Core/Metadata/MetadataContainer.h"

#include "Ivra.Core/Metadata/Internal/CsvRows.h"
#include "Ivra.Core/Metadata/Internal/DottedKeys.h"
#include "Ivra.Core/Metadata/Internal/ItemValuePathMatcher.h"
#include "Ivra.Core/Metadata/Internal/ValueStore.h"
#include "Ivra.Core/Metadata/MetadataInfo.h"
#include "Ivra.Framework/Core/Json/JsonText.h"
#include "Ivra.Framework/Core/Text/Interpolate.h"
#include "Ivra.Framework/Storage/FindByName.h"

namespace Ivra::Core {
namespace {

constexpr QStringView PropagationPrefix = u"*.";
constexpr QStringView FromRootPrefix = u"$.";
constexpr QStringView BackToTop = u".$.";
constexpr QStringView JsonSuffix = u".json";
constexpr QChar RootPrefix = u'$';
constexpr QChar PathPrefix = u'/';
constexpr QChar PathSuffix = u':';

/// Where a read key leads, once its "$" segments are followed.
struct Address {
  ValueStore& Store;
  QStringView Key;  // Empty for the store's own values as a whole.
};

Address Locate(ValueStore& own, QStringView key) {
  if (!key.contains(RootPrefix)) return {own, key};
  if (key == u"$" || key == FromRootPrefix || key.endsWith(u".$")) return {own, {}};
  if (const qsizetype last = key.lastIndexOf(BackToTop); last >= 0) return {own, key.sliced(last + BackToTop.size())};
  if (key.startsWith(FromRootPrefix)) return {own.Document(), key.sliced(FromRootPrefix.size())};
  return {own, key};
}

JsonObject Interpolated(const JsonObject& object, const MetadataContainer::Resolver& resolver) {
  JsonObject result = object;
  for (const auto& [name, value] : object) {
    if (const QString* text = value.AsString()) result.Set(name, Framework::Interpolate(*text, resolver));
    if (const JsonObject* inner = value.AsObject()) result.Set(name, Interpolated(*inner, resolver));
  }
  return result;
}

void fillUp(JsonObject& ours, const JsonObject& defaults) {
  for (const auto& [name, value] : defaults) {
    Json& own = ours.Edit(name);
    if (own.IsNull())
      own = value;
    else if (own.AsObject() && value.AsObject())
      fillUp(*own.AsObject(), *value.AsObject());
  }
}

}  // namespace

MetadataContainer::MetadataContainer() : _values(std::make_shared<ValueStore>()) {}

MetadataContainer::MetadataContainer(JsonObject values) {
  JsonObject plain;
  for (const auto& [name, value] : values)
    if (!name.contains('.')) plain.Set(name, value);
  _values = std::make_shared<ValueStore>(Values{.Own = std::move(plain)});
  for (const auto& [name, value] : values)
    if (name.contains('.')) write(name, value.ToText());
}

MetadataContainer::~MetadataContainer() = default;

bool MetadataContainer::walk(QStringView key, Visitor& visitor) const {
  if (key.isEmpty()) return false;
  const auto [store, rest] = Locate(*_values, key);
  if (rest.isEmpty()) return !IsEmpty() && visitor.Take(store.Own());
  const Json* own = FindAt(store.Own(), rest);
  return (own && visitor.Take(*own)) || walkInherited(rest, visitor);
}

bool MetadataContainer::walkInherited(QStringView key, Visitor& visitor) const {
  const Json* value = FindAt(_values->Propagated(), key);
  return value && visitor.Take(*value);
}

bool MetadataContainer::walkPathAssigned(QStringView key, const QString& itemId, Visitor& visitor) const {
  if (_pathAssigned.empty()) return false;
  const QString composed = itemId.normalized(QString::NormalizationForm_C);  // Once, and not for each pattern.
  return std::ranges::any_of(_pathAssigned, [&](const ItemValuePathMatcher& matcher) {
    const std::optional<Json> value = matcher.ValueFor(composed, key);
    return value && visitor.Take(*value);
  });
}

bool MetadataContainer::holds(QStringView key, const Json& value) const {
  if (key.startsWith(PropagationPrefix) || key.startsWith(PathPrefix)) return false;
  const auto [store, rest] = Locate(*_values, key);
  const Json* own = FindAt(store.Own(), rest);
  if (!own) return value.IsNull();
  return *own == value || (!value.AsObject() && directValue(*own) == value);
}

const Json& MetadataContainer::directValue(const Json& value) {
  const Json* direct = value.AsObject() ? value.AsObject()->Find(DirectValueName) : nullptr;
  return direct ? *direct : value;
}

double MetadataContainer::GetRelativeValue(const JsonKey& key, double reference, double fallback) const {
  if (QString text = GetValue<QString>(key); text.endsWith('%')) {
    while (text.endsWith('%') || text.endsWith(' ')) text.chop(1);
    text.replace(',', '.');  // "3,5%" has no other meaning.
    if (const std::optional<double> percent = TryFromJson<double>(text)) return *percent / 100 * reference;
  }
  return GetValue(key, fallback);
}

bool MetadataContainer::HasValue(const JsonKey& key) const {
  const auto [store, rest] = Locate(*_values, key.Text());
  return !rest.isEmpty() && FindAt(store.Own(), rest);
}

bool MetadataContainer::IsEmpty() const { return _values->Own().IsEmpty(); }

JsonObject MetadataContainer::GetInternalStore() const { return _values->Own(); }

QStringList MetadataContainer::Keys() const {
  const QString directSuffix = '.' + DirectValueName.toString();
  QStringList keys;
  ForEachLeaf(_values->Own(), Lists::ByElement, [&](const QString& key, const Json&) {
    keys.append(key.endsWith(directSuffix) ? key.chopped(directSuffix.size()) : key);
  });
  return keys;
}

QStringList MetadataContainer::GetKeys(const JsonKey& parent) const {
  const auto [store, rest] = Locate(*_values, parent.Text());
  const JsonObject* object = FindObjectAt(store.Own(), rest);
  return object ? object->Names() : QStringList();
}

/// A list has one text: JSON under "list.json", from which `write` makes it again. What patterns assign to other items
/// comes first: "/films/*:video.loop".
std::vector<std::pair<QString, QString>> MetadataContainer::GetDirectValues() const {
  std::vector<std::pair<QString, QString>> values;
  const auto collect = [&](const JsonObject& object, const QString& prefix) {
    ForEachLeaf(object, Lists::Whole, [&](const QString& key, const Json& leaf) {
      if (const JsonArray* list = leaf.AsArray(); list && !list->isEmpty())
        values.emplace_back(prefix + key + JsonSuffix.toString(), PrintJsonText(leaf));
      else if (!list && !leaf.AsObject() && !leaf.IsNull())
        values.emplace_back(prefix + key, leaf.ToText());
    });
  };
  for (const ItemValuePathMatcher& rule : _pathAssigned) collect(rule.Value, PathPrefix + rule.Pattern + PathSuffix);
  collect(_values->Propagated(), PropagationPrefix.toString());
  collect(_values->Own(), {});
  return values;
}

std::shared_ptr<MetadataContainer> MetadataContainer::GetData(const JsonKey& key) const {
  const auto [store, rest] = Locate(*_values, key.Text());
  if (key.Text().isEmpty() || !FindObjectAt(store.Own(), rest)) return nullptr;
  auto view = std::make_shared<MetadataContainer>();
  view->_values = store.CreateView(rest.toString());
  return view;
}

std::shared_ptr<MetadataContainer> MetadataContainer::Copy() const {
  auto copy = std::make_shared<MetadataContainer>();
  copy->Merge(*this, /*override=*/true);
  return copy;
}

std::shared_ptr<MetadataContainer> MetadataContainer::GetTransformed(const Resolver& resolver) const {
  if (IsEmpty()) return nullptr;
  auto copy = std::make_shared<MetadataContainer>(_values->Own());
  copy->_values = std::make_shared<ValueStore>(Values{.Own = Interpolated(copy->_values->Own(), resolver)});
  return copy;
}

void MetadataContainer::setValue(const QString& key, const Json& value) {
  write(key, value);
  notify(key.endsWith(JsonSuffix) ? key.chopped(JsonSuffix.size()) : key);
}

void MetadataContainer::SetValue(const JsonKey& key, const Json& value, const Json& details) {
  write(key.Text(), value);
  if (!details.IsNull()) write(key.Text(), details);
  notify(key.Text().toString());
}

void MetadataContainer::Remove(const JsonKey& key) {
  if (!FindAt(_values->Own(), key.Text())) return;
  _values->Edit([&](Values& values) { RemoveAt(values.Own, key.Text()); });
  notify(key.Text().toString());
}

void MetadataContainer::AddInitialValues(const Entries& entries) {
  for (const auto& [key, value] : entries) write(key, value);
}

void MetadataContainer::write(QStringView key, const Json& value) {
  if (key.isEmpty()) return;
  if (key.startsWith(RootPrefix)) {
    const bool isText = value.AsString() && key.compare(u"$.json", Qt::CaseInsensitive) == 0;
    const Json all = isText ? TryParseJson(*value.AsString()).value_or(Json()) : value;
    if (all.AsObject()) replaceOwnValues(*all.AsObject());
  } else if (const qsizetype last = key.lastIndexOf(BackToTop); last >= 0) {
    _values->Edit([&](Values& values) { WriteAt(values.Own, key.sliced(last + BackToTop.size()), value); });
  } else if (key.startsWith(PathPrefix) && key.contains(PathSuffix)) {
    const qsizetype end = key.indexOf(PathSuffix);
    const QString pattern = key.sliced(1, end - 1).toString();
    auto matcher = std::ranges::find(_pathAssigned, pattern, &ItemValuePathMatcher::Pattern);
    if (matcher == _pathAssigned.end()) matcher = _pathAssigned.emplace(matcher, pattern, JsonObject());
    WriteAt(matcher->Value, key.sliced(end + 1), value);
  } else if (key.startsWith(PropagationPrefix)) {
    _values->Edit([&](Values& values) { WriteAt(values.Propagated, key.sliced(PropagationPrefix.size()), value); });
  } else {
    _values->Edit([&](Values& values) { WriteAt(values.Own, key, value); });
  }
}

void MetadataContainer::SetJsonObject(JsonObject content) {
  std::vector<ItemValuePathMatcher> matchers = _pathAssigned;
  for (const auto& [name, value] : JsonObject(content)) {
    if (!name.startsWith(PathPrefix)) continue;
    content.Remove(name);
    QString pattern = name;
    while (pattern.startsWith(PathPrefix)) pattern.remove(0, 1);
    if (value.AsObject() && std::ranges::count(matchers, pattern, &ItemValuePathMatcher::Pattern) == 0)
      matchers.emplace_back(pattern, *value.AsObject());
  }
  _pathAssigned = std::move(matchers);
  _values = std::make_shared<ValueStore>(Values::Split(std::move(content), _values->Propagated()));
}

void MetadataContainer::SetJsonObject(const QString& text) {
  if (text.isEmpty()) return Reset();
  if (const std::optional<Json> json = TryParseJson(text); json && json->AsObject()) SetJsonObject(*json->AsObject());
}

void MetadataContainer::SetCsvData(const QStringList& lines, const QString& separator) {
  const JsonObject rows = ReadCsvRows(lines, separator);
  replaceOwnValues(rows.IsEmpty() ? JsonObject() : JsonObject{{"data", rows}});
}

void MetadataContainer::Merge(const MetadataContainer& other, bool override) {
  const auto merge = [override](JsonObject& ours, JsonObject incoming) {
    if (!override) std::swap(ours, incoming);
    ours.Merge(std::move(incoming));
  };
  _values->Edit([&](Values& values) {
    merge(values.Own, other._values->Own());
    merge(values.Propagated, other._values->Propagated());
  });
}

void MetadataContainer::AddMissing(const MetadataContainer& defaults) {
  _values->Edit([&](Values& values) {
    fillUp(values.Own, defaults._values->Own());
    fillUp(values.Propagated, defaults._values->Propagated());
  });
}

void MetadataContainer::Reset(const MetadataContainer* source) {
  _values =
      std::make_shared<ValueStore>(source ? Values{source->_values->Own(), source->_values->Propagated()} : Values());
  _pathAssigned = source ? source->_pathAssigned : std::vector<ItemValuePathMatcher>();
}

std::shared_ptr<Resource> MetadataContainer::GetFileResource(const QString& name) const {
  for (const FileResource& file : _fileResources)
    if (isSameName(file.MetadataName, name) || isSameName(file.StoreName, name)) return file.Resource;
  return inheritedFileResource(name);
}

std::shared_ptr<Resource> MetadataContainer::GetFileResource(const MetadataInfo& kind) const {
  for (const FileResource& file : _fileResources)
    if (isSameName(file.MetadataName, kind.Name)) return file.Resource;
  return inheritedFileResource(kind.Name);
}

bool MetadataContainer::isSameName(const QString& a, const QString& b) {
  return !a.isEmpty() && Framework::IsSameName(a, b);
}

// A new store, so that the views on the old values keep them.
void MetadataContainer::replaceOwnValues(JsonObject values) {
  _values = std::make_shared<ValueStore>(Values{std::move(values), _values->Propagated()});
}

void MetadataContainer::notify(const QString& key) {
  Modified = true;
  ValueChanged.Raise(key);
}

}  // namespace Ivra::Core
