#pragma once
#include "Ivra.BasePlugin/Form/FormElement.h"
#include "Ivra.Framework/Core/Exceptions.h"

namespace Ivra::BasePlugin {

/// Elements may lie so deep in one another. A form nests three or four.
constexpr int MaxFormDepth = 64;

/// Where a definition stops being XML, and why. The message is for users.
class FormException : public Exception {
 public:
  using Exception::Exception;
};

/// Reads a form's definition. Nothing where its root is no "form"; throws a `FormException` for what is no XML or nests
/// too deeply. It reads nothing outside of these bytes, and works on any thread.
std::optional<FormElement> ReadForm(const QByteArray& xml);

/// Gives every element what it lacks and its parent has. Called once, when pictures and items are found: those count
/// only where an element names them itself.
void Inherit(FormElement& form);

}  // namespace Ivra::BasePlugin
