#define POINTERHOLDER_TRANSITION 4  // Leaves out qpdf's outdated pointer class.
#include <QDir>
#include <QFile>
#include <QFileInfo>
#include <QTransform>
#include <list>
#include <optional>
#include <qpdf/QPDF.hh>
#include <qpdf/QPDFAcroFormDocumentHelper.hh>
#include <qpdf/QPDFNumberTreeObjectHelper.hh>
#include <qpdf/QPDFOutlineDocumentHelper.hh>
#include <qpdf/QPDFPageDocumentHelper.hh>
#include <qpdf/QPDFPageLabelDocumentHelper.hh>
#include <qpdf/QPDFWriter.hh>
#include <qpdf/QUtil.hh>
#include <set>

#include "Ivra.DocumentConversionPlugin/Engines/OpenPdf.h"
#include "Ivra.DocumentConversionPlugin/Engines/PdfEngines.h"

namespace Ivra::DocumentConversionPlugin {
namespace {

using Object = QPDFObjectHandle;
using Page = QPDFPageObjectHelper;

constexpr size_t mostLinksOnAPage = 1000;
constexpr int longestPrefix = 20;  // Of a page's label.

QString textOf(Object object) { return object.isString() ? QString::fromStdString(object.getUTF8Value()) : QString(); }

QRectF boxOf(Object array) {
  if (!array.isRectangle()) return {};
  const Object::Rectangle box = array.getArrayAsRectangle();
  return QRectF(QPointF(box.llx, box.lly), QPointF(box.urx, box.ury)).normalized();
}

/// How a page's own coordinates, which grow upwards, relate to the page as it is shown.
struct Frame {
  explicit Frame(Page& page) {
    QRectF box = boxOf(page.getMediaBox());
    if (box.isEmpty()) box = {0, 0, 612, 792};  // What readers assume.
    if (const QRectF cropped = box & boxOf(page.getCropBox()); !cropped.isEmpty()) box = cropped;
    Object rotate = page.getAttribute("/Rotate", false);
    Turn = rotate.isInteger() ? static_cast<int>((rotate.getIntValue() / 90 % 4 + 4) % 4) * 90 : 0;

    ToShown = QTransform::fromScale(1, -1) * QTransform().rotate(Turn);
    const QRectF turned = ToShown.mapRect(box);
    ToShown *= QTransform::fromTranslate(-turned.left(), -turned.top());
    Size = turned.size();
  }

  int Turn;
  QSizeF Size;
  QTransform ToShown;
};

class Source {
 public:
  explicit Source(const QString& path) {
    OpenPdf(_pdf, path);
    Pages = QPDFPageDocumentHelper(_pdf).getAllPages();
    for (Page& page : Pages) _indexes.emplace(page.getObjectHandle().getObjGen(), _indexes.size());
  }

  QPDF& Pdf() { return _pdf; }

  /// Where a link jumps inside the file: an array that begins with the page. Names are looked up.
  Object DestinationOf(Object link) {
    Object action = Member(link, "/A");
    Object target = Member(action, "/S").isNameAndEquals("/GoTo") ? Member(action, "/D") : Member(link, "/Dest");
    try {
      if (target.isName() || target.isString()) {
        if (!_names) _names.emplace(_pdf);
        target = _names->resolveNamedDest(target);
      }
    } catch (const std::exception&) {  // One broken link does not break its document.
      return Object::newNull();
    }
    if (target.isDictionary()) target = Member(target, "/D");
    return target.isArray() && target.getArrayNItems() > 0 ? target : Object::newNull();
  }

  /// 0 for a page that is not there.
  int PageIndexOf(Object destination) const {
    const auto found = _indexes.find(destination.getArrayItem(0).getObjGen());
    return found == _indexes.end() ? 0 : found->second;
  }

  std::vector<Page> Pages;

