/*
 * Turns a caught failure into text by throwing it again inside and catching it by type.
 */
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
  // A null pointer has no type to ask for.
  if (!failure) return {};
  // The class that was thrown, not a base by which somebody caught it.
  QString name = FullTypeName(*failure.__cxa_exception_type());
  // `std::throw_with_nested` wraps ours in a class of its own.
  if (Is<std::nested_exception>(failure) && name.endsWith('>')) name = name.section('<', 1).chopped(1);
  return name + ": " + MessageOf(failure);
}

}  // namespace Ivra::Framework
