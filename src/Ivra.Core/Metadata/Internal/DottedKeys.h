#pragma once
#include <functional>

#include "Ivra.Framework/Core/Json/Json.h"

// Reaching into a JSON object by keys such as "video.loop". Rows and columns of tables may have dots in their names:
// "homes.St. Mary.price" leads there wherever shorter names don't lead to a value.
namespace Ivra::Core {

/// The member in which an object keeps a plain value of its own.
inline constexpr QStringView DirectValueName = u"value";

/// The value at that key, or null if a part of the key leads nowhere. Allocates nothing.
const Json* FindAt(const JsonObject& root, QStringView key);

/// The object at that key, or null. The empty key leads to the root itself.
const JsonObject* FindObjectAt(const JsonObject& root, QStringView key);

/// The object at that key, for changing it. Missing objects on the way are made. A plain value that stands where an
/// object is needed becomes that object's direct value.
JsonObject& EditObjectAt(JsonObject& root, QStringView key);

/// Writes a value as `MetadataContainer::SetValue` promises. If this throws, nothing has changed.
void WriteAt(JsonObject& root, QStringView key, const Json& value);

/// Removes a key that exists, and the objects above it that are left empty.
void RemoveAt(JsonObject& root, QStringView key);

/// Whether a list is a leaf itself, and all keys are such as `WriteAt` takes: "a.b", "a.x.y". Or else it has a leaf for
/// each element, and each name can be told: "a.b", "a['x.y']", "list[0]".
enum class Lists { Whole, ByElement };
/// Visits the plain values and the empty objects and arrays.
void ForEachLeaf(const JsonObject& root, Lists lists,
                 const std::function<void(const QString& key, const Json& leaf)>& visit);

}  // namespace Ivra::Core
