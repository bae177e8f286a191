/*
 * Builds small PDF and presentation files in memory, and judges pictures of their pages. SamplePdf
 * collects the bodies of numbered objects, whose numbers are worked out ahead so that one can name
 * another that comes later, and only then joins them and notes their offsets. SampleDeck writes
 * the parts of a presentation, each with its relations, into a zip; ShapeXml, PlaceXml and
 * RelationXml make pieces of XML for it. MarkOf looks for the black quarter that contentOf draws,
 * which shows how a page was turned or whether its mark was hidden.
 */
#include "Support/SampleDocuments.h"

#include <QBuffer>
#include <QImageReader>

#include "Ivra.Framework/Storage/Zip/ZipWriter.h"

namespace Ivra::Testing {
namespace {

// The length counts the data alone, without the line break before "endstream".
QByteArray stream(const QByteArray& entries, const QByteArray& data) {
  return "<< " + entries + " /Length " + QByteArray::number(data.size()) + " >>\nstream\n" + data + "\nendstream";
}

// The operator takes each channel as a number from 0 to 1: pure red gives "1 0 0 rg ".
QString fill(QColor color) { return QString("%1 %2 %3 rg ").arg(color.redF()).arg(color.greenF()).arg(color.blueF()); }

QByteArray contentOf(const SamplePage& page) {
  // Stretches the unit square over the page, so that all that follows is in fractions of it. The
  // origin is at the bottom left: on 400 by 200 points, the mark's "0 .5 .5 .5" covers x from 0 to
  // 200 and y from 100 to 200, the top left quarter.
  const QString scale = QString("%1 0 0 %2 0 0 cm ").arg(page.Size.width()).arg(page.Size.height());
  // An image is drawn into the unit square as well, so the same matrix makes it fill the page.
  if (!page.Photo.isEmpty()) return scale.toLatin1() + "/Photo Do";
  const QString ground = page.Color == Qt::white ? "" : fill(page.Color) + "0 0 1 1 re f ";  // Paper is not painted.
  const QString mark = "0 g 0 .5 .5 .5 re f";
  // Only the mark lies within the layer, so hiding that leaves the ground visible. SamplePdf has
  // to list "/Layer" among the page's properties.
  return (scale + ground + (page.HidesMark ? "/OC /Layer BDC " + mark + " EMC" : mark)).toLatin1();
}

QByteArray reference(qsizetype number) { return QByteArray::number(number) + " 0 R "; }

// A ticked box has a dictionary of appearances, from which "/AS /On" chooses, while a text field
// names its one stream directly. On 400 by 200 points the rectangle is [200 0 400 100].
QByteArray fieldOf(const SamplePage& page, qsizetype appearance) {
  const QString entries = "<< /Type /Annot /Subtype /Widget /F 4 /Rect [%1 0 %2 %3] ";
  return entries.arg(page.Size.width() / 2).arg(page.Size.width()).arg(page.Size.height() / 2).toLatin1() +
         (page.IsTicked ? "/FT /Btn /T (Yes) /V /On /AS /On /AP << /N << /On " + reference(appearance) + ">> >> >>"
                        : "/FT /Tx /T (Name) /V (Ada) /AP << /N " + reference(appearance) + ">> >>");
}

QByteArray photoOf(QByteArray jpeg) {
  // Without a photo the object is still written, as "null". This keeps three objects to a page, on
  // which the numbering rests.
  if (jpeg.isEmpty()) return "null";
  QBuffer buffer(&jpeg);
  const QSize size = QImageReader(&buffer).size();
  const QString entries = "/Subtype /Image /Width %1 /Height %2 /ColorSpace /DeviceRGB /BitsPerComponent 8 ";
  // The JPEG goes in unchanged, since the filter decodes it. Only its size has to be read, for the
  // entries.
  return stream(entries.arg(size.width()).arg(size.height()).toLatin1() + "/Filter /DCTDecode", jpeg);
}

const QString schemas = "http://schemas.openxmlformats.org/";
// One call of `arg` replaces every "%1". `schemas` has to be defined above, as both are
// initialised in their order here.
const QString prefixes = QString(R"(xmlns:a="%1drawingml/2006/main" xmlns:p="%1presentationml/2006/main" )"
                                 R"(xmlns:r="%1officeDocument/2006/relationships" )"
                                 R"(xmlns:mc="%1markup-compatibility/2006")")
                             .arg(schemas);

QString shapeTree(const QString& shapes) {
  return R"(<p:spTree><p:nvGrpSpPr><p:cNvPr id="1" name=""/><p:cNvGrpSpPr/><p:nvPr/></p:nvGrpSpPr><p:grpSpPr/>)" +
         shapes + "</p:spTree>";
}

}  // namespace

QByteArray SamplePdf(const std::vector<SamplePage>& pages, const QByteArray& catalog, const QByteArray& trailer) {
  // Objects 1 and 2 are the catalog and the page tree. Each page takes three more: itself, its
  // content and its photo. What is in `more` follows after the last page, so its numbers are known
  // from the start: with two pages the layer is 9, and the first field 10 with its appearance 11.
  const QByteArray layer = reference(3 + 3 * qsizetype(pages.size()));
  QByteArrayList objects{{}, {}}, more{"<< /Type /OCG /Name (Secret) >>"};
  QByteArray kids, fields;
  for (const SamplePage& page : pages) {
    const qsizetype number = objects.size() + 1;
    kids += reference(number).repeated(page.Times);
    const QString entries =
        "/Parent 2 0 R /MediaBox [0 0 %1 %2] /Contents %3 0 R /Resources << /XObject << /Photo %4 0 R >> ";
    // The leading ">> " closes the resources. What is put before it belongs to them, and what
    // comes after it to the page itself.
    QByteArray own = ">> " + page.Entries;
    if (page.HidesMark) own.prepend("/Properties << /Layer " + layer + ">> ");
    if (page.Field) {
      // Counts what `more` holds so far, so it must be worked out before the field is appended.
      // The appearance comes right behind it, hence `field + 1`.
      const qsizetype field = 3 + 3 * qsizetype(pages.size()) + more.size();
      more << fieldOf(page, field + 1)
           << stream("/Subtype /Form /BBox [0 0 1 1]", (fill(*page.Field) + "0 0 1 1 re f").toLatin1());
      own += " /Annots [" + reference(field) + "]";
      fields += reference(field);
    }
    objects << "<< /Type /Page " +
                   entries.arg(page.Size.width()).arg(page.Size.height()).arg(number + 1).arg(number + 2).toLatin1() +
                   own + " >>"
            << stream({}, contentOf(page)) << photoOf(page.Photo);
  }
  // Must wait until all pages are in, or the numbers given out above would point at other objects.
  objects << more;
  // The first two places were held free until now, because their contents depend on what the loop
  // has gathered.
  objects[0] = "<< /Type /Catalog /Pages 2 0 R " + catalog;
  if (std::ranges::any_of(pages, &SamplePage::HidesMark))
    objects[0] += " /OCProperties << /OCGs [" + layer + "] /D << /OFF [" + layer + "] >> >>";
  if (!fields.isEmpty()) objects[0] += " /AcroForm << /Fields [" + fields + "] >>";
  objects[0] += " >>";
  objects[1] = "<< /Type /Pages /Count " + QByteArray::number(qsizetype(pages.size())) + " /Kids [" + kids + "] >>";

  // Object 0 counts too: a single plain page makes 6 objects with the layer, and a size of 7.
  const QByteArray size = QByteArray::number(objects.size() + 1);
  QByteArray file = "%PDF-1.4\n", places = "xref\n0 " + size + "\n0000000000 65535 f \n";
  for (qsizetype i = 0; i < objects.size(); ++i) {
    // Taken before the object is appended, so it is where that starts: 9 for the first, right
    // after the header. An entry has to be exactly 20 bytes long, hence the ten digits and the
    // space before the line break.
    places += QByteArray::number(file.size()).rightJustified(10, '0') + " 00000 n \n";
    file += QByteArray::number(i + 1) + " 0 obj\n" + objects[i] + "\nendobj\n";
  }
  // The table follows the last object, so the size of the file without it is the table's offset.
  return file + places + "trailer\n<< /Root 1 0 R /Size " + size + ' ' + trailer + " >>\nstartxref\n" +
         QByteArray::number(file.size()) + "\n%%EOF\n";
}

QByteArray LockedPdf() {
  // 64 hexadecimal digits make 32 bytes, the length of both entries. Only the trailer speaks of
  // encryption; the objects are written plain.
  const QByteArray key = '<' + QByteArray(64, 'A') + '>';
  return SamplePdf({{}}, {},
                   "/ID [<01> <01>] /Encrypt << /Filter /Standard /V 1 /R 2 /P -4 /O " + key + " /U " + key + " >>");
}

// The rectangle is that of a page of the default size, 400 by 200. A page with a `Field` gets its
// own "/Annots", so the two do not go together.
QByteArray LinkEntry(const QByteArray& target) {
  return " /Annots [<< /Type /Annot /Subtype /Link /Border [0 0 0] /Rect [200 100 400 200] " + target + " >>]";
}

QByteArray SampleDeck(const std::vector<SampleSlide>& slides, const SampleTemplate& base) {
  ZipWriter zip;
  QString types;
  const auto write = [&](const QString& name, const QString& xml) {
    zip.CreateEntryFromString(R"(<?xml version="1.0" encoding="UTF-8"?>)" + xml, name, CompressionLevel::Fastest);
  };
  const auto relate = [&](const QString& name, const QString& relations) {
    write(name, QString(R"(<Relationships xmlns="%1package/2006/relationships">)").arg(schemas) + relations +
                    "</Relationships>");
  };
  // Writes a part and its relations, and notes its content type for the end.
  // "ppt/slides/slide1.xml" has its relations in "ppt/slides/_rels/slide1.xml.rels".
  const auto add = [&](const QString& folder, const QString& name, const QString& type, const QString& root,
                       const QString& attributes, const QString& content, const QString& relations) {
    write(folder + name, QString("<p:%1 %2 %3>").arg(root, prefixes, attributes) + content + "</p:" + root + '>');
    relate(folder + "_rels/" + name + ".rels", relations);
    types +=
        QString(
            R"(<Override PartName="/%1" ContentType="application/vnd.openxmlformats-officedocument.presentationml.%2+xml"/>)")
            .arg(folder + name, type);
  };

  // Serves the slides and the master alike: a target is resolved from the folder of its part, and
  // their folders lie side by side.
  const QString layout = RelationXml("layout", "slideLayout", "../slideLayouts/layout.xml");
  QString ids, relations = RelationXml("master", "slideMaster", "slideMasters/master.xml");
  for (int number = 1; const SampleSlide& slide : slides) {
    const QString name = QString("slide%1.xml").arg(number);
    const QString ground = R"(<p:bg><p:bgPr><a:solidFill><a:srgbClr val="%1"/></a:solidFill></p:bgPr></p:bg>)";
    add("ppt/slides/", name, "slide", "sld", slide.IsHidden ? R"(show="0")" : "",
        "<p:cSld>" + ground.arg(slide.Color.name().mid(1)) + shapeTree(slide.Shapes) + "</p:cSld>",
        layout + slide.Relations);
    // The file name is also the id of the relation, which ties this entry to the one added to
    // `relations`. `number` moves on here, after the name was made from it.
    ids += QString(R"(<p:sldId id="%1" r:id="%2"/>)").arg(255 + number++).arg(name);
    relations += RelationXml(name, "slide", "slides/" + name);
  }
  add("ppt/slideLayouts/", "layout.xml", "slideLayout", "sldLayout", {},
      "<p:cSld>" + shapeTree(base.Layout) + "</p:cSld>",
      RelationXml("master", "slideMaster", "../slideMasters/master.xml"));
  add("ppt/slideMasters/", "master.xml", "slideMaster", "sldMaster", {},
      "<p:cSld>" + shapeTree(base.Master) +
          R"(</p:cSld><p:sldLayoutIdLst><p:sldLayoutId id="2147483649" r:id="layout"/></p:sldLayoutIdLst>)" +
          base.TextStyles,
      layout);
  // A point is 12700 units, so the size is 400 by 200 points.
  add("ppt/", "presentation.xml", "presentation.main", "presentation", {},
      R"(<p:sldMasterIdLst><p:sldMasterId id="2147483648" r:id="master"/></p:sldMasterIdLst><p:sldIdLst>)" + ids +
          R"(</p:sldIdLst><p:sldSz cx="5080000" cy="2540000"/><p:notesSz cx="5080000" cy="2540000"/>)",
      relations);
  relate("_rels/.rels", RelationXml("main", "officeDocument", "ppt/presentation.xml"));
  // Has to come after the last `add`, as only then is `types` complete.
  write("[Content_Types].xml",
        QString(R"(<Types xmlns="%1package/2006/content-types">)").arg(schemas) +
            R"(<Default Extension="rels" ContentType="application/vnd.openxmlformats-package.relationships+xml"/>)" +
            types + "</Types>");
  return zip.ToBytes();
}

// A box at 200, 100 gives x="2540000" and y="1270000". A group needs both pairs: its inner space
// is mapped onto its outer box, so shapes keep their size only if the two extents are equal.
QString PlaceXml(QRectF box, bool child) {
  const auto units = [](double points) { return QString::number(qRound(points * 12700)); };
  return QString(R"(<a:%1 x="%2" y="%3"/><a:%4 cx="%5" cy="%6"/>)")
      .arg(child ? "chOff" : "off", units(box.x()), units(box.y()), child ? "chExt" : "ext", units(box.width()),
           units(box.height()));
}

// The strings go into the XML as they are, so the caller has to escape them. The link hangs on the
// shape and not on its text; an empty text leaves out the text body.
QString ShapeXml(const QString& name, QRectF box, const QString& link, const QString& text, const QString& run) {
  const QString body =
      R"(<p:txBody><a:bodyPr/><a:p><a:r><a:rPr %1><a:solidFill><a:srgbClr val="0000FF"/></a:solidFill>)"
      "</a:rPr><a:t>%2</a:t></a:r></a:p></p:txBody>";
  return R"(<p:sp><p:nvSpPr><p:cNvPr id="2" name=")" + name + "\">" +
         (link.isEmpty() ? "" : "<a:hlinkClick " + link + "/>") +
         "</p:cNvPr><p:cNvSpPr/><p:nvPr/></p:nvSpPr><p:spPr><a:xfrm>" + PlaceXml(box) +
         R"(</a:xfrm><a:prstGeom prst="rect"/></p:spPr>)" + (text.isEmpty() ? "" : body.arg(run, text)) + "</p:sp>";
}

