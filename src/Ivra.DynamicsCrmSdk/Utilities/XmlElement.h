#pragma once
#include <QDateTime>
#include <QUuid>
#include <vector>

#include "Ivra.DynamicsCrmSdk/Utilities/Decimal.h"
#include "Ivra.Framework/Core/Exceptions.h"
#include "Ivra.Framework/Core/Json/EnumNames.h"

namespace Ivra::DynamicsCrmSdk {

/// The namespaces that answers are read by.
namespace Namespaces {
constexpr QLatin1String Contracts{"http://schemas.microsoft.com/xrm/2011/Contracts"};
constexpr QLatin1String Services{"http://schemas.microsoft.com/xrm/2011/Contracts/Services"};
constexpr QLatin1String Collections{"http://schemas.datacontract.org/2004/07/System.Collections.Generic"};
constexpr QLatin1String SchemaInstance{"http://www.w3.org/2001/XMLSchema-instance"};
}  // namespace Namespaces

/// An element of an answer, with all that it holds.
class XmlElement {
 public:
  /// Gives the document's element. Fails for what is no XML, and for what no service answers: a document type
  /// declaration, or elements in a hundred others.
  static XmlElement Parse(const QByteArray& document);

  /// Null where there is none.
  const XmlElement* Child(QLatin1String space, QLatin1String name) const;
  const XmlElement* Child(QLatin1String name) const { return Child(Namespaces::Contracts, name); }
  /// Fails where there is none.
  const XmlElement& Require(QLatin1String name) const;
  /// All below this one, at any depth, in the order of the document.
  void FindAll(QLatin1String space, QLatin1String name, std::vector<const XmlElement*>& found) const;

  bool Is(QLatin1String space, QLatin1String name) const { return Name == name && Namespace == space; }
  /// All text in it, also within its children.
  QString Text() const;
  /// Null where there is no such child.
  QString TextOf(QLatin1String name) const;

  QString Namespace;
  QString Name;
  /// The type that the element says it is of, without its prefix. Null where it says nothing.
  QString Type;
  std::vector<XmlElement> Children;

 private:
  QString _text;  // Of its own.
};

/// The element's text as a `T`. Where there is no element, or none that can be read, the type's default: 0, false…
/// A time with its zone becomes local time.
template <class T>
T LoadFromXml(const XmlElement* element) = delete;
template <>
qint32 LoadFromXml(const XmlElement* element);
template <>
qint64 LoadFromXml(const XmlElement* element);
template <>
double LoadFromXml(const XmlElement* element);
template <>
bool LoadFromXml(const XmlElement* element);
template <>
Decimal LoadFromXml(const XmlElement* element);
template <>
QDateTime LoadFromXml(const XmlElement* element);
template <>
QUuid LoadFromXml(const XmlElement* element);

/// Fails for a text that names no value.
template <class E>
E LoadEnumFromXml(const QString& text) {
  std::optional<E> found;
  Framework::ForEachEnumName<E>([&](E value, QLatin1String name) {
    if (name == text || QString::number(static_cast<int>(value)) == text) found = value;
  });
  if (!found) throw Exception("The answer has an unknown state.");
  return *found;
}

}  // namespace Ivra::DynamicsCrmSdk
