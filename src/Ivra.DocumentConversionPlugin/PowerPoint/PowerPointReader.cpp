#include "Ivra.DocumentConversionPlugin/PowerPoint/PowerPointReader.h"

#include <QTransform>

#include "Ivra.DocumentConversionPlugin/PowerPoint/Internal/Xml.h"
#include "Ivra.Framework/Core/Logger.h"
#include "Ivra.Framework/Core/Text/StringExtensions.h"
#include "Ivra.Framework/Services/Res.h"
#include "Ivra.Framework/Storage/StorageExceptions.h"
#include "Ivra.Framework/Storage/Zip/ZipUnpacker.h"

namespace Ivra::DocumentConversionPlugin {
namespace {

using namespace Sdk;

constexpr double unitsInAPoint = 12700;
constexpr double unitsInADegree = 60000;
constexpr qint64 largestPart = 64 << 20;
constexpr int mostSlides = 10'000;
constexpr size_t mostElementsOnASlide = 1000;

/// One XML file of the package, and what it refers to.
struct Part {
  struct Relation {
    QString Type;
    QString Target;  // An address or path outside, as it is written; else a part's name.
  };

  QString Name;
  XmlElement Root;
  QHash<QString, Relation> Relations;

  QString TargetOf(const XmlElement& reference) const { return Relations.value(reference.Attribute(":id")).Target; }
  QString TargetOfType(const QString& type) const {
    for (const Relation& relation : Relations)
      if (relation.Type.endsWith('/' + type)) return relation.Target;
    return {};
  }
};

class Package {
 public:
  explicit Package(const Framework::BlockingReader& file) : _zip(file) {}

  bool Has(const QString& name) const { return _zip.Find(name); }
  QByteArray Bytes(const QString& name) const { return _zip.Read(*_zip.Find(name), largestPart); }
  QString SpellingOf(const QString& name) const { return _zip.Find(name)->Name; }

  /// Empty where there is none. The package itself is the part without a name.
  Part Read(const QString& name) const {
    Part part{.Name = name, .Root = parse(name)};
    const QString folder = name.left(name.lastIndexOf('/') + 1);
    const XmlElement relations = parse(folder + "_rels/" + name.mid(folder.size()) + ".rels");
    for (const XmlElement& relation : relations.Children) {
      QString target = relation.Attribute("Target");
      if (relation.Attribute("TargetMode") != u"External")
        target = target.startsWith('/') ? target.mid(1) : QDir::cleanPath(folder + target);
      part.Relations.insert(relation.Attribute("Id"), {relation.Attribute("Type"), target});
    }
    return part;
  }

  /// The layout, master or theme on which a part builds. Many share one.
  const Part& Base(const Part& part, const QString& type) {
    const QString name = part.TargetOfType(type);
    if (!_bases.contains(name)) _bases.emplace(name, Read(name));
    return _bases.at(name);
  }

 private:
  XmlElement parse(const QString& name) const { return Has(name) ? ParseXml(Bytes(name)) : XmlElement(); }

  ZipUnpacker _zip;
  std::map<QString, Part> _bases;
};

/// Shapes, pictures, connectors and frames all begin with their name and link.
const XmlElement& identityOf(const XmlElement& shape) {
  return shape.Children.empty() ? shape[""] : shape.Children.front();
}

QRectF boxOf(const XmlElement& offset, const XmlElement& extent) {
  return {offset.Number("x") / unitsInAPoint, offset.Number("y") / unitsInAPoint, extent.Number("cx") / unitsInAPoint,
          extent.Number("cy") / unitsInAPoint};
}

/// To one decimal, ties to even.
double rounded(double value) { return std::nearbyint(value * 10) / 10 + 0.0; }

/// What the groups around a shape do to it.
struct Grouping {
  QTransform ToSlide;
  double ScaleX = 1;
  double ScaleY = 1;
  double Rotation = 0;
  /// The shape stands in for an object that only PowerPoint shows, such as a slide zoom.
  bool IsFallback = false;

