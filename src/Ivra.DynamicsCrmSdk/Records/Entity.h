#pragma once
#include <QDateTime>
#include <QUuid>
#include <variant>

#include "Ivra.DynamicsCrmSdk/Records/DataCollection.h"
#include "Ivra.DynamicsCrmSdk/Records/Enumerations.h"
#include "Ivra.DynamicsCrmSdk/Utilities/Decimal.h"
#include "Ivra.DynamicsCrmSdk/Utilities/XmlText.h"

// The CRM's records as values. Each type writes its own content, and reads itself from an answer. A null text is none.
namespace Ivra::DynamicsCrmSdk {

class XmlElement;
struct AttributeValue;
struct Entity;
struct EntityCollection;
struct ValueList;

struct Money {
  static constexpr auto TypeName = "a:Money";
  void ToValueXml(XmlText& xml) const;
  static Money LoadFromXml(const XmlElement& element);

  Decimal Value;
};

struct OptionSetValue {
  static constexpr auto TypeName = "a:OptionSetValue";
  void ToValueXml(XmlText& xml) const { xml.Number("a:Value", Value); }
  static OptionSetValue LoadFromXml(const XmlElement& element);

  qint32 Value = 0;
};

/// Another record.
struct EntityReference {
  static constexpr auto TypeName = "a:EntityReference";
  void ToValueXml(XmlText& xml) const;
  static EntityReference LoadFromXml(const XmlElement& element);

  QUuid Id;
  QString LogicalName;
  QString Name = {};
  QString RowVersion = {};
  /// Null for none. They are not read.
  std::shared_ptr<const DataCollection<QString, AttributeValue>> KeyAttributes = {};
};

/// An attribute of a linked record. It is only read.
struct AliasedValue {
  static AliasedValue LoadFromXml(const XmlElement& element);

  QString AttributeLogicalName;
  QString EntityLogicalName;
  std::shared_ptr<const AttributeValue> Value;  // Never null.
};

/// A value of one of the service's enumerations.
struct EnumerationValue {
  template <class E>
    requires requires(E value) { TypeNameOf(value); }
  EnumerationValue(E value) : Text(TextOf(value)), TypeName(TypeNameOf(value)) {}

  QByteArray Text;
  const char* TypeName;
};

/// A file that is sent as a text of Base64. It is read only while that is written.
struct Base64File {
  FilePath File;
};

/// What an attribute holds, or a condition compares with. 64-bit integers, floating-point numbers, bytes and aliased
/// values are only read: in a request they would be left out.
struct AttributeValue
    : std::variant<std::monostate, QString, bool, qint32, Decimal, QDateTime, QUuid, Money, OptionSetValue,
                   EntityReference, std::shared_ptr<const EntityCollection>, EnumerationValue, Base64File,
                   std::shared_ptr<const ValueList>, qint64, double, QByteArray, AliasedValue> {
  using variant::variant;
  AttributeValue(const char* text) : variant(QString::fromUtf8(text)) {}
  AttributeValue(EntityCollection records);
  AttributeValue(ValueList values);

  bool IsNone() const { return std::holds_alternative<std::monostate>(*this); }
  /// Null where it is of another type.
  template <class T>
  const T* As() const {
    return std::get_if<T>(this);
  }

  /// Writes an element, or nothing for what is only read.
  void ToXml(XmlText& xml, QByteArrayView name, bool withType) const;
  /// Nothing for an unknown type. Fails for a value that names no type.
  static AttributeValue ObjectFromXml(const XmlElement* element);
};

/// Several values: "f:ArrayOfint" of "f:int".
struct ValueList {
  QByteArray TypeName;
  QByteArray ItemTypeName;
  std::vector<AttributeValue> Items;
};

using AttributeCollection = DataCollection<QString, AttributeValue>;
using KeyAttributeCollection = AttributeCollection;
using FormattedValueCollection = DataCollection<QString, QString>;

struct Relationship {
  void ToValueXml(XmlText& xml) const;
  bool operator==(const Relationship&) const = default;

  std::optional<EntityRole> PrimaryEntityRole;
  QString SchemaName;
};
inline size_t qHash(const Relationship& key, size_t seed = 0) { return qHash(key.SchemaName, seed); }

using RelatedEntityCollection = DataCollection<Relationship, std::shared_ptr<const EntityCollection>>;

/// A record: a contact, an opportunity, a note…
struct Entity {
  static constexpr auto TypeName = "a:Entity";

  Entity() = default;
  explicit Entity(const QString& logicalName, const QUuid& id = {})
      : Id(id), LogicalName(logicalName.isEmpty() ? QString() : logicalName) {}

  void ToValueXml(XmlText& xml) const;
  static Entity LoadFromXml(const XmlElement& element);

  /// Does nothing without a name.
  void SetAttributeValue(const QString& name, AttributeValue value);
  bool Contains(const QString& name) const { return !name.isEmpty() && Attributes.Contains(name); }
  /// The type's default where there is no such attribute, or one of another type.
  template <class T>
  T GetAttributeValue(const QString& name) const {
    const AttributeValue* const value = Attributes.Find(name);
    const T* const found = value ? value->As<T>() : nullptr;
    return found ? *found : T{};
  }

  AttributeCollection Attributes;
  std::optional<DynamicsCrmSdk::EntityState> EntityState;
  /// What the service shows for its values. Only read.
  FormattedValueCollection FormattedValues;
  QUuid Id;
  KeyAttributeCollection KeyAttributes;
  QString LogicalName;
  RelatedEntityCollection RelatedEntities;
  QString RowVersion;
};

/// Records of one kind, or one page of them.
struct EntityCollection {
  static constexpr auto TypeName = "a:EntityCollection";
  void ToValueXml(XmlText& xml) const;
  static EntityCollection LoadFromXml(const XmlElement& element);

  std::vector<Entity> Entities;
  QString EntityName;
  QString MinActiveRowVersion;
  bool MoreRecords = false;
  QString PagingCookie;
  /// Of an answer that lists records: how many these are.
  qint32 TotalRecordCount = 0;
  bool TotalRecordCountLimitExceeded = false;
};

}  // namespace Ivra::DynamicsCrmSdk