 private:
  QPDF _pdf;
  std::map<QPDFObjGen, int> _indexes;
  std::optional<QPDFOutlineDocumentHelper> _names;
};

// Reading.

/// In the style of a label: "4", "iv" or "d". Those that would grow long are written in digits.
QString numberOf(long long number, Object style) {
  static constexpr std::pair<int, const char*> numerals[] = {
      {1000, "m"}, {900, "cm"}, {500, "d"}, {400, "cd"}, {100, "c"}, {90, "xc"}, {50, "l"},
      {40, "xl"},  {10, "x"},   {9, "ix"},  {5, "v"},    {4, "iv"},  {1, "i"}};
  const std::string name = style.isName() ? style.getName() : "";
  QString text;
  if ((name == "/R" || name == "/r") && number > 0 && number < 4000) {
    for (const auto& [value, letters] : numerals)
      for (; number >= value; number -= value) text += letters;
  } else if ((name == "/A" || name == "/a") && number > 0 && number <= 260) {  // After "z" come "aa" and "bb".
    text = QString((number - 1) / 26 + 1, QChar('a' + static_cast<char>((number - 1) % 26)));
  } else if (!name.empty()) {
    text = QString::number(number);
  }
  return name == "/R" || name == "/A" ? text.toUpper() : text;
}

/// Empty also where the list of labels is damaged: its document is sound without.
QString labelOf(QPDFPageLabelDocumentHelper& labels, size_t page) try {
  Object label = labels.getLabelForPage(static_cast<long long>(page));
  Object start = Member(label, "/St");
  return (textOf(Member(label, "/P")).left(longestPrefix) +
          numberOf(start.isInteger() ? start.getIntValue() : 1, Member(label, "/S")))
      .simplified();
} catch (const std::exception&) {
  return {};
}

/// Its target is empty where it leads nowhere.
PdfLink readLink(Source& source, Object link) {
  if (Object destination = source.DestinationOf(link); destination.isArray())
    return {{}, PdfLink::Kind::Page, QString::number(source.PageIndexOf(destination))};
  Object action = Member(link, "/A");
  Object kind = Member(action, "/S");
  if (kind.isNameAndEquals("/URI")) return {{}, PdfLink::Kind::Address, textOf(Member(action, "/URI"))};
  if (!kind.isNameAndEquals("/Launch") && !kind.isNameAndEquals("/GoToR")) return {};
  Object file = Member(action, "/F");
  if (file.isDictionary()) file = Member(file, file.hasKey("/UF") ? "/UF" : "/F");
  return {{}, PdfLink::Kind::File, textOf(file)};
}

// Writing.

/// Without its data.
Object addImage(QPDF& pdf, QSize pixels, const char* colors) {
  Object image = Object::newStream(&pdf);
  image.replaceDict(Object::newDictionary({{"/Type", Object::newName("/XObject")},
                                           {"/Subtype", Object::newName("/Image")},
                                           {"/Width", Object::newInteger(pixels.width())},
                                           {"/Height", Object::newInteger(pixels.height())},
                                           {"/ColorSpace", Object::newName(colors)},
                                           {"/BitsPerComponent", Object::newInteger(8)}}));
  return image;
}

/// The file is read as the PDF is written, so that a hundred photos never lie in memory together.
Object addFile(QPDF& pdf, const PdfPicturePage& picture) {
  Object image = addImage(pdf, picture.Pixels, "/DeviceRGB");
  image.replaceStreamData(QUtil::file_provider(QFile::encodeName(picture.Path).toStdString()),
                          Object::newName(picture.IsJpeg ? "/DCTDecode" : "/FlateDecode"), Object::newNull());
  return image;
}

Object addPacked(QPDF& pdf, QSize pixels, const QByteArray& data, const char* colors) {
  Object image = addImage(pdf, pixels, colors);
  image.replaceStreamData(data.toStdString(), Object::newName("/FlateDecode"), Object::newNull());
  return image;
}

/// Draws on a page, above what is there.
class PageDrawing {
 public:
  PageDrawing(QPDF& pdf, Page& page) : _pdf(pdf), _page(page) {
    // Pages may share their resources.
    const auto ownCopy = [](Object shared) {
      return shared.isDictionary() ? shared.shallowCopy() : Object::newDictionary();
    };
    _resources = ownCopy(page.getAttribute("/Resources", false));
    _drawings = ownCopy(Member(_resources, "/XObject"));
    _resources.replaceKey("/XObject", _drawings);
    page.getObjectHandle().replaceKey("/Resources", _resources);
  }

