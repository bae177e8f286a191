#pragma once
#include <QImage>
#include <optional>
#include <vector>

namespace Ivra::Testing {

/// Of one colour, with a black mark that fills its top left quarter.
struct SamplePage {
  QColor Color = Qt::white;
  /// More of the page's dictionary: "/Rotate 90".
  QByteArray Entries = {};
  QSize Size{400, 200};
  /// A JPEG that covers the page instead.
  QByteArray Photo = {};
  /// The mark lies on a layer that the document hides.
  bool HidesMark = false;
  /// The colour of a filled-in form field, which takes the bottom right quarter.
  std::optional<QColor> Field = {};
  /// The field is a box that is ticked.
  bool IsTicked = false;
  /// How often the page tree names it.
  int Times = 1;
};

/// The page with the index i is the object 3 + 3 i.
QByteArray SamplePdf(const std::vector<SamplePage>& pages, const QByteArray& catalog = {},
                     const QByteArray& trailer = {});
/// One that no empty password opens.
QByteArray LockedPdf();
/// The `Entries` of a page whose top right quarter is a link: "/Dest [6 0 R /Fit]".
QByteArray LinkEntry(const QByteArray& target);

/// 400 by 200 points. Slides are "slide1.xml"…, and have the ids 256….
struct SampleSlide {
  /// XML, with the usual prefixes.
  QString Shapes = {};
  QString Relations = {};
  QColor Color = Qt::white;
  bool IsHidden = false;
};

/// What a deck's slides build on: the shapes of their layout and of its master, and the master's "txStyles".
struct SampleTemplate {
  QString Layout = {};
  QString Master = {};
  QString TextStyles = {};
};

QByteArray SampleDeck(const std::vector<SampleSlide>& slides, const SampleTemplate& base = {});
/// The offset and extent of a box in points; `child` for those of a group's inner space.
QString PlaceXml(QRectF box, bool child = false);
/// `link` holds the attributes of its "hlinkClick", and `run` those of its text.
QString ShapeXml(const QString& name, QRectF box, const QString& link, const QString& text = {},
                 const QString& run = R"(sz="2000")");
QString RelationXml(const QString& id, const QString& type, const QString& target, bool isExternal = false);

/// Which quarter of a sample page's picture holds the mark: "top left"… Else "nowhere".
std::string MarkOf(const QImage& page);
/// Close enough, after JPEG.
bool Resembles(QColor seen, QColor expected);

}  // namespace Ivra::Testing
