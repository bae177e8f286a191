#define POINTERHOLDER_TRANSITION 4  // Leaves out qpdf's outdated pointer class.
#include "Ivra.DocumentConversionPlugin/Engines/OpenPdf.h"

#include <QFileInfo>
#include <QRegularExpression>
#include <functional>
#include <qpdf/QUtil.hh>
#include <set>

#include "Ivra.DocumentConversionPlugin/Engines/BlockSource.h"
#include "Ivra.DocumentConversionPlugin/Engines/PdfEngines.h"

namespace Ivra::DocumentConversionPlugin {
namespace {

using Object = QPDFObjectHandle;

constexpr size_t largestPack = 16 << 20;
/// How much larger than its file all that a document packs may be, beyond one such pack.
constexpr size_t mostSwelling = 20;
/// How many entries cross-references may have in a file that could not hold so many objects.
constexpr size_t mostReferences = 1'000'000;
/// In bytes, however well it is packed.
constexpr size_t smallestObject = 10;
constexpr size_t mostPages = 100'000;
constexpr int deepestPageTree = 500;

/// Counts what comes out of a packed stream, and keeps nothing.
class Gauge final : public Pipeline {
 public:
  explicit Gauge(size_t most) : Pipeline("gauge", nullptr), _most(most) {}
  void write(const unsigned char*, size_t length) override {
    Size += length;
    if (IsOver()) throw std::length_error("too large");  // qpdf ends the stream, and tells nobody.
  }
  void finish() override {}

  bool IsOver() const { return Size > _most; }
  size_t Size = 0;

 private:
  size_t _most;
};

/// Asked at each place where qpdf's search finds a text.
class Finder final : public InputSource::Finder {
 public:
  explicit Finder(std::function<bool()> check) : _check(std::move(check)) {}
  bool check() override { return _check(); }

 private:
  std::function<bool()> _check;
};

/// Follows a file's cross-references as qpdf will, and measures the packed ones first: qpdf unpacks them whole, and
/// keeps some 160 bytes for each entry.
class CrossReferences {
 public:
  explicit CrossReferences(std::shared_ptr<InputSource> file) : _file(std::move(file)) {
    _file->seek(0, SEEK_END);
    _fileSize = _file->tell();
    _scratch.setSuppressWarnings(true);
    _scratch.emptyPDF();
    _tokenizer.allowEOF();
  }

  void RefuseSwollen() {
    size_t room = std::max(mostReferences, static_cast<size_t>(_fileSize) / smallestObject);
    const qpdf_offset_t header = findHeader();
    std::set<qpdf_offset_t> seen;
    std::vector<Object> places{findStart()};
    while (!places.empty()) {
      Object place = places.back();
      places.pop_back();
      if (!place.isInteger() || !seen.insert(place.getIntValue()).second) continue;
      _file->seek(header, SEEK_SET);
      _file->seek(place.getIntValue(), SEEK_CUR);
      Object section = readSection();
      for (const char* key : {"/Prev", "/XRefStm"}) places.push_back(direct(section, key));
      if (next().isWord("stream")) room -= countEntries(section, room);
    }
  }

 private:
  /// Cut if it is long: in damaged files, one may reach to the end.
  QPDFTokenizer::Token next() { return _tokenizer.readToken(_file, {}, true, 100); }

  /// All places in the file count from there.
  qpdf_offset_t findHeader() {
    static const QRegularExpression version("^%PDF-\\d+\\.\\d");
    qpdf_offset_t place = 0;
    Finder finder([&] {
      place = _file->tell();
      return version.match(QString::fromLatin1(_file->readLine(1024).c_str())).hasMatch();
    });
    return _file->findFirst("%PDF-", 0, 1024, finder) ? place : 0;
  }

  Object findStart() {
    Object place = Object::newNull();
    Finder finder([&] {
      if (!next().isWord("startxref")) return false;
      const QPDFTokenizer::Token number = next();
      if (number.isInteger()) place = Object::parse(number.getValue());
      return number.isInteger();
    });
    _file->findLast("startxref", std::max<qpdf_offset_t>(0, _fileSize - 1054), 0, finder);
    return place;
  }

  /// The dictionary of a stream, or the one behind a table. Null for damage: qpdf then looks for the objects
  /// themselves.
  Object readSection() {
    bool isEmpty = false;
    try {
#pragma clang diagnostic push
#pragma clang diagnostic ignored "-Wdeprecated-declarations"  // qpdf's later versions have nothing newer either.
      if (findDictionary()) return Object::parse(_file, {}, _tokenizer, isEmpty, nullptr, &_scratch);
#pragma clang diagnostic pop
    } catch (const std::range_error&) {  // A number is too large.
    }
    return Object::newNull();
  }

  /// Reads a stream's "7 0 obj", or a whole table and its "trailer".
  bool findDictionary() {
    QPDFTokenizer::Token token = next();
    if (token.isInteger()) return next().isInteger() && next().isWord("obj");
    if (!token.isWord("xref")) return false;
    // Each part of a table begins with its first object's number and how many there are.
    while ((token = next()).isInteger()) skipEntries(QUtil::string_to_ll(next().getValue().c_str()));
    return token.isWord("trailer");
  }

  /// Only the beginning of a line counts, as for qpdf.
  void skipEntries(long long count) {
    for (; count > 0 && _file->tell() < _fileSize; --count) {
      next();
      _file->findAndSkipNextEOL();
    }
  }

