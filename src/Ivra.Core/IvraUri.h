#pragma once
#include <QString>
#include <optional>

/// Sources, universes and projects are known by a path of percent-encoded parts: "local/My%20Universe/Q1%2FQ2".
namespace Ivra::Core::IvraUri {

/// Always puts one "/" between the two. A blank part counts as empty.
QString MakeUId(const QString& parentUId, const QString& part);

/// The first parts, still encoded. Nothing for an identifier that is empty or was made without a parent.
std::optional<QString> GetRootParts(const QString& uid, int count);

/// The part at that place from 0, or the last one where there are fewer.
QString GetUnescapedPart(const QString& uid, int index);

/// For people to read; it cannot be split into its parts again.
QString UIString(const QString& uid);

}  // namespace Ivra::Core::IvraUri
