/*
 * Reads an answer into a tree of elements that own their children, and turns their text into
 * values. Parse builds the tree in one pass; Child, Require and FindAll then search it by name and
 * namespace, and the LoadFromXml functions convert what was found. Pointers that the searches give
 * point into the tree, so it must outlive them and stay unchanged.
 */
#include "Ivra.DynamicsCrmSdk/Utilities/XmlElement.h"

#include <QXmlStreamReader>

namespace Ivra::DynamicsCrmSdk {
namespace {

constexpr qsizetype DeepestNesting = 100;

}  // namespace

XmlElement XmlElement::Parse(const QByteArray& document) {
  QXmlStreamReader reader(document);
  XmlElement above;  // The document.
  std::vector<XmlElement*> open{&above};
  while (!reader.atEnd()) {
    switch (reader.readNext()) {
      case QXmlStreamReader::StartElement: {
        // The document itself is the first entry, so 100 nested elements pass and the next one
        // fails. This also bounds the recursion in Text and FindAll.
        if (std::ssize(open) > DeepestNesting) throw Exception("The answer is nested too deeply.");
        XmlElement& element = open.back()->Children.emplace_back();
        element.Namespace = reader.namespaceUri().toString();
        element.Name = reader.name().toString();
        // Takes what follows the prefix: "a:Money" gives "Money". Without a colon indexOf is -1,
        // and the whole text stays.
        if (const auto type = reader.attributes().value(Namespaces::SchemaInstance, QLatin1String("type"));
            !type.isNull())
          element.Type = type.sliced(type.indexOf(':') + 1).trimmed().toString();
        open.push_back(&element);  // Stays in place: its parent gets no other child before this one ends.
        break;
      }
      case QXmlStreamReader::EndElement:
        open.pop_back();
        break;
      case QXmlStreamReader::Characters:
        // Appended, because the reader may give one text in several pieces, and child elements can
        // stand between them.
        open.back()->_text += reader.text();
        break;
      case QXmlStreamReader::DTD:
        throw Exception("The answer declares a document type.");
      default:
        break;
    }
  }
  // The loop also ends at an error, so this must come before the tree is used. A document without
  // error has exactly one outermost element, hence front().
  if (reader.hasError()) throw Exception("The answer is no XML: " + reader.errorString());
  return std::move(above.Children.front());
}

const XmlElement* XmlElement::Child(QLatin1String space, QLatin1String name) const {
  const auto found = std::ranges::find_if(Children, [&](const XmlElement& child) { return child.Is(space, name); });
  return found == Children.end() ? nullptr : &*found;
}

const XmlElement& XmlElement::Require(QLatin1String name) const {
  if (const XmlElement* child = Child(name)) return *child;
  throw Exception(QString("The answer has no \"%1\".").arg(name));
}

void XmlElement::FindAll(QLatin1String space, QLatin1String name, std::vector<const XmlElement*>& found) const {
  for (const XmlElement& child : Children) {
    if (child.Is(space, name)) found.push_back(&child);
    // Searches inside a match too, so nested elements of the same name are all found, the outer
    // one first.
    child.FindAll(space, name, found);
  }
}

QString XmlElement::Text() const {
  // Its own text comes first, then that of the children: "a<b>x</b>c" gives "acx".
  QString text = _text;
  for (const XmlElement& child : Children) text += child.Text();
  return text;
}

QString XmlElement::TextOf(QLatin1String name) const {
  const XmlElement* const child = Child(name);
  if (!child) return {};
  const QString text = child->Text();
  // Keeps an empty element apart from an absent one, for which the text is null.
  return text.isNull() ? QString("") : text;
}

template <>
qint32 LoadFromXml(const XmlElement* element) {
  return element ? element->Text().trimmed().toInt() : 0;
}

template <>
qint64 LoadFromXml(const XmlElement* element) {
  return element ? element->Text().trimmed().toLongLong() : 0;
}

template <>
double LoadFromXml(const XmlElement* element) {
  if (!element) return 0;
  const QString text = element->Text().trimmed();
  bool isNumber = false;
  const double number = text.toDouble(&isNumber);
  return isNumber ? number : Decimal::Parse(text).value_or(Decimal()).ToDouble();
}

template <>
bool LoadFromXml(const XmlElement* element) {
  return element && element->Text().trimmed().compare(QLatin1String("true"), Qt::CaseInsensitive) == 0;
}

template <>
Decimal LoadFromXml(const XmlElement* element) {
  return element ? Decimal::Parse(element->Text()).value_or(Decimal()) : Decimal();
}

template <>
QDateTime LoadFromXml(const XmlElement* element) {
  const QDateTime time = element ? QDateTime::fromString(element->Text().trimmed(), Qt::ISODateWithMs) : QDateTime();
  // A text without a zone is already read as local time and keeps its hour.
  return time.isValid() ? time.toLocalTime() : QDateTime();
}

template <>
QUuid LoadFromXml(const XmlElement* element) {
  if (!element) return {};
  QString text = element->Text().trimmed();
  // Brings "(…)" and 32 bare digits into the form with hyphens. They are put in from the back, so
  // that the places further ahead do not move: 8-4-4-4-12.
  if (text.startsWith('(') && text.endsWith(')')) text = text.sliced(1).chopped(1);
  if (text.size() == 32)
    for (const int place : {20, 16, 12, 8}) text.insert(place, '-');
  return QUuid::fromString(text);
}

}  // namespace Ivra::DynamicsCrmSdk
