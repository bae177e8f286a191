#pragma once
#include <QByteArray>
#include <QString>
#include <QUuid>

#include "Ivra.Platform/Storage/FilePath.h"

// Its prefixes are declared by the envelope of each request (OrganizationDataWebServiceProxy.cpp).
namespace Ivra::DynamicsCrmSdk {

/// XML as it is sent: text after text, with nothing between the elements. A long document is written once, in place.
class XmlText {
 public:
  /// As it stands.
  XmlText& operator<<(QByteArrayView xml) {
    _text.append(xml);
    return *this;
  }

  /// An element with what `content` writes. `type` may be empty.
  template <std::invocable Content>
  void Element(QByteArrayView name, Content content, QByteArrayView type = {}) {
    open(name, type);
    content();
    close(name);
  }
  /// The element says that there is no value.
  void Nil(QByteArrayView name);

  /// A null text is nil. Characters that XML has no place for are left out.
  void Text(QByteArrayView name, const QString& text, QByteArrayView type = {});
  void Flag(QByteArrayView name, bool value) { Raw(name, value ? "true" : "false"); }
  void Number(QByteArrayView name, int value) { Raw(name, QByteArray::number(value)); }
  void Id(QByteArrayView name, const QUuid& id) { Raw(name, id.toByteArray(QUuid::WithoutBraces)); }
  /// A value that needs no escaping.
  void Raw(QByteArrayView name, QByteArrayView value, QByteArrayView type = {});
  /// What the file holds, as Base64. It is read in pieces. Fails where it cannot be read.
  void Base64(QByteArrayView name, const FilePath& file, QByteArrayView type = {});

  void Escaped(const QString& text);

  QByteArray Take() { return std::move(_text); }

 private:
  void open(QByteArrayView name, QByteArrayView type);
  void close(QByteArrayView name) { *this << "</" << name << ">"; }

  QByteArray _text;
};

}  // namespace Ivra::DynamicsCrmSdk