// An external target is an address; without the mode it would be looked up as a part within the
// package.
QString RelationXml(const QString& id, const QString& type, const QString& target, bool isExternal) {
  return QString(R"(<Relationship Id="%1" Type="%2officeDocument/2006/relationships/%3" Target="%4" %5/>)")
      .arg(id, schemas, type, target, isExternal ? R"(TargetMode="External")" : "");
}

// Looks at the middle of each quarter, away from blurred edges: on 400 by 200 pixels first at 100,
// 50, then at 300, 50, then likewise below. The first black one wins, so an all black picture
// gives "top left". A quarter turn clockwise gives "top right".
std::string MarkOf(const QImage& page) {
  for (const bool isTop : {true, false})
    for (const bool isLeft : {true, false})
      if (Resembles(page.pixelColor(page.width() * (isLeft ? 1 : 3) / 4, page.height() * (isTop ? 1 : 3) / 4),
                    Qt::black))
        return std::string(isTop ? "top" : "bottom") + (isLeft ? " left" : " right");
  return "nowhere";
}

bool Resembles(QColor seen, QColor expected) {
  // The channel that differs most decides: 23 passes, 24 does not. Alpha counts too, so a
  // transparent pixel does not pass for black.
  return std::max({std::abs(seen.red() - expected.red()), std::abs(seen.green() - expected.green()),
                   std::abs(seen.blue() - expected.blue()), std::abs(seen.alpha() - expected.alpha())}) < 24;
}

}  // namespace Ivra::Testing
