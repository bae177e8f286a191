#include "Ivra.Framework/Core/TypeName.h"

#include <cxxabi.h>
#include <cstdlib>
#include <memory>

namespace Ivra::Framework {

QString FullTypeName(const std::type_info& type) {
  const std::unique_ptr<char, decltype(&std::free)> readable(
      abi::__cxa_demangle(type.name(), nullptr, nullptr, nullptr), &std::free);
  return QString::fromUtf8(readable ? readable.get() : type.name()).replace("::", ".");
}

}  // namespace Ivra::Framework
