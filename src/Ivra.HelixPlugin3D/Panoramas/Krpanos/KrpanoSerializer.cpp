/*
 * Turns a tour's XML into `Krpano` records and back. Each record type has one static `Fields` that
 * offers its attributes, child lists and text to a visitor: `Attributes`, `Child` and `TextPlace`
 * pick out their share when reading, and `Writer` puts down what it is offered. Reading is
 * recursive: `readInto` fills one record and `readContent` calls it again for each known child.
 * All of these calls share one `QXmlStreamReader`, so each must leave it at the end tag of its own
 * element. Failures are thrown without a place, and `Read` adds line and column.
 */
#include "Ivra.HelixPlugin3D/Panoramas/Krpanos/KrpanoSerializer.h"

#include <QRegularExpression>
#include <QXmlStreamReader>
#include <charconv>
#include <cmath>

#include "Ivra.Framework/Core/TypeName.h"
#include "Ivra.Framework/Services/Res.h"
#include "Ivra.Framework/Storage/StorageExceptions.h"

namespace Ivra::HelixPlugin3D::KrpanoSerializer {
namespace {

using namespace Krpanos;

constexpr QLatin1String schemaInstance("http://www.w3.org/2001/XMLSchema-instance");

/// The class's own name: "Scene".
template <class T>
QString nameOfClass() {
  // Takes what follows the last dot: "A.B.Scene" gives "Scene".
  return Framework::FullTypeName(typeid(T)).section('.', -1);
}

// Values, in the forms of XML Schema. White space around them doesn't count. Each throws why it cannot be read.

void parse(QStringView text, QString& value) { value = text.isEmpty() ? QString("") : text.toString(); }

void parse(QStringView text, bool& value) {
  const QStringView word = text.trimmed();
  // False here means either a proper "false" or something unreadable; the next line tells the two
  // apart.
  value = word == u"true" || word == u"1";
  if (!value && word != u"false" && word != u"0") throw Exception(Res::Format("3D.Tour.NoBool", text.toString()));
}

void parse(QStringView text, int& value) {
  bool isNumber = false;
  // Numbers too large for an int clear the flag too, so they are refused and not cut off.
  value = text.trimmed().toInt(&isNumber);
  if (!isNumber) throw Exception(Res::Format("3D.Tour.NoNumber", text.toString()));
}

template <std::floating_point T>
void parse(QStringView text, T& value) {
  static const QRegularExpression form(R"(^[+-]?(\d+\.?\d*|\.\d+)([eE][+-]?\d+)?$)");
  constexpr T infinite = std::numeric_limits<T>::infinity();
  const QStringView word = text.trimmed();
  // Stays true for the three words; only the pattern can clear it.
  bool isNumber = true;
  if (word == u"INF" || word == u"-INF")
    value = word == u"INF" ? infinite : -infinite;
  else if (word == u"NaN")
    value = std::numeric_limits<T>::quiet_NaN();
  else if (isNumber = form.match(word.toString()).hasMatch(); isNumber)
    value = static_cast<T>(word.toDouble());  // Infinite where it is too large.
  if (!isNumber) throw Exception(Res::Format("3D.Tour.NoNumber", text.toString()));
}

/// Several names add up.
template <class E>
  requires std::is_enum_v<E>
void parse(QStringView text, E& value) {
  int sum = 0;
  // `simplified` turns tabs and line ends into single blanks, so it is enough to split there.
  // Empty text has no parts and gives the value 0 without an error.
  for (const QString& part : text.toString().simplified().split(' ', Qt::SkipEmptyParts)) {
    std::optional<E> found;
    Framework::ForEachEnumName<E>([&](E candidate, QLatin1String name) {
      if (part == name) found = candidate;
    });
    // One unknown name fails the whole value, even if the others are known.
    if (!found) throw Exception(Res::Format("3D.Tour.InvalidValue", part, nameOfClass<E>()));
    sum |= static_cast<int>(*found);
  }
  value = static_cast<E>(sum);
}

QString print(const QString& value) { return value; }
QString print(bool value) { return value ? "true" : "false"; }
QString print(int value) { return QString::number(value); }

/// The shortest text that reads back to the same value.
template <std::floating_point T>
QString print(T value) {
  // `to_chars` would write "nan" and "inf", which `parse` refuses, so these get the schema's
  // words.
  if (std::isnan(value)) return "NaN";
  if (std::isinf(value)) return value > 0 ? "INF" : "-INF";
  // Room enough for a double, whose shortest form has at most 24 characters. `to_chars` writes no
  // closing zero, so the length comes from the end that it returns.
  std::array<char, 32> text;
  const auto end = std::to_chars(text.data(), text.data() + text.size(), value).ptr;
  return QString::fromLatin1(text.data(), end - text.data());
}

template <class E>
  requires std::is_enum_v<E>
QString print(E value) {
  if (const QString name = NameOf(value); !name.isEmpty()) return name;
  QStringList names;  // A sum without a name of its own.
  Framework::ForEachEnumName<E>([&](E part, QLatin1String name) {
    // Takes the names whose bits all lie in the value: 5 gives those of 1 and 4, but not those of
    // 2 or 6. Zero would fit into every value and is left out.
    if (part != E() && (static_cast<int>(part) & ~static_cast<int>(value)) == 0) names += name;
  });
  return names.join(' ');
}

/// Reads one element after another into its record.
class Reader {
 public:
  explicit Reader(const QString& document) : _xml(document) {}

