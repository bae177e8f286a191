#pragma once
#include "Ivra.Framework/Core/Json/JsonConvert.h"
#include "Ivra.Framework/Core/Json/JsonText.h"

/// How the records of projects and sessions are stored: indented, without nulls and defaults.
namespace Ivra::Framework::JsonHelper {

inline constexpr JsonOptions SerializerSettings{.Omit = JsonOmit::Defaults};

template <class T>
QByteArray Serialize(const T& record) {
  return PrintJson(ToJson(record, SerializerSettings), JsonFormat::Indented);
}

/// Throws a `JsonException` for anything but an object that fits the record.
template <class T>
T Deserialize(QByteArrayView bytes) {
  return FromJson<T>(ParseJsonObject(bytes));
}

}  // namespace Ivra::Framework::JsonHelper

namespace Ivra {
namespace JsonHelper = Framework::JsonHelper;
}
