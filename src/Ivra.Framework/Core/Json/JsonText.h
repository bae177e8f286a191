#pragma once
#include <QByteArray>
#include <optional>

#include "Ivra.Framework/Core/Json/Json.h"

// Between JSON and its text. Works on any thread.
namespace Ivra::Framework {

/// Text that is nested deeper counts as malformed.
inline constexpr int MaxJsonDepth = 256;

/// Reads UTF-8, or what a byte-order mark announces. Comments are allowed; of two equal names the later wins.
/// Throws a `JsonException` that says where the text is wrong.
Json ParseJson(QByteArrayView bytes);
Json ParseJson(QStringView text);

/// As `ParseJson`, where anything but an object is a failure too.
JsonObject ParseJsonObject(QByteArrayView bytes);
JsonObject ParseJsonObject(QStringView text);

std::optional<Json> TryParseJson(QByteArrayView bytes);
std::optional<Json> TryParseJson(QStringView text);

enum class JsonFormat { Compact, Indented };

/// UTF-8 without a byte-order mark. A number that is not finite is written as null.
QByteArray PrintJson(const Json& json, JsonFormat format = JsonFormat::Compact);
QString PrintJsonText(const Json& json, JsonFormat format = JsonFormat::Compact);

}  // namespace Ivra::Framework

namespace Ivra {
using Framework::JsonFormat, Framework::ParseJson, Framework::ParseJsonObject, Framework::PrintJson,
    Framework::PrintJsonText, Framework::TryParseJson;
}