  Grouping Inside(const XmlElement& transform) const {
    const QRectF outer = boxOf(transform["off"], transform["ext"]);
    const QRectF inner = transform["chExt"] ? boxOf(transform["chOff"], transform["chExt"]) : outer;
    const double x = inner.width() > 0 ? outer.width() / inner.width() : 1;
    const double y = inner.height() > 0 ? outer.height() / inner.height() : 1;
    const double angle = transform.Number("rot") / unitsInADegree;
    QTransform toSlide = ToSlide;
    toSlide.translate(outer.center().x(), outer.center().y()).rotate(angle);
    toSlide.scale(transform.Flag("flipH") ? -x : x, transform.Flag("flipV") ? -y : y);
    toSlide.translate(-inner.center().x(), -inner.center().y());
    return {toSlide, ScaleX * x, ScaleY * y, Rotation + angle, IsFallback};
  }

  InteractiveElementData Place(const XmlElement& transform) const {
    const QRectF own = boxOf(transform["off"], transform["ext"]);
    QRectF box(0, 0, own.width() * ScaleX, own.height() * ScaleY);
    box.moveCenter(ToSlide.map(own.center()));
    if (ToSlide.isIdentity()) box = own;  // To the last digit.
    return {box.x(), box.y(), box.width(), box.height(), Rotation + transform.Number("rot") / unitsInADegree};
  }
};

class SlideReader {
 public:
  SlideReader(Package& package, const QStringList& slideNames, const QString& name, QString id)
      : _slideNames(slideNames),
        _id(std::move(id)),
        _slide(package.Read(name)),
        _layout(package.Base(_slide, "slideLayout")),
        _master(package.Base(_layout, "slideMaster")),
        _theme(package.Base(_master, "theme").Root["themeElements"]) {
    readShapes(_slide.Root["cSld"]["spTree"], {});
  }

  SlideshowSlideData Data;
  /// The ordinals of the elements that hold the text boxes' marks.
  QSet<int> Marks;

 private:
  void readShapes(const XmlElement& parent, const Grouping& grouping) {
    for (const XmlElement& shape : parent.Children) {
      if (Data.Pois.size() + Data.TextBoxes.size() >= mostElementsOnASlide) return;
      if (shape.Name == u"grpSp") {
        readShapes(shape, grouping.Inside(shape["grpSpPr"]["xfrm"]));
      } else if (shape.Name == u"AlternateContent") {
        Grouping fallback = grouping;
        fallback.IsFallback = true;
        readShapes(shape["Fallback"], fallback);
      } else {
        readLink(shape, grouping);
        readTextBox(shape, grouping);
      }
    }
  }

  static QString nameOf(const XmlElement& shape, const Grouping& grouping) {
    return (grouping.IsFallback ? "!" : "") + identityOf(shape)["cNvPr"].Attribute("name");
  }

  /// The type of the master's placeholder on which this one builds; empty for a shape that is none.
  static QString typeInMaster(const XmlElement& shape) {
    const XmlElement& placeholder = identityOf(shape)["nvPr"]["ph"];
    const QString type = placeholder.Attribute("type");
    if (!placeholder) return {};
    return type == u"ctrTitle" ? "title" : type.isEmpty() || type == u"subTitle" ? "body" : type;
  }

  /// The shape itself, and then what a placeholder takes from its layout and its master.
  std::vector<const XmlElement*> withItsBases(const XmlElement& shape) const {
    std::vector<const XmlElement*> levels{&shape};
    const auto addFrom = [&](const Part& base, const char* key, const QString& value) {
      for (const XmlElement& other : base.Root["cSld"]["spTree"].Children)
        if (const XmlElement& its = identityOf(other)["nvPr"]["ph"]; its && its.Attribute(key) == value)
          return levels.push_back(&other);
    };
    const XmlElement& placeholder = identityOf(shape)["nvPr"]["ph"];
    if (!placeholder) return levels;
    addFrom(_layout, "idx", placeholder.Attribute("idx"));
    addFrom(_master, "type", typeInMaster(shape));
    return levels;
  }

  const XmlElement& transformOf(const XmlElement& shape) const {
    if (shape["xfrm"]) return shape["xfrm"];
    for (const XmlElement* level : withItsBases(shape))
      if (const XmlElement& place = (*level)["spPr"]["xfrm"]) return place;
    return shape["xfrm"];
  }

