/*
 * Translates records and their values to and from the service's XML. `Entity` writes its
 * collections as key-value pairs; `AttributeValue::ToXml` picks the form for each value by its C++
 * type, and `ObjectFromXml` goes the other way by the type that the element names. Values can hold
 * records, lists and aliased values, so both directions are recursive. What is written is not the
 * mirror of what is read: formatted values and the entity state are taken from answers but never
 * sent back.
 */
#include "Ivra.DynamicsCrmSdk/Records/Entity.h"

#include "Ivra.DynamicsCrmSdk/Utilities/XmlElement.h"

namespace Ivra::DynamicsCrmSdk {
namespace {

constexpr QByteArrayView Pair = "a:KeyValuePairOfstringanyType";
// The name has to match the service's to the letter, suffix included.
constexpr QByteArrayView RelatedPair = "a:KeyValuePairOfRelationshipEntityCollectionX_PsK4FkN";
// `Value` also tells `WriteList` that it is writing the value of a pair.
constexpr QByteArrayView Key = "b:key", Value = "b:value";

// `write` fills one pair, whose element is already open. The pairs go out in the order of the
// collection.
template <class Entries>
void WritePairs(XmlText& xml, QByteArrayView name, QByteArrayView pair, const Entries& entries, auto write) {
  if (entries.IsEmpty()) {
    xml << "<" << name << "/>";
    return;
  }
  xml.Element(name, [&] {
    for (const auto& entry : entries) xml.Element(pair, [&] { write(entry); });
  });
}

// The value of a pair can be of many kinds, so it is written with its type.
void WriteAttributes(XmlText& xml, QByteArrayView name, const AttributeCollection& attributes) {
  WritePairs(xml, name, Pair, attributes, [&](const auto& entry) {
    xml.Text(Key, entry.Key);
    entry.Value.ToXml(xml, Value, /*withType=*/true);
  });
}

void WriteList(XmlText& xml, QByteArrayView name, const ValueList& list) {
  // This compares the text, not the address. Only as the value of a pair does a list name its
  // type; under another name, such as `f:anyType`, it goes without.
  const bool isAttribute = name == Value;
  if (list.Items.empty()) {
    xml << "<" << name;
    if (isAttribute) xml << "  i:type='" << list.TypeName << "'";
    xml << " />";
    return;
  }
  xml << "<" << name;
  if (isAttribute) xml << " i:type='" << list.TypeName << "' ";
  xml << ">";
  // The items need no type, since the name of their element already tells it.
  for (const AttributeValue& item : list.Items) item.ToXml(xml, list.ItemTypeName, /*withType=*/false);
  xml << "</" << name << ">";
}

/// With seven digits of a second's fraction, and the offset of a local time.
QByteArray RoundTrip(const QDateTime& time) {
  // Qt gives three digits of the fraction, and the quoted zeros fill them up to seven: 5.25
  // seconds become "05.2500000".
  QString text = time.toString("yyyy-MM-ddTHH:mm:ss.zzz'0000'");
  if (time.timeSpec() == Qt::UTC) return (text + 'Z').toLatin1();
  // The sign is written apart and the parts are taken from the absolute value, or both hours and
  // minutes would bring their own minus. An offset of -12600 seconds is -210 minutes and gives
  // "-03:30".
  const int minutes = time.offsetFromUtc() / 60;
  text += QString("%1%2:%3")
              .arg(minutes < 0 ? "-" : "+")
              .arg(std::abs(minutes) / 60, 2, 10, QChar('0'))
              .arg(std::abs(minutes) % 60, 2, 10, QChar('0'));
  return text.toLatin1();
}

/// A text with its key, from each "KeyValuePairOf…" below `name`.
template <class Collection>
void ReadPairs(const XmlElement& record, QLatin1String name, QLatin1String pair, Collection& collection, auto read) {
  // Elements with other names are passed over, and a record without the list leaves the collection
  // empty.
  for (const XmlElement& list : record.Children) {
    if (!list.Is(Namespaces::Contracts, name)) continue;
    for (const XmlElement& entry : list.Children) {
      if (!entry.Is(Namespaces::Contracts, pair)) continue;
      const XmlElement* const key = entry.Child(Namespaces::Collections, QLatin1String("key"));
      if (!key) throw Exception("The answer has a value without a key.");
      // `read` gets null where the pair has no value, and has to cope with it. A key that comes
      // twice makes `Add` throw, and the whole record fails with it.
      collection.Add(key->Text(), read(entry.Child(Namespaces::Collections, QLatin1String("value"))));
    }
  }
}

}  // namespace

void Money::ToValueXml(XmlText& xml) const { xml.Raw("a:Value", Value.ToString().toLatin1()); }

Money Money::LoadFromXml(const XmlElement& element) {
  return {DynamicsCrmSdk::LoadFromXml<Decimal>(element.Child(QLatin1String("Value")))};
}

OptionSetValue OptionSetValue::LoadFromXml(const XmlElement& element) {
  return {DynamicsCrmSdk::LoadFromXml<qint32>(element.Child(QLatin1String("Value")))};
}

void EntityReference::ToValueXml(XmlText& xml) const {
  xml.Id("a:Id", Id);
  // A reference without key attributes still writes the element, empty.
  WriteAttributes(xml, "a:KeyAttributes", KeyAttributes ? *KeyAttributes : KeyAttributeCollection());
  xml.Text("a:LogicalName", LogicalName);
  xml.Text("a:Name", Name);
  xml.Text("a:RowVersion", RowVersion);
}

// Key attributes are not read, so a reference from an answer is known by its id and logical name.
EntityReference EntityReference::LoadFromXml(const XmlElement& element) {
  return {.Id = DynamicsCrmSdk::LoadFromXml<QUuid>(element.Child(QLatin1String("Id"))),
          .LogicalName = element.TextOf(QLatin1String("LogicalName")),
          .Name = element.TextOf(QLatin1String("Name")),
          .RowVersion = element.TextOf(QLatin1String("RowVersion"))};
}

void EntityCollection::ToValueXml(XmlText& xml) const {
  if (Entities.empty())
    xml << "<a:Entities />";
  else
    xml.Element("a:Entities", [&] {
      for (const Entity& entity : Entities) xml.Element("a:Entity", [&] { entity.ToValueXml(xml); });
    });
  xml.Text("a:EntityName", EntityName);
  xml.Text("a:MinActiveRowVersion", MinActiveRowVersion);
  xml.Flag("a:MoreRecords", MoreRecords);
  xml.Text("a:PagingCookie", PagingCookie);
  xml.Number("a:TotalRecordCount", TotalRecordCount);
  xml.Flag("a:TotalRecordCountLimitExceeded", TotalRecordCountLimitExceeded);
}

EntityCollection EntityCollection::LoadFromXml(const XmlElement& element) {
  EntityCollection result;
  result.EntityName = element.TextOf(QLatin1String("EntityName"));
  result.MinActiveRowVersion = element.TextOf(QLatin1String("MinActiveRowVersion"));
  result.MoreRecords = DynamicsCrmSdk::LoadFromXml<bool>(element.Child(QLatin1String("MoreRecords")));
  result.PagingCookie = element.TextOf(QLatin1String("PagingCookie"));
  result.TotalRecordCount = DynamicsCrmSdk::LoadFromXml<qint32>(element.Child(QLatin1String("TotalRecordCount")));
  result.TotalRecordCountLimitExceeded =
      DynamicsCrmSdk::LoadFromXml<bool>(element.Child(QLatin1String("TotalRecordCountLimitExceeded")));
  for (const XmlElement& entity : element.Require(QLatin1String("Entities")).Children)
    if (entity.Is(Namespaces::Contracts, QLatin1String("Entity")))
      result.Entities.push_back(Entity::LoadFromXml(entity));
  // Where records came, the count is theirs: 50 records give 50, whatever the answer said. The
  // service's own number stays only for an empty list.
  if (!result.Entities.empty()) result.TotalRecordCount = static_cast<qint32>(result.Entities.size());
  return result;
}

// The inner value lies behind a pointer, because an `AttributeValue` can itself hold an
// `AliasedValue`. The pointer is set even where the answer has no value; it then leads to an empty
// one.
AliasedValue AliasedValue::LoadFromXml(const XmlElement& element) {
  return {
      .AttributeLogicalName = element.TextOf(QLatin1String("AttributeLogicalName")),
      .EntityLogicalName = element.TextOf(QLatin1String("EntityLogicalName")),
      .Value = std::make_shared<AttributeValue>(AttributeValue::ObjectFromXml(element.Child(QLatin1String("Value"))))};
}

// Records and lists are held by shared pointers to const: copies of a value share them instead of
// copying whole records, and nobody can change them through one of the copies.
AttributeValue::AttributeValue(EntityCollection records)
    : variant(std::make_shared<const EntityCollection>(std::move(records))) {}
AttributeValue::AttributeValue(ValueList values) : variant(std::make_shared<const ValueList>(std::move(values))) {}

// The branch is chosen at compile time for each type that the variant can hold. A type that fits
// none, such as a 64-bit integer or a double, writes nothing, not even an empty element.
// `withType` does not reach lists, since `WriteList` decides by the element's name.
void AttributeValue::ToXml(XmlText& xml, QByteArrayView name, bool withType) const {
  const auto type = [&](const char* typeName) { return withType ? QByteArrayView(typeName) : QByteArrayView(); };
  const auto write = [&]<class T>(const T& value) {
    if constexpr (std::same_as<T, QString>)
      xml.Text(name, value, type("c:string"));
    else if constexpr (std::same_as<T, bool>)
      xml.Raw(name, value ? "true" : "false", type("c:boolean"));
    else if constexpr (std::same_as<T, qint32>)
      xml.Raw(name, QByteArray::number(value), type("c:int"));
    else if constexpr (std::same_as<T, Decimal>)
      xml.Raw(name, value.ToString().toLatin1(), type("c:decimal"));
    else if constexpr (std::same_as<T, QDateTime>)
      xml.Raw(name, RoundTrip(value), type("c:dateTime"));
    else if constexpr (std::same_as<T, QUuid>)
      xml.Raw(name, value.toByteArray(QUuid::WithoutBraces), type("e:guid"));
    else if constexpr (std::same_as<T, EnumerationValue>)
      xml.Raw(name, value.Text, type(value.TypeName));
    else if constexpr (std::same_as<T, Base64File>)
      xml.Base64(name, value.File, type("c:string"));
    else if constexpr (std::same_as<T, std::shared_ptr<const ValueList>>)
      WriteList(xml, name, *value);
    else if constexpr (std::same_as<T, std::shared_ptr<const EntityCollection>>)
      xml.Element(name, [&] { value->ToValueXml(xml); }, type(EntityCollection::TypeName));
    else if constexpr (requires { value.ToValueXml(xml); })
      xml.Element(name, [&] { value.ToValueXml(xml); }, type(T::TypeName));
  };
  std::visit(write, static_cast<const variant&>(*this));
}

AttributeValue AttributeValue::ObjectFromXml(const XmlElement* element) {
  // This comes before the check of the type, so a value without text needs none. An empty text
  // therefore arrives as no value, not as an empty string.
  if (!element || element->Text().isEmpty()) return {};
  const QString& type = element->Type;
  // The types are compared without a namespace prefix: "string", not "c:string".
  if (type.isEmpty()) throw Exception("The answer has a value without a type.");
  if (type == "string") return element->Text();
  if (type == "int") return LoadFromXml<qint32>(element);
  if (type == "long") return LoadFromXml<qint64>(element);
  if (type == "guid") return LoadFromXml<QUuid>(element);
  if (type == "double") return LoadFromXml<double>(element);
  if (type == "decimal") return LoadFromXml<Decimal>(element);
  if (type == "boolean") return LoadFromXml<bool>(element);
  if (type == "dateTime") return LoadFromXml<QDateTime>(element);
  if (type == "Money") return Money::LoadFromXml(*element);
  if (type == "OptionSetValue") return OptionSetValue::LoadFromXml(*element);
  if (type == "EntityReference") return EntityReference::LoadFromXml(*element);
  if (type == "EntityCollection") return EntityCollection::LoadFromXml(*element);
  if (type == "AliasedValue") return AliasedValue::LoadFromXml(*element);
  if (type == "base64Binary") {
    // Base64 may be broken into lines, and the strict decoding below would fail at the first
    // blank. `simplified` turns each run of white space into one blank and `remove` takes those
    // out, so "QUJD", a line break and "REVG" become "QUJDREVG", which are the bytes of "ABCDEF".
    const QString text = element->Text().simplified().remove(' ');
    const auto bytes = QByteArray::fromBase64Encoding(text.toLatin1(), QByteArray::AbortOnBase64DecodingErrors);
    if (!bytes) throw Exception("The answer has bytes that are no Base64.");
    return *bytes;
  }
  // An unknown type gives an empty value instead of a failure, so that one such attribute does not
  // cost the whole record.
  return {};
}

void Relationship::ToValueXml(XmlText& xml) const {
  if (PrimaryEntityRole)
    xml.Raw("a:PrimaryEntityRole", TextOf(*PrimaryEntityRole));
  else
    xml.Nil("a:PrimaryEntityRole");
  xml.Text("a:SchemaName", SchemaName);
}

void Entity::ToValueXml(XmlText& xml) const {
  WriteAttributes(xml, "a:Attributes", Attributes);
  // Both are written without content whatever the record holds, so a state or formatted values
  // that came with an answer do not go back.
  xml << "<a:EntityState i:nil='true' /><a:FormattedValues />";
  xml.Id("a:Id", Id);
  WriteAttributes(xml, "a:KeyAttributes", KeyAttributes);
  xml.Text("a:LogicalName", LogicalName);
  WritePairs(xml, "a:RelatedEntities", RelatedPair, RelatedEntities, [&](const auto& entry) {
    xml.Element(Key, [&] { entry.Key.ToValueXml(xml); });
    // The records are reached through a pointer that is not checked, so it must not be null. Each
    // of them is written by this same method, with its own related records.
    xml.Element(Value, [&] { entry.Value->ToValueXml(xml); });
  });
  xml.Text("a:RowVersion", RowVersion);
}

Entity Entity::LoadFromXml(const XmlElement& element) {
  Entity result;
  result.LogicalName = element.TextOf(QLatin1String("LogicalName"));
  result.Id = DynamicsCrmSdk::LoadFromXml<QUuid>(element.Child(QLatin1String("Id")));
  result.RowVersion = element.TextOf(QLatin1String("RowVersion"));
  // `Add` refuses a key that is there already, which is why the collections have to start empty.
  ReadPairs(element, QLatin1String("Attributes"), QLatin1String("KeyValuePairOfstringanyType"), result.Attributes,
            AttributeValue::ObjectFromXml);
  ReadPairs(element, QLatin1String("FormattedValues"), QLatin1String("KeyValuePairOfstringstring"),
            result.FormattedValues, [](const XmlElement* value) { return value ? value->Text() : QString(); });
  // The element is asked for even though it may be empty; then the record keeps its default state.
  const QString state = element.Require(QLatin1String("EntityState")).Text();
  if (!state.isEmpty()) result.EntityState = LoadEnumFromXml<DynamicsCrmSdk::EntityState>(state);
  return result;
}

void Entity::SetAttributeValue(const QString& name, AttributeValue value) {
  // An empty name is passed over in silence, so a caller need not check it. A name that is there
  // already gets the new value in its old place.
  if (!name.isEmpty()) Attributes.Set(name, std::move(value));
}

}  // namespace Ivra::DynamicsCrmSdk