  /// Of the stream whose data comes next. Fails if there are more than `most`.
  size_t countEntries(Object section, size_t most) {
    const size_t size = entrySize(direct(section, "/W"));
    if (size == 0) return 0;
    Object stream = Object::newStream(&_scratch, readPacked(Member(section, "/Length")));
    for (const char* key : {"/Filter", "/DecodeParms"}) stream.getDict().replaceKey(key, direct(section, key));
    Gauge gauge(most * size);
    try {
      stream.pipeStreamData(&gauge, 0, qpdf_dl_specialized, true);
    } catch (const std::exception&) {  // Too large, or damaged: then qpdf looks for the objects themselves.
    }
    if (gauge.IsOver()) throw PdfExcessError("The document lists too many objects.");
    return gauge.Size / size;
  }

  /// The format allows no references there. qpdf would follow them to objects that are not known here.
  static Object direct(Object section, const char* key) {
    Object value = Member(section, key);
    if (value.unparse().find(" R") != std::string::npos) throw PdfExcessError("The document hides its size.");
    return value;
  }

  /// In bytes. 0 for what qpdf does not take for references.
  static size_t entrySize(Object widths) {
    if (!widths.isArray() || widths.getArrayNItems() < 3) return 0;
    size_t size = 0;
    for (int i = 0; i < 3; ++i) {
      Object width = widths.getArrayItem(i);
      if (!width.isInteger() || width.getIntValue() < 0 || width.getIntValue() > 8) return 0;
      size += static_cast<size_t>(width.getIntValue());
    }
    return size;
  }

  std::string readPacked(Object length) {
    skipLineEnd();
    const qpdf_offset_t start = _file->tell();
    if (length.isInteger()) _file->seek(length.getIntValue(), SEEK_CUR);
    const qpdf_offset_t end = next().isWord("endstream") ? _file->getLastOffset() : _fileSize;
    std::string packed(static_cast<size_t>(std::max<qpdf_offset_t>(0, end - start)), '\0');
    _file->seek(start, SEEK_SET);
    _file->read(packed.data(), packed.size());
    return packed;
  }

  void skipLineEnd() {
    char letter = 0;
    do
      if (_file->read(&letter, 1) == 0) return;
    while (letter != '\n' && letter != '\r' && QUtil::is_space(letter));
    if (letter == '\r' && _file->read(&letter, 1) == 0) return;
    if (letter != '\n') _file->unreadCh(letter);
  }

  std::shared_ptr<InputSource> _file;
  qpdf_offset_t _fileSize;
  QPDFTokenizer _tokenizer;
  QPDF _scratch;
};

/// qpdf unpacks such a stream whole for the first object that it needs from it.
void refuseSwollenPacks(QPDF& pdf, const std::map<QPDFObjGen, QPDFXRefEntry>& objects, size_t fileSize) {
  std::set<int> packs;
  for (const auto& [id, entry] : objects)
    if (entry.getType() == 2) packs.insert(entry.getObjStreamNumber());
  size_t room = largestPack + mostSwelling * fileSize;
  for (const int pack : packs) {
    Object stream = pdf.getObjectByID(pack, 0);
    Gauge gauge(std::min(largestPack, room));
    if (stream.isStream()) stream.pipeStreamData(&gauge, 0, qpdf_dl_generalized, true);
    if (gauge.IsOver()) throw PdfExcessError("The document packs too many objects.");
    room -= gauge.Size;
  }
}

/// qpdf copies a page each time that the tree names it, and follows the tree by recursion.
void refuseEndlessPages(QPDF& pdf, size_t objectCount) {
  const size_t most = std::min(mostPages, 1000 + 2 * objectCount);
  std::set<QPDFObjGen> seen;
  Object top = Member(pdf.getRoot(), "/Pages");
  while (Member(top, "/Parent").isDictionary() && seen.insert(top.getObjGen()).second) top = Member(top, "/Parent");

  seen.clear();
  size_t count = 0;
  std::vector<Object> level{top};
  for (int depth = 0; !level.empty(); ++depth) {
    std::vector<Object> next;
    for (const Object& node : level) {
      Object kids = Member(node, "/Kids");
      const int length = kids.isArray() ? kids.getArrayNItems() : 0;
      count += static_cast<size_t>(length);
      if (count > most || depth > deepestPageTree) throw PdfExcessError("The page tree has no end.");
      for (int i = length - 1; i >= 0; --i) {
        Object kid = kids.getArrayItem(i), grandchildren = Member(kid, "/Kids");
        if (!grandchildren.isArray()) continue;
        if (grandchildren.getArrayNItems() == 0)
          kids.eraseItem(i);  // Left by tools that take pages out. One that is named twice would be a loop for qpdf.
        else if (!kid.isIndirect() || seen.insert(kid.getObjGen()).second)
          next.push_back(kid);
      }
    }
    level = std::move(next);
  }
}

}  // namespace

Object Member(Object object, const char* key) { return object.isDictionary() ? object.getKey(key) : Object::newNull(); }

void OpenPdf(QPDF& pdf, const QString& path) {
  pdf.setSuppressWarnings(true);
  const auto file = std::make_shared<BlockSource>(path);
  CrossReferences(file).RefuseSwollen();
  try {
    pdf.processInputSource(file);
  } catch (const QPDFExc& failure) {
    if (failure.getErrorCode() == qpdf_e_password) throw PdfPasswordError(failure.what());
    throw;
  }
  const std::map<QPDFObjGen, QPDFXRefEntry> objects = pdf.getXRefTable();
  refuseSwollenPacks(pdf, objects, static_cast<size_t>(QFileInfo(path).size()));
  refuseEndlessPages(pdf, objects.size());
}

}  // namespace Ivra::DocumentConversionPlugin