  void readLink(const XmlElement& shape, const Grouping& grouping) {
    using enum PoiActionType;
    static const QHash<QString, PoiActionType> jumps{{"firstslide", JumpFirstSlide},
                                                     {"previousslide", JumpPreviousSlide},
                                                     {"nextslide", JumpNextSlide},
                                                     {"lastslide", JumpLastSlide},
                                                     {"endshow", JumpLastSlide}};
    static const QStringList opening{"", "hlinkfile", "hlinkpres", "program"};

    const XmlElement& link = identityOf(shape)["cNvPr"]["hlinkClick"];
    const QString action = link.Attribute("action").section("://", -1);  // "hlinkshowjump?jump=nextslide"
    const QString verb = action.section('?', 0, 0);
    const QString target = _slide.TargetOf(link);
    PoiData poi;
    if (verb == u"hlinkshowjump" && jumps.contains(action.section('=', -1))) {
      poi.Type = jumps[action.section('=', -1)];
    } else if (verb == u"hlinksldjump" && _slideNames.contains(target)) {
      poi.Type = nameOf(shape, grouping).startsWith('!') ? ZoomSpecificSlide : JumpSpecificSlide;
      poi.Args = QString::number(_slideNames.indexOf(target));
    } else if (link && opening.contains(verb) && !target.isEmpty()) {
      poi.Type = target.contains(':') ? Hyperlink : OpenFile;
      poi.Args = target;
    } else {
      return;
    }
    static_cast<InteractiveElementData&>(poi) = grouping.Place(transformOf(shape));
    Data.Pois.push_back(poi);
  }

  void readTextBox(const XmlElement& shape, const Grouping& grouping) {
    const XmlElement& body = shape["txBody"];
    QStringList paragraphs;
    QSet<int> marks;
    for (const XmlElement& paragraph : body.Children) {
      if (paragraph.Name != u"p") continue;
      paragraphs.append(QString());
      for (const XmlElement& run : paragraph.Children) {
        paragraphs.last() += run.Name == u"br" ? "\v" : run["t"].Text;
        if (run["t"]) marks.insert(run["t"].Ordinal);
      }
    }
    const QString text = paragraphs.join('\r');
    if (!text.startsWith('@') || text.contains(' ') || !body["p"]["r"]) return;

    const XmlElement& transform = transformOf(shape);
    const InteractiveElementData place = grouping.Place(transform);
    InteractiveTextBoxData box;
    static_cast<InteractiveElementData&>(box) = {rounded(place.X), rounded(place.Y), rounded(place.Width),
                                                 rounded(place.Height), place.Rotation};
    box.OriginalText = text;
    readLook(shape, box);

    // Of the shape's own numbers, whatever its groups do: projects have stored their texts under these ids.
    const QRectF own = boxOf(transform["off"], transform["ext"]);
    QString numbers;
    for (const double value : {own.x(), own.y(), own.width(), own.height()})
      numbers += QString::number(rounded(value), 'g', 15);
    box.Id = nameOf(shape, grouping) + '_' + Framework::Hash(numbers + _id);
    box.CommaId = nameOf(shape, grouping) + '_' + Framework::Hash(numbers.replace('.', ',') + _id);

    Data.TextBoxes.push_back(box);
    Marks += marks;
  }

  /// The first that has the attribute, or else the last.
  static const XmlElement& firstWith(const char* attribute, const std::vector<const XmlElement*>& levels) {
    for (const XmlElement* level : levels)
      if (!level->Attribute(attribute).isEmpty()) return *level;
    return *levels.back();
  }
  static const XmlElement& firstChild(const char* name, const std::vector<const XmlElement*>& levels) {
    for (const XmlElement* level : levels)
      if (const XmlElement& child = (*level)[name]) return child;
    return (*levels.back())[name];
  }

