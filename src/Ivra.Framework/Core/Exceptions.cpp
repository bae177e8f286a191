#include "Ivra.Framework/Core/Exceptions.h"

#include "Ivra.Framework/Core/TypeName.h"

namespace Ivra::Framework {

QString MessageOf(const std::exception_ptr& failure) {
  if (!failure) return {};
  try {
    std::rethrow_exception(failure);
  } catch (const std::exception& exception) {
    return QString::fromUtf8(exception.what());
  } catch (...) {
    return "Unknown failure.";
  }
}

QString Describe(const std::exception_ptr& failure) {
  if (!failure) return {};
  return FullTypeName(*failure.__cxa_exception_type()) + ": " + MessageOf(failure);
}

}  // namespace Ivra::Framework
