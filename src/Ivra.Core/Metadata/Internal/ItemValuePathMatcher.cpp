#include "Ivra.Core/Metadata/Internal/ItemValuePathMatcher.h"

#include "Ivra.Core/Metadata/Internal/DottedKeys.h"
#include "Ivra.Framework/Core/Text/Interpolate.h"

namespace Ivra::Core {
namespace {

Json WithTokens(const Json& value, const ItemPathMatch& match) {
  if (const QString* text = value.AsString(); text && text->contains('{'))
    return Framework::Interpolate(*text, [&](const QString& name) { return match.TokenReplace(name); });
  Json result = value;
  if (const JsonObject* object = value.AsObject())
    for (const auto& [name, member] : *object) result.AsObject()->Set(name, WithTokens(member, match));
  if (JsonArray* array = result.AsArray())
    for (Json& element : *array) element = WithTokens(element, match);
  return result;
}

}  // namespace

std::optional<Json> ItemValuePathMatcher::ValueFor(const QString& itemId, QStringView key) const {
  const Json* value = FindAt(Value, key);
  if (!value) return std::nullopt;
  const std::optional<ItemPathMatch> match = Matcher.Match(itemId);
  if (!match) return std::nullopt;
  return WithTokens(*value, *match);
}

}  // namespace Ivra::Core
