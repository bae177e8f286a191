/*
 * Turns JSON text into the Json tree and back, with the nlohmann library scanning and printing.
 * For parsing, sax_parse reports events to TreeBuilder, which keeps the open containers on a stack
 * and adds each finished value to the topmost, so no library tree is built. Printing does copy the
 * whole tree, through ToLibrary, before the dump. The parsing overloads all end in ParseUtf8 and
 * so share its depth limit and error places.
 */
#include "Ivra.Framework/Core/Json/JsonText.h"

#include <QStringConverter>
#include <nlohmann/json.hpp>

#include "Ivra.Framework/Core/Json/JsonSyntaxException.h"
#include "Ivra.Framework/Core/Text/Format.h"

namespace Ivra::Framework {
namespace {

using LibraryJson = nlohmann::ordered_json;

/// Builds our tree from the parser's events, whose names the library prescribes.
class TreeBuilder {
 public:
  explicit TreeBuilder(QByteArrayView text) : _text(text) {}

  Json TakeResult() { return std::move(_result); }

  bool null() { return add({}); }
  bool boolean(bool value) { return add(value); }
  bool number_integer(std::int64_t value) { return add(value); }
  // The library reports integers without a minus sign here, so 5 arrives as unsigned. Above 2^63 -
  // 1 the value becomes a double and may lose its last digits.
  bool number_unsigned(std::uint64_t value) {
    return std::in_range<qint64>(value) ? add(value) : add(static_cast<double>(value));
  }
  bool number_float(double value, const std::string&) { return add(value); }
  bool string(const std::string& value) { return add(QString::fromStdString(value)); }
  // Only the library's binary formats raise this event, not JSON text.
  bool binary(const LibraryJson::binary_t&) { return false; }
  bool start_object(size_t) { return open(JsonObject()); }
  bool start_array(size_t) { return open(JsonArray()); }
  bool end_object() { return close(); }
  bool end_array() { return close(); }

  bool key(const std::string& name) {
    // The name waits in its level until the value is complete, which may take a whole nested
    // container.
    _open.back().NextName = QString::fromStdString(name);
    return true;
  }

  /// Tells only the place: what the library quotes of the text may be a secret.
  bool parse_error(size_t bytesRead, const std::string&, const std::exception&) {
    const QByteArrayView before = _text.first(std::clamp<qsizetype>(bytesRead - 1, 0, _text.size()));
    const int line = static_cast<int>(before.count('\n')) + 1;
    const int column = static_cast<int>(before.size() - before.lastIndexOf('\n'));
    throw JsonSyntaxException(Format(qtTrId("Json.Mistake"), line, column), line, column);
  }

 private:
  struct Level {
    Json Container;
    QString NextName;
  };

  bool open(Json container) {
    // Tested before the append: 256 containers may be open at once, and the next one throws.
    if (_open.size() == MaxJsonDepth) throw JsonException(qtTrId("Json.NotValid"));
    _open.append({std::move(container), {}});
    return true;
  }

  bool close() {
    // The level must be gone before add runs, as add puts the container into whatever is then on
    // top: its parent, or the result if none is left.
    Json finished = std::move(_open.back().Container);
    _open.removeLast();
    return add(std::move(finished));
  }

  bool add(Json value) {
    if (_open.isEmpty())
      _result = std::move(value);
    else if (JsonObject* object = _open.back().Container.AsObject())
      object->Set(std::move(_open.back().NextName), std::move(value));
    else
      _open.back().Container.AsArray()->append(std::move(value));
    return true;
  }

  // Kept only to locate a mistake; the bytes must outlive the parse.
  QByteArrayView _text;
  QVarLengthArray<Level, 8> _open;
  Json _result;
};

Json ParseUtf8(QByteArrayView utf8) {
  TreeBuilder builder(utf8);
  // The returned flag can be ignored because mistakes leave parse_error as exceptions. Strict also
  // refuses text after the first value.
  LibraryJson::sax_parse(utf8.begin(), utf8.end(), &builder, LibraryJson::input_format_t::json, /*strict=*/true,
                         /*ignore_comments=*/true);
  return builder.TakeResult();
}

JsonObject RequireObject(Json json) {
  if (!json.AsObject()) throw JsonException(qtTrId("Json.NotValid"));
  return std::move(*json.AsObject());
}

LibraryJson ToLibrary(const Json& json) {
  if (const bool* flag = json.AsBool()) return *flag;
  if (const qint64* integer = json.AsInteger()) return *integer;
  if (const double* number = json.AsDouble()) return *number;
  if (const QString* text = json.AsString()) return text->toStdString();
  if (const JsonArray* array = json.AsArray()) {
    LibraryJson::array_t elements;
    for (const Json& element : *array) elements.push_back(ToLibrary(element));
    return elements;
  }
  if (const JsonObject* object = json.AsObject()) {
    LibraryJson::object_t members;
    members.reserve(object->Size());  // Growing would copy every member's subtree.
    for (const auto& [name, value] : *object) members.emplace_back(name.toStdString(), ToLibrary(value));
    return members;
  }
  return nullptr;
}

}  // namespace

Json ParseJson(QByteArrayView bytes) {
  if (bytes.isValidUtf8()) return ParseUtf8(bytes);
  // UTF-16 and UTF-32 are recognised by their byte-order mark. Anything else is decoded as UTF-8
  // with malformed bytes replaced. The result goes to the QStringView overload, which encodes it
  // anew, so this cannot recurse again.
  QStringDecoder decoder(QStringConverter::encodingForData(bytes).value_or(QStringConverter::Utf8));
  return ParseJson(QString(decoder(bytes)));
}

Json ParseJson(QStringView text) { return ParseUtf8(text.toUtf8()); }

JsonObject ParseJsonObject(QByteArrayView bytes) { return RequireObject(ParseJson(bytes)); }

JsonObject ParseJsonObject(QStringView text) { return RequireObject(ParseJson(text)); }

std::optional<Json> TryParseJson(QByteArrayView bytes) {
  try {
    return ParseJson(bytes);
  } catch (const JsonException&) {
    return std::nullopt;
  }
}

std::optional<Json> TryParseJson(QStringView text) { return TryParseJson(text.toUtf8()); }

QByteArray PrintJson(const Json& json, JsonFormat format) {
  // For the library, -1 means a single line without added spaces.
  const int indent = format == JsonFormat::Indented ? 2 : -1;
  // With the replace handler, invalid UTF-8 in a text becomes U+FFFD; the default would throw.
  return QByteArray::fromStdString(
      ToLibrary(json).dump(indent, ' ', /*ensure_ascii=*/false, LibraryJson::error_handler_t::replace));
}

QString PrintJsonText(const Json& json, JsonFormat format) { return QString::fromUtf8(PrintJson(json, format)); }

}  // namespace Ivra::Framework
