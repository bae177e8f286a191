#pragma once
#include "Ivra.Framework/Core/Json/JsonConvert.h"

// How stored results are read: what is damaged is left out, and the rest still shows.
namespace Ivra::ActivitiesPlugin {

/// For a field of a record that may do without it.
template <class T>
struct IfReadable {
  static std::optional<T> Read(const Json& json) { return TryFromJson<T>(json); }
  static Json Write(const T& value) { return ToJson(value); }
};

/// For a field that is a list: those of its elements that can be read.
template <class T>
struct ReadableOf {
  static std::optional<std::vector<T>> Read(const Json& json) {
    std::vector<T> readable;
    if (const JsonArray* elements = json.AsArray())
      for (const Json& element : *elements)
        if (std::optional<T> value = element.IsNull() ? std::nullopt : TryFromJson<T>(element))
          readable.push_back(*std::move(value));
    return readable;
  }
  static Json Write(const std::vector<T>& values) { return ToJson(values); }
};

}  // namespace Ivra::ActivitiesPlugin