  /// Gives the name by which the operators call the image or form.
  std::string Add(Object drawing) {
    const std::string name = _resources.getUniqueResourceName("/Cover", _suffix);
    _drawings.replaceKey(name, drawing);
    return name;
  }

  void Finish(const std::string& operators) {
    _page.addPageContents(Object::newStream(&_pdf, "q\n"), true);
    _page.addPageContents(Object::newStream(&_pdf, "\nQ " + operators), false);
  }

 private:
  QPDF& _pdf;
  Page& _page;
  Object _resources, _drawings;
  int _suffix = 1;
};

/// Stretches the image over all of the page.
void cover(QPDF& pdf, Page& page, Object image) {
  const Frame frame(page);
  const QTransform place =
      QTransform(frame.Size.width(), 0, 0, -frame.Size.height(), 0, frame.Size.height()) * frame.ToShown.inverted();
  const QPDFMatrix matrix(place.m11(), place.m12(), place.m21(), place.m22(), place.dx(), place.dy());
  PageDrawing drawing(pdf, page);
  drawing.Finish("q " + matrix.unparse() + " cm " + drawing.Add(image) + " Do Q\n");
}

Object arrayOf(const QRectF& box) {
  return Object::newArray(Object::Rectangle(box.left(), box.top(), box.right(), box.bottom()));
}

/// Without what lies wholly beyond the area's edges. Whatever else reaches over them stays whole. A comment's window,
/// which mostly opens beside the page, goes with its comment: some readers show its text nowhere else.
std::vector<Object> annotationsIn(const QRectF& area, Page& page) {
  std::vector<Object> found;
  for (QPDFAnnotationObjectHelper& annotation : page.getAnnotations()) {
    Object object = annotation.getObjectHandle();
    Object drawn = annotation.getSubtype() == "/Popup" ? Member(object, "/Parent") : object;
    const QRectF box = boxOf(Member(drawn, "/Rect"));  // A line's may have no height.
    if (box.left() < area.right() && box.right() > area.left() && box.top() < area.bottom() &&
        box.bottom() > area.top())
      found.push_back(object);
  }
  return found;
}

/// Adds blank paper around the page, and leaves its content and its links where they are. What was hidden beyond the
/// page's edges stays so. Lengths are in points, on the page as it is shown.
void grow(QPDF& pdf, Page& page, QMarginsF margins) {
  const Frame frame(page);
  const auto toPage = [&](const QRectF& shown) { return frame.ToShown.inverted().mapRect(shown); };
  const QRectF shown({}, frame.Size), seen = toPage(shown);
  std::string clip = "q";
  for (const double each : {seen.left(), seen.top(), seen.width(), seen.height()})
    clip += ' ' + QUtil::double_to_string(each);
  page.addPageContents(Object::newStream(&pdf, clip + " re W n\n"), true);
  page.addPageContents(Object::newStream(&pdf, "\nQ\n"), false);

  Object object = page.getObjectHandle();
  if (object.hasKey("/Annots")) object.replaceKey("/Annots", Object::newArray(annotationsIn(seen, page)));
  for (const char* box : {"/MediaBox", "/CropBox"}) object.replaceKey(box, arrayOf(toPage(shown + margins)));
  for (const char* box : {"/BleedBox", "/TrimBox", "/ArtBox"}) object.removeKey(box);  // They would cut it off again.
}

void addPicturePage(QPDF& pdf, const PdfPicturePage& picture) {
  Page page(pdf.makeIndirectObject(
      Object::newDictionary({{"/Type", Object::newName("/Page")}, {"/MediaBox", arrayOf({{}, picture.Size})}})));
  cover(pdf, page, addFile(pdf, picture));

  Object links = Object::newArray();
  for (const PdfLink& link : picture.Links) {
    Object annotation = Object::parse("<< /Type /Annot /Subtype /Link /Border [0 0 0] /A << /S /URI >> >>");
    annotation.replaceKey("/Rect", arrayOf(Frame(page).ToShown.inverted().mapRect(link.Area)));
    annotation.getKey("/A").replaceKey("/URI", Object::newString(link.Target.toStdString()));
    links.appendItem(pdf.makeIndirectObject(annotation));
  }
  if (!picture.Links.empty()) page.getObjectHandle().replaceKey("/Annots", links);
  QPDFPageDocumentHelper(pdf).addPage(page, false);
}

// Form fields.

/// Null where the field shows nothing.
Object appearanceOf(QPDFAcroFormDocumentHelper& form, QPDFAnnotationObjectHelper& widget) {
  QPDFFormFieldObjectHelper field = form.getFieldForAnnotation(widget);
  if (widget.getAppearanceStream("/N").isNull() && !field.getValueAsString().empty()) field.generateAppearance(widget);
  Object appearance = widget.getAppearanceStream("/N");
  if (!appearance.isStream()) return Object::newNull();

  Object resources = appearance.getDict().getKey("/Resources");
  resources = resources.isDictionary() ? resources.shallowCopy() : Object::newDictionary();
  resources.mergeResources(field.getDefaultResources());
  appearance.getDict().replaceKey("/Resources", resources);
  if (Object layer = Member(widget.getObjectHandle(), "/OC"); !layer.isNull())
    appearance.getDict().replaceKey("/OC", layer);
  return appearance;
}

/// Makes the page's fields part of its drawing: what they say stays, but can no longer be changed.
void flattenFields(QPDF& pdf, QPDFAcroFormDocumentHelper& form, Page& page) {
  if (page.getAnnotations("/Widget").empty()) return;
  PageDrawing drawing(pdf, page);
  std::string operators;
  std::vector<Object> others;
  std::set<QPDFObjGen> flattened;
  for (QPDFAnnotationObjectHelper& annotation : page.getAnnotations()) {
    if (annotation.getSubtype() != "/Widget") {
      others.push_back(annotation.getObjectHandle());
      continue;
    }
    flattened.insert(annotation.getObjectHandle().getObjGen());
    Object appearance = appearanceOf(form, annotation);
    if (appearance.isNull()) continue;
    annotation.getObjectHandle().replaceKey("/AP", Object::newDictionary({{"/N", appearance}}));
    annotation.getObjectHandle().removeKey("/AS");  // It chose among several looks, of which one is left.
    operators += annotation.getPageContentForAppearance(drawing.Add(appearance), Frame(page).Turn, 0,
                                                        an_invisible | an_hidden | an_no_view);
  }
  drawing.Finish(operators);
  page.getObjectHandle().replaceKey("/Annots", Object::newArray(others));
  form.removeFormFields(flattened);
}

// Whole files.

void turnAndOverlay(Source& source, const PdfFilePages& how) {
  QPDFAcroFormDocumentHelper form(source.Pdf());
  if (!how.Overlays.empty()) form.generateAppearancesIfNeeded();
  int index = 0;
  for (Page& page : source.Pages) {
    page.getObjectHandle().replaceKey("/Rotate", Object::newInteger((Frame(page).Turn + how.Turn % 360 + 360) % 360));
    const auto found = how.Overlays.find(index++);
    if (found == how.Overlays.end()) continue;
    const PdfOverlay& overlay = found->second;
    Object image = addPacked(source.Pdf(), overlay.Pixels, overlay.Rgb, "/DeviceRGB");
    image.getDict().replaceKey("/SMask", addPacked(source.Pdf(), overlay.Pixels, overlay.Alpha, "/DeviceGray"));
    flattenFields(source.Pdf(), form, page);  // Readers draw fields above all else, and so above the ink.
    if (!overlay.Margins.isNull()) {
      const double pointsInAPixel =
          Frame(page).Size.width() / (overlay.Pixels.width() - overlay.Margins.left() - overlay.Margins.right());
      grow(source.Pdf(), page, QMarginsF(overlay.Margins) * pointsInAPixel);
    }
    cover(source.Pdf(), page, image);
  }
}

void appendAll(Object target, const char* key, Object source) {
  if (!target.hasKey(key)) target.replaceKey(key, Object::newArray());
  if (source.isArray())
    for (const Object& each : source.getArrayAsVector()) target.getKey(key).appendItem(each);
}

bool contains(Object array, Object wanted) {
  if (!array.isArray()) return false;
  for (const Object& each : array.getArrayAsVector())
    if (each.getObjGen() == wanted.getObjGen()) return true;
  return false;
}

/// Pages only name their layers. Which of them are hidden stands in the document: without it, all would show.
void carryLayers(QPDF& merged, QPDF& source) {
  Object original = Member(source.getRoot(), "/OCProperties");
  if (!original.isDictionary()) return;
  Object copy = merged.copyForeignObject(source.makeIndirectObject(original.shallowCopy()));
  Object layers = Member(copy, "/OCGs"), from = Member(copy, "/D");

  if (!merged.getRoot().hasKey("/OCProperties"))
    merged.getRoot().replaceKey("/OCProperties", Object::parse("<< /OCGs [] /D << /OFF [] >> >>"));
  Object all = merged.getRoot().getKey("/OCProperties"), to = all.getKey("/D");
  appendAll(all, "/OCGs", layers);
  for (const char* list : {"/OFF", "/AS", "/Order", "/RBGroups", "/Locked"}) appendAll(to, list, Member(from, list));
  if (!Member(from, "/BaseState").isNameAndEquals("/OFF") || !layers.isArray()) return;
  for (const Object& layer : layers.getArrayAsVector())
    if (!contains(Member(from, "/ON"), layer)) to.getKey("/OFF").appendItem(layer);
}

/// The pages from `first` on keep what their own document calls them.
void carryLabels(QPDFNumberTreeObjectHelper& labels, Source& source, long long first) try {
  QPDFPageLabelDocumentHelper own(source.Pdf());
  if (!own.hasPageLabels()) return;
  std::vector<Object> found;  // Each after its page's index.
  own.getLabelsForPageRange(0, static_cast<long long>(source.Pages.size()) - 1, first, found);
  for (size_t i = 1; i < found.size(); i += 2) {
    found[i].makeDirect();
    labels.insert(found[i - 1].getIntValue(), found[i]);
  }
} catch (const std::exception&) {  // They are damaged.
}

void appendPages(QPDF& merged, Source& source) {
  const size_t first = merged.getAllPages().size();
  for (Page& page : source.Pages) QPDFPageDocumentHelper(merged).addPage(page, false);
  const std::vector<Object> all = merged.getAllPages();
  carryLayers(merged, source.Pdf());

  QPDFAcroFormDocumentHelper theirForm(source.Pdf()), form(merged);
  if (theirForm.hasAcroForm()) {
    for (size_t index = 0; index < source.Pages.size(); ++index)
      form.fixCopiedAnnotations(all[first + index], source.Pages[index].getObjectHandle(), theirForm);
    if (theirForm.getNeedAppearances() && form.hasAcroForm()) form.setNeedAppearances(true);
  }

  // Neither a name nor a reference to another page survives the copying of a page, so jumps are tied anew.
  for (size_t index = 0; index < source.Pages.size(); ++index) {
    auto originals = source.Pages[index].getAnnotations("/Link");
    auto copies = Page(all[first + index]).getAnnotations("/Link");
    for (size_t link = 0; link < std::min(originals.size(), copies.size()); ++link) {
      Object destination = source.DestinationOf(originals[link].getObjectHandle());
      if (!destination.isArray()) continue;
      Object copy = copies[link].getObjectHandle();
      copy.removeKey("/A");
      copy.replaceKey("/Dest",
                      Object::newArray({all[first + source.PageIndexOf(destination)], Object::newName("/Fit")}));
    }
  }
}

void save(QPDF& pdf, const QString& path) {
  const QByteArray name = QFile::encodeName(path);  // The writer keeps the pointer.
  QPDFWriter writer(pdf, name.constData());
  writer.setMinimumPDFVersion("1.7");
  // What is packed already is copied as it is. Only the text of fields may have to be made now.
  writer.setDecodeLevel(pdf.getRoot().hasKey("/AcroForm") ? qpdf_dl_generalized : qpdf_dl_none);
  writer.write();
}

class QpdfEngine final : public IPdfFileEngine {
 public:
  std::vector<PdfPage> Read(const QString& path) const override {
    Source source(path);
    QPDFPageLabelDocumentHelper labels(source.Pdf());
    std::vector<PdfPage> pages;
    for (Page& page : source.Pages) {
      const Frame frame(page);
      std::vector<PdfLink> links;
      for (auto& annotation : page.getAnnotations("/Link")) {
        PdfLink link = readLink(source, annotation.getObjectHandle());
        link.Area = frame.ToShown.mapRect(boxOf(Member(annotation.getObjectHandle(), "/Rect")));
        if (!link.Target.isEmpty() && links.size() < mostLinksOnAPage) links.push_back(link);
      }
      pages.push_back({frame.Size, labelOf(labels, pages.size()), std::move(links)});
    }
    return pages;
  }

