#include "Ivra.DocumentConversionPlugin/PowerPoint/Internal/Xml.h"

#include <QXmlStreamReader>

#include "Ivra.Framework/Storage/StorageExceptions.h"

namespace Ivra::DocumentConversionPlugin {
namespace {

constexpr int deepestNesting = 128;
constexpr int mostElements = 1'000'000;

XmlElement readElement(QXmlStreamReader& reader, int& count, int depth) {
  if (depth > deepestNesting || count >= mostElements) throw InvalidDataException("The XML is too deep or too long.");
  XmlElement element{.Name = reader.name().toString(), .Ordinal = count++};
  for (const QXmlStreamAttribute& attribute : reader.attributes())
    element.Attributes.insert((attribute.prefix().isEmpty() ? "" : ":") + attribute.name().toString(),
                              attribute.value().toString());
  while (reader.readNext() != QXmlStreamReader::EndElement) {
    if (reader.hasError()) throw InvalidDataException(reader.errorString());
    if (reader.isCharacters()) element.Text += reader.text();
    if (reader.isStartElement()) element.Children.push_back(readElement(reader, count, depth + 1));
  }
  return element;
}

}  // namespace

const XmlElement& XmlElement::operator[](const char* name) const {
  static const XmlElement nothing;
  const auto found = std::ranges::find(Children, QLatin1String(name), &XmlElement::Name);
  return found == Children.end() ? nothing : *found;
}

XmlElement ParseXml(const QByteArray& bytes) {
  QXmlStreamReader reader(bytes);
  while (reader.readNext() != QXmlStreamReader::StartElement)
    if (reader.atEnd() || reader.isDTD()) throw InvalidDataException("This is not the XML of a presentation.");
  int count = 0;
  return readElement(reader, count, 0);
}

QByteArray WithoutTexts(const QByteArray& bytes, const QSet<int>& ordinals) {
  QXmlStreamReader reader(bytes);
  reader.setNamespaceProcessing(false);  // Attributes name prefixes, which must therefore stay as they are.
  QByteArray result;
  QXmlStreamWriter writer(&result);
  writer.writeStartDocument();
  for (int latest = -1; !reader.atEnd(); reader.readNext()) {
    if (reader.isStartElement()) {
      ++latest;
      writer.writeStartElement(reader.qualifiedName().toString());
      for (const QXmlStreamAttribute& attribute : reader.attributes())
        writer.writeAttribute(attribute.qualifiedName().toString(), attribute.value().toString());
    }
    if (reader.isCharacters() && !ordinals.contains(latest)) writer.writeCharacters(reader.text().toString());
    if (reader.isEndElement()) writer.writeEndElement();
  }
  writer.writeEndDocument();
  return result;
}

}  // namespace Ivra::DocumentConversionPlugin
