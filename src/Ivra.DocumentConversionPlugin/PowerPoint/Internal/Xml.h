#pragma once
#include <QHash>
#include <QSet>
#include <QString>
#include <vector>

namespace Ivra::DocumentConversionPlugin {

/// An element of a presentation's XML. Names are without their prefixes. What is not there is an element without a
/// name, so that look-ups chain: `shape["spPr"]["xfrm"].Number("rot")`.
struct XmlElement {
  QString Name;
  /// Its place among all elements of its file.
  int Ordinal = -1;
  /// The name of one that has a prefix begins with the colon: ":id" for "r:id".
  QHash<QString, QString> Attributes;
  QString Text;
  std::vector<XmlElement> Children;

  explicit operator bool() const { return !Name.isEmpty(); }
  /// The first child of that name.
  const XmlElement& operator[](const char* name) const;
  QString Attribute(const char* name) const { return Attributes.value(name); }
  /// 0 for what is no whole number.
  double Number(const char* name) const { return static_cast<double>(Attribute(name).toLongLong()); }
  bool Flag(const char* name) const { return Attribute(name) == u"1" || Attribute(name) == u"true"; }
};

/// The root. Fails for what is malformed, nested too deeply, or declares entities.
XmlElement ParseXml(const QByteArray& bytes);

/// The same file, in which the elements with those ordinals have lost their text.
QByteArray WithoutTexts(const QByteArray& bytes, const QSet<int>& ordinals);

}  // namespace Ivra::DocumentConversionPlugin