  bool FlattenFields(const QString& path, const QString& copy) const override {
    QPDF pdf;
    OpenPdf(pdf, path);
    Object fields = Member(Member(pdf.getRoot(), "/AcroForm"), "/Fields");
    if (!fields.isArray() || fields.getArrayNItems() == 0) return false;
    QPDFAcroFormDocumentHelper form(pdf);
    form.generateAppearancesIfNeeded();
    for (Page& page : QPDFPageDocumentHelper(pdf).getAllPages()) flattenFields(pdf, form, page);
    QDir().mkpath(QFileInfo(copy).path());
    save(pdf, copy);
    return true;
  }

  void Write(const std::vector<PdfPart>& parts, const QString& path) const override {
    std::list<Source> sources;  // They are read while the result is written.
    QPDF merged;
    merged.setSuppressWarnings(true);
    merged.emptyPDF();
    auto labels = QPDFNumberTreeObjectHelper::newEmpty(merged);
    merged.getRoot().replaceKey("/PageLabels", labels.getObjectHandle());
    for (const PdfPart& part : parts) {
      const auto first = static_cast<long long>(merged.getAllPages().size());
      labels.insert(first, Object::parse("<< /S /D /St " + std::to_string(first + 1) + " >>"));
      if (const auto* picture = std::get_if<PdfPicturePage>(&part)) {
        addPicturePage(merged, *picture);
        continue;
      }
      const auto& file = std::get<PdfFilePages>(part);
      Source& source = sources.emplace_back(file.Path);
      turnAndOverlay(source, file);
      if (parts.size() == 1) return save(source.Pdf(), path);
      appendPages(merged, source);
      carryLabels(labels, source, first);
    }
    save(merged, path);
  }
};

const QpdfEngine engine;

}  // namespace

extern "C" const IPdfFileEngine* const IvraEngine = &engine;

}  // namespace Ivra::DocumentConversionPlugin