  std::optional<Krpano> Read() {
    try {
      // False also where the parser has failed; `fail` then prefers the parser's message to this
      // one.
      if (!_xml.readNextStartElement()) fail(Res::Get("3D.Tour.NoElement"));
      if (_xml.name() != u"krpano" || !_xml.namespaceUri().isEmpty())
        fail(Res::Format("3D.Tour.UnknownElement", _xml.name().toString()));
      bool isNothing = false;
      if (const auto nil = _xml.attributes().value(schemaInstance, QLatin1String("nil")); !nil.isEmpty())
        parse(nil, isNothing);
      // A root marked as nil ends the reading here, before its type, attributes or content are
      // looked at.
      if (isNothing) return std::nullopt;
      Krpano tour;
      readInto(tour);
      return tour;
    } catch (const Exception& cause) {
      // The place is where the parser stands now. For a wrong attribute that is behind the start
      // tag, as the whole tag has been read by then.
      throw InvalidDataException(Res::Format("3D.Tour.Damaged", _xml.lineNumber(), _xml.columnNumber()) + ' ' +
                                 cause.what());
    }
  }

 private:
  struct Attributes {
    // Only a reference: the list belongs to `readInto` and must outlive this visitor.
    const QXmlStreamAttributes& All;

    void Attribute(const char* name, auto& value) const {
      // A field whose attribute is missing keeps the default that the record gave it. The
      // qualified name counts, so "xsi:type" is never taken for "type".
      for (const QXmlStreamAttribute& attribute : All)
        if (attribute.qualifiedName() == QLatin1String(name)) parse(attribute.value(), value);
    }
    void Elements(const char*, auto&) const {}
    void Meshes(auto&) const {}
    void Text(auto&) const {}
  };

  /// The child element at which the reader stands, offered to each list until one takes it.
  struct Child {
    Reader& From;
    // After a take the parser stands at the child's end tag, which has the same name. Without the
    // flag, another list of that name would read on from there.
    bool IsTaken = false;

    template <class T>
    void Elements(const char* name, std::vector<T>& list) {
      if (!IsTaken && From._xml.name() == QLatin1String(name)) take(list, T());
    }
    // All kinds share one list, and the element's name becomes the kind. So the meshes keep the
    // order that they have in the document, even where kinds are mixed.
    void Meshes(std::vector<Mesh>& list) {
      Framework::ForEachEnumName<MeshKind>([&](MeshKind kind, QLatin1String name) {
        if (!IsTaken && From._xml.name() == name) take(list, Mesh{.Kind = kind});
      });
    }
    void Attribute(const char*, auto&) const {}
    void Text(auto&) const {}

   private:
    template <class T>
    void take(std::vector<T>& list, T record) {
      IsTaken = true;
      // Reads up to the child's end tag, from where the parent's `readContent` goes on. The record
      // joins the list only when it is complete.
      From.readInto(record);
      list.push_back(std::move(record));
    }
  };

  /// Where the record keeps the element's text; null for most.
  struct TextPlace {
    // Points into the record itself, which must not move until its content is read; `take` moves
    // it only after that.
    QString* Place = nullptr;

    void Text(QString& text) { Place = &text; }
    void Attribute(const char*, auto&) const {}
    void Elements(const char*, auto&) const {}
    void Meshes(auto&) const {}
  };

  template <class T>
  void readInto(T& record) {
    // A copy, because the parser's own list changes as soon as `readContent` moves on.
    const QXmlStreamAttributes attributes = _xml.attributes();
    // The type may be missing. If it is given, it must be the one that the element's name has
    // already led to; it never chooses another.
    if (const auto type = attributes.value(schemaInstance, QLatin1String("type"));
        !type.isEmpty() && type != classOf(record))
      fail(Res::Format("3D.Tour.UnknownType", type.toString()));
    Attributes fields{attributes};
    T::Fields(fields, record);
    TextPlace text;
    T::Fields(text, record);
    readContent(record, text.Place, attributes.value("xml:space") == u"preserve");
  }

