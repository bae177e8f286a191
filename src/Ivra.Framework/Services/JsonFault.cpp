#include "Ivra.Framework/Services/JsonFault.h"

#include "Ivra.Framework/Services/Res.h"

namespace Ivra::Framework {

QString Explain(const JsonException& fault) {
  const QString message = fault.what();
  const QString member = message.section('"', 1, 1);  // A record quotes the member that it could not read.
  return member.isEmpty() ? message : Res::Format("Json.NoValidValue", member);
}

}  // namespace Ivra::Framework
