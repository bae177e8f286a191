#include "Ivra.Framework/Imaging/ShapeReader.h"

#include <QTransform>
#include <QXmlStreamReader>

#include "Ivra.Framework/Imaging/PathData.h"

namespace Ivra::Framework {
namespace {

constexpr qsizetype longestMarkup = 1 << 20;

double lengthOf(const QXmlStreamAttributes& attributes, const char* name, double otherwise) {
  const double length = attributes.value(name).toDouble();
  return length > 0 && length < 1e7 ? length : otherwise;
}

/// The outline that one element describes, if it does: a shape, or the geometry inside a Path.
std::optional<QPainterPath> outlineOf(QStringView element, const QXmlStreamAttributes& attributes) {
  const QString rule = attributes.value("FillRule").compare(u"Nonzero", Qt::CaseInsensitive) == 0 ? "F1 " : "";
  const QRectF box(0, 0, lengthOf(attributes, "Width", 100), lengthOf(attributes, "Height", 100));
  QPainterPath outline;
  if (element == u"Path") return ReadPathData(attributes.value("Data"));
  if (element == u"PathGeometry") return ReadPathData(rule + attributes.value("Figures").toString());
  if (element == u"Polygon" || element == u"Polyline")
    return ReadPathData(rule + 'M' + attributes.value("Points").toString() + 'Z');
  if (element == u"Ellipse" || element == u"EllipseGeometry")
    outline.addEllipse(box);
  else if (element == u"Rectangle" || element == u"RectangleGeometry")
    outline.addRoundedRect(box, lengthOf(attributes, "RadiusX", 0), lengthOf(attributes, "RadiusY", 0));
  else
    return std::nullopt;
  return outline;
}

bool enterRoot(QXmlStreamReader& xml) {
  while (!xml.atEnd() && !xml.isStartElement())
    if (xml.readNext() == QXmlStreamReader::DTD) return false;
  return xml.isStartElement();
}

std::optional<QPainterPath> readDataElement(QXmlStreamReader& xml) {
  while (xml.readNextStartElement()) {
    if (xml.name() != u"Path.Data")
      xml.skipCurrentElement();
    else if (xml.readNextStartElement())
      return outlineOf(xml.name(), xml.attributes());
  }
  return std::nullopt;
}

}  // namespace

QPainterPath Shape::StretchedOver(const QRectF& area) const {
  const QRectF bounds = Outline.boundingRect();
  return QTransform::fromTranslate(area.x(), area.y())
      .scale(area.width() / bounds.width(), area.height() / bounds.height())
      .translate(-bounds.x(), -bounds.y())
      .map(Outline);
}

std::optional<Shape> ReadShape(const QString& markup) {
  if (markup.size() > longestMarkup) return std::nullopt;
  QXmlStreamReader xml(markup);
  xml.setNamespaceProcessing(false);  // Masks use the prefix "x:" without declaring it.
  if (!enterRoot(xml)) return std::nullopt;

  const QColor fill = QColor::fromString(xml.attributes().value("Fill"));
  std::optional<QPainterPath> outline = outlineOf(xml.name(), xml.attributes());
  if (!outline && xml.name() == u"Path") outline = readDataElement(xml);
  while (!xml.atEnd()) xml.readNext();
  if (xml.hasError() || !outline || outline->boundingRect().isEmpty()) return std::nullopt;
  return Shape{*outline, fill.isValid() ? fill : Qt::transparent};
}

}  // namespace Ivra::Framework