  template <class T>
  void readContent(T& record, QString* text, bool keepsSpace) {
    bool isInRun = false;  // Anything but text ends a run of it, and the last run counts.
    for (;;) {
      switch (_xml.readNext()) {
        case QXmlStreamReader::Characters:
          // White space between child elements is mere layout. It counts only in a CDATA section
          // or under `xml:space="preserve"`, which `Writer` sets for such texts.
          if (!text || (_xml.isWhitespace() && !_xml.isCDATA() && !keepsSpace)) break;
          // The first piece of a run replaces what an earlier run left, and further pieces are
          // added: "a<b/>c" gives "c". Assigning "" also makes the text non-null, so an empty
          // CDATA section reads as empty and not as missing.
          if (!std::exchange(isInRun, true)) *text = "";
          *text += _xml.text();
          break;
        case QXmlStreamReader::StartElement: {
          isInRun = false;
          Child child{*this};
          if (_xml.namespaceUri().isEmpty()) T::Fields(child, record);
          // Skips the child with all that it holds, so that its end tag isn't taken for the
          // record's own.
          if (!child.IsTaken) _xml.skipCurrentElement();
          break;
        }
        // Children have used up their end tags, so this one is the record's.
        case QXmlStreamReader::EndElement:
          return;
        // The parser would give this token for ever; throwing is what ends the loop.
        case QXmlStreamReader::Invalid:
          fail(_xml.errorString());
        default:
          isInRun = false;
      }
    }
  }

  template <class T>
  static QString classOf(const T&) {
    return nameOfClass<T>();
  }
  /// Each kind of mesh is a type of its own to who writes tours: "CubesStrip".
  static QString classOf(const Mesh& mesh) {
    using enum MeshKind;
    // The kind's number is the index, so the order must be that of `MeshKind`, and a new kind
    // needs its name here.
    constexpr std::array names{"Cube", "CubesStrip", "Sphere", "Cylinder", "FishEye", "Front",
                               "Back", "Right",      "Left",   "Up",       "Down"};
    return names[static_cast<size_t>(mesh.Kind)];
  }

  /// The parser's own complaint says more, where it has one.
  [[noreturn]] void fail(const QString& cause) const { throw Exception(_xml.hasError() ? _xml.errorString() : cause); }

  QXmlStreamReader _xml;
};

class Writer {
 public:
  QString Write(const Krpano& tour) {
    // Line breaks and indents would add white space that the tour doesn't have.
    _xml.setAutoFormatting(false);
    _xml.writeStartDocument();
    write("krpano", tour);
    _xml.writeEndDocument();
    return _document;
  }

  void Attribute(const char* name, const auto& value) {
    const QString text = print(value);
    // Null means that there is no such attribute. An empty string is written, and `parse` gives it
    // back as empty, so the difference survives.
    if (!text.isNull()) _xml.writeAttribute(name, text);
  }
  template <class T>
  void Elements(const char* name, const std::vector<T>& list) {
    for (const T& record : list) write(name, record);
  }
  void Meshes(const std::vector<Mesh>& list) {
    for (const Mesh& mesh : list) write(NameOf(mesh.Kind), mesh);
  }

  /// Readers drop plain white space, and take a line's end for a mere line feed.
  void Text(const QString& text) {
    if (text.isNull()) return;
    // An element without any content would read back as null, so the empty text needs a section of
    // its own.
    if (text.isEmpty()) return _xml.writeCDATA(text);
    // Attributes can be written only while nothing else stands inside the element, so this comes
    // before the first character.
    if (text.trimmed().isEmpty()) _xml.writeAttribute("xml:space", "preserve");
    const QStringList lines = text.split('\r');
    for (const QString& line : lines) {
      // Stands for the carriage return at which the text was split: "a\r\nb" becomes "a", the
      // reference, then a line feed and "b". Comparing addresses finds the first line even where
      // lines are equal.
      if (&line != &lines.first()) _xml.writeEntityReference("#13");
      _xml.writeCharacters(line);
    }
  }

 private:
  template <class T>
  void write(const QString& name, const T& record) {
    _xml.writeStartElement(name);
    // The stream writer takes attributes only straight after the start tag, so `Fields` has to
    // name them before lists and text.
    T::Fields(*this, record);
    _xml.writeEndElement();
  }

  // Must stay ahead of `_xml`, which writes into it and so has to be made later and destroyed
  // sooner.
  QString _document;
  QXmlStreamWriter _xml{&_document};
};

}  // namespace

// Each call has its own reader with its own place in the text, so calls don't disturb each other.
std::optional<Krpano> Deserialize(const QString& document) { return Reader(document).Read(); }

QString Serialize(const Krpano& tour) { return Writer().Write(tour); }

}  // namespace Ivra::HelixPlugin3D::KrpanoSerializer