  void readLook(const XmlElement& shape, InteractiveTextBoxData& box) const {
    using Horizontal = HorizontalTextAlignment;
    using Vertical = VerticalTextAlignment;
    static const QHash<QString, Horizontal> horizontal{{"r", Horizontal::Right},
                                                       {"ctr", Horizontal::Center},
                                                       {"just", Horizontal::Justify},
                                                       {"dist", Horizontal::Justify}};
    static const QHash<QString, Vertical> vertical{{"t", Vertical::Top}, {"b", Vertical::Bottom}};

    // Whatever says something of the text, the nearest first: each property comes from the first that has it.
    const XmlElement& text = shape["txBody"]["p"];
    std::vector<const XmlElement*> bodies, paragraphs{&text["pPr"]}, fonts{&text["r"]["rPr"]};
    for (const XmlElement* level : withItsBases(shape)) {
      bodies.push_back(&(*level)["txBody"]["bodyPr"]);
      paragraphs.push_back(&(*level)["txBody"]["lstStyle"]["lvl1pPr"]);
    }
    const QString type = typeInMaster(shape);
    const char* const sort = type == u"title" ? "titleStyle" : type == u"body" ? "bodyStyle" : "otherStyle";
    paragraphs.push_back(&_master.Root["txStyles"][sort]["lvl1pPr"]);
    for (const XmlElement* paragraph : paragraphs) fonts.push_back(&(*paragraph)["defRPr"]);

    const XmlElement& size = firstWith("sz", fonts);
    box.FontSize = size.Number("sz") > 0 ? size.Number("sz") / 100 : 20;
    box.FontColor = "ff" + colorOf(firstChild("solidFill", fonts));
    box.FontStyle = firstWith("i", fonts).Flag("i") ? FontStyle::Italic : FontStyle::Normal;
    box.FontWeight.Weight = firstWith("b", fonts).Flag("b") ? 700 : 400;
    box.FontFamily = firstChild("latin", fonts).Attribute("typeface");
    if (box.FontFamily.isEmpty() || box.FontFamily.startsWith('+'))
      box.FontFamily =
          _theme["fontScheme"][box.FontFamily.startsWith("+mj") ? "majorFont" : "minorFont"]["latin"].Attribute(
              "typeface");
    box.HorizontalAlignment = horizontal.value(firstWith("algn", paragraphs).Attribute("algn"), Horizontal::Left);
    box.VerticalAlignement = vertical.value(firstWith("anchor", bodies).Attribute("anchor"), Vertical::Center);
  }

  /// Six digits. Text without a colour has the theme's.
  QString colorOf(const XmlElement& fill) const {
    const auto plain = [](const XmlElement& holder) {
      return (holder["srgbClr"].Attribute("val") + holder["sysClr"].Attribute("lastClr")).toLower();
    };
    if (!plain(fill).isEmpty()) return plain(fill);
    const QString role = fill["schemeClr"] ? fill["schemeClr"].Attribute("val") : "tx1";
    const QByteArray name = _master.Root["clrMap"].Attributes.value(role, role).toLatin1();
    const QString themed = plain(_theme["clrScheme"][name.constData()]);
    return themed.isEmpty() ? "000000" : themed;
  }

  const QStringList& _slideNames;
  QString _id;
  Part _slide;
  const Part& _layout;
  const Part& _master;
  const XmlElement& _theme;
};

PowerPointDeck readDeck(const Framework::BlockingReader& file) {
  Package package(file);
  const Part presentation = package.Read(package.Read({}).TargetOfType("officeDocument"));
  const QSizeF size = boxOf({}, presentation.Root["sldSz"]).size();
  if (presentation.Root.Name != u"presentation" || size.isEmpty()) throw InvalidDataException("Presentation is null");

  QStringList names;
  QStringList ids;
  for (const XmlElement& slide : presentation.Root["sldIdLst"].Children) {
    const QString name = presentation.TargetOf(slide);
    if (names.size() == mostSlides) throw InvalidDataException("The presentation has too many slides.");
    if (!package.Has(name) || names.contains(name)) continue;
    names.append(name);
    ids.append(slide.Attribute("id"));
  }

  PowerPointDeck deck;
  for (int index = 0; index < names.size(); ++index) {
    SlideReader slide(package, names, names[index], ids[index]);
    slide.Data.Index = index;
    slide.Data.Width = size.width();
    slide.Data.Height = size.height();
    deck.Data.Slides.push_back(std::move(slide.Data));
    if (!slide.Marks.isEmpty())
      deck.EmptiedParts[package.SpellingOf(names[index])] = WithoutTexts(package.Bytes(names[index]), slide.Marks);
  }
  return deck;
}

/// Such a presentation is no zip, but a container of the older kind around one.
bool isEncrypted(const Framework::BlockingReader& file) {
  return file.Size >= 4 && file.ReadAt(0, 4) == "\xD0\xCF\x11\xE0";
}

}  // namespace

PowerPointDeck ReadPowerPoint(const Framework::BlockingReader& file) {
  if (isEncrypted(file)) throw UnauthorizedAccessException(Res::Get("Documents.NeedsPassword"));
  try {
    return readDeck(file);
  } catch (const Exception&) {
    Logger("PowerPointReader").Warn("Failed to open Powerpoint stream ", std::current_exception());
    throw InvalidDataException(Res::Get("Documents.Damaged"));
  }
}

}  // namespace Ivra::DocumentConversionPlugin
