/*
 * Holds JSON objects as a list of members in their order, with a hash index beside it once they
 * grow. Look-ups by name end in `firstIndexOf`, which is given the way to compare: `indexOf` tries
 * the exact name first and then any letter case. New members go through `append`, which keeps the
 * index in step with the list. The rest compares values and turns them into text.
 */
#include "Ivra.Framework/Core/Json/Json.h"

#include <QLocale>
#include <ostream>

#include "Ivra.Framework/Core/Json/JsonText.h"

namespace Ivra::Framework {
namespace {

/// Up to this many members, going through them is quicker than hashing.
constexpr qsizetype SmallObject = 24;

// Names that are equal in any letter case must get the same hash. Half a surrogate pair cannot be
// folded alone, so surrogates are left out; the names that collide for it are told apart by the
// comparison afterwards.
size_t FoldedHash(QStringView name) {
  size_t hash = 0;
  for (const QChar c : name)
    if (!c.isSurrogate()) hash = hash * 131 + c.toCaseFolded().unicode();
  return hash;
}

// Most names differ in their length or first letters: these two find that out without a call into Qt.
bool AreEqual(QStringView a, QStringView b) {
  // The size comes first, as `mismatch` reads as much of `b` as `a` is long.
  return a.size() == b.size() && std::mismatch(a.begin(), a.end(), b.begin()).first == a.end();
}

bool AreEqualInAnyCase(QStringView a, QStringView b) {
  if (a.size() != b.size()) return false;
  for (qsizetype i = 0; i < a.size(); ++i) {
    const char16_t x = a[i].unicode(), y = b[i].unicode();
    if (x == y) continue;
    // Two ASCII letters that differ only in case differ in just this bit: 0x61 and 0x41 for "a"
    // and "A". Other ASCII pairs cannot match. What passes may still be "[" and "{", so Qt
    // decides.
    if ((x | y) < 0x80 && (x ^ y) != ('a' ^ 'A')) return false;
    return a.compare(b, Qt::CaseInsensitive) == 0;
  }
  return true;
}

// Outlives its callers, so that look-ups can return a reference even where they find nothing.
const Json& Null() {
  static const Json null;
  return null;
}

}  // namespace

template <auto areSame>
qsizetype JsonObject::firstIndexOf(QStringView name) const {
  if (Size() <= SmallObject) {
    for (const JsonMember& member : *this)
      if (areSame(member.Name, name)) return &member - begin();
    return Absent;
  }
  qsizetype first = Absent;
  // The hash does not give positions in ascending order, so the lowest match is sought.
  for (auto [place, last] = _index.equal_range(FoldedHash(name)); place != last; ++place)
    if ((first == Absent || *place < first) && areSame(_members[*place].Name, name)) first = *place;
  return first;
}

// Of two equal names, the later value takes the earlier one's place.
JsonObject::JsonObject(std::initializer_list<JsonMember> members) {
  for (const auto& [name, value] : members) Set(name, value);
}

QStringList JsonObject::Names() const {
  QStringList names;
  for (const JsonMember& member : *this) names.append(member.Name);
  return names;
}

const Json* JsonObject::Find(const JsonKey& name) const {
  const qsizetype index = indexOf(name.Text());
  return index == Absent ? nullptr : &_members[index].Value;
}

const Json* JsonObject::FindExact(const JsonKey& name) const {
  const qsizetype index = exactIndexOf(name.Text());
  return index == Absent ? nullptr : &_members[index].Value;
}

const Json& JsonObject::operator[](const JsonKey& name) const {
  const Json* value = Find(name);
  return value ? *value : Null();
}

// Where "Name" is stored, `Edit` of "name" changes that member and keeps its spelling, while `Set`
// would append a second one.
Json& JsonObject::Edit(const JsonKey& name) {
  if (const qsizetype index = indexOf(name.Text()); index != Absent) return _members[index].Value;
  append(name.Text().toString(), {});
  return _members.last().Value;
}

void JsonObject::Set(QString name, Json value) {
  if (const qsizetype index = exactIndexOf(name); index != Absent)
    _members[index].Value = std::move(value);
  else
    append(std::move(name), std::move(value));
}

bool JsonObject::Remove(const JsonKey& name) {
  const qsizetype index = indexOf(name.Text());
  if (index == Absent) return false;
  _members.removeAt(index);
  // All positions behind the removed member have moved down by one, so the index is built anew. At
  // 24 members or fewer it stays empty.
  _index.clear();
  extendIndex();
  return true;
}

void JsonObject::Merge(JsonObject incoming) {
  for (const auto& [name, value] : incoming) {
    const qsizetype index = exactIndexOf(name);
    if (index == Absent) {
      append(name, value);
      continue;
    }
    // This access detaches the list from its copies, so earlier snapshots keep their values. The
    // reference holds, as nothing is appended to this object before the next turn.
    Json& ours = _members[index].Value;
    if (ours.AsObject() && value.AsObject())
      ours.AsObject()->Merge(*value.AsObject());
    else if (ours.AsArray() && value.AsArray())
      ours.AsArray()->append(*value.AsArray());
    else if (!value.IsNull())
      ours = value;
  }
}

// Equal sizes and one direction suffice, because no exact name occurs twice in an object.
bool JsonObject::operator==(const JsonObject& other) const {
  if (Size() != other.Size()) return false;
  // Copies that still share their memory need no comparison.
  return begin() == other.begin() || std::ranges::all_of(*this, [&](const JsonMember& member) {
           const Json* theirs = other.FindExact(member.Name);
           return theirs && *theirs == member.Value;
         });
}

// With "ID" before "id", a look-up of "id" finds the second.
qsizetype JsonObject::indexOf(QStringView name) const {
  const qsizetype index = exactIndexOf(name);
  return index != Absent ? index : firstIndexOf<AreEqualInAnyCase>(name);
}

qsizetype JsonObject::exactIndexOf(QStringView name) const { return firstIndexOf<AreEqual>(name); }

void JsonObject::append(QString name, Json value) {
  _members.append({std::move(name), std::move(value)});
  extendIndex();
}

void JsonObject::extendIndex() {
  if (Size() <= SmallObject) return;
  // The index is either empty or covers all earlier positions. The 25th member thus brings in all
  // 25, and the next one only itself.
  for (qsizetype index = _index.size(); index < Size(); ++index)
    _index.insert(FoldedHash(_members.at(index).Name), index);
}

const Json& Json::operator[](const JsonKey& name) const { return AsObject() ? (*AsObject())[name] : Null(); }

QString Json::ToText() const {
  if (const QString* text = AsString()) return *text;
  if (const bool* flag = AsBool()) return *flag ? "True" : "False";
  if (const qint64* integer = AsInteger()) return QString::number(*integer);
  if (const double* number = AsDouble()) {
    // 0.5 stays "0.5", and 1e15 becomes "1E+15". Zero falls outside these bounds, but prints as
    // "0" there too.
    const bool isEveryday = std::abs(*number) >= 1e-4 && std::abs(*number) < 1e15;
    return QString::number(*number, isEveryday ? 'f' : 'G', QLocale::FloatingPointShortest);
  }
  return IsNull() ? QString() : PrintJsonText(*this, JsonFormat::Indented);
}

// The kind counts as well: the integer 1 does not equal the number 1.0.
bool Json::operator==(const Json& other) const { return _value == other._value; }

std::ostream& operator<<(std::ostream& out, const Json& json) { return out << PrintJson(json).toStdString(); }

void PrintTo(const JsonObject& object, std::ostream* out) { *out << Json(object); }

}  // namespace Ivra::Framework
